/*
 * Checks that archives enter a slot only after validation and that an export describes the file
 * really on the disk. Each test gets a fresh memory driver under real slot files, and a slot owner
 * that reads through those same files and merely records its other calls. Archive texts come from
 * `createText`, go through `importContent`, and are judged by what the driver then holds at
 * `PATH`. Export needs the native file tools, a global that is set before each test and cleared
 * after it.
 */
import { IDBFactory } from 'fake-indexeddb';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestSetup } from '../../testing/createTestSetup';
import { FakeNoteStore } from '../../testing/fakes/FakeNoteStore';
import { IndexedDbTextDriver } from '../storage/IndexedDbTextDriver';
import { MemoryTextDriver } from '../storage/MemoryTextDriver';
import type { NativeFileUtilities } from '../storage/NativeFileTextDriver';
import { PlatformStorage } from '../storage/PlatformStorage';
import { CloudSaveTransfer, type SlotOwner } from './CloudSaveTransfer';
import { SaveFiles } from './files/SaveFiles';
import { getTextChecksum, serializeSaveText } from './files/SaveText';
import type { GameSave } from './GameSave';
import { migrateSave } from './migration/SaveMigration';
import { createInitialGameSave } from './newGame/createInitialGameSave';

const PATH = 'slots/slot_2.json';
let driver: MemoryTextDriver;
let transfer: CloudSaveTransfer;
let slots: SlotOwner;

/** A record as the current version stores it. */
function createText(changes: Record<string, unknown> = {}, slotId = 'slot_2'): string {
  // The migration runs first, so importing the text unchanged needs no further one. The changes
  // are assigned last and the checksum is made after them, so a text with an altered version still
  // passes validation.
  const { save } = migrateSave(createInitialGameSave(createTestSetup(), slotId), slotId);
  return serializeSaveText(Object.assign(save, { persistenceRevision: 7, updatedAt: 1234 }, changes));
}

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  driver = new MemoryTextDriver();
  const files = new SaveFiles(() => driver);
  slots = {
    readSave: async slotId => {
      const stored = await files.readSlot(slotId);
      return stored && migrateSave(stored.record, slotId).save;
    },
    forgetSlotList: vi.fn(),
    replaceRunningSave: vi.fn(),
  };
  transfer = new CloudSaveTransfer(files, slots);
  // The path ends in a backslash on purpose: the export must turn `C:\game\` into `C:/game` before
  // it appends the slot's path, or a double slash would remain.
  PlatformStorage.nativeFiles = {
    writablePath: 'C:\\game\\',
    readText: () => '',
  } as unknown as NativeFileUtilities;
});
afterEach(() => {
  PlatformStorage.nativeFiles = null;
  vi.restoreAllMocks();
});

describe('import', () => {
  // The second text swaps one character for another after serializing, so it is still proper JSON
  // of the right slot, and only the checksum gives it away.
  it.each([
    ['of another slot', () => createText({}, 'slot_3')],
    ['with a changed character', () => createText().replace('玄云宗', '玄雲宗')],
    ['that is no record', () => '[]'],
  ])('refuses a text %s and writes nothing', async (_, create) => {
    await expect(transfer.importContent('slot_2', create())).rejects.toThrow(
      '云存档损坏、校验失败或槽位不匹配',
    );
    expect(await driver.readText(PATH)).toBeNull();
  });

  it('refuses an archive of a newer version', async () => {
    // 93 is one above the current version 92. The text passes the checksum and slot checks, so the
    // different message shows that the migration refused it.
    const text = createText({ schemaVersion: 93 });
    await expect(transfer.importContent('slot_2', text)).rejects.toThrow('存档资料恢复失败，原文件已保留。');
    expect(await driver.readText(PATH)).toBeNull();
  });

  it('stores a current archive as it is and raises the revision of an older one', async () => {
    const text = createText();
    const save = await transfer.importContent('slot_2', text);
    expect(await driver.readText(PATH)).toBe(text);
    expect(slots.replaceRunningSave).toHaveBeenCalledWith(save);

    // Version 91 makes the migration ask for a new write, which raises the revision from 7 to 8.
    // The time of the last update stays that of the archive.
    const older = await transfer.importContent('slot_2', createText({ schemaVersion: 91 }));
    expect(older).toMatchObject({ persistenceRevision: 8, schemaVersion: 92, updatedAt: 1234 });
  });

  it('supersedes a save made on leaving the page, whatever the revisions', async () => {
    const database = new IndexedDbTextDriver(new IDBFactory(), new FakeNoteStore());
    const files = new SaveFiles(() => database);
    await database.writeText(PATH, createText({ persistenceRevision: 49 }));
    files.beginSession('slot_2', await files.readSlot('slot_2'));
    files.writeOnLeaving(JSON.parse(createText({ persistenceRevision: 50 })));
    expect(await files.readSlot('slot_2')).toMatchObject({ record: { persistenceRevision: 50 } });
    // The archive has revision 7 and the leaving save 50. If the higher revision simply won, the
    // next read would bring back the game that the player chose to replace.
    await new CloudSaveTransfer(files, slots).importContent('slot_2', createText());
    expect(await files.readSlot('slot_2')).toMatchObject({ record: { persistenceRevision: 7 } });
  });

  it('accepts an archive without a checksum', async () => {
    // Plain `JSON.stringify` is used here because `serializeSaveText` would add the checksum
    // again.
    const { persistenceChecksum: _, ...record } = JSON.parse(createText()) as GameSave;
    await expect(transfer.importContent('slot_2', JSON.stringify(record))).resolves.toBeDefined();
  });
});

describe('export', () => {
  it('describes the file that the native side will read, repaired from its companion', async () => {
    // Only the companion exists, so reading the main file yields nothing and the export falls back
    // to the slot owner, whose record it writes to `PATH`. The checksum below is therefore
    // compared with a file that the export itself created.
    await driver.writeText(`${PATH}.tmp`, createText());
    vi.spyOn(console, 'warn').mockReturnValue();
    const info = await transfer.prepareExport('slot_2');
    expect(info).toMatchObject({
      absolutePath: 'C:/game/saves/slots/slot_2.json',
      schemaVersion: 92,
      persistenceRevision: 7,
      updatedAt: 1234,
      sectName: '玄云宗',
      rulerName: '沈无尘',
      totalMonths: 0,
    });
    expect(info.sourceChecksum).toBe(getTextChecksum((await driver.readText(PATH))!));
  });

  it('fails with a message for an empty slot, an unknown slot and in a browser', async () => {
    await expect(transfer.prepareExport('slot_2')).rejects.toThrow('本地存档不存在');
    await expect(transfer.prepareExport('slot_7')).rejects.toThrow('云存档槽位无效');
    // The slot is still empty here, yet the message is that of the platform, because the native
    // tools are checked before any file is read.
    PlatformStorage.nativeFiles = null;
    await expect(transfer.prepareExport('slot_2')).rejects.toThrow('云存档只支持 Android 游戏包');
  });
});
