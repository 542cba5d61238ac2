import { fnv1a32, pickByKey } from '../../base/random';
import { toWholeNumber } from '../../base/rounding';
import { getDamageAfterDefense } from './ArrayDamageRules';
import type { GuardArrayActiveEffect } from './GuardArrayRules';

export interface SectDefenseEnemy {
  readonly id: string;
  readonly name: string;
  readonly currentHp: number;
  readonly defense: number;
}

interface SectDefenseActions {
  applyEnemyDamage(enemyId: string, damage: number, daySerial: number): void;
  addActiveShentongCharge(memberId: string, amount: number): void;
}

/** Supplied by a battle at the sect, so that the array can act in it every day. */
export interface SectDefenseCombatBridge extends SectDefenseActions {
  listLivingEnemies(): readonly SectDefenseEnemy[];
  /** In guard order: only the first ones are covered by the array. */
  listEffectiveGuardMemberIds(): readonly string[];
}

export interface SectDefenseCombatDay extends SectDefenseActions {
  readonly battleId: string;
  readonly daySerial: number;
  readonly enemies: readonly SectDefenseEnemy[];
  readonly guardMemberIds: readonly string[];
}

export interface SectDefenseCombatDayResult {
  /** False for another battle, or for a day that has been resolved before. */
  readonly resolved: boolean;
  readonly arrayAttack: { targetId: string; targetName: string; damage: number } | null;
  readonly resonanceTriggered: boolean;
  readonly resonatedGuardMemberIds: readonly string[];
}

export const QUIET_DAY: SectDefenseCombatDayResult = {
  resolved: true,
  arrayAttack: null,
  resonanceTriggered: false,
  resonatedGuardMemberIds: [],
};

/** An attack array strikes one enemy; a resonance array may charge the guards' techniques. Both rolls are seeded. */
export function actForOneDay(
  effect: GuardArrayActiveEffect,
  day: SectDefenseCombatDay,
): SectDefenseCombatDayResult {
  const key = `${day.battleId}:${toWholeNumber(day.daySerial)}:${effect.instance.instanceId}:${effect.type}`;
  if (effect.type === 'attack') {
    const living = day.enemies.filter(enemy => enemy.currentHp > 0);
    const target = pickByKey(key, living);
    if (!target) return QUIET_DAY;
    const damage = getDamageAfterDefense(effect.attack, target.defense);
    day.applyEnemyDamage(target.id, damage, day.daySerial);
    return { ...QUIET_DAY, arrayAttack: { targetId: target.id, targetName: target.name, damage } };
  }
  if (effect.type === 'resonance' && (fnv1a32(key) % 10_000) / 100 < effect.resonanceChancePercent) {
    const resonatedGuardMemberIds = day.guardMemberIds.slice(0, effect.maxGuardMembers);
    for (const memberId of resonatedGuardMemberIds) day.addActiveShentongCharge(memberId, 1);
    return { ...QUIET_DAY, resonanceTriggered: true, resonatedGuardMemberIds };
  }
  return QUIET_DAY;
}
