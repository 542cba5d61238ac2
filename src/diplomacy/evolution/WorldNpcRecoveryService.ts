/*
 * Restores health for a number of months that the caller passes in, first for local controllers
 * and then for forces. Both paths share heal, which either clears an injury or sets a new date for
 * its end. For controllers the state of each member decides who is treated, while for forces just
 * the ids on the list of the injured are looked up, and that list is rewritten on the way.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  recoverDiscipleCurrentHp,
  resolveDiscipleCurrentHp,
  WORLD_MONTHLY_HP_RECOVERY_RATIO,
} from '../../members/DiscipleTypes';
import { deriveFinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import { isKind } from '../../tasks/kinds/isKind';
import { isTaskRecalled } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import type { WorldLocalController } from '../../world/controllers/WorldLocalController';
import type { WorldState } from '../../world/WorldState';

/** Health is stored with two decimals. */
const HP_TOLERANCE = 0.01;

/**
 * Null health means full health, so an idle member without health or injury date has nothing to
 * heal.
 */
function needsCare({ status, currentHp, injuredUntilMonth }: DiscipleRecord): boolean {
  return status !== 'fallen' && (status !== 'idle' || currentHp !== null || injuredUntilMonth !== null);
}

function heal(member: DiscipleRecord, months: number): void {
  const maxHp = deriveFinalCombatStats(member).hp;
  recoverDiscipleCurrentHp(member, maxHp, WORLD_MONTHLY_HP_RECOVERY_RATIO, months);
  const missingHp = maxHp - resolveDiscipleCurrentHp(member, maxHp);
  // Without the tolerance, a remainder of 0.01 would cost another month, since the estimate below
  // rounds up.
  if (missingHp <= HP_TOLERANCE) {
    member.status = 'idle';
    member.currentHp = null;
    member.injuredUntilMonth = null;
    member.injuryStartedAtMonth = null;
    member.injuryRecoveryMonths = null;
    return;
  }
  const now = GameTimeService.totalMonths;
  // If the ratio were 0.15, missing 31 of 100 would give 2.07, so 3 more months.
  member.injuredUntilMonth = now + Math.ceil(missingHp / (maxHp * WORLD_MONTHLY_HP_RECOVERY_RATIO));
  // The whole length counts from the start of the injury. Begun at month 2 and lasting until 8, it
  // is 6.
  member.injuryRecoveryMonths = Math.max(1, member.injuredUntilMonth - (member.injuryStartedAtMonth ?? now));
}

/** The cells of the local controllers that the sect is fighting right now. */
function listCellsUnderAttack({ wildNpcGroups }: WorldState): string[] {
  return TaskRepository.getActiveRuntimeView()
    .filter(
      task =>
        isKind(task, 'conquest') && task.status === 'fighting' && !isTaskRecalled(task) && !task.combatResult,
    )
    .flatMap(({ targetId }) => wildNpcGroups?.[targetId ?? '']?.sourceLocalControllerCellId ?? []);
}

/** After a load, a group drawn from a controller has separate records, which wouldn't show the healing. */
function shareRecordsWithGroups(world: WorldState, { cellId, members }: WorldLocalController): void {
  for (const group of Object.values(world.wildNpcGroups ?? {})) {
    if (group.sourceLocalControllerCellId !== cellId) continue;
    // The copy is shallow: the group gets member objects of its own but shares the disciple, so
    // healing it once is enough. Fighters unknown to the controller stay.
    group.members = group.members.map(fighter => {
      const original = members.find(({ id }) => id === fighter.id);
      return original ? { ...original } : fighter;
    });
  }
}

function healLocalControllers(world: WorldState, months: number): boolean {
  const underAttack = listCellsUnderAttack(world);
  const treated = Object.values(world.localControllers).filter(
    ({ defeatedAtMonth, cellId, members }) =>
      defeatedAtMonth === undefined &&
      members.some(({ disciple }) => needsCare(disciple)) &&
      !underAttack.includes(cellId),
  );
  for (const controller of treated) {
    for (const { disciple } of controller.members) if (needsCare(disciple)) heal(disciple, months);
    shareRecordsWithGroups(world, controller);
  }
  return treated.length > 0;
}

function healForces(world: WorldState, months: number): boolean {
  const idsByForce = world.injuredForceMemberIdsByForce;
  const lists = Object.entries(idsByForce);
  for (const [forceId, ids] of lists) {
    const roster = world.forceRosters?.[forceId] ?? [];
    // The Set keeps a member listed twice from being healed twice. The status is read again after
    // healing, so the recovered drop out, as do ids without a roster member.
    const stillInjured = [...new Set(ids)].filter(id => {
      const member = roster.find(({ disciple }) => disciple.id === id)?.disciple;
      if (member?.status === 'injured') heal(member, months);
      return member?.status === 'injured';
    });
    if (stillInjured.length > 0) idsByForce[forceId] = stillInjured;
    else delete idsByForce[forceId];
  }
  return lists.length > 0;
}

/** Heals the members of local controllers and the injured members of forces, month by month. */
export class WorldNpcRecoveryService {
  /** Returns whether anything changed. */
  static advanceMonths(monthsPassed: number): boolean {
    const world = getCurrentSave()?.world;
    const months = Math.floor(monthsPassed);
    // Less than a whole month does nothing, and the negated comparison also turns away NaN.
    if (!world || !(months > 0)) return false;
    const controllersChanged = healLocalControllers(world, months);
    // healForces stands first, as a true on its left would skip it.
    return healForces(world, months) || controllersChanged;
  }
}
