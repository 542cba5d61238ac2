/*
 * Reads a game from its slot, migrates it and makes it the current save, falling back to the
 * newest readable slot when no recent one loads. Loads claim the single window first and then run
 * in turn with the writes. A notice about lost progress is left aside until it is consumed.
 */
import { getCurrentSave, setCurrentSave } from '../currentSave';
import type { StoredSlot } from '../files/readSlotFiles';
import { getSavePath } from '../files/SaveSlots';
import type { GameSave } from '../GameSave';
import { migrateSave } from '../migration/SaveMigration';
import { getLoadErrorMessage, SaveLoadError } from '../SaveLoadError';
import { foldDeltas } from './foldDeltas';
import { findNewestSlotId, listSaveSlots } from './listSlots';
import { replaceCurrentSave, SlotStore } from './SlotStore';

export interface LoadOptions {
  /** Sets the clock to the loaded game's time. Use it when loading in order to play. */
  syncTime?: boolean;
}

let pendingNotice: string | null = null;

/**
 * Clears the notice as it hands it over, so a second call returns null until another load leaves
 * one.
 */
export function consumeRecoveryNotice(): string | null {
  const notice = pendingNotice;
  pendingNotice = null;
  return notice;
}

/** What the player should know of the game that was loaded, if anything. */
async function describeLoss(slotId: string, stored: StoredSlot): Promise<string | null> {
  const months = await SlotStore.files.countLostMonths(slotId, stored);
  // Lost months take precedence over a recovered file, so only one message results when both
  // apply.
  if (months > 0) return `上次未能及时存档，至少${months}个月的进度已丢失。`;
  return stored.isRecovered ? '检测到上次存档写入未完成或文件损坏，已自动恢复最近的有效存档。' : null;
}

function migrateStored({ record, sourcePath }: StoredSlot, slotId: string): GameSave {
  try {
    return migrateSave(record, slotId).save;
  } catch (error) {
    console.warn(
      `[GameSaveService] ${slotId} 存档读取或迁移失败，停止加载并保留现有存档: ${sourcePath}`,
      error,
    );
    throw new SaveLoadError(getLoadErrorMessage(error, '存档资料恢复失败，原文件已保留。'));
  }
}

/**
 * Returns null for an empty slot. With buildRoster false the caller gets the record as stored: not
 * migrated, and with no session begun or notice set.
 */
export async function readSave(slotId: string, { buildRoster = true } = {}): Promise<GameSave | null> {
  const stored = await SlotStore.files.readSlot(slotId).catch(error => {
    // The cached list may show the slot as readable.
    SlotStore.noteChange();
    throw error;
  });
  if (!stored) return null;
  if (!buildRoster) return stored.record as unknown as GameSave;

  const loss = await describeLoss(slotId, stored);
  // Migration comes before beginSession, so a record that can't be migrated throws while the
  // session and the notice are still untouched.
  const save = migrateStored(stored, slotId);
  SlotStore.files.beginSession(slotId, stored);
  pendingNotice = loss ?? pendingNotice;
  if (stored.sourcePath !== getSavePath(slotId)) {
    console.warn(`[GameSaveService] ${slotId} 已从 ${stored.sourcePath} 载入，原文件保留至后续保存。`);
  }
  return save;
}

export async function loadSaveSlot(
  slotId: string,
  { syncTime = false }: LoadOptions = {},
): Promise<GameSave | null> {
  await SlotStore.claim();
  // In turn with the writes: the game that was just left may still be on its way to this slot.
  const loaded = await SlotStore.takeTurn(async () => {
    const save = await readSave(slotId);
    if (!save) return null;
    // Reloading the slot in play replaces its game, so writes of the old one that are still queued
    // must find a changed generation and stop.
    if (getCurrentSave()?.slotId === slotId) SlotStore.raiseGeneration(slotId);
    if (syncTime) replaceCurrentSave(save);
    else setCurrentSave(save);
    return save;
  });
  if (!loaded) return null;
  await SlotStore.files.markRecentSlot(slotId);
  // Not awaited, because folding takes its own turns and catches the failure of each slot.
  void foldDeltas();
  return loaded;
}

export async function loadRecentSave(options: LoadOptions = {}): Promise<GameSave | null> {
  await SlotStore.claim();
  await SlotStore.waitForWrites();
  const index = await SlotStore.files.loadIndex();
  // An empty recent slot falls through to the newest one, but a failed load rejects here and tries
  // no other.
  const recent = index.recentSlotId && (await loadSaveSlot(index.recentSlotId, options));
  if (recent) return recent;

  const entries = await listSaveSlots();
  const newestSlotId = findNewestSlotId(entries);
  if (newestSlotId) return loadSaveSlot(newestSlotId, options);
  // Unreadable slots aren't the same as no games: throwing here keeps the recent slot from being
  // cleared below.
  if (entries.some(entry => entry.error !== undefined)) {
    throw new SaveLoadError('存档读取失败，请在载入存档中查看对应槽位。');
  }
  await SlotStore.files.markRecentSlot(null);
  setCurrentSave(null);
  return null;
}
