/*
 * Defines the stored form of the affairs and sets them up as the `affairs` section of the save. A
 * loaded value goes through `normalizeAffairs`, which reads it entry by entry and drops what can't
 * be used, so that the repository starts from known kinds, unique ids and one entry for each
 * source. The two constant lists serve both the types and these checks, so a value taken out of
 * them also drops the stored entries that use it.
 */
import {
  isNumber,
  isOneOf,
  omitUndefined,
  readFields,
  readList,
  readNumber,
  readText,
  readWhole,
} from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';

const SOURCE_TYPES = [
  'world_cave',
  'world_secret_realm',
  'world_auction',
  'diplomacy_request',
  'trade_agreement',
  'diplomacy_expedition',
  'wandering_cultivator',
  'wandering_merchant',
  'world_beast_tide',
  'kunlun_tournament',
] as const;
const CATEGORIES = ['guest', 'disciple', 'territory', 'opportunity', 'internal'] as const;

export type AffairSourceType = (typeof SOURCE_TYPES)[number];
export type AffairCategory = (typeof CATEGORIES)[number];

/** Mirrors an open matter that another service owns. */
export interface AffairEntry {
  id: string;
  sourceType: AffairSourceType;
  /** The matter's id in the service that owns it. */
  sourceId: string;
  category: AffairCategory;
  priority: 'normal' | 'urgent';
  /** A pending affair waits for the player's decision. */
  status: 'pending' | 'active';
  createdAtMonth: number;
  expiresAtMonth?: number;
  taskId?: string;
}

export interface SectAffairState {
  entries: AffairEntry[];
  /**
   * The number for the next id, written in base 36: 35 gives `affair_z`, 36 gives `affair_10`.
   */
  sequence: number;
}

export function createInitialSectAffairState(): SectAffairState {
  return { entries: [], sequence: 1 };
}

/**
 * A bad id, source, category, priority or status costs the whole entry. Months are repaired
 * instead: a bad `createdAtMonth` becomes 0, and a bad expiry is left out.
 */
function readEntry(value: unknown): AffairEntry | null {
  const stored = readFields<AffairEntry>(value);
  const isSound =
    typeof stored.id === 'string' &&
    typeof stored.sourceId === 'string' &&
    isOneOf(stored.sourceType, SOURCE_TYPES) &&
    isOneOf(stored.category, CATEGORIES) &&
    isOneOf(stored.priority, ['normal', 'urgent']) &&
    isOneOf(stored.status, ['pending', 'active']);
  if (!isSound) return null;
  return omitUndefined({
    ...(stored as AffairEntry),
    createdAtMonth: Math.max(0, readNumber(stored.createdAtMonth, 0)),
    expiresAtMonth: isNumber(stored.expiresAtMonth) ? Math.max(0, stored.expiresAtMonth) : undefined,
    taskId: readText(stored.taskId, undefined),
  });
}

function normalizeAffairs(value: unknown): SectAffairState {
  const stored = readFields<SectAffairState>(value);
  // Without a list the stored sequence is dropped too, and numbering starts from 1 again.
  if (!Array.isArray(stored.entries)) return createInitialSectAffairState();
  const entries: AffairEntry[] = [];
  for (const entry of readList(stored.entries, readEntry)) {
    // The earlier entry wins, whether the id or the source is repeated.
    const isDuplicate = entries.some(
      ({ id, sourceType, sourceId }) =>
        id === entry.id || (sourceType === entry.sourceType && sourceId === entry.sourceId),
    );
    if (!isDuplicate) entries.push(entry);
  }
  // A stored 3.7 becomes 3. A number that is too low does no harm, since `takeId` skips ids in
  // use.
  return { entries, sequence: readWhole(stored.sequence, 1, 1) };
}

/**
 * The property's name must be the section's `key`.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    affairs: SectAffairState;
  }
}

export const affairSection: SaveSection<'affairs', SectAffairState> = new SaveSection({
  key: 'affairs',
  create: createInitialSectAffairState,
  normalize: normalizeAffairs,
});
