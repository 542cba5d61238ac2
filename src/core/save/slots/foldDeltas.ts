import { getCurrentSave } from '../currentSave';
import { getSlotId, SLOT_NUMBERS } from '../files/SaveSlots';
import { SlotStore } from './SlotStore';

async function foldSlot(slotId: string): Promise<void> {
  const { files, deletions } = SlotStore;
  // The running game's own writes replace its delta.
  if (deletions.has(slotId) || getCurrentSave()?.slotId === slotId) return;
  await files.enqueueStorageAction(() => files.foldDelta(slotId));
}

/**
 * Writes what closed pages have left as deltas into the files of their slots. All slots share the few megabytes for
 * deltas, so those of other games would leave no room for the one that is played. The largest comes first.
 */
export async function foldDeltas(): Promise<void> {
  const { files } = SlotStore;
  const left = SLOT_NUMBERS.map(getSlotId).filter(slotId => files.getDeltaLength(slotId) > 0);
  for (const slotId of left.sort((a, b) => files.getDeltaLength(b) - files.getDeltaLength(a))) {
    try {
      // One turn for each slot, so that loading a game waits for one of them at most.
      await SlotStore.takeTurn(() => SlotStore.runUnlessPlayedElsewhere(() => foldSlot(slotId)));
    } catch (error) {
      console.warn(`[GameSaveService] ${slotId} 离开页面时写下的进度暂时无法并入存档。`, error);
    }
  }
}
