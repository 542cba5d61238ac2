import { isPlainObject } from '../../../base/fields';
import { toWholeNumber } from '../../../base/rounding';
import type { GameSave } from '../GameSave';
import type { FarmlandInheritance } from '../newGame/FarmlandInheritance';
import { parseCheckedObject } from './SaveText';

export const MAX_SAVE_SLOT_COUNT = 6;
const SAVE_SLOT_ID_PREFIX = 'slot_';

export const INDEX_PATH = 'index.json';
/** Where an older version kept its only game; it is read as slot 1 and never written. */
export const LEGACY_SLOT_PATH = 'slots/auto.json';
/** Records of earlier schemas had no sect and no world yet. */
const FIRST_SCHEMA_WITH_WORLD = 4;

/** A game as it is stored, of any schema: only what every version has is certain. */
export type StoredSave = Record<string, unknown> & {
  slotId?: string;
  updatedAt: number;
  setup: Record<string, unknown>;
};

/** What the menu and the founding of a new game need to know of a stored game. It is not migrated. */
export type SaveSummary = Pick<GameSave, 'slotId' | 'createdAt' | 'updatedAt' | 'setup'> &
  Partial<Pick<GameSave, 'time' | 'buildings'>> & { farmlandInheritance?: FarmlandInheritance };

export function summarizeSave(record: SaveSummary | StoredSave): SaveSummary {
  const { slotId, createdAt, updatedAt, setup, time, buildings, farmlandInheritance } = record as SaveSummary;
  return structuredClone({ slotId, createdAt, updatedAt, setup, time, buildings, farmlandInheritance });
}

export interface FarmlandGrant {
  sourceSaveKey: string;
  targetSaveKey: string;
  targetSlotId: string;
}

export interface SlotIndex {
  schemaVersion: number;
  recentSlotId: string | null;
  persistenceRevision?: number;
  farmlandInheritance?: { consumedSourceKeys: string[]; pending?: FarmlandGrant };
}

export function getSlotId(slotNumber: number): string {
  return `${SAVE_SLOT_ID_PREFIX}${slotNumber}`;
}

export const SLOT_NUMBERS: readonly number[] = Array.from({ length: MAX_SAVE_SLOT_COUNT }, (_, i) => i + 1);

export function isKnownSlotId(slotId: unknown): boolean {
  return SLOT_NUMBERS.some(slotNumber => getSlotId(slotNumber) === slotId);
}

export function getSavePath(slotId: string): string {
  return `slots/${slotId}.json`;
}

function isAbsentOr(type: (value: unknown) => boolean, value: unknown): boolean {
  return value === undefined || type(value);
}

/** The record of a slot, or null when the text is damaged or belongs to another slot. */
export function parseSaveContent(
  text: string,
  slotId: string,
  allowsAnotherSlotId = false,
): StoredSave | null {
  const record = parseCheckedObject(text);
  if (!record) return null;
  const isOfSlot = allowsAnotherSlotId || !record.slotId || record.slotId === slotId;
  const mayLackWorld = toWholeNumber(record.schemaVersion) < FIRST_SCHEMA_WITH_WORLD;
  const hasSections =
    isPlainObject(record.setup) &&
    [record.sect, record.world].every(
      section => isPlainObject(section) || (mayLackWorld && section === undefined),
    );
  const isValid =
    isOfSlot &&
    hasSections &&
    Number.isFinite(record.updatedAt) &&
    isAbsentOr(Number.isFinite, record.persistenceRevision);
  return isValid ? (record as StoredSave) : null;
}

export function parseIndexContent(text: string): SlotIndex | null {
  const record = parseCheckedObject(text);
  if (!record || !isAbsentOr(Number.isFinite, record.persistenceRevision)) return null;
  record.recentSlotId ??= null;
  if (record.recentSlotId !== null && !isKnownSlotId(record.recentSlotId)) return null;
  return record as unknown as SlotIndex;
}
