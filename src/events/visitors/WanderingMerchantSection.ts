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

export const wanderingMerchantSection: SaveSection<'wanderingMerchant', WanderingMerchantState> =
  new SaveSection({
    key: 'wanderingMerchant',
    // Not built yet: seeding from the record. Month 12 before any visit is the stored mark for "not scheduled".
    create: () => ({ nextArrivalMonth: 12, randomState: 1, visitSerial: 0, noticeAcknowledged: true }),
  });
