import { SaveSection } from '../../core/save/SaveSection';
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
  talentPercent: number;
  talentBonus: number;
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

export const herbGardenSection: SaveSection<'herbGarden', HerbGardenState> = new SaveSection({
  key: 'herbGarden',
  create: createInitialHerbGardenState,
});
