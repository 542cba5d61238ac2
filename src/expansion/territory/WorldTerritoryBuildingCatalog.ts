/*
 * Holds the fixed data of the two building types and computes the monthly yield of a mine and the
 * refund for dismantling. A mine's yield is a base derived from its aura, multiplied by a factor
 * for the sect level.
 */
import { clamp, toWholeNumber } from '../../base/rounding';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import type { TerrainCategory } from '../../world/terrain/TerrainCategory';
import type { TerritoryBuildingType } from './TerritoryBuildingRecord';

export interface TerritoryBuildingCost {
  readonly itemId: string;
  readonly name: string;
  readonly quantity: number;
}

export interface TerritoryBuildingDefinition {
  readonly id: TerritoryBuildingType;
  readonly name: string;
  readonly description: string;
  readonly requiredTerrain: TerrainCategory | null;
  readonly minimumAura: number;
  readonly constructionMonths: number;
  readonly costItems: readonly TerritoryBuildingCost[];
  readonly markerTexturePath: string;
}

/** The months between two decisions, and between two explorations, of a branch that acts on its own. */
export const BRANCH_AUTONOMOUS_INTERVAL_MONTHS = 6;
export const MAX_AURA = 100;

const ores = (iron: number, quartz: number): readonly TerritoryBuildingCost[] =>
  Object.freeze([
    { itemId: 'iron_ore', name: '铁矿', quantity: iron },
    { itemId: 'quartz_ore', name: '石英矿', quantity: quartz },
  ]);

export const SPIRIT_VEIN_MINE_DEFINITION: TerritoryBuildingDefinition = Object.freeze({
  id: 'spirit_vein_mine',
  name: '灵脉矿',
  description:
    '矿脉灵气决定基础产量。宗门升阶完善勘探、矿道支护与采矿阵法，深入矿脉、减少损耗，所有矿场自动增产。',
  requiredTerrain: 'mountain',
  minimumAura: 60,
  constructionMonths: 6,
  costItems: ores(12, 8),
  markerTexturePath: 'textures/markers/spirit_vein_mine_marker',
});

export const BRANCH_SECT_DEFINITION: TerritoryBuildingDefinition = Object.freeze({
  id: 'branch_sect',
  name: '分舵',
  description: '在远离总驻地的领地设立常驻据点，驻守成员可在授权后自主探索或征服附近无主区域。',
  requiredTerrain: null,
  minimumAura: 0,
  constructionMonths: 12,
  costItems: ores(24, 16),
  markerTexturePath: 'textures/markers/sect_branch_marker',
});

/** Pairs of an aura and its monthly spirit stones. */
const YIELD_ANCHORS = [
  [60, 1000],
  [70, 2000],
  [80, 2500],
  [90, 5000],
  [100, 10000],
] as const;
/**
 * Indexed by the sect level minus one, so the twelve entries serve levels 1 to 12.
 */
const YIELD_MULTIPLIER_BY_SECT_LEVEL = [1, 1.5, 2, 3, 5, 8, 12, 17, 23, 30, 43, 60];

export function getTerritoryBuildingDefinition(type: TerritoryBuildingType): TerritoryBuildingDefinition {
  return type === 'branch_sect' ? BRANCH_SECT_DEFINITION : SPIRIT_VEIN_MINE_DEFINITION;
}

/** What dismantling gives back: half of the cost. */
export function getTerritoryBuildingRefund(type: TerritoryBuildingType): TerritoryBuildingCost[] {
  const { costItems } = getTerritoryBuildingDefinition(type);
  // Spreads each cost into a new object, so the shared definition stays as it is. A mine's 12 iron
  // and 8 quartz give back 6 and 4.
  return costItems.map(cost => ({ ...cost, quantity: Math.floor(cost.quantity / 2) }));
}

/** Rises quadratically from one anchor to the next, in steps of ten. */
export function getSpiritVeinMineBaseMonthlyLingShi(aura: number): number {
  const value = clamp(toWholeNumber(aura), 0, MAX_AURA);
  // Besides yielding nothing for a poor vein, this keeps values below the first anchor out of the
  // search.
  if (value < SPIRIT_VEIN_MINE_DEFINITION.minimumAura) return 0;
  // Without `index > 0` an aura of 60 would match the first anchor, which has no lower neighbour.
  // The clamp to 100 ensures that an anchor is found.
  const upper = YIELD_ANCHORS.findIndex(([anchor], index) => index > 0 && anchor >= value);
  const [lowAura, lowYield] = YIELD_ANCHORS[upper - 1];
  const [highAura, highYield] = YIELD_ANCHORS[upper];
  // An aura of 75 lies between 70 and 80: 500 * 25 / 100 = 125, so 2125, which is rounded to 2130.
  const rise = ((highYield - lowYield) * (value - lowAura) ** 2) / (highAura - lowAura) ** 2;
  return 10 * Math.round((lowYield + rise) / 10);
}

export function getSpiritVeinMineSectYieldMultiplier(sectLevel: unknown): number {
  return YIELD_MULTIPLIER_BY_SECT_LEVEL[normalizeSectLevel(sectLevel) - 1];
}

export function getSpiritVeinMineMonthlyLingShi(aura: number, sectLevel: unknown): number {
  // The base is already rounded to tens before it is multiplied: aura 61 at level 2 gives 1010 *
  // 1.5 = 1515.
  return Math.round(
    getSpiritVeinMineBaseMonthlyLingShi(aura) * getSpiritVeinMineSectYieldMultiplier(sectLevel),
  );
}
