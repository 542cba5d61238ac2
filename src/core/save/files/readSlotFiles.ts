import { toWholeNumber } from '../../../base/rounding';
import { getBackupPath, getTemporaryPath, type TextStorageDriver } from '../../storage/TextStorageDriver';
import { SaveLoadError } from '../SaveLoadError';
import { readStoredText } from './readStoredText';
import { getSavePath, getSlotId, LEGACY_SLOT_PATH, parseSaveContent, type StoredSave } from './SaveSlots';
import { getTextMark } from './SaveText';
import type { LeavingDelta } from './SlotNotes';
import type { SlotSighting } from './SlotSession';
import { applyTextDelta } from './TextDelta';

interface Candidate<Value> {
  sourcePath: string;
  text: string;
  value: Value;
  /** The text of a state that no file holds yet; `text` is then that of the file it builds on. */
  rebuiltText?: string;
}

export interface StoredSlot {
  record: StoredSave;
  /** The file that the record was read or rebuilt from. */
  sourcePath: string;
  /** The record's own text, when it was rebuilt; null when the file holds it. */
  rebuiltText: string | null;
  /** The newest state was damaged or its write unfinished, which the player should be told. */
  isRecovered: boolean;
  sighting: SlotSighting;
}

/** A path's main file and companions, the most preferred first. */
export function companionsOf(path: string): string[] {
  const backup = getBackupPath(path);
  return [path, getTemporaryPath(path), backup, getTemporaryPath(backup)];
}

function compareNewestFirst(a: Partial<StoredSave>, b: Partial<StoredSave>): number {
  return (
    toWholeNumber(b.persistenceRevision) - toWholeNumber(a.persistenceRevision) ||
    (b.updatedAt ?? 0) - (a.updatedAt ?? 0)
  );
}

/** Chooses among a file and its companions, reading each at most once. */
export class CandidateReader {
  /** Some file existed but failed its checks. */
  hasDamagedContent = false;
  private readonly texts = new Map<string, string | null>();

  constructor(private readonly driver: TextStorageDriver) {}

  async readText(path: string): Promise<string | null> {
    if (!this.texts.has(path)) this.texts.set(path, await readStoredText(this.driver, path));
    return this.texts.get(path) ?? null;
  }

  /** Backups, however new, are used only when both the main file and its temporary file are invalid. */
  async readBest<Value extends object>(
    path: string,
    parse: (text: string) => Value | null,
  ): Promise<Candidate<Value> | null> {
    const paths = companionsOf(path);
    return (await this.readNewest(paths.slice(0, 2), parse)) ?? this.readNewest(paths.slice(2), parse);
  }

  private async readNewest<Value extends object>(
    paths: readonly string[],
    parse: (text: string) => Value | null,
  ): Promise<Candidate<Value> | null> {
    const candidates: Candidate<Value>[] = [];
    for (const sourcePath of paths) {
      const text = await this.readText(sourcePath);
      if (text === null) continue;
      const value = parse(text);
      if (value) {
        candidates.push({ sourcePath, text, value });
      } else {
        console.warn(`[GameSaveService] 检测到损坏的存储文件: ${sourcePath}`);
        this.hasDamagedContent = true;
      }
    }
    return candidates.sort((a, b) => compareNewestFirst(a.value, b.value))[0] ?? null;
  }
}

/** Lays the delta over a file, if that is its base. The result carries a checksum of its own, like any stored text. */
async function rebuild(
  reader: CandidateReader,
  sourcePath: string,
  slotId: string,
  delta: LeavingDelta,
): Promise<Candidate<StoredSave> | null> {
  const text = await reader.readText(sourcePath);
  if (!text || getTextMark(text) !== delta.baseMark) return null;
  try {
    const rebuiltText = applyTextDelta(new TextEncoder().encode(text), delta.steps);
    const value = parseSaveContent(rebuiltText, slotId);
    return value?.persistenceChecksum ? { sourcePath, text, value, rebuiltText } : null;
  } catch (error) {
    console.warn(`[GameSaveService] ${slotId} 离开页面时写下的进度无法读取。`, error);
    return null;
  }
}

async function findNewestState(
  reader: CandidateReader,
  slotId: string,
  delta: LeavingDelta | null,
): Promise<(Candidate<StoredSave> & { isRecovered: boolean }) | null> {
  const path = getSavePath(slotId);
  // How a session usually ends. It is tried first, so that only one text is parsed.
  const left = delta && (await rebuild(reader, path, slotId, delta));
  if (left) return { ...left, isRecovered: false };

  const best = await reader.readBest(path, text => parseSaveContent(text, slotId));
  if (best) {
    const isRecovered = best.sourcePath !== path;
    if (!delta || delta.revision <= toWholeNumber(best.value.persistenceRevision))
      return { ...best, isRecovered };
    // An older write was under way when the page was left, and has made the delta's base the backup.
    const overtaken = await rebuild(reader, getBackupPath(path), slotId, delta);
    return overtaken ? { ...overtaken, isRecovered } : { ...best, isRecovered: true };
  }
  if (slotId !== getSlotId(1) || reader.hasDamagedContent) return null;
  const legacy = await reader.readBest(LEGACY_SLOT_PATH, text => parseSaveContent(text, slotId, true));
  if (!legacy) return null;
  const newest = (delta && (await rebuild(reader, legacy.sourcePath, slotId, delta))) ?? legacy;
  return { ...newest, isRecovered: false };
}

/** The newest whole state of a slot, or null when it is empty. The notes must have been read before. */
export async function readSlotFiles(
  driver: TextStorageDriver,
  slotId: string,
  delta: LeavingDelta | null,
  writeToken: string | null,
): Promise<StoredSlot | null> {
  const reader = new CandidateReader(driver);
  const newest = await findNewestState(reader, slotId, delta);
  if (!newest) {
    if (reader.hasDamagedContent) throw new SaveLoadError('存档无法读取或校验未通过，现有文件已保留。');
    return null;
  }
  const { value: record, sourcePath, text, rebuiltText = null, isRecovered } = newest;
  record.slotId = slotId;
  const main = await reader.readText(getSavePath(slotId));
  return {
    record,
    sourcePath,
    rebuiltText,
    isRecovered,
    sighting: { writeToken, mainMark: main && getTextMark(main), text, storedAt: record.updatedAt },
  };
}
