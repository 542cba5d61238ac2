/*
 * Defines what the garden stores in a save and how it is read back. A new game takes the initial
 * state, while stored data goes through `normalizeHerbGarden`, which uses the initial fields as
 * its pattern. Other code reads and changes the state through `herbGardenSection`.
 */
import { isNumber, readFields, readFlag, readText } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';
import { readLevel, readRoomUpgrade, readStoredSlots } from '../facility/stored/readStoredSlots';
import {
  createSlots,
  NO_ROOM_UPGRADE,
  NO_SLOT_ACTIVITY,
  type ProductionSlot,
  type RoomUpgrade,
} from '../ProductionSlot';

/** The size of one harvest and its terms. */
export interface HerbYield {
  fieldBonus: number;
  yaodaoBonus: number;
  divineSenseBonus: number;
  fortuneBonus: number;
  /**
   * Already limited to the range from 0 to 100.
   */
  talentPercent: number;
  talentBonus: number;
  /**
   * The sum of the four bonuses plus `talentBonus`, but at least 1.
   */
  total: number;
}

export interface HerbField extends ProductionSlot<'growing'> {
  continuousPlanting: boolean;
  herbItemId: string | null;
  /** Decided at planting. A `base` other than 0 marks a yield from an older formula. */
  lockedYield: (HerbYield & { base: number }) | null;
}

export interface HerbGardenState extends RoomUpgrade {
  selectedFieldId: string;
  automaticPlanting: boolean;
  fields: HerbField[];
}

/**
 * Fields 1 and 2 start built. Field 3 is unlocked but still has to be built, and later ones are
 * locked as well.
 */
export function createInitialHerbGardenState(): HerbGardenState {
  return {
    selectedFieldId: 'herb_field_1',
    automaticPlanting: false,
    fields: createSlots(slotNumber => ({
      id: `herb_field_${slotNumber}`,
      built: slotNumber <= 2,
      unlocked: slotNumber <= 3,
      level: 1,
      status: 'idle',
      continuousPlanting: false,
      herbItemId: null,
      ...NO_SLOT_ACTIVITY,
      lockedYield: null,
    })),
    ...NO_ROOM_UPGRADE,
  };
}

function normalizeHerbGarden(value: unknown): HerbGardenState {
  const stored = readFields<HerbGardenState>(value);
  const fields = readStoredSlots(stored.fields, createInitialHerbGardenState().fields, {
    workStatus: 'growing',
    // A lock is kept only for a field still at work and with a numeric total, the one number that
    // delivery reads. Otherwise it becomes null, so an idle field carries no old yield.
    readOwnFields: (field, isWorking) => ({
      level: readLevel(field.level),
      continuousPlanting: Boolean(field.continuousPlanting),
      herbItemId: readText(field.herbItemId, null),
      lockedYield:
        isWorking && isNumber(readFields(field.lockedYield).total)
          ? (field.lockedYield as HerbField['lockedYield'])
          : null,
    }),
  });
  // A stored selection that matches no field falls back to the first one, so the list of fields
  // must not be empty.
  return {
    selectedFieldId: (fields.find(({ id }) => id === stored.selectedFieldId) ?? fields[0]).id,
    automaticPlanting: readFlag(stored.automaticPlanting),
    fields,
    ...readRoomUpgrade(stored),
  };
}

/**
 * Adds the section's key to the type of the save, so that `herbGarden` is typed there without the
 * core naming the garden.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    herbGarden: HerbGardenState;
  }
}

export const herbGardenSection: SaveSection<'herbGarden', HerbGardenState> = new SaveSection({
  key: 'herbGarden',
  create: createInitialHerbGardenState,
  normalize: normalizeHerbGarden,
});
