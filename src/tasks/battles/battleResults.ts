/*
 * Turns the outcome of a battle into lasting changes to the task, its members and the map. A
 * member downed during the fight is handled at once by registerRealtimeCombatDefeat, while the
 * final result goes through resolveRealtimeIndividualCombat. That method stores the result and
 * sends the team home by default; the task's kind may then let it stay. createUnopposedVictory
 * builds a result of the same shape for a cell where no battle took place.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { resolveDiscipleCurrentHp } from '../../members/DiscipleTypes';
import { deriveFinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import { calculateTeamFormationPower } from '../../members/stats/TeamFormationService';
import { rosterIndexOf } from '../../members/whereabouts';
import { getCellPoint } from '../../world/cells/cellLookup';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { updateTeamLocation } from '../dispatch/locations';
import { resolveTaskHeadquartersCenter } from '../dispatch/mapPosition';
import { applyCombatConsequences, toStoredResult, wearFormations } from '../dispatch/results/consequences';
import { publishCombatResult, publishFallenNotice } from '../dispatch/results/reports';
import { COMPLETING_VICTORY } from '../dispatch/results/victoryTexts';
import { startRetreat } from '../dispatch/retreats';
import { findAttachedMember, listAttachedMembers, markDeparted } from '../dispatch/team';
import { getLoneTravelMonths } from '../dispatch/travel';
import { deleteForceGroup } from '../expeditions/defenders';
import { turnIntoGarrison } from '../kinds/garrisons';
import { getTaskKind } from '../kinds/getTaskKind';
import { type ActiveTaskEntry, awaitsRealtimeResult } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';

export interface EndedBattle {
  readonly task: ActiveTaskEntry;
  readonly result: TaskCombatResult;
}

export interface MemberDefeat {
  readonly rosterIndex: number;
  /**
   * When true the member is marked fallen and recoveryMonths is not read.
   */
  readonly fallen: boolean;
  readonly recoveryMonths: number;
}

/**
 * Listeners get the live task, and are called before a conquest turns into a garrison.
 */
export const battleEnded = new ListenerSet<EndedBattle>('WorldRealtimeCombatService');

/** A member who is downed leaves the team and walks home to be treated. */
export function registerRealtimeCombatDefeat(task: ActiveTaskEntry, defeat: MemberDefeat): void {
  const member = findAttachedMember(task, defeat.rosterIndex);
  if (!member) return;
  if (defeat.fallen) {
    DiscipleRepository.markFallen(member.id, '执行任务堂战斗中陨落');
    return;
  }
  // The walk starts at the enemy group's cell, or at the task's own location once that group is
  // gone.
  const from = getCellPoint(WorldNpcGenerator.getExistingGroup(task.targetId)?.cellId ?? task.locationId);
  const to = resolveTaskHeadquartersCenter(task);
  // Checked before any change, so without both ends of the way the member stays in the team with
  // his health as it was.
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

/**
 * Reports the members' present health, so applying it wounds nobody.
 */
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
  // With nobody left to walk, or a way of 0 months, the task skips 'returning' and can be claimed
  // at once.
  task.status = listAttachedMembers(task).length === 0 || task.returnMonths === 0 ? 'claimable' : 'returning';
}

/** Applies the result of a day-by-day battle to the members, the enemy and the land. */
export function resolveRealtimeIndividualCombat(task: ActiveTaskEntry, battleResult: TaskCombatResult): void {
  if (!awaitsRealtimeResult(task)) return;
  const result = toStoredResult(battleResult);
  const { targetId } = task;
  task.combatResult = result;
  task.resultRecordedAtMonth = result.resolvedAtMonth;
  delete task.individualCombatRuntime;
  // First of all, so that the team gets home even if a later step throws.
  headHome(task);
  applyCombatConsequences(task, result);
  wearFormations(task, result);

  // Counted after the consequences have been applied; a victory with no member left in the team
  // can't hold the land.
  const canStay = result.outcome === 'victory' && listAttachedMembers(task).length > 0;
  // A kind without this hook gets an empty ending: no stay, and the default victory text.
  const ending = getTaskKind(task).onBattleEnd?.(task, result, canStay) ?? {};
  const { stay, victoryText = COMPLETING_VICTORY, isInVain, announce } = ending;
  deleteForceGroup(targetId);
  // Undoes headHome, whose return month would otherwise remain on a task that is working again.
  if (stay) {
    task.status = 'working';
    delete task.returnStartedAtMonth;
  }
  publishFallenNotice(task, result);
  publishCombatResult(task, result, { victoryText, isInVain, isLogged: true });
  battleEnded.notify({ task, result });
  // Comes after the reports and listeners, which therefore still see the task as it was fought.
  if (stay === 'as_garrison') turnIntoGarrison(task);
  updateTeamLocation(task);
  TaskRepository.notifyChanged();
  announce?.();
}
