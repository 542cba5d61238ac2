// Pieces that several facility descriptions share.

import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { isRegularDiscipleIdentity } from '../../members/DiscipleTypes';
import type { CraftingPeakId } from '../../members/peaks';
import { getBuildingLevelConfig } from '../../sect/buildings/BuildingCatalog';
import { getRoomUpgradePrice } from './construction';
import type {
  ConstructionRules,
  Craft,
  Delivery,
  FacilityRecipe,
  Price,
  Reports,
  StaffRules,
  StartRules,
} from './FacilityDescription';
import type { WorkSlot } from './WorkSlot';

/** The upgrades of a desk to the levels 2 to 6. */
const DESK_UPGRADE_PRICES: readonly Price[] = [
  { lingShi: 3000, months: 2 },
  { lingShi: 15_000, months: 4 },
  { lingShi: 75_000, months: 8 },
  { lingShi: 375_000, months: 16 },
  { lingShi: 1_875_000, months: 24 },
];

/**
 * The part of a craft that deals with finding and listing recipes, for crafts whose recipes come
 * from scriptures.
 */
type Recipes = Pick<Craft<WorkSlot>, 'findRecipe' | 'listRecipes' | 'owns'>;

/**
 * Reads the catalog once, when called, while ownership is asked anew at each use. A scripture
 * gained later thus shows up without building the recipes again.
 */
export function scriptureRecipes(kind: 'danfang' | 'qipu' | 'fupu' | 'zhentu'): Recipes {
  const recipes = listScriptureCatalog().flatMap((scripture): FacilityRecipe | [] => {
    // An empty array makes `flatMap` drop the scripture.
    if (scripture.kind !== kind) return [];
    const { id, name, grade, productId, productName, materials, skillRequirement, craftMonths } = scripture;
    return {
      id,
      name,
      grade,
      productId,
      productName,
      requirement: skillRequirement?.value ?? 0,
      months: craftMonths,
      materials,
    };
  });
  // Null is allowed as a key so that a slot without a recipe can be looked up directly; it finds
  // nothing and gives null.
  const byId = new Map<string | null, FacilityRecipe>(recipes.map(recipe => [recipe.id, recipe]));
  const owns = ({ id }: FacilityRecipe) => ScriptureRepository.has(id);
  // `findRecipe` ignores ownership, unlike `listRecipes`, so a recipe already set in a slot can be
  // found even if its scripture isn't owned.
  return { findRecipe: id => byId.get(id) ?? null, listRecipes: () => recipes.filter(owns), owns };
}

/**
 * The returned count is what `finishBatch` uses to tell success from failure: above 0 counts as a
 * success.
 */
export function deliverToWarehouse({ productId }: FacilityRecipe, count: number): Delivery {
  InventoryRepository.add(productId, count);
  return { count };
}

/** The prices of furnaces and fields. An upgrade costs a part of the building's own upgrade to that level. */
export function pricesFollowingRoom(
  buildingId: string,
): Pick<ConstructionRules, 'buildPrice' | 'getUpgradePrice'> {
  return {
    buildPrice: { lingShi: 800, months: 1 },
    getUpgradePrice(level) {
      // Stones are rounded down and months up. A room price of 1234 stones and 5 months gives 493
      // stones and 3 months, and a single month stays one.
      const { lingShi, months } = getRoomUpgradePrice(buildingId, level);
      return { lingShi: Math.floor(0.4 * lingShi), months: Math.ceil(months / 2) };
    },
  };
}

/** The third furnace opens only with the second level, although the first level lists three. */
export function countFurnaces(level: number, listed: number | undefined): number {
  // The first level ignores the listed number. At other levels a missing number means no furnaces.
  return level === 1 ? 2 : (listed ?? 0);
}

/** Automatic work at a furnace never takes the sect master. */
export function furnaceStaff(peak: CraftingPeakId): StaffRules {
  // The order of the tiers matters: `findOptions` goes on to elders, and then to the peak master,
  // only if the tier before can make nothing. On a continuous slot it admits regular disciples
  // alone, so the later tiers come up empty there.
  return {
    peak,
    checksGradeOnChoice: true,
    ignoresRepeatedChoice: true,
    automaticTiers: [
      ({ identity }) => isRegularDiscipleIdentity(identity),
      ({ identity }) => identity === 'elder',
      ({ identity }) => identity === 'peak_master',
    ],
  };
}

/**
 * The second tier is the exact opposite of the first, so between them they cover each identity,
 * which the tiers of a furnace don't.
 */
export function deskStaff(peak: CraftingPeakId): StaffRules {
  return {
    peak,
    checksGradeOnChoice: false,
    automaticTiers: [
      ({ identity }) => isRegularDiscipleIdentity(identity),
      ({ identity }) => !isRegularDiscipleIdentity(identity),
    ],
  };
}

export function deskConstruction(
  buildingId: string,
  slotsField: 'talismanDeskSlots' | 'formationDeskSlots',
  slotNoun: string,
  refusals: { build: string; upgrade: string; hallTooLow: string },
): ConstructionRules {
  const { build, upgrade, hallTooLow } = refusals;
  return {
    slotNoun,
    buildPrice: { lingShi: 1000, months: 2 },
    // Level 2 reads index 0 and level 6 index 4, so going to level 4 costs 75,000 stones and 8
    // months. A level outside the table costs nothing and takes one month.
    getUpgradePrice: level => DESK_UPGRADE_PRICES[level - 2] ?? { lingShi: 0, months: 1 },
    getSlotCount: level => getBuildingLevelConfig(buildingId, level)?.[slotsField] ?? 0,
    locksSurplusSlots: true,
    buildRefusals: {
      missing: build,
      locked: build,
      built: build,
      building: build,
      // The cost arrives already formatted by `pay`, which also passes the shortfall; desks don't
      // show it.
      stones: cost => `灵石不足，建造需要${cost}灵石`,
    },
    upgradeRefusals: {
      unbuilt: upgrade,
      working: upgrade,
      upgrading: upgrade,
      atMaximum: hallTooLow,
      // The text is the same as for the maximum level, so only the code 'roomTooLow' from
      // `checkSlotUpgrade` tells the two apart.
      roomTooLow: () => hallTooLow,
      stones: cost => `灵石不足，升级需要${cost}灵石`,
    },
  };
}

/** A desk gives one reason for all states in which it can't start. */
export function deskStart(
  unavailable: string,
  refusals: Omit<StartRules['refusals'], 'unbuilt' | 'upgrading' | 'working'>,
): StartRules {
  // The order decides which reason is shown when several apply, and 'otherSlot' isn't among the
  // checks of a desk.
  return {
    checks: ['reservation', 'worker', 'grade', 'skill', 'materials'],
    refusals: { unbuilt: unavailable, upgrading: unavailable, working: unavailable, ...refusals },
  };
}

/** `names` are those of the furnace levels, and `place` is the word for where a furnace stands. */
export function furnaceReports(
  kind: 'alchemy' | 'refining',
  names: readonly string[],
  place: string,
): Pick<Reports, 'slotBuilt' | 'slotUpgraded' | 'continued'> {
  return {
    // Each call also adds an entry to the recent records, so it should be made once for each
    // finished furnace and not just to get the text.
    slotBuilt(slotNumber) {
      RecordRepository.addRecent('affair', `${kind}_furnace_built`, [slotNumber, names[0], 1]);
      return `第${slotNumber}${place}的${names[0]}已建成`;
    },
    slotUpgraded(slotNumber, level) {
      // Levels start at 1 and names at index 0, so level 3 takes `names[2]`. The list needs a name
      // for each level that can be reached.
      RecordRepository.addRecent('affair', `${kind}_furnace_upgraded`, [slotNumber, names[level - 1], level]);
      return `第${slotNumber}${place}已升级为${names[level - 1]} Lv.${level}`;
    },
    continued: '已续炼',
  };
}
