/*
 * Creates a new game in an empty slot and lets it inherit farmland from the newest existing game.
 * The slot index and the save are separate writes, so a grant is first noted as pending in the
 * index, then the save is written, then the note is removed. If creation stops in between, the
 * next call compares the target slot with the note and keeps or releases the grant.
 */
import { getCurrentSave } from '../currentSave';
import { isKnownSlotId, type SaveSummary, type SlotIndex } from '../files/SaveSlots';
import type { GameSave } from '../GameSave';
import type { StartSetupRecord } from '../StartSetupData';
import { foldDeltas } from '../slots/foldDeltas';
import { getNextEmptySlotId, listSaveSlots } from '../slots/listSlots';
import { readSave } from '../slots/loadSlot';
import { replaceCurrentSave, SlotStore } from '../slots/SlotStore';
import { writeSave } from '../slots/writeSlot';
import { assembleNewGame } from './assembleNewGame';
import {
  chooseFarmlandInheritance,
  type FarmlandInheritance,
  getFarmlandInheritanceSaveKey,
  notePendingGrant,
  settlePendingGrant,
} from './FarmlandInheritance';

async function isEmpty(slotId: string): Promise<boolean> {
  return (await SlotStore.files.readSummary(slotId)) === null;
}

async function findSlotForNewGame(preferredSlotId?: string): Promise<string> {
  if (preferredSlotId && isKnownSlotId(preferredSlotId) && (await isEmpty(preferredSlotId))) {
    return preferredSlotId;
  }
  const listed = await getNextEmptySlotId();
  if (listed && (await isEmpty(listed))) return listed;
  // The cached list was stale, so read it again for the second attempt.
  SlotStore.noteChange();
  // A second attempt is made only if a slot was listed but turned out to be taken; with none
  // listed, the error follows at once.
  const slotId = listed && (await getNextEmptySlotId());
  if (!slotId) throw new Error('SAVE_SLOTS_FULL');
  return slotId;
}

export async function resolveNewSaveFarmlandInheritance(
  index: SlotIndex,
): Promise<FarmlandInheritance | undefined> {
  const current = getCurrentSave();
  const currentKey = current && getFarmlandInheritanceSaveKey(current);
  // Empty slots have no save and drop out here, because `flatMap` flattens the empty array away.
  const saves = (await listSaveSlots()).flatMap(({ save }) => save ?? []);
  return chooseFarmlandInheritance(
    index,
    // Include the running game's unsaved progress.
    saves.map(save => (current && getFarmlandInheritanceSaveKey(save) === currentKey ? current : save)),
  );
}

/** An unreadable target slot is settled later; it must not block creating or deleting a game. */
export async function reconcilePendingFarmlandInheritance(index: SlotIndex): Promise<void> {
  const pending = index.farmlandInheritance?.pending;
  if (!pending) return;
  let target: SaveSummary | null;
  try {
    target = await readSave(pending.targetSlotId, { buildRoster: false });
  } catch (error) {
    console.warn(`[GameSaveService] ${pending.targetSlotId} 无法读取，灵田传承留待以后确认。`, error);
    return;
  }
  // Passing the writer in lets `settlePendingGrant` restore the note in memory if the index can't
  // be written.
  await settlePendingGrant(index, target, changed => SlotStore.files.writeIndex(changed));
}

export async function createNewSave(
  setup: StartSetupRecord,
  preferredSlotId?: string,
  onProgress?: (share: number) => void,
): Promise<GameSave> {
  await SlotStore.claim();
  await SlotStore.waitForDeletions();
  const { files } = SlotStore;
  const index = await files.loadIndex();
  // Must come before the inheritance is chosen: while a grant is pending,
  // `chooseFarmlandInheritance` gives nothing.
  await reconcilePendingFarmlandInheritance(index);
  const slotId = await findSlotForNewGame(preferredSlotId);
  const inheritance = await resolveNewSaveFarmlandInheritance(index);
  void foldDeltas();
  const save = await assembleNewGame(setup, slotId, inheritance, onProgress);
  if (inheritance) {
    notePendingGrant(index, save, inheritance);
    // Has to be on disk before the save; otherwise an interruption could leave a game with the
    // land and no trace that its source has given.
    await files.writeIndex(index);
  }
  files.beginSession(slotId, null);
  await writeSave(save);
  if (inheritance) {
    // Only the note goes; the consumed key stays, so the same source can't give again.
    delete index.farmlandInheritance?.pending;
    files.markIndexChanged();
  }
  await files.markRecentSlot(slotId);
  // Comes last, so a failed write leaves the running game in place.
  replaceCurrentSave(save);
  return save;
}
