import { GRADES, type Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import type { RecipeMaterial } from '../../catalogs/recipes/RecipeMaterial';
import type { SectPlate } from './SectPlate';

/** A fully broken plate takes this share of its crafting materials to repair. */
const REPAIR_MATERIAL_SHARE = 0.5;
const DEFENSE_WEIGHT = 0.8;
/** The share of an attack that gets through any defence. */
const MIN_DAMAGE_SHARE = 0.05;
const MAX_REDUCTION_PERCENT = 99;
/** A formation-breaking talisman of the plate's own grade takes this much, and as much again for each grade above. */
const BREAK_PERCENT_PER_GRADE = 2;

/** What the running plate does. The four strengths fall with its durability; the guard limit doesn't. */
export interface GuardArrayActiveEffect extends SectPlate {
  readonly durabilityRatio: number;
  readonly formationDefense: number;
  readonly attack: number;
  readonly percentEffect: number;
  readonly resonanceChancePercent: number;
  readonly maxGuardMembers: number;
}

export interface GuardArrayDamage {
  readonly incomingAttack: number;
  readonly damageBeforeTypeReduction: number;
  /** Only a defence array has one. */
  readonly typeReductionPercent: number;
  readonly absorbedDamage: number;
  readonly durabilityDamage: number;
}

export interface GuardMemberStats {
  readonly maxHp: number;
  readonly currentHp: number;
  readonly attack: number;
  readonly defense: number;
  readonly speed: number;
}

export const NO_DAMAGE: GuardArrayDamage = {
  incomingAttack: 0,
  damageBeforeTypeReduction: 0,
  typeReductionPercent: 0,
  absorbedDamage: 0,
  durabilityDamage: 0,
};

function roundToAtLeastOne(value: number): number {
  return Math.max(1, Math.round(value));
}

/** Null for a plate without durability. */
export function getPlateEffect(plate: SectPlate): GuardArrayActiveEffect | null {
  const durabilityRatio = plate.durability / plate.durabilityMax;
  if (durabilityRatio <= 0) return null;
  const { diagram } = plate;
  const scale = (value: number | null) => (value ?? 0) * durabilityRatio;
  return {
    ...plate,
    durabilityRatio,
    formationDefense: scale(diagram.formationDefense),
    attack: scale(diagram.attack),
    percentEffect: scale(diagram.percentEffect),
    resonanceChancePercent: scale(diagram.resonanceChancePercent),
    maxGuardMembers: diagram.maxGuardMembers ?? 0,
  };
}

/** Empty for an undamaged plate. */
export function getRepairMaterials({ template, durability, durabilityMax }: SectPlate): RecipeMaterial[] {
  const missingShare = 1 - durability / durabilityMax;
  if (missingShare <= 0) return [];
  return template.materials.map(({ itemId, count }) => ({
    itemId,
    count: Math.ceil(count * missingShare * REPAIR_MATERIAL_SHARE),
  }));
}

/** Applies both to blows on the array and to the array's own attack. */
export function getDamageAfterDefense(attack: number, defense: number): number {
  return roundToAtLeastOne(
    Math.max(MIN_DAMAGE_SHARE * attack, attack - DEFENSE_WEIGHT * Math.max(0, defense)),
  );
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
  const durabilityDamage = roundToAtLeastOne(damageBeforeTypeReduction * (1 - typeReductionPercent / 100));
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
  const damage = roundToAtLeastOne((plate.durabilityMax * BREAK_PERCENT_PER_GRADE * (gradesAbove + 1)) / 100);
  return { ...NO_DAMAGE, damageBeforeTypeReduction: damage, durabilityDamage: damage };
}

/** Raises all stats by a percentage and keeps the share of health that the member has left. */
export function empowerGuard(stats: GuardMemberStats, percent: number): GuardMemberStats {
  const raise = (value: number) => roundToAtLeastOne(value * (1 + percent / 100));
  const baseHp = Math.max(1, stats.maxHp);
  const maxHp = raise(baseHp);
  return {
    maxHp,
    currentHp: Math.round(maxHp * clamp(stats.currentHp / baseHp, 0, 1)),
    attack: raise(stats.attack),
    defense: raise(stats.defense),
    speed: raise(stats.speed),
  };
}
