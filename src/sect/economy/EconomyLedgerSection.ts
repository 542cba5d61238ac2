/*
 * Keeps the month and population of the latest economy summary in the save, so that
 * EconomyLedgerService can tell after a reload when the next one is due.
 */
import { isNumber, readObject } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';

/** The last economy summary written to the event log; empty before the first. */
export interface EconomyLedgerState {
  lastRecordMonth?: number;
  lastRecordPopulation?: number;
}

/**
 * Anything but a number stays undefined: a 0 would pass for a summary written in month 0 and put
 * off the first real one.
 */
const readOptional = (value: unknown) => (isNumber(value) ? toWholeNumber(value) : undefined);

declare module '../../core/save/GameSave' {
  interface GameSave {
    economyLedger: EconomyLedgerState;
  }
}

export const economyLedgerSection: SaveSection<'economyLedger', EconomyLedgerState> = new SaveSection({
  key: 'economyLedger',
  create: () => ({}),
  normalize: stored =>
    readObject<EconomyLedgerState>(stored, {
      lastRecordMonth: readOptional,
      lastRecordPopulation: readOptional,
    }),
});
