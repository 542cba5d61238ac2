import { SaveSection } from '../../core/save/SaveSection';
import { type CraftingSlot, createCraftingSlots, NO_SUCCESS_LOCK, type SuccessLock } from '../ProductionSlot';

export type TalismanSuccessFactors = Record<'fulu' | 'divineSense' | 'fortune' | 'desk' | 'aura', number>;

export type TalismanDesk = CraftingSlot & SuccessLock<TalismanSuccessFactors>;

export interface TalismanHallState {
  auraLevel: number;
  selectedDeskId: string;
  desks: TalismanDesk[];
}

export function createInitialTalismanHallState(): TalismanHallState {
  return {
    auraLevel: 1,
    selectedDeskId: 'talisman_desk_1',
    desks: createCraftingSlots('talisman_desk_', 3, NO_SUCCESS_LOCK),
  };
}

export const talismanHallSection: SaveSection<'talismanHall', TalismanHallState> = new SaveSection({
  key: 'talismanHall',
  create: createInitialTalismanHallState,
});
