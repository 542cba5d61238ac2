import { clamp } from '../../base/rounding';
import type { RecipeMaterial } from '../../catalogs/recipes/RecipeMaterial';
import type { SectPlate } from './SectPlate';

/** A fully broken plate takes this share of its crafting materials to repair. */
const REPAIR_MATERIAL_SHARE = 0.5;

/** What the running plate does. The four strengths fall with its durability; the guard limit doesn't. */
export interface GuardArrayActiveEffect extends SectPlate {
  readonly durabilityRatio: number;
  readonly formationDefense: number;
  readonly attack: number;
  readonly percentEffect: number;
  readonly resonanceChancePercent: number;
  readonly maxGuardMembers: number;
}

export interface GuardMemberStats {
  readonly maxHp: number;
  readonly currentHp: number;
  readonly attack: number;
  readonly defense: number;
  readonly speed: number;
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

/** Raises all stats by a percentage and keeps the share of health that the member has left. */
export function empowerGuard(stats: GuardMemberStats, percent: number): GuardMemberStats {
  const raise = (value: number) => Math.max(1, Math.round(value * (1 + percent / 100)));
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
