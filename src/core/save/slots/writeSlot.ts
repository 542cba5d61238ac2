import { isPlainObject } from '../../../base/fields';
import { toWholeNumber } from '../../../base/rounding';
import { Time } from '../../../engine/Time';
import { requestPersistentStorage } from '../../storage/PlatformStorage';
import { FrameSlices } from '../../time/FrameSlices';
import { GameTimeService } from '../../time/GameTimeService';
import { MonthHold } from '../../time/MonthHold';
import { getCurrentSave } from '../currentSave';
import { takeRecordSnapshot } from '../files/RecordSnapshot';
import { summarizeSave } from '../files/SaveSlots';
import type { SlotWrite } from '../files/SlotSession';
import type { GameSave } from '../GameSave';
import { SlotStore } from './SlotStore';

/** More than other sliced work takes, because the date stands still until the record has been read. */
const WORK_PER_FRAME_MS = 12;

export interface PersistOptions {
  /**
   * Runs the mutator at the moment of the snapshot, possibly more than once, instead of once beforehand. It must only
   * copy in state that is kept outside the record.
   */
  atWrittenMoment?: boolean;
}

/** Updates the fields of a record that depend on the moment of saving. */
function stampRecord(record: GameSave, revision: number, refresh: () => void): void {
  refresh();
  record.updatedAt = Time.wallNow();
  // The clock may already belong to another game.
  if (GameTimeService.isClockOf(record)) record.time = GameTimeService.toSaveState();
  record.persistenceRevision = revision;
}

async function takeSnapshot(record: GameSave, refresh: () => void): Promise<SlotWrite> {
  let revision = -1;
  let summary = summarizeSave(record);
  const stamp = () => {
    // All passes of this write share one revision, unless a save on leaving the page came in between.
    if (record.persistenceRevision !== revision) revision = toWholeNumber(record.persistenceRevision) + 1;
    stampRecord(record, revision, refresh);
    summary = summarizeSave(record);
  };
  const text = await takeRecordSnapshot(
    record,
    new FrameSlices(WORK_PER_FRAME_MS),
    new MonthHold(record),
    stamp,
  );
  return { text, revision, summary };
}

export async function writeSave(record: GameSave, refresh: () => void = () => {}): Promise<void> {
  if (!isPlainObject(record)) throw new Error('存档根节点必须是 JSON 对象');
  const { slotId } = record;
  const generation = SlotStore.getGeneration(slotId);
  await SlotStore.takeTurn(async () => {
    if (SlotStore.isReplacedSince(slotId, generation)) return;
    await SlotStore.claim();

    const write = await takeSnapshot(record, refresh);
    // Checked after every await, so that a deleted game isn't written back.
    if (SlotStore.isReplacedSince(slotId, generation)) return;
    SlotStore.noteChange();
    void requestPersistentStorage();
    await SlotStore.files.writeSlot(slotId, write);
    SlotStore.noteChange();
  });
}

export async function persistCurrentSave(
  mutator: (save: GameSave) => void,
  { atWrittenMoment = false }: PersistOptions = {},
): Promise<GameSave | null> {
  const save = getCurrentSave();
  if (!save || SlotStore.deletions.has(save.slotId)) return null;
  const generation = SlotStore.getGeneration(save.slotId);
  if (!atWrittenMoment) mutator(save);
  await writeSave(save, () => {
    if (atWrittenMoment && getCurrentSave() === save) mutator(save);
  });
  if (SlotStore.isReplacedSince(save.slotId, generation)) return null;
  // If another game was loaded during the write, that one stays the recent game.
  if (getCurrentSave() === save) await SlotStore.files.markRecentSlot(save.slotId);
  return SlotStore.isReplacedSince(save.slotId, generation) ? null : save;
}

export function persistOnLeaving(refresh: () => void): boolean {
  const save = getCurrentSave();
  const { files } = SlotStore;
  if (!save || SlotStore.deletions.has(save.slotId) || !files.getDriver().notes) return false;
  stampRecord(save, toWholeNumber(save.persistenceRevision) + 1, refresh);
  SlotStore.noteChange();
  return files.writeOnLeaving(save);
}
