/*
 * Defines the saved state of the wandering cultivators' visits: who is waiting, when the next roll
 * is due and how many rolls have been made. `normalize` repairs each stored field on its own, so
 * one bad value doesn't cost the others.
 */
import { readFields, readWhole } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { each, numbers, shape, texts } from '../../base/shapes';
import { SaveSection } from '../../core/save/SaveSection';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isUsablePerson } from '../../members/npc/isUsablePerson';

export interface WanderingCultivatorArrival {
  id: string;
  createdAtMonth: number;
  /**
   * The first month in which the visitor is no longer there.
   */
  expiresAtMonth: number;
  profile: DiscipleRecord;
}

export interface WanderingCultivatorState {
  /** The visitor who is waiting at the gate. */
  pending: WanderingCultivatorArrival | null;
  nextCheckAtMonth: number;
  /**
   * The number of the next roll, starting at 1; it goes into the seed and into the arrival's id.
   */
  sequence: number;
}

export function createInitialWanderingCultivatorState(currentMonth = 0): WanderingCultivatorState {
  // The first check comes 12 months after the given month, not at once.
  return { pending: null, nextCheckAtMonth: toWholeNumber(currentMonth) + 12, sequence: 1 };
}

/**
 * The profile must pass as a person and also carry a numeric `generationSeed`.
 */
const isUsableArrival = shape<WanderingCultivatorArrival>(
  texts('id'),
  numbers('createdAtMonth', 'expiresAtMonth'),
  each(isUsablePerson, 'profile'),
  each(shape<DiscipleRecord>(numbers('generationSeed')), 'profile'),
);

declare module '../../core/save/GameSave' {
  interface GameSave {
    wanderingCultivators: WanderingCultivatorState;
  }
}

export const wanderingCultivatorSection: SaveSection<'wanderingCultivators', WanderingCultivatorState> =
  new SaveSection({
    key: 'wanderingCultivators',
    create: ({ month }) => createInitialWanderingCultivatorState(month),
    normalize(stored, save) {
      const { pending, nextCheckAtMonth, sequence } = readFields<WanderingCultivatorState>(stored);
      // Supplies a check date counted from the save's own month, for a save that has none.
      const initial = createInitialWanderingCultivatorState(save?.time?.totalMonths);
      return {
        pending: isUsableArrival(pending) ? pending : null,
        nextCheckAtMonth: readWhole(nextCheckAtMonth, initial.nextCheckAtMonth),
        sequence: readWhole(sequence, 1, 1),
      };
    },
  });
