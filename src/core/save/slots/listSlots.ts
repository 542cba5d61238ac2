import { SingleWindow } from '../../storage/SingleWindow';
import { getSlotId, type SaveSummary, SLOT_NUMBERS } from '../files/SaveSlots';
import { getLoadErrorMessage } from '../SaveLoadError';
import { OPEN_ELSEWHERE, SlotStore } from './SlotStore';

export interface SaveSlotEntry {
  slotNumber: number;
  slotId: string;
  /** Null when the slot is empty or unreadable. */
  save: SaveSummary | null;
  /** Why the slot can't be read; shown to the player. */
  error?: string;
}

let cached: { entries: SaveSlotEntry[]; changeCount: number } | null = null;

async function readEntry(slotNumber: number, isOpenElsewhere: boolean): Promise<SaveSlotEntry> {
  const slotId = getSlotId(slotNumber);
  if (isOpenElsewhere) return { slotNumber, slotId, save: null, error: OPEN_ELSEWHERE };
  try {
    return { slotNumber, slotId, save: await SlotStore.files.readSummary(slotId) };
  } catch (error) {
    console.warn(`[GameSaveService] ${slotId} 无法读取，保留槽位并继续列出其他存档。`, error);
    return {
      slotNumber,
      slotId,
      save: null,
      error: getLoadErrorMessage(error, '存档读取失败，原文件已保留。'),
    };
  }
}

export async function listSaveSlots(): Promise<SaveSlotEntry[]> {
  const { changeCount } = SlotStore;
  if (cached?.changeCount === changeCount) return cached.entries;
  const isOpenElsewhere = await SingleWindow.isOpenElsewhere();
  // All at once: while the menu is starting, each answer from storage waits for a frame.
  const entries = await Promise.all(SLOT_NUMBERS.map(slotNumber => readEntry(slotNumber, isOpenElsewhere)));
  if (entries.every(entry => entry.error === undefined)) cached = { entries, changeCount };
  return entries;
}

export async function getNextEmptySlotId(): Promise<string | null> {
  const entries = await listSaveSlots();
  return entries.find(entry => !entry.save && entry.error === undefined)?.slotId ?? null;
}

/** The slot that was written last; among equals, the first. */
export function findNewestSlotId(entries: readonly SaveSlotEntry[]): string | null {
  const saves = entries.flatMap(({ save }) => save ?? []);
  return saves.sort((a, b) => b.updatedAt - a.updatedAt)[0]?.slotId ?? null;
}
