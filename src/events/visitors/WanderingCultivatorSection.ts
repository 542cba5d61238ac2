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

export const wanderingCultivatorSection: SaveSection<'wanderingCultivators', WanderingCultivatorState> =
  new SaveSection({
    key: 'wanderingCultivators',
    create: ({ month }) => createInitialWanderingCultivatorState(month),
  });
