import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { ForceStrongholdDefenseService } from '../../expansion/conquest/ForceStrongholdDefenseService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { rollFight } from '../dispatch/results/consequences';
import { CONTINUING_VICTORY } from '../dispatch/results/victoryTexts';
import { isWipedOut } from '../dispatch/team';
import { releaseDefenders } from '../expeditions/defenders';
import type { ActiveTaskEntry, TaskStatus } from '../TaskEntry';
import type { BattleEnd, PassEvents, TaskClock, TaskKind } from './TaskKind';

/** The battle driver fights the battle; only the travel before and after it is timed here. */
function advanceRealtimeFight(task: ActiveTaskEntry, { now, hasReached }: TaskClock): TaskStatus {
  if (!task.combatResult) return hasReached(task.outboundMonths) ? 'fighting' : 'travelling';
  task.returnStartedAtMonth ??= now;
  return now - task.returnStartedAtMonth >= task.returnMonths ? 'claimable' : 'returning';
}

/** One roll at the end of the month of work decides the fight. */
function advanceOneRollFight(task: ActiveTaskEntry, { elapsed }: TaskClock, events: PassEvents): TaskStatus {
  const fightEnd = task.outboundMonths + Math.max(1, task.workMonths);
  if (elapsed < fightEnd) return elapsed >= task.outboundMonths ? 'working' : task.status;
  if (!task.combatResult) {
    task.combatResult = rollFight(task);
    events.addFight(task, task.combatResult);
    if (isWipedOut(task, task.combatResult)) return 'claimable';
  }
  return elapsed >= fightEnd + task.returnMonths ? 'claimable' : 'returning';
}

function advance(task: ActiveTaskEntry, clock: TaskClock, events: PassEvents): TaskStatus {
  return task.combatMode ? advanceRealtimeFight(task, clock) : advanceOneRollFight(task, clock, events);
}

export const BOARD_FIGHT_KIND: TaskKind = {
  getWorkLocation: () => '战斗中',
  advance,
  report: 'fight',
  pay: 'logged',
};

/** A team that a branch sect or a preset has sent goes home. One that the player has sent holds the cell. */
export function holdsConqueredCell(task: ActiveTaskEntry): boolean {
  return !task.branchSectBuildingId && !task.headquartersPresetId;
}

function endConquest(task: ActiveTaskEntry, result: TaskCombatResult, canStay: boolean): BattleEnd {
  ForceStrongholdDefenseService.finishPlayerAttack(task.id);
  if (result.outcome !== 'victory') return {};
  const conquest = WorldConquestCenter.completeVictory(task, result);
  if (!conquest) {
    console.warn(`[TaskDispatchService] 征服战胜利但领地提交失败，队伍已转为返宗：${task.locationId}`);
    return { victoryText: '战斗告捷，但目标归属已发生变化，未能接管地块，队伍开始返宗', isInVain: true };
  }
  const isStaying = canStay && holdsConqueredCell(task);
  const expelled = conquest.expelledSurvivorCount;
  const parts = [
    `征服成功，地块已归本宗，${isStaying ? '队伍就地驻守' : '队伍开始返宗'}`,
    expelled > 0 && `敌方${expelled}名幸存者已逃离`,
  ];
  return {
    stay: isStaying ? 'as_garrison' : undefined,
    victoryText: parts.filter(Boolean).join('；'),
    announce: () => WorldConquestCenter.publishCommittedConquest(conquest),
  };
}

export const CONQUEST_KIND: TaskKind = {
  getTitle: ({ locationName }) => `征服·${locationName}`,
  advance,
  onBattleEnd: endConquest,
  report: 'fight',
  pay: 'logged',
  callOff: task => releaseDefenders(task),
  describeHomecoming: ({ title }) => ({ text: `征服队伍已返宗：${title}` }),
};

/** The tide gives its own rewards, and releases its group when it sees that the commission is over. */
export const BEAST_TIDE_KIND: TaskKind = {
  getTitle: ({ locationName }) => `阻击兽潮·${locationName}`,
  advance,
  onBattleEnd: ({ beastTideDefense }, _result, canStay) =>
    canStay && beastTideDefense ? { stay: 'as_garrison', victoryText: CONTINUING_VICTORY } : {},
  report: 'fight',
};
