/*
 * Offers the storage code to browser tests as the global `storagePage`, through calls that take
 * and return plain values. Saves, loads and deletions share one `SaveFiles` and one slot, and a
 * test recognises a save by its revision.
 */
import { takeRecordSnapshot } from '../src/core/save/files/RecordSnapshot';
import { SaveFiles } from '../src/core/save/files/SaveFiles';
import { IndexedDbTextDriver } from '../src/core/storage/IndexedDbTextDriver';
import { SingleWindow } from '../src/core/storage/SingleWindow';
import { FrameSlices } from '../src/core/time/FrameSlices';
import { storageDriverCases } from '../src/testing/fakes/storageDriverCases';

const SLOT = 'slot_1';
const PATH = `slots/${SLOT}.json`;
const files = new SaveFiles();

function createRecord(revision: number, filler: string) {
  return {
    schemaVersion: 92,
    slotId: SLOT,
    updatedAt: revision,
    persistenceRevision: revision,
    setup: { sectName: '青云宗' },
    sect: {},
    world: { filler },
  };
}

/** Random text, because browsers compress stored data. */
function createFiller(characters: number): string {
  // The array drops fractions, so the units run from 0x4e00 to 0x9dff. That is below the
  // surrogates, which makes each unit a valid character of its own and keeps the length exact.
  const units = Uint16Array.from({ length: characters }, () => 0x4e00 + Math.random() * 0x5000);
  return new TextDecoder('utf-16le').decode(units);
}

/** The API through which the browser tests drive a page that has only the storage code. */
export const storagePage = {
  caseNames: storageDriverCases().map(({ name }) => name),

  async runCase(index: number): Promise<void> {
    // A new driver each time, so a case that reopens reads through a different object from the one
    // that wrote.
    const open = () => new IndexedDbTextDriver();
    await storageDriverCases()[index].run({ open, reopen: open });
  },

  /** Saves as the running game does: serialised in slices, then stored by the worker. */
  async save(revision: number, filler = ''): Promise<void> {
    const text = await takeRecordSnapshot(
      createRecord(revision, filler),
      new FrameSlices(),
      async () => {},
      () => {},
    );
    await files.enqueueStorageWrite(PATH, text, () => true, true);
  },

  saveLarge(revision: number, characters: number): Promise<void> {
    return storagePage.save(revision, createFiller(characters));
  },

  /** Saves continuously, and once more at the moment the page is left. */
  async saveUntilLeft(revision: number, characters: number): Promise<void> {
    // Built in advance, because a page that is being left has no time to generate a large text.
    const last = createRecord(revision, createFiller(characters));
    addEventListener('pagehide', () => files.writeOnLeaving(last));
    await storagePage.load();
    await storagePage.save(0);
    // Each finished save starts the next, so a write is nearly always under way when the page is
    // left. The chain is not awaited, since it ends only with the page or a failed save.
    const saveOn = (): Promise<void> => storagePage.save(0, last.world.filler).then(saveOn);
    void saveOn();
  },

  async load(): Promise<unknown> {
    // Gives undefined when the slot holds no save.
    return (await files.readSlot(SLOT))?.record.persistenceRevision;
  },

  delete: () => files.deleteSlotFiles(SLOT),

  deleteDatabase(): Promise<void> {
    return new Promise((resolve, reject) => {
      const request = indexedDB.deleteDatabase('vorelune2_save_db');
      request.onsuccess = () => resolve();
      // Fails at once instead of waiting for as long as the other page stays open.
      request.onblocked = () => reject(new Error('another page keeps the database open'));
    });
  },

  claim: () => SingleWindow.claim(),
  isOpenElsewhere: () => SingleWindow.isOpenElsewhere(),
};

Object.assign(window, { storagePage });
