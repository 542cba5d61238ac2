/*
 * Defines the refining room's part of the save: its types, its starting state and the reading of
 * stored data. `normalizeRefiningRoom` takes an unchecked value and rebuilds the furnaces first,
 * then the room around them. Only a working furnace gets its quality lock read; the others receive
 * `NO_QUALITY_LOCK`.
 */
import { readFields, readNumber, readOneOf, readText, type Unchecked } from '../../base/fields';
import { GRADES, type Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import { WEAPON_QUALITIES, type WeaponQuality } from '../../catalogs/instances/EquipmentInstanceTypes';
import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { SaveSection } from '../../core/save/SaveSection';
import { getRankBonus } from '../facility/craftingRules';
import {
  isValidTimeRange,
  readLevel,
  readNumbers,
  readRoomUpgrade,
  readSelectedSlotId,
  readStoredSlots,
} from '../facility/stored/readStoredSlots';
import {
  type CraftingSlot,
  createCraftingSlots,
  type DoubleYieldLock,
  getGradeRank,
  NO_ROOM_UPGRADE,
  type RoomUpgrade,
} from '../ProductionSlot';
import { resolveWeaponQuality, type WeaponQualityChances } from './RefiningCraftingRules';

/**
 * These names are keys in the save. After a rename, `readQualityLock` would no longer find the
 * factor in existing saves.
 */
export const REFINING_FACTORS = ['lianqi', 'divineSense', 'fortune', 'furnace', 'groundFire'] as const;

export type RefiningQualityFactors = Record<(typeof REFINING_FACTORS)[number], number>;

/** Refining never fails; the weapon's quality is rolled when the batch starts. */
interface QualityLock extends DoubleYieldLock {
  effectiveLianqi: number | null;
  fortuneSnapshot: number | null;
  furnaceQualityBonus: number | null;
  qualityFactors: RefiningQualityFactors | null;
  qualityChances: WeaponQualityChances | null;
  /**
   * Decided at the start of the batch; delivery uses it without rolling again.
   */
  lockedQuality: WeaponQuality | null;
  qualityRoll: number | null;
  /** Set only by saves from before `qualityChances`. */
  qualityScore: number | null;
}

export type RefiningFurnace = CraftingSlot & QualityLock;

export interface RefiningRoomState extends RoomUpgrade {
  groundFireLevel: number;
  selectedFurnaceId: string;
  furnaces: RefiningFurnace[];
}

/**
 * Shared by new furnaces, idle ones and the craft description, so a field added to `QualityLock`
 * needs its empty value here.
 */
export const NO_QUALITY_LOCK: Readonly<QualityLock> = {
  effectiveLianqi: null,
  fortuneSnapshot: null,
  furnaceQualityBonus: null,
  qualityFactors: null,
  qualityChances: null,
  lockedQuality: null,
  qualityRoll: null,
  doubleYieldChancePercent: null,
  doubleYieldRoll: null,
  qualityScore: null,
};

/**
 * The selected id repeats the slots' prefix by hand; change both together.
 */
export function createInitialRefiningRoomState(): RefiningRoomState {
  return {
    groundFireLevel: 1,
    selectedFurnaceId: 'refining_furnace_1',
    furnaces: createCraftingSlots('refining_furnace_', 2, NO_QUALITY_LOCK),
    ...NO_ROOM_UPGRADE,
  };
}

/** Older saves have a score and no factors; their factors are rebuilt for display by the formula of their time. */
function readQualityLock(stored: Unchecked<RefiningFurnace>, grade: Grade): QualityLock {
  const recipe = getScriptureDefinition(readText(stored.recipeId, null));
  const effectiveLianqi = readNumber(stored.effectiveLianqi, null);
  const fortuneSnapshot = readNumber(stored.fortuneSnapshot, null);
  const qualityScore = readNumber(stored.qualityScore, null);
  // A save without the bonus gets it recalculated from the furnace's and recipe's grades, or 0
  // when the recipe can't be found.
  const furnace = readNumber(
    stored.furnaceQualityBonus,
    recipe ? getRankBonus(getGradeRank(grade), recipe.grade) : 0,
  );
  // Spread below with `groundFire` defaulting to 0, so factors saved without that one are still
  // used and not replaced by the rebuilt ones.
  const factors = readFields(stored.qualityFactors);
  // In the rebuilt factors, a skill of 85 against 60 gives 0.8 * 25 = 20, and a lead beyond 30
  // adds nothing more. A fortune of 80 gives 3, and a missing one counts as 50, which gives 0. A
  // missing quality is derived from the score, if there is one: 85 becomes `upper`.
  return {
    effectiveLianqi,
    fortuneSnapshot,
    furnaceQualityBonus: furnace,
    qualityFactors: readNumbers(
      { ...factors, groundFire: readNumber(factors.groundFire, 0) },
      REFINING_FACTORS,
    ) ?? {
      lianqi: 0.8 * clamp((effectiveLianqi ?? 0) - (recipe?.skillRequirement?.value ?? 0), 0, 30),
      divineSense: 0,
      fortune: clamp(0.1 * ((fortuneSnapshot ?? 50) - 50), -5, 5),
      furnace,
      groundFire: 0,
    },
    qualityChances: readNumbers(stored.qualityChances, WEAPON_QUALITIES),
    lockedQuality: readOneOf(
      stored.lockedQuality,
      WEAPON_QUALITIES,
      qualityScore === null ? null : resolveWeaponQuality(qualityScore),
    ),
    qualityRoll: readNumber(stored.qualityRoll, null),
    doubleYieldChancePercent: readNumber(stored.doubleYieldChancePercent, null),
    doubleYieldRoll: readNumber(stored.doubleYieldRoll, null),
    qualityScore,
  };
}

function normalizeRefiningRoom(value: unknown): RefiningRoomState {
  const stored = readFields<RefiningRoomState>(value);
  const furnaces = readStoredSlots(stored.furnaces, createInitialRefiningRoomState().furnaces, {
    workStatus: 'crafting',
    isBatchValid: isValidTimeRange,
    // Lock data left over in an idle furnace is dropped here.
    readOwnFields: (furnace, isWorking) => {
      // Read before the grade, because the level picks the default: level 1 falls back to the
      // first of `GRADES`.
      const level = readLevel(furnace.level);
      const grade = readOneOf(furnace.grade, GRADES, GRADES[level - 1]);
      return {
        grade,
        level,
        continuousCrafting: Boolean(furnace.continuousCrafting),
        recipeId: readText(furnace.recipeId, null),
        ...(isWorking ? readQualityLock(furnace, grade) : NO_QUALITY_LOCK),
      };
    },
  });
  // The selected id is checked against the furnaces just read, so they have to be ready by now.
  return {
    groundFireLevel: readLevel(stored.groundFireLevel),
    selectedFurnaceId: readSelectedSlotId(stored.selectedFurnaceId, furnaces),
    furnaces,
    ...readRoomUpgrade(stored),
  };
}

/**
 * Adds the room to the save's type from here; the property name has to match the section's `key`.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    refiningRoom: RefiningRoomState;
  }
}

/**
 * The one holder of the room's state, which `REFINING_ROOM` reads through `state`.
 */
export const refiningRoomSection: SaveSection<'refiningRoom', RefiningRoomState> = new SaveSection({
  key: 'refiningRoom',
  create: createInitialRefiningRoomState,
  normalize: normalizeRefiningRoom,
});
