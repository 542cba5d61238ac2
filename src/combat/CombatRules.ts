import { clamp, roundDecimal } from '../base/rounding';
import type { Combatant } from './Combatant';

/** The minimum fraction of an attack that gets through any defence. */
const MIN_DAMAGE_SHARE = 0.08;
const DEFENSE_SHARE = 0.55;
/** A blow kills a sect member when its overkill reaches this fraction of maximum health. */
const LETHAL_EXCESS_RATIO = 0.35;

export function calculateDamage(attack: number, multiplier: number, defense: number): number {
  const damage = Math.max(MIN_DAMAGE_SHARE * attack, attack * multiplier - DEFENSE_SHARE * defense);
  return Math.max(1, roundDecimal(damage));
}

/** The chance that a defeated member dies in a fight against a force or a local controller, based on display power. */
export function calculateWarfareDeathChance(attackerPower: number, targetPower: number): number {
  const toPower = (power: number) => (Number.isFinite(power) ? Math.max(1, power) : 1);
  const ratio = toPower(attackerPower) / toPower(targetPower);
  return clamp(0.02 * ratio * ratio, 0.005, 0.15);
}

export function isLethalBlow(damage: number, hpBefore: number, maxHp: number): boolean {
  return damage - hpBefore >= LETHAL_EXCESS_RATIO * maxHp;
}

/** The recovery time of a fighter who was downed and survived. */
export function calculateRecoveryMonths({ hp, maxHp }: Pick<Combatant, 'hp' | 'maxHp'>): number {
  return clamp(Math.ceil(8 * (1 - hp / maxHp)), 2, 12);
}
