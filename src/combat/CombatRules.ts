import { clamp, roundDecimal } from '../base/rounding';
import type { Combatant } from './Combatant';

/** What of an attack gets through the thickest defence. */
const LEAST_DAMAGE_SHARE = 0.08;
const DEFENSE_SHARE = 0.55;
/** A blow kills a sect member when it goes this share of full health beyond what was left. */
const LETHAL_EXCESS_RATIO = 0.35;

export function calculateDamage(attack: number, multiplier: number, defense: number): number {
  const damage = Math.max(LEAST_DAMAGE_SHARE * attack, attack * multiplier - DEFENSE_SHARE * defense);
  return Math.max(1, roundDecimal(damage));
}

/** The danger to a beaten member in a fight between sects or with the masters of a place, by display power. */
export function calculateWarfareDeathChance(attackerPower: number, targetPower: number): number {
  const toPower = (power: number) => (Number.isFinite(power) ? Math.max(1, power) : 1);
  const ratio = toPower(attackerPower) / toPower(targetPower);
  return clamp(0.02 * ratio * ratio, 0.005, 0.15);
}

export function isLethalBlow(damage: number, hpBefore: number, maxHp: number): boolean {
  return damage - hpBefore >= LETHAL_EXCESS_RATIO * maxHp;
}

/** Of one who was downed and lives. */
export function calculateRecoveryMonths({ hp, maxHp }: Pick<Combatant, 'hp' | 'maxHp'>): number {
  return clamp(Math.ceil(8 * (1 - hp / maxHp)), 2, 12);
}
