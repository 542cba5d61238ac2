/*
 * Gives the shapes and starting states of the production rooms, the slot platforms and the
 * training facilities. A room's factory calls `createPlaces`, which numbers the places from 1 and
 * has a callback fill in each one. Place ids consist of a prefix and that number, and the selected
 * id of a new room names its first place, so the two strings must change together. The exported
 * factories build new objects on each call, so games don't share places or lists.
 */
import type { Grade } from '../../../catalogs/Grade';
import type { PeakId } from './SectSection';

/** Every workshop and the garden have this many places, most of them built in the course of the game. */
const WORK_PLACE_COUNT = 15;

/**
 * Only a label for the reader: it marks a point in game time, while the compiler accepts any
 * number. A duration such as `repairMonthsRemaining` stays a plain `number`.
 */
type Month = number;

/** What a furnace, a desk and a field have in common. */
interface WorkPlaceBase {
  id: string;
  /**
   * Independent of `unlocked`: in a new game, some places are unlocked but not yet built.
   */
  built: boolean;
  unlocked: boolean;
  level: number;
  status: string;
  /**
   * Null means that nobody is assigned. Compare with null instead of testing for truth, since 0 is
   * also a number that the type allows.
   */
  discipleRosterIndex: number | null;
  /**
   * Construction, upgrade and work each have their own pair of start and completion months, so one
   * can be cleared without touching the others.
   */
  constructionStartedAtMonth: Month | null;
  constructionCompletesAtMonth: Month | null;
  upgradeTargetLevel: number | null;
  upgradeStartedAtMonth: Month | null;
  upgradeCompletesAtMonth: Month | null;
  startedAtMonth: Month | null;
  completesAtMonth: Month | null;
}

interface CraftingPlaceBase extends WorkPlaceBase {
  grade: Grade;
  continuousCrafting: boolean;
  recipeId: string | null;
}

/** A furnace of the alchemy room, a desk of the talisman hall or the formation hall. */
export interface CraftingPlace extends CraftingPlaceBase {
  /**
   * This and the fields below are null in a new place, which differs from a chance or a roll of 0.
   */
  successChancePercent: number | null;
  successFactors: Record<string, unknown> | null;
  successRoll: number | null;
  doubleYieldChancePercent: number | null;
  doubleYieldRoll: number | null;
}

/**
 * Extends the common base rather than `CraftingPlace`, because it holds quality values in place of
 * the success values. Only the two double yield fields occur in both.
 */
export interface RefiningFurnace extends CraftingPlaceBase {
  effectiveLianqi: number | null;
  fortuneSnapshot: number | null;
  furnaceQualityBonus: number | null;
  qualityFactors: Record<string, unknown> | null;
  qualityChances: Record<string, number> | null;
  lockedQuality: string | null;
  qualityRoll: number | null;
  doubleYieldChancePercent: number | null;
  doubleYieldRoll: number | null;
  qualityScore: number | null;
}

export interface HerbField extends WorkPlaceBase {
  continuousPlanting: boolean;
  herbItemId: string | null;
  lockedYield: number | null;
}

/**
 * Concerns the room as a whole. The prefix keeps these fields apart from the `upgrade` fields that
 * each place in the room has for itself.
 */
interface RoomUpgrade {
  roomUpgradeTargetLevel: number | null;
  roomUpgradeStartedAtMonth: Month | null;
  roomUpgradeCompletesAtMonth: Month | null;
}

export interface AlchemyRoomState extends RoomUpgrade {
  groundFireLevel: number;
  /**
   * Refers to an entry of `furnaces` by its `id`, not by its position in the list.
   */
  selectedFurnaceId: string;
  furnaces: CraftingPlace[];
}

export interface RefiningRoomState extends RoomUpgrade {
  groundFireLevel: number;
  selectedFurnaceId: string;
  furnaces: RefiningFurnace[];
}

/**
 * Unlike the alchemy and refining rooms, this hall and the formation hall have a level but no
 * fields for a room upgrade under way.
 */
export interface TalismanHallState {
  auraLevel: number;
  selectedDeskId: string;
  desks: CraftingPlace[];
}

export interface FormationHallState {
  formationLevel: number;
  selectedDeskId: string;
  desks: CraftingPlace[];
}

export interface HerbGardenState extends RoomUpgrade {
  selectedFieldId: string;
  automaticPlanting: boolean;
  fields: HerbField[];
}

export interface TalismanSacrificeSlot {
  id: string;
  talismanProductId: string | null;
  continuousSacrifice: boolean;
  startedAtMonth: Month | null;
  expiresAtMonth: Month | null;
  lockedEffectKind: string | null;
  lockedEffectPercent: number | null;
  lockedGrade: Grade | null;
}

export interface TalismanSacrificePlatformState {
  selectedSlotId: string;
  slots: TalismanSacrificeSlot[];
}

export interface MountainGuardArraySlot {
  id: string;
  arrayPlateInstanceId: string | null;
  repairMonthsRemaining: number;
}

export interface MountainGuardArrayNexusState {
  selectedSlotId: string;
  /**
   * Can be null, whereas `selectedSlotId` is always a string: a slot may be selected while none is
   * active.
   */
  activeSlotId: string | null;
  underAttack: boolean;
  slots: MountainGuardArraySlot[];
}

export interface TrainingGroundAutomaticSettings {
  enabled: boolean;
  peaks: PeakId[];
  order: string;
  priorityRosterIndices: number[];
  excludedRosterIndices: number[];
}

export interface TrainingGroundState {
  members: Record<string, unknown>;
  automatic: TrainingGroundAutomaticSettings;
}

export interface DianjiangPlatformState {
  sequence: number;
  presets: unknown[];
}

/** Of a place where nobody works and nothing is being built. */
const NOTHING_UNDER_WAY = {
  discipleRosterIndex: null,
  constructionStartedAtMonth: null,
  constructionCompletesAtMonth: null,
  upgradeTargetLevel: null,
  upgradeStartedAtMonth: null,
  upgradeCompletesAtMonth: null,
  startedAtMonth: null,
  completesAtMonth: null,
} as const;

/**
 * The callback gets numbers from 1 to `count`, not indices from 0, as the ids and the limits for
 * built and unlocked places rely on it. It runs once per place, so each place is an object of its
 * own.
 */
function createPlaces<Place>(count: number, create: (number: number) => Place): Place[] {
  return Array.from({ length: count }, (_, index) => create(index + 1));
}

/**
 * The spread copies the shared constant into the new object. As it holds nothing but nulls, a
 * later change to one place can't reach another.
 */
function createCraftingPlaceBase(id: string, built: boolean, unlocked: boolean): CraftingPlaceBase {
  return {
    id,
    built,
    unlocked,
    grade: 'common',
    level: 1,
    status: 'idle',
    continuousCrafting: false,
    recipeId: null,
    ...NOTHING_UNDER_WAY,
  };
}

/**
 * Only the first place is built. With `talisman_desk_` and 3, desk 1 is built and unlocked, desks
 * 2 and 3 are unlocked only, and desks 4 to 15 are neither.
 */
function createCraftingPlaces(idPrefix: string, unlockedCount: number): CraftingPlace[] {
  return createPlaces(WORK_PLACE_COUNT, number => ({
    ...createCraftingPlaceBase(`${idPrefix}${number}`, number === 1, number <= unlockedCount),
    successChancePercent: null,
    successFactors: null,
    successRoll: null,
    doubleYieldChancePercent: null,
    doubleYieldRoll: null,
  }));
}

function createNoRoomUpgrade(): RoomUpgrade {
  return { roomUpgradeTargetLevel: null, roomUpgradeStartedAtMonth: null, roomUpgradeCompletesAtMonth: null };
}

/**
 * Furnace 1 is ready for use and furnace 2 is unlocked but not built; the other 13 are locked.
 */
export function createInitialAlchemyRoomState(): AlchemyRoomState {
  return {
    groundFireLevel: 1,
    selectedFurnaceId: 'alchemy_furnace_1',
    furnaces: createCraftingPlaces('alchemy_furnace_', 2),
    ...createNoRoomUpgrade(),
  };
}

/**
 * Can't use `createCraftingPlaces`, which would add success fields that a `RefiningFurnace` lacks.
 * It builds on the same base, with the same limits as the alchemy room.
 */
export function createInitialRefiningRoomState(): RefiningRoomState {
  return {
    groundFireLevel: 1,
    selectedFurnaceId: 'refining_furnace_1',
    furnaces: createPlaces(WORK_PLACE_COUNT, number => ({
      ...createCraftingPlaceBase(`refining_furnace_${number}`, number === 1, number <= 2),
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
    })),
    ...createNoRoomUpgrade(),
  };
}

export function createInitialTalismanHallState(): TalismanHallState {
  return {
    auraLevel: 1,
    selectedDeskId: 'talisman_desk_1',
    desks: createCraftingPlaces('talisman_desk_', 3),
  };
}

export function createInitialFormationHallState(): FormationHallState {
  return {
    formationLevel: 1,
    selectedDeskId: 'formation_desk_1',
    desks: createCraftingPlaces('formation_desk_', 3),
  };
}

/**
 * Starts with more than the workshops: fields 1 and 2 are built, field 3 is only unlocked, and
 * fields 4 to 15 are neither. The fields are written out here because the crafting base would
 * bring in a grade and a recipe.
 */
export function createInitialHerbGardenState(): HerbGardenState {
  return {
    selectedFieldId: 'herb_field_1',
    automaticPlanting: false,
    fields: createPlaces(WORK_PLACE_COUNT, number => ({
      id: `herb_field_${number}`,
      built: number <= 2,
      unlocked: number <= 3,
      level: 1,
      status: 'idle',
      continuousPlanting: false,
      herbItemId: null,
      ...NOTHING_UNDER_WAY,
      lockedYield: null,
    })),
    ...createNoRoomUpgrade(),
  };
}

/**
 * These slots have no built or unlocked flag, so all four exist from the start, each of them
 * empty.
 */
export function createInitialTalismanSacrificePlatformState(): TalismanSacrificePlatformState {
  return {
    selectedSlotId: 'talisman_sacrifice_slot_1',
    slots: createPlaces(4, number => ({
      id: `talisman_sacrifice_slot_${number}`,
      talismanProductId: null,
      continuousSacrifice: false,
      startedAtMonth: null,
      expiresAtMonth: null,
      lockedEffectKind: null,
      lockedEffectPercent: null,
      lockedGrade: null,
    })),
  };
}

/**
 * The first slot is selected but none is active, and no slot holds an array plate or has repair
 * months left.
 */
export function createInitialMountainGuardArrayNexusState(): MountainGuardArrayNexusState {
  return {
    selectedSlotId: 'mountain_guard_array_slot_1',
    activeSlotId: null,
    underAttack: false,
    slots: createPlaces(4, number => ({
      id: `mountain_guard_array_slot_${number}`,
      arrayPlateInstanceId: null,
      repairMonthsRemaining: 0,
    })),
  };
}

/**
 * Switched off at first, but one peak and an order are already set, so enabling it doesn't start
 * from an empty choice of peaks.
 */
export function createInitialTrainingGroundAutomaticSettings(): TrainingGroundAutomaticSettings {
  return {
    enabled: false,
    peaks: ['wu'],
    order: 'wudao_high',
    priorityRosterIndices: [],
    excludedRosterIndices: [],
  };
}

/**
 * `members` is a record with string keys, while the two lists in the automatic settings hold
 * roster indices as numbers.
 */
export function createInitialTrainingGroundState(): TrainingGroundState {
  return { members: {}, automatic: createInitialTrainingGroundAutomaticSettings() };
}

export function createInitialDianjiangPlatformState(): DianjiangPlatformState {
  return { sequence: 1, presets: [] };
}
