import type { StartSetupRecord } from './StartSetupData';

/** The whole state of one game: this header, and a field for each section, which the section's own file adds. */
export interface GameSave {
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
