import { SaveSection } from '../../core/save/SaveSection';
import { type CraftingSlot, createCraftingSlots, NO_SUCCESS_LOCK, type SuccessLock } from '../ProductionSlot';

export type FormationSuccessFactors = Record<'zhenfa' | 'divineSense' | 'fortune' | 'desk' | 'hall', number>;

export type FormationDesk = CraftingSlot & SuccessLock<FormationSuccessFactors>;

export interface FormationHallState {
  formationLevel: number;
  selectedDeskId: string;
  desks: FormationDesk[];
}

export function createInitialFormationHallState(): FormationHallState {
  return {
    formationLevel: 1,
    selectedDeskId: 'formation_desk_1',
    desks: createCraftingSlots('formation_desk_', 3, NO_SUCCESS_LOCK),
  };
}

export const formationHallSection: SaveSection<'formationHall', FormationHallState> = new SaveSection({
  key: 'formationHall',
  create: createInitialFormationHallState,
});
