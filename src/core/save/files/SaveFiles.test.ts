/*
 * Drives the save files through their storage drivers and checks which revision survives. The
 * first cases cover the text format alone. The next ones seed a memory store, act through
 * `SaveFiles`, and read the slot again; a writer thread is then imitated within the same process.
 * The last ones replay random failures over several sessions. A record's revision number stands
 * for the whole game, so comparing one number tells which write is in effect.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { mulberry32 } from '../../../base/random';
import { FakeNativeFiles } from '../../../testing/fakes/FakeNativeFiles';
import { FakeNoteStore } from '../../../testing/fakes/FakeNoteStore';
import { MemoryTextDriver } from '../../storage/MemoryTextDriver';
import { NativeFileTextDriver } from '../../storage/NativeFileTextDriver';
import type { TextStorageDriver } from '../../storage/TextStorageDriver';
import { SaveLoadError } from '../SaveLoadError';
import { SaveFiles } from './SaveFiles';
import {
  getSavePath,
  parseIndexContent,
  parseSaveContent,
  type SaveSummary,
  summarizeSave,
} from './SaveSlots';
import { checkTrailer, EncodedText, getTextMark, serializeSaveText } from './SaveText';
import { createSaveWriter, type SaveWriterAnswer, type SaveWriterRequest } from './saveWriter';

/**
 * Not the first slot, because slot 1 also falls back to the legacy path and would have more files
 * to delete than the deletion test counts.
 */
const SLOT = 'slot_2';
const MAIN = getSavePath(SLOT);

beforeEach(() => {
  for (const method of ['warn', 'info'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

/**
 * `more` is spread last, so it can override any member. A member set to undefined vanishes from
 * the JSON, which is how the cases below leave out `sect` or `world`.
 */
function createRecord(revision: number, more: object = {}) {
  return {
    schemaVersion: 92,
    slotId: SLOT,
    updatedAt: revision,
    persistenceRevision: revision,
    setup: { sectName: '青云宗' },
    sect: {},
    world: {},
    ...more,
  };
}

/**
 * Builds a fresh record for each call, because serializing writes the checksum into the object.
 * Equal arguments give equal texts, so a stored file can be compared with a new call.
 */
const textOf = (revision: number, more?: object) => serializeSaveText(createRecord(revision, more));

/**
 * Has no `ownMarks`; the test about an unknown revision adds them itself.
 */
const OPTIONS = {
  keepsBackup: true,
  isValidWithoutChecksum: (text: string) => !!parseSaveContent(text, SLOT),
};

/**
 * After `load` has found a game, this continues its session. Without a session `writeSlot`
 * overwrites the slot, and starts a session once that write has succeeded.
 */
function write(files: SaveFiles, revision: number, more?: object): Promise<void> {
  const summary = summarizeSave(createRecord(revision));
  return files.writeSlot(SLOT, { text: textOf(revision, more), revision, summary });
}

/**
 * Begins a session as the game does, so that a companion file the state came from is remembered
 * for the next write. An empty slot gives null and begins none.
 */
async function load(files: SaveFiles): Promise<number | null> {
  const stored = await files.readSlot(SLOT);
  if (!stored) return null;
  files.beginSession(SLOT, stored);
  return stored.record.persistenceRevision as number;
}

/**
 * The files are in place before `SaveFiles` sees the driver. The driver is returned too, so that a
 * test can spy on it or read files past the queue.
 */
async function createStore(texts: Record<string, string>) {
  const driver = new MemoryTextDriver();
  for (const [path, text] of Object.entries(texts)) await driver.writeText(path, text);
  return { driver, files: new SaveFiles(() => driver) };
}

describe('save text', () => {
  it('is compact JSON with the checksum as its last member, and reads back to itself', () => {
    // Whole-number keys come first in ascending order, so 2 precedes 10 and both precede `b`.
    // Undefined becomes null inside an array but drops out as a member, and the old checksum is
    // replaced.
    const record = {
      b: '山"\\\n\u0001',
      10: 1.5,
      2: [undefined, null],
      persistenceChecksum: 'old',
      a: undefined,
    };
    const text = serializeSaveText(record);
    // The expected checksum is taken from the record itself, which shows that serializing has put
    // the new value there.
    expect(text).toBe(
      `{"2":[null,null],"10":1.5,"b":"山\\"\\\\\\n\\u0001","persistenceChecksum":"${record.persistenceChecksum}"}`,
    );
    expect(serializeSaveText(JSON.parse(text))).toBe(text);
    expect(checkTrailer(text)).toBe('valid');
    expect(() => serializeSaveText([1])).toThrow('存档根节点必须是 JSON 对象');
  });

  const sound = textOf(1);
  // A missing checksum is accepted, a wrong or malformed one is not. The changed character leaves
  // valid JSON, so the checksum has to catch it. The ending from the comma on has 34 characters,
  // so cutting 30 leaves a text that is no longer JSON.
  it.each([
    ['sound', sound, true],
    ['without a checksum', sound.replace(/,"persistenceChecksum.*"/, ''), true],
    ['one character changed', sound.replace('青', '清'), false],
    ['cut short', sound.slice(0, -30), false],
    ['capital digits', sound.replace(/[0-9a-f]{8}"}$/, digits => digits.toUpperCase()), false],
    ['a checksum that is no text', sound.replace(/"[0-9a-f]{8}"}$/, '7}'), false],
    ['no object', '[]', false],
    ['of another slot', textOf(1, { slotId: 'slot_3' }), false],
    [
      'schema 3 without sect and world',
      textOf(1, { schemaVersion: 3, sect: undefined, world: undefined }),
      true,
    ],
    ['schema 4 without world', textOf(1, { schemaVersion: 4, world: undefined }), false],
    ['a date that is no number', textOf(1, { updatedAt: 'now' }), false],
  ])('%s: %#', (_, text, isValid) => {
    expect(parseSaveContent(text, SLOT) !== null).toBe(isValid);
  });

  it('accepts an index with a known recent slot or none', () => {
    // Null rejects the whole index rather than just its slot, so that `loadIndex` can turn to a
    // companion file or start with no recent slot.
    expect(parseIndexContent('{}')).toEqual({ recentSlotId: null });
    expect(parseIndexContent('{"recentSlotId":"slot_7"}')).toBeNull();
  });
});

describe('SaveFiles', () => {
  // Numbers are revisions to store, strings are raw contents, and the empty suffix is the main
  // file. Revision decides between main and temporary file, with the main file winning a tie, but
  // a backup at 9 does not displace a valid main file at 5.
  it.each([
    ['the newer temporary file', { '': 5, '.tmp': 6 }, 6],
    ['the main file among equals', { '': 5, '.tmp': 5 }, 5],
    ['a valid main file before a newer backup', { '': 5, '.bak': 9 }, 5],
    ['the backup when nothing else is valid', { '': 'damaged', '.bak': 4, '.bak.tmp': 3 }, 4],
  ])('reads %s', async (_, companions, revision) => {
    const texts = Object.entries(companions).map(([suffix, content]) => [
      MAIN + suffix,
      typeof content === 'number' ? textOf(content) : content,
    ]);
    const { files } = await createStore(Object.fromEntries(texts));
    expect(await load(files)).toBe(revision);
  });

  it('refuses a damaged slot without a valid companion instead of calling it empty', async () => {
    // The sole file is a fragment of 40 characters. If it read as null, the slot would look free
    // for a new game.
    const { files } = await createStore({ [`${MAIN}.tmp`]: textOf(1).slice(0, 40) });
    await expect(files.readSlot(SLOT)).rejects.toThrow('存档无法读取或校验未通过，现有文件已保留。');
    expect(await files.readSlot('slot_3')).toBeNull();
  });

  it('reads the old single game as slot 1 only, and keeps it as the backup of the first write', async () => {
    const { files, driver } = await createStore({ 'slots/auto.json': textOf(3, { slotId: 'auto' }) });
    expect(await files.readSlot(SLOT)).toBeNull();
    const stored = await files.readSlot('slot_1');
    expect(stored).toMatchObject({ isRecovered: false, record: { slotId: 'slot_1' } });
    // Registers the legacy file as the recovery source. Without this the next write would not copy
    // it to the backup.
    files.beginSession('slot_1', stored);
    await files.enqueueStorageWrite('slots/slot_1.json', textOf(4, { slotId: 'slot_1' }), OPTIONS);
    const backup = (await driver.readText('slots/slot_1.json.bak'))!;
    expect(parseSaveContent(backup, 'slot_1')).toMatchObject({ slotId: 'slot_1', persistenceRevision: 3 });
  });

  it('has the whole game or none after a deletion that was cut short', async () => {
    // Four paths are deleted, present or not, and the main file goes last. So after 0 to 3
    // deletions revision 5 is still read, after the fourth nothing is, and backup 4 never shows up
    // as the current game.
    for (let deletions = 0; deletions <= 4; deletions++) {
      const { files, driver } = await createStore({ [MAIN]: textOf(5), [`${MAIN}.bak`]: textOf(4) });
      const remove = driver.delete.bind(driver);
      let left = deletions;
      vi.spyOn(driver, 'delete').mockImplementation(async path => {
        if (left-- <= 0) throw new Error('the page is gone');
        await remove(path);
      });
      await files.deleteSlotFiles(SLOT).catch(() => {});
      expect(await load(files)).toBe(deletions < 4 ? 5 : null);
    }
  });

  it('commits only the last of several pending writes to one path, and resolves them all', async () => {
    const { files, driver } = await createStore({});
    const replace = vi.spyOn(driver, 'replaceText');
    let finish = () => {};
    // Holds the queue until `finish` is called, so that the writes below pile up behind it.
    const busy = files.enqueueStorageAction(() => new Promise(resolve => (finish = resolve)));
    // The drain starts its first item only after a microtask. Without this wait `finish` would
    // still be the empty function, and the queue would hang.
    await new Promise(resolve => setTimeout(resolve));
    const writes = [
      write(files, 1),
      write(files, 2),
      files.writeIndex({ schemaVersion: 92, recentSlotId: null }),
    ];
    // The index write now stands at the end of the queue, so revision 3 cannot merge with revision
    // 2 and gets its own entry.
    writes.push(write(files, 3));
    finish();
    await Promise.all([busy, ...writes]);
    // Revision 1 was replaced by 2, which finds no current file and needs no backup. After the
    // index, revision 3 first copies 2 to the backup and then replaces the main file.
    expect(replace.mock.calls.map(([path]) => path)).toEqual([MAIN, 'index.json', `${MAIN}.bak`, MAIN]);
  });

  it('continues after a failed write, which rejects only for its own caller', async () => {
    const { files, driver } = await createStore({});
    vi.spyOn(driver, 'replaceText').mockRejectedValueOnce(new Error('disk full'));
    const failed = write(files, 1);
    const index = files.markRecentSlot(SLOT);
    await expect(failed).rejects.toThrow('disk full');
    await index;
    // `markRecentSlot` swallows its errors, so its promise resolving proves nothing; the file's
    // content does.
    expect(await driver.readText('index.json')).toContain(SLOT);
  });

  it('writes over a file that the browser has lost, and keeps its backup', async () => {
    const { files, driver } = await createStore({ [MAIN]: textOf(5), [`${MAIN}.bak`]: textOf(4) });
    const read = driver.readText.bind(driver);
    let isLost = true;
    vi.spyOn(driver, 'readText').mockImplementation(async path => {
      if (path === MAIN && isLost)
        throw new DOMException('Failed to read large IndexedDB value', 'NotReadableError');
      return read(path);
    });
    expect(await load(files)).toBe(4);
    // The game came from the backup, so this write leaves the backup alone and replaces only the
    // main file.
    await write(files, 6);
    isLost = false;
    expect(await load(files)).toBe(6);
    expect(parseSaveContent((await read(`${MAIN}.bak`))!, SLOT)).toMatchObject({ persistenceRevision: 4 });
  });
});

describe('a thread that stores long texts', () => {
  // Encoded bytes, because `storeSafely` hands a text to the writer only when it is not a string.
  const longText = (revision: number) => new EncodedText(new TextEncoder().encode(textOf(revision)));

  async function createThreadedStore(texts: Record<string, string>) {
    const { driver } = await createStore(texts);
    let answer: (message: SaveWriterAnswer) => void = () => {};
    let fail = () => {};
    // `answer` is looked up at each message. Passing the variable itself would fix the empty
    // function, since the client registers its listener later.
    const write = createSaveWriter(driver, message => answer(message));
    const thread = {
      send: vi.fn((request: SaveWriterRequest): void => {
        // Not awaited, as with a real thread: the outcome comes back through `answer`.
        void write(request);
      }),
      onAnswer: (listener: typeof answer) => void (answer = listener),
      onFailure: (listener: typeof fail) => void (fail = listener),
    };
    return {
      driver,
      thread,
      fail: () => fail(),
      files: new SaveFiles(
        () => driver,
        () => thread,
      ),
    };
  }

  // A function cannot be posted to a thread, so the writer has to ask for this verdict. The old
  // text turning up as the backup shows that the answer arrived.
  it('asks the game whether a current file without checksum is worth keeping', async () => {
    const old = textOf(1).replace(/,"persistenceChecksum.*"/, '');
    const { files, driver, thread } = await createThreadedStore({ [MAIN]: old });
    await files.enqueueStorageWrite(MAIN, longText(2), OPTIONS);
    expect(thread.send).toHaveBeenCalled();
    expect([await driver.readText(MAIN), await driver.readText(`${MAIN}.bak`)]).toEqual([textOf(2), old]);
  });

  it('folds the delta of a left page, or reports why it could not', async () => {
    const { files, driver, thread } = await createThreadedStore({ [MAIN]: textOf(1) });
    // Must precede `load`, because the session receives its notes when it begins, and the delta is
    // kept in them.
    Object.assign(driver, { notes: new FakeNoteStore() });
    await load(files);
    const game = createRecord(2);
    expect(files.writeOnLeaving(game as unknown as SaveSummary)).toBe(true);
    const fold = () => files.enqueueStorageAction(() => files.foldDelta(SLOT));
    // Makes the first fold fail while storing. The delta must outlast that, being the sole copy of
    // revision 2, and go only after the second fold has succeeded.
    vi.spyOn(driver, 'replaceText').mockRejectedValueOnce(new Error('disk full'));
    await expect(fold()).rejects.toThrow('disk full');
    expect(files.getDeltaLength(SLOT)).toBeGreaterThan(0);
    await fold();
    expect([files.getDeltaLength(SLOT), await driver.readText(MAIN)]).toEqual([0, textOf(2)]);
    // One request for each fold: a storage error must not count as the death of the thread.
    expect(thread.send).toHaveBeenCalledTimes(2);
  });

  it('refuses in words to replace a revision that this window does not know', async () => {
    const { files, driver } = await createThreadedStore({ [MAIN]: textOf(12) });
    // The window knows the mark of revision 1, but the file holds 12, so the write must be refused
    // and the file left as it is.
    const refusal = files.enqueueStorageWrite(MAIN, longText(2), {
      ...OPTIONS,
      ownMarks: [getTextMark(textOf(1))],
    });
    await expect(refusal).rejects.toBeInstanceOf(SaveLoadError);
    expect(await driver.readText(MAIN)).toBe(textOf(12));
  });

  it('passes on the errors of the store, and the game stores the text itself when the thread dies', async () => {
    const { files, driver, thread, fail } = await createThreadedStore({});
    // The message is empty, so the name of the error has to find its way into what the caller
    // receives.
    vi.spyOn(driver, 'replaceText').mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'));
    await expect(files.enqueueStorageWrite(MAIN, longText(1), OPTIONS)).rejects.toThrow('QuotaExceeded');
    // A text that runs out of memory must neither hang the write nor leak into the next one.
    vi.spyOn(TextDecoder.prototype, 'decode').mockImplementationOnce(() => {
      throw new RangeError('out of memory');
    });
    await expect(files.enqueueStorageWrite(MAIN, longText(1), OPTIONS)).rejects.toThrow('out of memory');
    await files.enqueueStorageWrite(MAIN, longText(1), OPTIONS);
    expect(await load(files)).toBe(1);
    // The thread dies without having taken the bytes, so they can still be decoded and stored on
    // this side.
    thread.send.mockImplementation(fail);
    await files.enqueueStorageWrite(MAIN, longText(2), OPTIONS);
    expect(await load(files)).toBe(2);
  });

  it('reports a text that was lost with the thread, and stores the next one', async () => {
    const { files, thread, fail } = await createThreadedStore({ [MAIN]: textOf(1) });
    // A transfer detaches the buffer here, as posting to a real thread would, so nothing is left
    // to store when the thread fails. The mock stays in place, so revision 3 can succeed only
    // without being handed over.
    thread.send.mockImplementation(request => {
      if ('bytes' in request) structuredClone(request.bytes, { transfer: [request.bytes.buffer] });
      fail();
    });
    await expect(files.enqueueStorageWrite(MAIN, longText(2), OPTIONS)).rejects.toThrow('lost');
    expect(await load(files)).toBe(1);
    await files.enqueueStorageWrite(MAIN, longText(3), OPTIONS);
    expect(await load(files)).toBe(3);
  });
});

describe('faults', () => {
  class PowerCut extends Error {}

  /** A store with atomic writes, like database transactions. */
  function createTransactionStore(
    disk: MemoryTextDriver,
    beforeChange: FakeNativeFiles['beforeChange'],
  ): TextStorageDriver {
    // Any share below 1 changes nothing, as an aborted transaction would. A share of 1 with an
    // error means that the change is stored although its caller sees a failure.
    const change = async (apply: () => Promise<void>) => {
      const { share, thrown } = beforeChange('write');
      if (share === 1) await apply();
      if (thrown || share < 1) throw thrown ?? new Error('aborted');
    };
    return {
      name: 'indexed-db',
      readText: path => disk.readText(path),
      exists: path => disk.exists(path),
      writeText: (path, text) => change(() => disk.writeText(path, text)),
      replaceText: (path, text) => change(() => disk.replaceText(path, text)),
      delete: path => change(() => disk.delete(path)),
    };
  }

  /** Simulates a slot's lifetime: sessions that end in power cuts, with rejected and failing writes in between. */
  async function live(seed: number, kind: 'files' | 'transactions'): Promise<void> {
    const random = mulberry32(seed);
    const disk = new FakeNativeFiles();
    const database = new MemoryTextDriver();
    let isCut = false;
    let isDenied = false;
    // A draw of 0.02 cuts the power: in 30% of such cases the change is complete but unreported,
    // otherwise partial. A draw of 0.06 fails one change, with a share kept below 1, and from 0.08
    // on it succeeds. After a cut, or in a denied session, every change fails.
    const beforeChange: FakeNativeFiles['beforeChange'] = () => {
      if (isCut) return { share: 0, thrown: new PowerCut() };
      if (isDenied) return { share: 0 };
      const chance = random();
      if (chance < 0.04) isCut = true;
      if (chance < 0.04) return { share: random() < 0.3 ? 1 : random(), thrown: new PowerCut() };
      if (chance < 0.08) return { share: random() * 0.999 };
      return { share: 1 };
    };
    // The bounds for the next load. If 3 was confirmed while 4 and 5 failed, then 3, 4 or 5 may be
    // read, because a failed write can still have reached the disk.
    let stored = 0;
    let attempted = 0;
    for (let session = 0; session < 5; session++) {
      isCut = false;
      disk.beforeChange = () => ({ share: 1 });
      // Driver and `SaveFiles` are new in each session while the disk and database persist, so
      // nothing held in memory survives a cut.
      const driver =
        kind === 'files' ? new NativeFileTextDriver(disk) : createTransactionStore(database, beforeChange);
      const files = new SaveFiles(() => driver);
      // Before any write is confirmed, an interrupted first one may leave just a damaged file, so
      // a refusal is acceptable. Later it would mean a lost game.
      const loaded = await load(files).catch(error => {
        if (stored > 0) throw error;
        return null;
      });
      const where = `seed ${seed}, session ${session}`;
      expect(loaded ?? 0, where).toBeGreaterThanOrEqual(stored);
      expect(loaded ?? 0, where).toBeLessThanOrEqual(attempted);
      // A state that was loaded must survive the next power cut.
      stored = loaded ?? 0;
      isDenied = random() < 0.1;
      disk.beforeChange = beforeChange;
      for (let i = 0; i < 6 && !isCut; i++) {
        // Counts failed attempts too, so that a number never stands for two different writes.
        const revision = ++attempted;
        await write(files, revision, { filler: 'x'.repeat(random() * 50) }).then(
          () => {
            stored = revision;
          },
          () => {},
        );
      }
    }
  }

  it.each(['files', 'transactions'] as const)('never lose a stored game: %s', async kind => {
    // Up to 45,000 writes for each kind: 1,500 seeds, 5 sessions, 6 writes. The seed in a failure
    // message replays the same faults.
    for (let seed = 1; seed <= 1500; seed++) await live(seed, kind);
  });
});
