/*
 * Resolves a commission's fight and carries its result over to the world. The work has two steps:
 * rolling gives the result, wears the formations at the site and may shorten the way home, while
 * applying it later changes health, deaths, injuries and the enemy group. Results name members by
 * roster index, and these are looked up among those still attached, so somebody who has left the
 * team is passed over.
 */
import {
  type TaskCombatOptions,
  TaskCombatResolutionService,
} from '../../../combat/task/TaskCombatResolutionService';
import { readTaskCombatResult, type TaskCombatResult } from '../../../combat/task/TaskCombatResult';
import { calculateTaskAcceleratedReturnMonths } from '../../../combat/task/TaskCombatRules';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { WorldFixedFormationService } from '../../../expansion/formations/WorldFixedFormationService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { setDiscipleCurrentHp } from '../../../members/DiscipleTypes';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import { restUntil } from '../../../members/memberRest';
import { getTalentAdjustedHealingMonths } from '../../../members/talents/TalentEffectService';
import { rosterIndexOf } from '../../../members/whereabouts';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { getWorldRealmTravelSpeed } from '../../../world/terrain/WorldTravelRules';
import type { ActiveTaskEntry } from '../../TaskEntry';
import { findAttachedMember, listAttachedMembers } from '../team';

const DEFAULT_SPEED_TALISMAN_MONTHS = 12;
const NO_HEALTH_LIMIT = Number.POSITIVE_INFINITY;

/** The form that a result has after a load, so that a game plays on alike whether it was reloaded or not. */
export function toStoredResult(result: TaskCombatResult): TaskCombatResult {
  return readTaskCombatResult(result) ?? result;
}

export function wearFormations(
  site: { locationId: string; targetId: string },
  result: TaskCombatResult,
): void {
  WorldFixedFormationService.applyBattleWearAfterCombat(site.locationId, {
    playerPower: result.teamPower,
    enemyPower: result.enemyPower,
    enemyForceId: WorldFixedFormationService.getTaskEnemyForceId(site),
    outcome: result.outcome,
  });
}

/** Members who fled with a speed talisman bring the whole team home sooner. */
function applyEscapeReturnSpeed(task: ActiveTaskEntry, result: TaskCombatResult): void {
  const uses = result.escapeTalismanUses?.filter(({ speedPercent = 0 }) => speedPercent > 0) ?? [];
  // Leaving here also keeps Math.min below from running on an empty list, which would give
  // Infinity.
  if (uses.length === 0) return;
  const survivors = listAttachedMembers(task).filter(
    member => !result.fallenRosterIndices.includes(rosterIndexOf(member)),
  );
  // A survivor without a talisman counts with 0 percent. The shortest effect holds for the team:
  // one talisman of 6 months and one without a stated duration, taken as 12, give 6.
  task.returnMonths = calculateTaskAcceleratedReturnMonths(
    task.returnMonths,
    survivors.map(({ realm }) => getWorldRealmTravelSpeed(realm)),
    survivors.map(member => uses.find(use => use.rosterIndex === rosterIndexOf(member))?.speedPercent ?? 0),
    Math.min(...uses.map(use => use.durationMonths ?? DEFAULT_SPEED_TALISMAN_MONTHS)),
  );
  // The total must follow the new return time. With 2 months out, 3 of work and a return cut from
  // 4 to 2, it drops from 9 to 7.
  task.durationMonths = task.outboundMonths + task.workMonths + task.returnMonths;
}

/** Decides a fight with one roll. Its wounds and deaths are left to `applyCombatConsequences`. */
export function rollFight(task: ActiveTaskEntry, options?: TaskCombatOptions): TaskCombatResult {
  const members = listAttachedMembers(task);
  // The resolver gets a copy that lists just the members present, so the original team stays on
  // record in the task.
  const fighting = { ...task, discipleRosterIndices: members.map(rosterIndexOf) };
  const result = toStoredResult(TaskCombatResolutionService.resolve(fighting, members, options));
  wearFormations(task, result);
  applyEscapeReturnSpeed(task, result);
  return result;
}

function applyEnemyLosses(groupId: string, { enemyRemainingHp = [] }: TaskCombatResult): void {
  const health = new Map(enemyRemainingHp.map(row => [row.combatantId, row.currentHp]));
  for (const { id, disciple } of WorldNpcGenerator.getExistingGroup(groupId)?.members ?? []) {
    // A row may name an enemy by the disciple's id or by the id within the group, and the first
    // wins. An enemy without a row keeps its health, while a reported 0 is applied.
    const hp = health.get(disciple.id) ?? health.get(id);
    if (hp !== undefined) setDiscipleCurrentHp(disciple, hp, NO_HEALTH_LIMIT);
  }
  WorldNpcGenerator.syncConquestGroupToLocalController(groupId);
}

/** Applies a result to the enemy and to the members who are still with the team. The injured rest once they are home. */
export function applyCombatConsequences(task: ActiveTaskEntry, result: TaskCombatResult): void {
  // Collected before the deaths are applied, so the loadout notice at the end also covers members
  // who fell in this fight.
  const fighterIds = listAttachedMembers(task).map(({ id }) => id);
  for (const { rosterIndex, currentHp } of result.playerRemainingHp ?? []) {
    const member = findAttachedMember(task, rosterIndex);
    if (member) setDiscipleCurrentHp(member, currentHp, NO_HEALTH_LIMIT);
  }
  applyEnemyLosses(task.targetId, result);
  for (const rosterIndex of result.fallenRosterIndices) {
    const member = findAttachedMember(task, rosterIndex);
    if (member) DiscipleRepository.markFallen(member.id, '执行任务堂任务中陨落');
  }
  for (const { rosterIndex, recoveryMonths } of result.injuredMembers) {
    const member = findAttachedMember(task, rosterIndex);
    if (!member) continue;
    const healedAt = GameTimeService.totalMonths + getTalentAdjustedHealingMonths(member, recoveryMonths);
    // A new wound never shortens an older rest. In month 20, a wound that takes 3 months would
    // heal in month 23, but a member already resting until 26 stays at 26.
    restUntil(member, Math.max(member.injuredUntilMonth ?? 0, healedAt));
  }
  // The notice goes to the whole team that fought, not just to those whose items were used.
  if (result.consumedItems.length > 0) MemberLoadoutService.notifyBatchLoadoutChanged(fighterIds);
}
