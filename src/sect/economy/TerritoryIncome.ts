/*
 * Works out what the player's territory yields each month, keeps the sums in the world record and
 * pays them into the inventory. storeIncome needs the cell data, and writes the income together
 * with a version and a signature of the cell list. payIncome needs only the record: it goes
 * through readTerritoryYield, which hands out the income only while both marks still match. Until
 * storeIncome runs again after a change, the months add up as owed.
 */
import { compareIds } from '../../base/collation';
import { isNumber, isPlainObject } from '../../base/fields';
import { fnv1a32 } from '../../base/random';
import { toWholeNumber } from '../../base/rounding';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import {
  getPlayerHeadquartersCellId,
  listTerritoryCellIds,
  WORLD_RESOURCE_GENERATION_VERSION,
  type WorldState,
} from '../../world/WorldState';
import { isRareMaterialGrade, type RareSourceGrades } from './TerritoryRareMaterialState';

export interface MonthlyResource {
  readonly id: string;
  readonly name: string;
  readonly quantity: number;
}

/** The territory and what the record says it yields. A field is null while it is out of date. */
interface TerritoryYield {
  readonly cellIds: readonly string[];
  readonly income: Readonly<Record<string, number>> | null;
  /**
   * Null whenever the income is null, because the grades carry no version or signature of their
   * own.
   */
  readonly rareSources: RareSourceGrades | null;
}

/**
 * Sorting a copy makes the result independent of the list's order. The character after each id
 * keeps ['ab', 'c'] and ['a', 'bc'] from joining to the same text.
 */
function getSignature(cellIds: readonly string[]): string {
  const text = [...cellIds].sort(compareIds).map(id => `${id}\xff`);
  return `${cellIds.length}:${fnv1a32(text.join(''))}`;
}

/**
 * A world without its own version follows the constant, so a new constant puts its stored income
 * out of date.
 */
function getResourceVersion(world: WorldState): number {
  return world.resourceGenerationVersion ?? WORLD_RESOURCE_GENERATION_VERSION;
}

/** Herbs first, then ores. */
export function getCellIncome(cells: WorldMapCellData, cellId: string): MonthlyResource[] {
  const cell = cells.getCellById(cellId);
  if (!cell || cell.isWater) return [];
  const { herbEntries, oreEntries } = cells.getDetailedResourcePreview(cell);
  return [...herbEntries, ...oreEntries]
    .filter(({ abundance }) => isNumber(abundance) && abundance > 0)
    .map(({ id, name, abundance }) => ({ id, name, quantity: toWholeNumber(abundance, 1) }));
}

/** Summed by item, in order of first appearance. */
export function collectIncome(cells: WorldMapCellData, cellIds: Iterable<string>): MonthlyResource[] {
  const totals = new Map<string, MonthlyResource>();
  for (const cellId of new Set(cellIds)) {
    for (const entry of getCellIncome(cells, cellId)) {
      // Setting a known key keeps its place in the map: 3 from one cell and 2 from a later one
      // become 5 at the first position.
      totals.set(entry.id, { ...entry, quantity: entry.quantity + (totals.get(entry.id)?.quantity ?? 0) });
    }
  }
  return [...totals.values()];
}

/** Stores the territory's income, so that months can be settled without the cell data. */
export function storeIncome(cells: WorldMapCellData, world: WorldState): MonthlyResource[] {
  const cellIds = listTerritoryCellIds(world);
  const income = collectIncome(cells, cellIds);
  world.territoryMonthlyResourceIncome = Object.fromEntries(income.map(({ id, quantity }) => [id, quantity]));
  world.territoryMonthlyResourceIncomeVersion = getResourceVersion(world);
  world.territoryMonthlyResourceSignature = getSignature(cellIds);
  return income;
}

function validateYield(world: WorldState): TerritoryYield {
  const cellIds = listTerritoryCellIds(world);
  const income = world.territoryMonthlyResourceIncome;
  // An empty income passes: land that yields nothing is up to date, not unknown.
  const isCurrent =
    isPlainObject(income) &&
    world.territoryMonthlyResourceIncomeVersion === getResourceVersion(world) &&
    world.territoryMonthlyResourceSignature === getSignature(cellIds) &&
    Object.values(income).every(quantity => isNumber(quantity) && quantity > 0);
  if (!isCurrent) return { cellIds, income: null, rareSources: null };
  const owned = new Set(cellIds);
  const sources = world.territoryRareMaterials?.sourceGrades;
  const areSourcesCurrent =
    isPlainObject(sources) &&
    Object.entries(sources).every(([id, grade]) => owned.has(id) && isRareMaterialGrade(grade));
  return { cellIds, income, rareSources: areSourcesCurrent ? sources : null };
}

const validated = new WeakMap<WorldState, { inputs: readonly unknown[]; result: TerritoryYield }>();

/** Cached by the identity of its inputs, so that a large territory isn't sorted and hashed every month. */
export function readTerritoryYield(world: WorldState): TerritoryYield {
  // The length is listed because cells added in place leave the array's identity unchanged. A
  // change to the income or the grades is noticed only when the object is replaced.
  const inputs = [
    world.playerTerritoryCellIds,
    world.playerTerritoryCellIds.length,
    getPlayerHeadquartersCellId(world),
    world.resourceGenerationVersion,
    world.territoryMonthlyResourceIncomeVersion,
    world.territoryMonthlyResourceSignature,
    world.territoryMonthlyResourceIncome,
    world.territoryRareMaterials?.sourceGrades,
  ];
  const known = validated.get(world);
  if (known?.inputs.every((input, index) => input === inputs[index])) return known.result;
  const result = validateYield(world);
  validated.set(world, { inputs, result });
  return result;
}

/** Pays the herbs and ores of these months and of those still owed. While the income is out of date, all stay owed. */
export function payIncome(world: WorldState, monthsPassed: number): void {
  const { cellIds, income } = readTerritoryYield(world);
  const months = toWholeNumber(world.territoryIncomeOwedMonths) + monthsPassed;
  if (months === 0) return;
  // Without land no new months become owed, and a number already owed stays as it is.
  if (!income) {
    if (cellIds.length > 0) world.territoryIncomeOwedMonths = months;
    return;
  }
  // Cleared before the payment, so that an error in addMany can't leave the same months to be paid
  // again.
  delete world.territoryIncomeOwedMonths;
  // Owed months are paid at the present rate: with 2 owed, 1 passed and a quantity of 4, the count
  // is 12.
  const items = Object.entries(income).map(([id, quantity]) => ({
    id,
    count: Math.floor(quantity) * months,
  }));
  InventoryRepository.addMany(items, false);
}
