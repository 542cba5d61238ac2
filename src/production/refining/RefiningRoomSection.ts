import type { WeaponQuality } from '../../catalogs/instances/EquipmentInstanceTypes';
import { SaveSection } from '../../core/save/SaveSection';
import {
  type CraftingSlot,
  createCraftingSlots,
  type DoubleYieldLock,
  NO_ROOM_UPGRADE,
  type RoomUpgrade,
} from '../ProductionSlot';

export type RefiningQualityFactors = Record<
  'lianqi' | 'divineSense' | 'fortune' | 'furnace' | 'groundFire',
  number
>;

/** Percentages that add up to 100. */
export type WeaponQualityChances = Record<WeaponQuality, number>;

/** Refining never fails; the weapon's quality is rolled when the batch starts. */
export interface RefiningFurnace extends CraftingSlot, DoubleYieldLock {
  effectiveLianqi: number | null;
  fortuneSnapshot: number | null;
  furnaceQualityBonus: number | null;
  qualityFactors: RefiningQualityFactors | null;
  qualityChances: WeaponQualityChances | null;
  lockedQuality: WeaponQuality | null;
  qualityRoll: number | null;
  /** Set only by saves from before `qualityChances`. */
  qualityScore: number | null;
}

export interface RefiningRoomState extends RoomUpgrade {
  groundFireLevel: number;
  selectedFurnaceId: string;
  furnaces: RefiningFurnace[];
}

export function createInitialRefiningRoomState(): RefiningRoomState {
  return {
    groundFireLevel: 1,
    selectedFurnaceId: 'refining_furnace_1',
    furnaces: createCraftingSlots('refining_furnace_', 2, {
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
    }),
    ...NO_ROOM_UPGRADE,
  };
}

export const refiningRoomSection: SaveSection<'refiningRoom', RefiningRoomState> = new SaveSection({
  key: 'refiningRoom',
  create: createInitialRefiningRoomState,
});
