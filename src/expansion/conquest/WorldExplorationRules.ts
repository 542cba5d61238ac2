/*
 * Works out how many months a disciple needs to explore a cell. The danger and the unrevealed
 * territory of a headquarters give the base, the disciple's trait scales it, and the best equipped
 * talisman shortens the result. The intermediate values are returned along with the final one.
 */
import { clamp, toWholeNumber } from '../../base/rounding';
import { type FupuDefinition, getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveSpiritRootTrait } from '../../members/stats/DiscipleEffectiveStats';
import type { DangerLevel } from '../../world/terrain/DangerLevel';

export interface EquippedExplorationTalisman {
  /**
   * Index into `equippedTalismanProductIds`, with empty slots counted.
   */
  readonly slotIndex: number;
  readonly definition: FupuDefinition;
}

export interface WorldExplorationDuration {
  readonly exploration: number;
  /** The months for the cell's danger plus `headquartersTerritoryExtraMonths`. */
  readonly baseWorkMonths: number;
  readonly headquartersTerritoryExtraMonths: number;
  readonly workMonthsBeforeTalisman: number;
  /** 0 means that the cell is explored on arrival. */
  readonly workMonths: number;
  readonly talisman: EquippedExplorationTalisman | null;
}

const BASE_MONTHS: Readonly<Record<DangerLevel, number>> = {
  低: 10,
  偏低: 12,
  中: 15,
  高: 18,
  极高: 22,
  绝危: 27,
  凶地: 33,
  禁区: 40,
};
const MONTHS_PER_TERRITORY_CELL = 2;

/** In percent; infinite for a talisman that completes the work at once, null for one of another kind. */
function getTimeReduction({ effect }: FupuDefinition): number | null {
  if (effect.kind !== 'explore') return null;
  // Infinity beats every finite reduction in the comparison of talismans and later marks the work
  // as done at once.
  return effect.completesImmediately ? Number.POSITIVE_INFINITY : effect.timeReduction;
}

/**
 * The clamp keeps the time factor `1.5 - exploration / 100` between 1.5 and 0.5.
 */
export function getDiscipleExploration(member: DiscipleRecord): number {
  return clamp(getEffectiveSpiritRootTrait(member, 'exploration'), 0, 100);
}

/** The strongest one; among equals, the first. */
export function getEquippedExplorationTalisman(member: DiscipleRecord): EquippedExplorationTalisman | null {
  let best: EquippedExplorationTalisman | null = null;
  // Below zero, so that even a talisman with a reduction of 0 is chosen over none.
  let bestReduction = -1;
  for (const [slotIndex, productId] of member.equippedTalismanProductIds.entries()) {
    const definition = getFupuDefinitionByProductId(productId);
    const reduction = definition && getTimeReduction(definition);
    // Skipping equal reductions is what keeps the first of several equals.
    if (!definition || reduction === null || reduction <= bestReduction) continue;
    best = { slotIndex, definition };
    bestReduction = reduction;
  }
  return best;
}

export function resolveWorldExplorationDuration(
  danger: DangerLevel,
  member: DiscipleRecord,
  unrevealedTerritoryCount = 0,
): WorldExplorationDuration {
  const exploration = getDiscipleExploration(member);
  const headquartersTerritoryExtraMonths =
    MONTHS_PER_TERRITORY_CELL * toWholeNumber(unrevealedTerritoryCount);
  const baseWorkMonths = BASE_MONTHS[danger] + headquartersTerritoryExtraMonths;
  // A trait of 50 leaves the base as it is. For 中 with a trait of 0, 15 * 1.5 = 22.5 becomes 23
  // months.
  const workMonthsBeforeTalisman = Math.max(1, Math.round(baseWorkMonths * (1.5 - exploration / 100)));
  const talisman = getEquippedExplorationTalisman(member);
  const reduction = (talisman && getTimeReduction(talisman.definition)) ?? 0;
  // The infinite case has to branch off here, as the formula would turn it into the minimum of 1
  // month instead of 0. A finite reduction is rounded up: 50 percent off 15 months leaves 8.
  const workMonths = Number.isFinite(reduction)
    ? Math.max(1, Math.ceil(workMonthsBeforeTalisman * (1 - reduction / 100)))
    : 0;
  return {
    exploration,
    baseWorkMonths,
    headquartersTerritoryExtraMonths,
    workMonthsBeforeTalisman,
    workMonths,
    talisman,
  };
}
