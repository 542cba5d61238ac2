/*
 * Defines what the alchemy room keeps in the save, what a new game puts there and how stored data
 * is read back. On reading, the furnaces are rebuilt first, field by field, and the selected
 * furnace is then read against the resulting list. The outcome of a batch is kept only while that
 * batch is running.
 */
import { readFields, readFlag, readOneOf, readText } from '../../base/fields';
import { GRADES } from '../../base/Grade';
import { SaveSection } from '../../core/save/SaveSection';
import {
  readLevel,
  readRoomUpgrade,
  readSelectedSlotId,
  readStoredSlots,
  readSuccessLock,
} from '../facility/stored/readStoredSlots';
import {
  type CraftingSlot,
  createCraftingSlots,
  NO_ROOM_UPGRADE,
  NO_SUCCESS_LOCK,
  type ProductionProficiencySnapshot,
  type RoomUpgrade,
  type SuccessLock,
} from '../ProductionSlot';

/**
 * The literal names give both the type of the stored factors and the list by which they are read
 * back, so the two cannot drift apart.
 */
export const ALCHEMY_FACTORS = ['dandao', 'divineSense', 'fortune', 'furnace', 'groundFire'] as const;

export type AlchemySuccessFactors = Record<(typeof ALCHEMY_FACTORS)[number], number>;

/** The alchemy room stores two fields of the snapshot under names of its own. */
export interface AlchemyProficiencySnapshot
  extends Omit<ProductionProficiencySnapshot, 'effectiveSkill' | 'requiredSkill'> {
  effectiveDandao: number;
  requiredDandao: number;
}

export type AlchemyFurnace = CraftingSlot<AlchemyProficiencySnapshot> & SuccessLock<AlchemySuccessFactors>;

export interface AlchemyRoomState extends RoomUpgrade {
  groundFireLevel: number;
  selectedFurnaceId: string;
  furnaces: AlchemyFurnace[];
}

/**
 * Of the 15 furnaces the first is built and the first two are unlocked. The selected id has to
 * match the prefix plus a slot number.
 */
export function createInitialAlchemyRoomState(): AlchemyRoomState {
  return {
    groundFireLevel: 1,
    selectedFurnaceId: 'alchemy_furnace_1',
    furnaces: createCraftingSlots('alchemy_furnace_', 2, NO_SUCCESS_LOCK),
    ...NO_ROOM_UPGRADE,
  };
}

function normalizeAlchemyRoom(value: unknown): AlchemyRoomState {
  const stored = readFields<AlchemyRoomState>(value);
  const furnaces = readStoredSlots(stored.furnaces, createInitialAlchemyRoomState().furnaces, {
    workStatus: 'crafting',
    snapshotSkillFields: ['effectiveDandao', 'requiredDandao'],
    // A furnace that is not working has its lock read from an empty object, which drops outcome
    // values left over in the save.
    readOwnFields: (furnace, isWorking) => ({
      grade: readOneOf(furnace.grade, GRADES, 'common'),
      level: readLevel(furnace.level),
      continuousCrafting: readFlag(furnace.continuousCrafting),
      recipeId: readText(furnace.recipeId, null),
      ...readSuccessLock(isWorking ? furnace : {}, ALCHEMY_FACTORS),
    }),
  });
  return {
    groundFireLevel: readLevel(stored.groundFireLevel),
    selectedFurnaceId: readSelectedSlotId(stored.selectedFurnaceId, furnaces),
    furnaces,
    ...readRoomUpgrade(stored),
  };
}

/**
 * Merges the section into the type of the save; the property name must equal the section's key.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    alchemyRoom: AlchemyRoomState;
  }
}

export const alchemyRoomSection: SaveSection<'alchemyRoom', AlchemyRoomState> = new SaveSection({
  key: 'alchemyRoom',
  create: createInitialAlchemyRoomState,
  normalize: normalizeAlchemyRoom,
});
