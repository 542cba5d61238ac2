import { GameTimeService } from '../../time/GameTimeService';
import { getCurrentSave } from '../currentSave';
import type { SlotIndex } from '../files/SaveSlots';
import type { GameSave } from '../GameSave';
import { reconcilePendingFarmlandInheritance } from '../newGame/createNewSave';
import { findNewestSlotId, listSaveSlots } from './listSlots';
import { replaceCurrentSave, SlotStore } from './SlotStore';

function stopGameOfSlot(slotId: string): GameSave | null {
  const save = getCurrentSave();
  if (save?.slotId !== slotId) return null;
  if (GameTimeService.isClockOf(save)) save.time = GameTimeService.toSaveState();
  replaceCurrentSave(null);
  return save;
}

/** Writes fail on a full disk, and the player must still be able to delete a game to free space. */
async function tryToSettleInheritance(index: SlotIndex): Promise<void> {
  await reconcilePendingFarmlandInheritance(index).catch(error => {
    console.warn('[GameSaveService] 灵田传承暂时无法确认，继续删除存档。', error);
  });
}

async function deleteSlot(slotId: string): Promise<void> {
  await SlotStore.claim();
  const { files } = SlotStore;
  const index = await files.loadIndex();
  await tryToSettleInheritance(index);
  SlotStore.raiseGeneration(slotId);

  const stopped = stopGameOfSlot(slotId);
  SlotStore.noteChange();
  try {
    await files.enqueueStorageAction(() => files.deleteSlotFiles(slotId));
  } catch (error) {
    if (stopped && !getCurrentSave()) replaceCurrentSave(stopped);
    throw error;
  }
  SlotStore.noteChange();
  // A damaged first write left this game's grant pending. With its files deleted, the grant counts as not delivered.
  if (index.farmlandInheritance?.pending?.targetSlotId === slotId) await tryToSettleInheritance(index);
  if (index.recentSlotId === slotId) await files.markRecentSlot(findNewestSlotId(await listSaveSlots()));
  stopGameOfSlot(slotId);
}

/** Rejects only when the game's files are still there. */
export function deleteSaveSlot(slotId: string): Promise<void> {
  const { deletions } = SlotStore;
  const deletion = deletions.get(slotId) ?? deleteSlot(slotId).finally(() => deletions.delete(slotId));
  deletions.set(slotId, deletion);
  return deletion;
}
