/*
 * Defines the shape of the event log in a save, the log of a new game and the repair of a stored
 * one. `recordSection` ties them together: `create` makes the first log from the save's setup, and
 * `normalize` passes each stored list through `readEntries` and `readEntry`. Damaged entries are
 * dropped one by one, so a single bad entry doesn't cost the player the log.
 */
import { isNumber, isOneOf, readFields, readList, readObject } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../save/SaveSection';
import { isRecordCode } from './recordTexts';

export type RecordTab = 'recent' | 'major';
/**
 * Serves as type and as check on loading: stored entries of a category that is removed here are
 * dropped.
 */
const CATEGORIES = ['shanmen', 'disciple', 'affair', 'economy', 'force'] as const;
export type RecordCategory = (typeof CATEGORIES)[number];

/**
 * Applies when an entry is added and again when a log is loaded, so a lowered limit also shortens
 * existing logs.
 */
export const RECORD_LOG_LIMITS: Readonly<Record<RecordTab, number>> = { recent: 200, major: 200 };

/** One logged event. Its text is built from the code and arguments when it is shown. */
export interface RecordEntry {
  id: string;
  tab: RecordTab;
  category: RecordCategory;
  totalMonths: number;
  code: string;
  /**
   * Their order has a meaning for each code, since the text is formatted from them by position.
   */
  args: string[];
}

/**
 * Both lists run from oldest to newest; trimming relies on it. `sequence` is the next number to
 * try for an id, shared by both.
 */
export interface RecordLogState {
  recent: RecordEntry[];
  major: RecordEntry[];
  sequence: number;
}

/** An empty log, or one with the founding entry when a sect name is given. */
export function createInitialRecordLogState(setup?: { sectName?: string } | null): RecordLogState {
  const sectName = typeof setup?.sectName === 'string' ? setup.sectName.trim() : '';
  // A name of nothing but spaces counts as none. Number 1 is still free here, whereas the founding
  // entry below uses it and the sequence starts at 2.
  if (!sectName) return { recent: [], major: [], sequence: 1 };
  return {
    recent: [],
    major: [
      {
        id: 'record_1',
        tab: 'major',
        category: 'shanmen',
        totalMonths: 0,
        code: 'sect_founded',
        args: [sectName],
      },
    ],
    sequence: 2,
  };
}

/**
 * Gives null for an entry that can't be shown or identified. The tab comes from the list being
 * read, not from the stored entry, so the two can't disagree.
 */
function readEntry(stored: unknown, tab: RecordTab): RecordEntry | null {
  const { id, category, totalMonths, code, args } = readFields<RecordEntry>(stored);
  if (typeof id !== 'string' || !isOneOf(category, CATEGORIES)) return null;
  if (!isRecordCode(code) || !isNumber(totalMonths)) return null;
  return { id, tab, category, totalMonths: toWholeNumber(totalMonths), code, args: readList(args, String) };
}

function readEntries(stored: unknown, tab: RecordTab): RecordEntry[] {
  // Cuts after the damaged entries are gone, so they take no places from valid ones. The newest
  // are at the end and are kept.
  return readList(stored, entry => readEntry(entry, tab)).slice(-RECORD_LOG_LIMITS[tab]);
}

declare module '../save/GameSave' {
  interface GameSave {
    records: RecordLogState;
  }
}

export const recordSection: SaveSection<'records', RecordLogState> = new SaveSection({
  key: 'records',
  create: ({ setup }) => createInitialRecordLogState(setup),
  normalize: stored =>
    readObject<RecordLogState>(stored, {
      recent: entries => readEntries(entries, 'recent'),
      major: entries => readEntries(entries, 'major'),
      // Starting again from 1 is harmless, as `RecordRepository` skips ids in use.
      sequence: sequence => toWholeNumber(sequence, 1),
    }),
});
