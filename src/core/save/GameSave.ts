import { Time } from '../../engine/Time';
import type { StartSetupRecord } from './StartSetupData';
import { GAME_SAVE_SCHEMA_VERSION, PLAYER_INITIAL_ROSTER_VERSION } from './saveVersions';
import { type listOptionalSections, listSections } from './sectionTable';

interface SaveHeader {
  schemaVersion: number;
  initialRosterVersion: number;
  testDataGrantVersion: number;
  slotId: string;
  /** Wall-clock milliseconds, like `updatedAt`. */
  createdAt: number;
  updatedAt: number;
  /** Counts the writes; absent until the first one. */
  persistenceRevision?: number;
  /** The checksum of the text that was written last. */
  persistenceChecksum?: string;
  /** Set by the migration once it has capped the stored attributes. */
  attributeCapVersion?: number;
  /** The founding choices, from which the sections of a new game are created. */
  setup: StartSetupRecord;
}

type StatesOf<Table extends () => readonly { key: string; state: unknown }[]> = {
  [Section in ReturnType<Table>[number] as Section['key']]: Section['state'];
};

/** The whole state of one game: a header, and one field for each line of `sectionTable.ts`. */
export interface GameSave
  extends SaveHeader,
    StatesOf<typeof listSections>,
    Partial<StatesOf<typeof listOptionalSections>> {}

/** A new game: the same founding choices and seed always give the same record, apart from its two dates. */
export function createInitialGameSave(setup: StartSetupRecord, slotId: string): GameSave {
  const now = Time.wallNow();
  const header: SaveHeader = {
    schemaVersion: GAME_SAVE_SCHEMA_VERSION,
    initialRosterVersion: PLAYER_INITIAL_ROSTER_VERSION,
    testDataGrantVersion: 0,
    slotId,
    createdAt: now,
    updatedAt: now,
    setup,
  };
  const sections = listSections().map(section => [section.key, section.create({ setup, month: 0 })]);
  return { ...header, ...Object.fromEntries(sections) };
}
