import { isNumber, readFields, readWhole } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import type { DiscipleRecord } from '../../members/DiscipleRecord';

export interface WanderingCultivatorArrival {
  id: string;
  createdAtMonth: number;
  expiresAtMonth: number;
  profile: DiscipleRecord;
}

export interface WanderingCultivatorState {
  /** The visitor who is waiting at the gate. */
  pending: WanderingCultivatorArrival | null;
  nextCheckAtMonth: number;
  sequence: number;
}

export function createInitialWanderingCultivatorState(currentMonth = 0): WanderingCultivatorState {
  return { pending: null, nextCheckAtMonth: toWholeNumber(currentMonth) + 12, sequence: 1 };
}

function isUsableArrival(stored: unknown): stored is WanderingCultivatorArrival {
  const { id, createdAtMonth, expiresAtMonth, profile } = readFields<WanderingCultivatorArrival>(stored);
  const { id: memberId, name, generationSeed } = readFields<DiscipleRecord>(profile);
  return (
    [id, memberId, name].every(text => typeof text === 'string') &&
    [createdAtMonth, expiresAtMonth, generationSeed].every(isNumber)
  );
}

export const wanderingCultivatorSection: SaveSection<'wanderingCultivators', WanderingCultivatorState> =
  new SaveSection({
    key: 'wanderingCultivators',
    create: ({ month }) => createInitialWanderingCultivatorState(month),
    normalize(stored, save) {
      const { pending, nextCheckAtMonth, sequence } = readFields<WanderingCultivatorState>(stored);
      const initial = createInitialWanderingCultivatorState(save?.time?.totalMonths);
      return {
        pending: isUsableArrival(pending) ? pending : null,
        nextCheckAtMonth: readWhole(nextCheckAtMonth, initial.nextCheckAtMonth),
        sequence: readWhole(sequence, 1, 1),
      };
    },
  });
