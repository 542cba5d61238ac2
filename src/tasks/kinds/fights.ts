import { rollFight } from '../dispatch/results/consequences';
import { isWipedOut } from '../dispatch/team';
import { releaseDefenders } from '../expeditions/defenders';
import type { ActiveTaskEntry, TaskStatus } from '../TaskEntry';
import type { PassEvents, TaskClock, TaskKind } from './TaskKind';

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

export const CONQUEST_KIND: TaskKind = {
  getTitle: ({ locationName }) => `征服·${locationName}`,
  advance,
  report: 'fight',
  pay: 'logged',
  callOff: task => releaseDefenders(task),
  describeHomecoming: ({ title }) => ({ text: `征服队伍已返宗：${title}` }),
};

/** The tide gives its own rewards, and releases its group when it sees that the commission is over. */
export const BEAST_TIDE_KIND: TaskKind = {
  getTitle: ({ locationName }) => `阻击兽潮·${locationName}`,
  advance,
  report: 'fight',
};
