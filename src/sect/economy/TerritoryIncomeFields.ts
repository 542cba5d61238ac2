import {
  isIndex,
  isNumber,
  isPlainObject,
  isText,
  readRecord,
  readWhole,
  type Unchecked,
} from '../../base/fields';
import { ifMap, ifSound, type LoadedWorld, type WorldFields } from '../../world/WorldFields';
import { WORLD_RESOURCE_GENERATION_VERSION, type WorldState } from '../../world/WorldState';
import { normalizeRareMaterialState, type TerritoryRareMaterialState } from './TerritoryRareMaterialState';

declare module '../../world/WorldState' {
  interface WorldState {
    /** Cached counts by item id, valid for the version and the territory signature below. */
    territoryMonthlyResourceIncome?: Record<string, number>;
    territoryMonthlyResourceIncomeVersion?: number;
    territoryMonthlyResourceSignature?: string;
    /** Months whose herbs and ores are unpaid because the cached income was out of date. */
    territoryIncomeOwedMonths?: number;
    territoryRareMaterials?: TerritoryRareMaterialState;
  }
}

/** The income is a cache: one that is out of date is dropped, and computed again when the land has loaded. */
function isIncomeCurrent(world: Unchecked<WorldState>): boolean {
  return (
    isPlainObject(world.territoryMonthlyResourceIncome) &&
    world.territoryMonthlyResourceIncomeVersion === WORLD_RESOURCE_GENERATION_VERSION &&
    isText(world.territoryMonthlyResourceSignature)
  );
}

const ifCurrent =
  <Value>(read: (stored: unknown) => Value) =>
  (stored: unknown, { world }: LoadedWorld): Value | undefined =>
    isIncomeCurrent(world) ? read(stored) : undefined;

export const territoryIncomeFields = {
  territoryMonthlyResourceIncome: {
    read: ifCurrent(income => readRecord(income, amount => readWhole(Number(amount), null, 1))),
  },
  territoryMonthlyResourceIncomeVersion: { read: ifCurrent(ifSound(isNumber)) },
  territoryMonthlyResourceSignature: { read: ifCurrent(ifSound(isText)) },
  territoryIncomeOwedMonths: { read: ifSound(isIndex) },
  territoryRareMaterials: { read: ifMap(normalizeRareMaterialState) },
} satisfies Partial<WorldFields>;
