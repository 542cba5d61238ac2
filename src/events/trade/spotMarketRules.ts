/*
 * Decides what a force's spot market deals in, how much it stocks and at what price. The force's
 * type and tradition pick one kind of goods, and its level picks the highest grade. The distance
 * of an item's grade below that cap then picks the stock range, and an item without a range isn't
 * dealt in. Prices depend on the item and the direction, not on the force.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { rollBetweenByKey } from '../../base/random';
import {
  getItemDefinition,
  type ItemDefinition,
  listItemDefinitions,
} from '../../catalogs/items/ItemCatalog';
import { ItemCostService } from '../../catalogs/items/ItemCostService';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import type { SpotTradeDirection } from './SpotMarketState';
import type { TradeProductKind } from './TradeAgreement';
import { isMaterial } from './tradeGoods';

export type SpotMarketKind = 'material' | TradeProductKind;

type Range = readonly [low: number, high: number];

const HIGHEST_GRADE_INDEX = GRADES.indexOf('treasure');
/**
 * Seen from the player: buying costs more than the base value and selling brings less.
 */
const PRICE_FACTORS = { buy: 1.5, sell: 0.7 };
const ORE_STOCK_FACTOR = 3;
const PRODUCTS_BY_TRADITION: Readonly<Partial<Record<ForceDefinition['tradition'], TradeProductKind>>> = {
  dandao: 'pill',
  lianqi: 'equipment',
  fulu: 'talisman',
  zhenfa: 'array_plate',
};

// Each list begins with the market's highest grade and goes down. Grades beyond its end aren't stocked.
const MATERIAL_STOCKS: readonly Range[] = [
  [2, 8],
  [10, 30],
  [36, 96],
  [120, 260],
];
const DURABLE_STOCKS: readonly Range[] = [
  [1, 2],
  [1, 3],
  [2, 4],
];
const CONSUMABLE_STOCKS: readonly Range[] = [
  [2, 5],
  [4, 8],
  [6, 12],
];
const STOCK_RANGES: Readonly<Record<SpotMarketKind, readonly Range[]>> = {
  material: MATERIAL_STOCKS,
  pill: CONSUMABLE_STOCKS,
  talisman: CONSUMABLE_STOCKS,
  equipment: DURABLE_STOCKS,
  array_plate: DURABLE_STOCKS,
};

/**
 * A merchant deals in materials whatever its tradition, and an escort has no market even if its
 * tradition is listed.
 */
export function getSpotMarketKind({ type, tradition }: ForceDefinition): SpotMarketKind | null {
  if (type === 'merchant') return 'material';
  return type === 'escort' ? null : (PRODUCTS_BY_TRADITION[tradition] ?? null);
}

/** The highest grade that the force's market deals in. */
export function getSpotGradeCap({ type, level }: ForceDefinition): Grade {
  // Two levels share a grade: levels 1 and 2 give index 0, level 7 gives 3. Levels have to start
  // at 1, since 0 would give index -1.
  const index = type === 'merchant' ? HIGHEST_GRADE_INDEX : Math.floor((level - 1) / 2);
  return GRADES[Math.min(HIGHEST_GRADE_INDEX, index)];
}

/** Null when the force doesn't deal in the item. */
function findStockRange(force: ForceDefinition, item: ItemDefinition): Range | null {
  const kind = isMaterial(item) ? 'material' : (item.kind as TradeProductKind);
  if (kind !== getSpotMarketKind(force)) return null;
  // The index is the number of grades below the cap. A material two grades below it gets 36 to 96.
  // A grade above the cap gives a negative index, which finds nothing and so becomes null.
  return STOCK_RANGES[kind][GRADES.indexOf(getSpotGradeCap(force)) - GRADES.indexOf(item.grade)] ?? null;
}

export function dealsIn(force: ForceDefinition, item: ItemDefinition): boolean {
  return findStockRange(force, item) !== null;
}

/** The units of each item that the force has for sale when a period begins. */
export function drawSpotStock(force: ForceDefinition, seed: number, period: number): Record<string, number> {
  const stock: Record<string, number> = {};
  for (const item of listItemDefinitions()) {
    const range = findStockRange(force, item);
    if (!range) continue;
    // The key names the seed, force, period and item, so each item has a roll of its own that
    // doesn't depend on the order of the list.
    const drawn = rollBetweenByKey(`${seed}:${force.id}:${period}:${item.id}:quantity`, range);
    // A draw of 8 becomes 24 for ore. Items that aren't dealt in are missing from the result, not
    // 0.
    stock[item.id] = item.kind === 'ore' ? ORE_STOCK_FACTOR * drawn : drawn;
  }
  return stock;
}

/** At least 1. */
export function getSpotUnitPrice(itemId: string, direction: SpotTradeDirection): number {
  const item = getItemDefinition(itemId);
  const base =
    item && !isMaterial(item)
      ? ItemCostService.getProductCost(itemId)?.totalCost
      : ItemCostService.getMaterialUnitValue(itemId);
  // Rounding goes against the player both ways. A base of 5 costs 8 and brings 3; a base of 1
  // would bring 0, which is raised to 1. An item without a known value counts as 1.
  const round = direction === 'buy' ? Math.ceil : Math.floor;
  return Math.max(1, round(PRICE_FACTORS[direction] * (base ?? 1)));
}
