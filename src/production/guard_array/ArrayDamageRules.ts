import { GRADES, type Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import type { GuardArrayActiveEffect } from './GuardArrayRules';
import type { SectPlate } from './SectPlate';

const DEFENSE_WEIGHT = 0.8;
/** The share of an attack that gets through any defence. */
const MIN_DAMAGE_SHARE = 0.05;
const MAX_REDUCTION_PERCENT = 99;
/** What a formation-breaking talisman of the plate's own grade takes, and as much again for each grade above. */
const BREAK_PERCENT_PER_GRADE = 2;

export interface GuardArrayDamage {
  readonly incomingAttack: number;
  readonly damageBeforeTypeReduction: number;
  /** Only a defence array has one. */
  readonly typeReductionPercent: number;
  readonly absorbedDamage: number;
  readonly durabilityDamage: number;
}

export const NO_DAMAGE: GuardArrayDamage = {
  incomingAttack: 0,
  damageBeforeTypeReduction: 0,
  typeReductionPercent: 0,
  absorbedDamage: 0,
  durabilityDamage: 0,
};

/** Applies to blows on the array, to the array's own attack and to the blows of the guards behind it. */
export function getDamageAfterDefense(attack: number, defense: number): number {
  const damage = Math.max(MIN_DAMAGE_SHARE * attack, attack - DEFENSE_WEIGHT * Math.max(0, defense));
  return Math.max(1, Math.round(damage));
}

export function getBlowDamage(
  effect: GuardArrayActiveEffect,
  attack: number,
  defensePiercePercent: number,
): GuardArrayDamage {
  if (!(attack > 0)) return NO_DAMAGE;
  const defense = effect.formationDefense * (1 - clamp(defensePiercePercent, 0, 100) / 100);
  const damageBeforeTypeReduction = getDamageAfterDefense(attack, defense);
  const typeReductionPercent =
    effect.type === 'defense' ? Math.min(MAX_REDUCTION_PERCENT, effect.percentEffect) : 0;
  const durabilityDamage = Math.max(
    1,
    Math.round(damageBeforeTypeReduction * (1 - typeReductionPercent / 100)),
  );
  return {
    incomingAttack: Math.round(attack),
    damageBeforeTypeReduction,
    typeReductionPercent,
    absorbedDamage: damageBeforeTypeReduction - durabilityDamage,
    durabilityDamage,
  };
}

/** Ignores the array's defence and type. Null when the talisman's grade is below the plate's. */
export function getFormationBreakDamage(plate: SectPlate, talismanGrade: Grade): GuardArrayDamage | null {
  const gradesAbove = GRADES.indexOf(talismanGrade) - GRADES.indexOf(plate.template.grade);
  if (gradesAbove < 0) return null;
  const percent = BREAK_PERCENT_PER_GRADE * (gradesAbove + 1);
  const damage = Math.max(1, Math.round((plate.durabilityMax * percent) / 100));
  return { ...NO_DAMAGE, damageBeforeTypeReduction: damage, durabilityDamage: damage };
}
