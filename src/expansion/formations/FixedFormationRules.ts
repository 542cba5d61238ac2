import { clamp } from '../../base/rounding';
import { getArrayPlateDefinition } from '../../catalogs/recipes/ArrayPlateCatalog';
import type { FixedFormationType } from '../../catalogs/recipes/FormationTypes';
import type { RecipeMaterial } from '../../catalogs/recipes/RecipeMaterial';
import { getZhentuDefinition } from '../../catalogs/recipes/ZhentuCatalog';
import type { TaskCombatOutcome } from '../../combat/task/TaskCombatResult';
import type { FixedFormationRecord } from './FixedFormationRecord';

/** Each owner has this many slots on a cell. */
export const WORLD_FIXED_FORMATION_SLOT_COUNT = 4;

const LOWEST_STAT_FACTOR = 0.1;
const LOWEST_DAMAGE_TAKEN = 0.05;
const HIGHEST_MISS_CHANCE = 0.95;
const LOSER_WEAR = 8;
const WINNER_WEAR = 3;

/** The fields of a formation that follow from its plate. */
export type FormationTemplate = Pick<
  FixedFormationRecord,
  'arrayPlateTemplateId' | 'zhentuId' | 'formationType' | 'grade' | 'maxDurability'
>;

export interface FormationBattleWear {
  readonly playerPower: number;
  readonly enemyPower: number;
  readonly enemyForceId: string | null;
  /** As seen from the player's side. */
  readonly outcome: TaskCombatOutcome;
}

/** What the formations of a cell do to one side of a battle there. */
export interface FormationCombatSide {
  /** Multiplies health, attack, defence and attack speed. */
  readonly statMultiplier: number;
  readonly damageTakenMultiplier: number;
  /** 0 to 0.95 */
  readonly missChance: number;
  /** The strength of the daily strike of the side's killing formations. */
  readonly killAttack: number;
  /** Defeated fighters of this side cannot retreat. */
  readonly retreatPrevented: boolean;
  readonly combatPowerMultiplier: number;
}

export interface FormationCombatSnapshot {
  readonly player: FormationCombatSide;
  readonly enemy: FormationCombatSide;
}

export const NEUTRAL_FORMATION_SIDE: FormationCombatSide = Object.freeze({
  statMultiplier: 1,
  damageTakenMultiplier: 1,
  missChance: 0,
  killAttack: 0,
  retreatPrevented: false,
  combatPowerMultiplier: 1,
});

export interface ScaledStats {
  readonly hp: number;
  readonly attack: number;
  readonly defense: number;
  readonly attackSpeed: number;
}

/** Null unless the product is the plate of a fixed formation. */
export function findFormationTemplate(productId: string | undefined): FormationTemplate | null {
  const plate = getArrayPlateDefinition(productId);
  const diagram = getZhentuDefinition(plate?.zhentuId);
  if (!plate || diagram?.formationClass !== 'fixed' || !diagram.durabilityMax) return null;
  return {
    arrayPlateTemplateId: plate.productId,
    zhentuId: diagram.id,
    formationType: diagram.formationType as FixedFormationType,
    grade: diagram.grade,
    maxDurability: diagram.durabilityMax,
  };
}

/** A load drops the formations whose diagram is unknown, so every record has one. */
export function getFormationDiagram({ zhentuId }: Pick<FixedFormationRecord, 'zhentuId'>) {
  return getZhentuDefinition(zhentuId)!;
}

/** A formation works in proportion to the durability that it has left. */
export function sumEffect(
  formations: readonly FixedFormationRecord[],
  type: FixedFormationType,
  field: 'percentEffect' | 'attack' = 'percentEffect',
): number {
  let sum = 0;
  for (const formation of formations) {
    if (formation.formationType !== type) continue;
    sum +=
      ((getFormationDiagram(formation)[field] ?? 0) * formation.currentDurability) / formation.maxDurability;
  }
  return sum;
}

/** Every formation of another owner works against the side. */
export function createCombatSide(
  formations: readonly FixedFormationRecord[],
  ownerId: string | null,
): FormationCombatSide {
  if (formations.length === 0) return NEUTRAL_FORMATION_SIDE;
  const own = formations.filter(({ ownerForceId }) => ownerForceId === ownerId);
  const opposing = formations.filter(({ ownerForceId }) => ownerForceId !== ownerId);
  const statMultiplier =
    (1 + sumEffect(own, 'empower') / 100) *
    Math.max(LOWEST_STAT_FACTOR, 1 - sumEffect(opposing, 'suppress') / 100);
  const damageTakenMultiplier = Math.max(LOWEST_DAMAGE_TAKEN, 1 - sumEffect(own, 'guard') / 100);
  return Object.freeze({
    statMultiplier,
    damageTakenMultiplier,
    missChance: clamp(sumEffect(opposing, 'illusion') / 100, 0, HIGHEST_MISS_CHANCE),
    killAttack: Math.round(sumEffect(own, 'kill', 'attack')),
    retreatPrevented: opposing.some(({ formationType }) => formationType === 'trap'),
    combatPowerMultiplier: statMultiplier / damageTakenMultiplier,
  });
}

/** The durability that one battle costs. */
export function getBattleWear(
  formation: FixedFormationRecord,
  opposingPower: number,
  hasLost: boolean,
): number {
  const defense = Math.max(1, getFormationDiagram(formation).formationDefense ?? 0);
  return Math.ceil((Math.max(1, opposingPower || 0) * (hasLost ? LOSER_WEAR : WINNER_WEAR)) / defense);
}

/** The share of the diagram's materials that matches the lost durability, but at least a tenth. */
export function getRepairMaterials(formation: FixedFormationRecord): RecipeMaterial[] {
  const { currentDurability, maxDurability } = formation;
  // In whole tenths, because 25 × 0.56 is slightly more than 14 and would round up to 15.
  const missingTenths = Math.max(maxDurability, 10 * (maxDurability - currentDurability));
  return getFormationDiagram(formation).materials.map(({ itemId, count }) => ({
    itemId,
    count: Math.ceil((count * missingTenths) / (10 * maxDurability)),
  }));
}

/** What dismantling gives back: half of the diagram's materials. */
export function getDismantleMaterials(formation: FixedFormationRecord): RecipeMaterial[] {
  return getFormationDiagram(formation)
    .materials.map(({ itemId, count }) => ({ itemId, count: Math.floor(count / 2) }))
    .filter(({ count }) => count > 0);
}
