import { takeRecordSnapshot } from '../../src/core/save/files/RecordSnapshot';
import { SaveFiles } from '../../src/core/save/files/SaveFiles';
import { summarizeSave } from '../../src/core/save/files/SaveSlots';
import { IndexedDbTextDriver } from '../../src/core/storage/IndexedDbTextDriver';
import { SingleWindow } from '../../src/core/storage/SingleWindow';
import { FrameSlices } from '../../src/core/time/FrameSlices';
import { storageDriverCases } from '../../src/testing/fakes/storageDriverCases';

const SLOT = 'slot_1';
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
  const units = Uint16Array.from({ length: characters }, () => 0x4e00 + Math.random() * 0x5000);
  return new TextDecoder('utf-16le').decode(units);
}

/** The API through which the browser tests drive a page that has only the storage code. */
export const storagePage = {
  caseNames: storageDriverCases().map(({ name }) => name),

  async runCase(index: number): Promise<void> {
    const open = () => new IndexedDbTextDriver();
    await storageDriverCases()[index].run({ open, reopen: open });
  },

  /** Saves as the running game does: serialised in slices, then stored by the worker. */
  async save(revision: number, filler = ''): Promise<void> {
    const record = createRecord(revision, filler);
    const text = await takeRecordSnapshot(
      record,
      new FrameSlices(),
      { waitUntilQuiet: async () => true, release: () => {} },
      () => {},
    );
    await files.writeSlot(SLOT, { text, revision, summary: summarizeSave(record) });
  },

  saveLarge(revision: number, characters: number): Promise<void> {
    return storagePage.save(revision, createFiller(characters));
  },

  /** Saves a large game, and leaves the page with a newer revision of it while another write is under way. */
  async saveUntilLeft(revision: number, characters: number): Promise<void> {
    const filler = createFiller(characters);
    await storagePage.save(0, filler);
    const last = createRecord(revision, `${filler.slice(9)}改`);
    addEventListener('pagehide', () => files.writeOnLeaving({ ...last, ...summarizeSave(last) }));
    void storagePage.save(1, filler);
  },

  async load(): Promise<unknown> {
    const stored = await files.readSlot(SLOT);
    files.beginSession(SLOT, stored);
    return stored?.record.persistenceRevision;
  },

  delete: () => files.deleteSlotFiles(SLOT),

  deleteDatabase(): Promise<void> {
    return new Promise((resolve, reject) => {
      const request = indexedDB.deleteDatabase('vorelune2_save_db');
      request.onsuccess = () => resolve();
      request.onblocked = () => reject(new Error('another page keeps the database open'));
    });
  },

  createObsoleteDatabase(): Promise<void> {
    return new Promise(resolve => {
      const request = indexedDB.open('vorelune2_last_moment');
      request.onsuccess = () => resolve(request.result.close());
    });
  },

  /** Ends the upkeep that is under way. */
  finishUpkeep: null as (() => void) | null,

  /** Returns whether the work was allowed to run. */
  async runUpkeep(): Promise<boolean> {
    await SingleWindow.runWhileNobodyPlays(
      () => new Promise<void>(resolve => Object.assign(storagePage, { finishUpkeep: resolve })),
    );
    const hasRun = storagePage.finishUpkeep !== null;
    storagePage.finishUpkeep = null;
    return hasRun;
  },

  claim: () => SingleWindow.claim(),
  isOpenElsewhere: () => SingleWindow.isOpenElsewhere(),
};

Object.assign(window, { storagePage });
