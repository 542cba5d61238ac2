import { SaveSection } from '../../core/save/SaveSection';
import {
  type CraftingSlot,
  createCraftingSlots,
  NO_ROOM_UPGRADE,
  NO_SUCCESS_LOCK,
  type ProductionProficiencySnapshot,
  type RoomUpgrade,
  type SuccessLock,
} from '../ProductionSlot';

export type AlchemySuccessFactors = Record<
  'dandao' | 'divineSense' | 'fortune' | 'furnace' | 'groundFire',
  number
>;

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

export function createInitialAlchemyRoomState(): AlchemyRoomState {
  return {
    groundFireLevel: 1,
    selectedFurnaceId: 'alchemy_furnace_1',
    furnaces: createCraftingSlots('alchemy_furnace_', 2, NO_SUCCESS_LOCK),
    ...NO_ROOM_UPGRADE,
  };
}

export const alchemyRoomSection: SaveSection<'alchemyRoom', AlchemyRoomState> = new SaveSection({
  key: 'alchemyRoom',
  create: createInitialAlchemyRoomState,
});
