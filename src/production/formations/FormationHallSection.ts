/*
 * Defines the saved state of the formation hall and registers it as a section of the game save. A
 * fresh state comes from the create function, while a stored value goes through the normalizer,
 * which rebuilds the level and the desks field by field.
 */
import { readFields } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';
import { readDeskHall } from '../facility/stored/readDeskHall';
import { readLevel, readSuccessLock } from '../facility/stored/readStoredSlots';
import { type CraftingSlot, createCraftingSlots, NO_SUCCESS_LOCK, type SuccessLock } from '../ProductionSlot';

/**
 * The factor type, the locking of a batch and the reading of saves all share this list, so a
 * changed name also changes which stored factors are recognised.
 */
export const FORMATION_FACTORS = ['zhenfa', 'divineSense', 'fortune', 'desk', 'hall'] as const;

export type FormationSuccessFactors = Record<(typeof FORMATION_FACTORS)[number], number>;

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

/**
 * A desk that isn't working passes an empty object to the lock reader, so a leftover lock isn't
 * carried over. The double yield fields come after the spread and therefore win over whatever it
 * holds.
 */
function normalizeFormationHall(value: unknown): FormationHallState {
  return {
    formationLevel: readLevel(readFields(value).formationLevel),
    ...readDeskHall<SuccessLock<FormationSuccessFactors>>(
      value,
      createInitialFormationHallState().desks,
      (desk, isWorking) => ({
        ...readSuccessLock(isWorking ? desk : {}, FORMATION_FACTORS),
        // Plates have no double yield: a batch locks a chance of 0.
        doubleYieldChancePercent: isWorking && desk.doubleYieldChancePercent === 0 ? 0 : null,
        doubleYieldRoll: null,
      }),
    ),
  };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    formationHall: FormationHallState;
  }
}

export const formationHallSection: SaveSection<'formationHall', FormationHallState> = new SaveSection({
  key: 'formationHall',
  create: createInitialFormationHallState,
  normalize: normalizeFormationHall,
});
