import { SaveSection } from '../../core/save/SaveSection';

/** The last economy summary written to the event log; empty before the first. */
export interface EconomyLedgerState {
  lastRecordMonth?: number;
  lastRecordPopulation?: number;
}

export const economyLedgerSection: SaveSection<'economyLedger', EconomyLedgerState> = new SaveSection({
  key: 'economyLedger',
  create: () => ({}),
});
