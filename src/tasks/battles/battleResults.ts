import { toWholeNumber } from '../../base/rounding';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { ForceStrongholdDefenseService } from '../../expansion/conquest/ForceStrongholdDefenseService';
import { type ConquestResult, WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { resolveDiscipleCurrentHp } from '../../members/DiscipleTypes';
import { deriveFinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import { calculateTeamFormationPower } from '../../members/stats/TeamFormationService';
import { getCellPoint } from '../../world/cells/cellLookup';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { updateTeamLocation } from '../dispatch/locations';
import { resolveTaskHeadquartersCenter } from '../dispatch/mapPosition';
import { applyCombatConsequences, toStoredResult, wearFormations } from '../dispatch/results/consequences';
import {
  COMPLETING_VICTORY,
  CONTINUING_VICTORY,
  publishCombatResult,
  publishFallenNotice,
} from '../dispatch/results/reports';
import { startRetreat } from '../dispatch/retreats';
import { findAttachedMember, listAttachedMembers, markDeparted, rosterIndexOf } from '../dispatch/team';
import { getLoneTravelMonths } from '../dispatch/travel';
import { deleteForceGroup } from '../expeditions/defenders';
import { turnIntoGarrison } from '../kinds/garrisons';
import { type ActiveTaskEntry, awaitsRealtimeResult } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';

export interface MemberDefeat {
  readonly rosterIndex: number;
  readonly fallen: boolean;
  readonly recoveryMonths: number;
}

/** A member who is downed leaves the team and walks home to be treated. */
export function registerRealtimeCombatDefeat(task: ActiveTaskEntry, defeat: MemberDefeat): void {
  const member = findAttachedMember(task, defeat.rosterIndex);
  if (!member) return;
  if (defeat.fallen) {
    DiscipleRepository.markFallen(member.id, '执行任务堂战斗中陨落');
    return;
  }
  const from = getCellPoint(WorldNpcGenerator.getExistingGroup(task.targetId)?.cellId ?? task.locationId);
  const to = resolveTaskHeadquartersCenter(task);
  if (!from || !to) return;
  member.currentHp = 0;
  markDeparted(task, member);
  startRetreat(member, {
    id: `combat_retreat:${task.id}:${defeat.rosterIndex}`,
    sourceTaskId: task.id,
    from,
    to,
    returnMonths: getLoneTravelMonths(from, to, member),
    fromCombat: true,
    recoveryMonths: toWholeNumber(defeat.recoveryMonths, 1),
  });
}

export function createUnopposedVictory(task: ActiveTaskEntry): TaskCombatResult {
  const members = listAttachedMembers(task);
  return {
    outcome: 'victory',
    seed: 0,
    resolvedAtMonth: GameTimeService.totalMonths,
    teamPower: calculateTeamFormationPower(members, null),
    enemyPower: 0,
    rewardMultiplier: 1,
    consumedItems: [],
    playerRemainingHp: members.map(member => ({
      rosterIndex: rosterIndexOf(member),
      currentHp: resolveDiscipleCurrentHp(member, deriveFinalCombatStats(member).hp),
    })),
    injuredMembers: [],
    fallenRosterIndices: [],
    enemyDefeatedCount: 0,
    summary: '敌方未能在我方抵达前组织守军，本宗顺利控制该地。',
  };
}

function headHome(task: ActiveTaskEntry): void {
  task.returnStartedAtMonth = GameTimeService.totalMonths;
  task.status = listAttachedMembers(task).length === 0 || task.returnMonths === 0 ? 'claimable' : 'returning';
}

function commitConquest(task: ActiveTaskEntry, result: TaskCombatResult): ConquestResult | null {
  const conquest = WorldConquestCenter.completeVictory(task, result);
  if (!conquest)
    console.warn(`[TaskDispatchService] 征服战胜利但领地提交失败，队伍已转为返宗：${task.locationId}`);
  return conquest;
}

function describeConquest(conquest: ConquestResult | null, isStaying: boolean): string {
  if (!conquest) return '战斗告捷，但目标归属已发生变化，未能接管地块，队伍开始返宗';
  const expelled = conquest.expelledSurvivorCount;
  const team = isStaying ? '队伍就地驻守' : '队伍开始返宗';
  return `征服成功，地块已归本宗，${team}${expelled > 0 ? `；敌方${expelled}名幸存者已逃离` : ''}`;
}

/**
 * Applies the result of a day-by-day battle to the members, the enemy and the land. The winners stay in a cave and on a
 * cell that they defended or that the player sent them to take; everybody else heads home.
 */
export function resolveRealtimeIndividualCombat(
  task: ActiveTaskEntry,
  battleResult: TaskCombatResult,
): boolean {
  if (!awaitsRealtimeResult(task)) return false;
  const result = toStoredResult(battleResult);
  const { targetId } = task;
  task.combatResult = result;
  task.resultRecordedAtMonth = result.resolvedAtMonth;
  delete task.individualCombatRuntime;
  // First of all, so that the team gets home even if a later step throws.
  headHome(task);
  applyCombatConsequences(task, result);
  wearFormations(task, result);

  const isWon = result.outcome === 'victory';
  const isConquest = task.sourceType === 'world_conquest';
  const isCave = task.sourceType === 'world_cave';
  if (isConquest) ForceStrongholdDefenseService.finishPlayerAttack(task.id);
  const conquest = isConquest && isWon ? commitConquest(task, result) : null;
  deleteForceGroup(targetId);
  const holdsCell =
    task.beastTideDefense || (conquest && !task.branchSectBuildingId && !task.headquartersPresetId);
  const isStaying = isWon && Boolean(holdsCell || isCave) && listAttachedMembers(task).length > 0;
  if (isStaying) {
    task.status = 'working';
    delete task.returnStartedAtMonth;
  }

  let victoryText = isStaying && task.beastTideDefense ? CONTINUING_VICTORY : COMPLETING_VICTORY;
  if (isConquest) victoryText = describeConquest(conquest, isStaying);
  publishFallenNotice(task, result);
  publishCombatResult(task, result, { victoryText, isLogged: true, isInVain: isConquest && !conquest });
  if (isCave) WorldCaveIncidentService.onPlayerCombatResolved(task.id, result);
  else if (isStaying) turnIntoGarrison(task);
  updateTeamLocation(task);
  TaskRepository.notifyChanged();
  if (conquest) WorldConquestCenter.publishCommittedConquest(conquest);
  return true;
}
