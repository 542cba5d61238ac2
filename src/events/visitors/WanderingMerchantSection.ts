import { isNumber, readFields, readFlag, readWhole } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';

export interface WanderingMerchantState {
  nextArrivalMonth: number;
  /** The state of a linear congruential generator. */
  randomState: number;
  /** Counts the visits begun so far. */
  visitSerial: number;
  noticeAcknowledged: boolean;
  /** Set, like `leavesAtMonth`, only during a visit. */
  arrivedAtMonth?: number;
  leavesAtMonth?: number;
}

/** The state of a new game. The service seeds and schedules it when it first runs. */
export const UNSCHEDULED = {
  nextArrivalMonth: 12,
  randomState: 1,
  visitSerial: 0,
  noticeAcknowledged: true,
} as const;

declare module '../../core/save/GameSave' {
  interface GameSave {
    wanderingMerchant?: WanderingMerchantState;
  }
}

export const wanderingMerchantSection: SaveSection<'wanderingMerchant', WanderingMerchantState> =
  new SaveSection<'wanderingMerchant', WanderingMerchantState>({
    key: 'wanderingMerchant',
    create: () => ({ ...UNSCHEDULED }),
    normalize(stored) {
      const fields = readFields<WanderingMerchantState>(stored);
      const { arrivedAtMonth, leavesAtMonth } = fields;
      return {
        nextArrivalMonth: readWhole(fields.nextArrivalMonth, UNSCHEDULED.nextArrivalMonth),
        randomState: readWhole(fields.randomState, UNSCHEDULED.randomState) >>> 0,
        visitSerial: readWhole(fields.visitSerial, 0),
        noticeAcknowledged: readFlag(fields.noticeAcknowledged, true),
        ...(isNumber(arrivedAtMonth) && isNumber(leavesAtMonth) && { arrivedAtMonth, leavesAtMonth }),
      };
    },
  });
