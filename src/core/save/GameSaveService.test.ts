/*
 * Exercises the life of a saved game: creating, loading, autosaving, recovering, importing and
 * deleting slots, with the real file layer on a fake disk or fake database. The service, the game
 * clock and the current save are shared by the whole program, so each test begins with a new disk
 * and a restart of the service. Many tests start two operations at once and move the second by a
 * few promise steps or event loop turns, in order to hit the different stages of the first.
 * Results are judged both by the running game and by the texts that were stored.
 */
import { IDBFactory } from 'fake-indexeddb';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { mulberry32 } from '../../base/random';
import { Time } from '../../engine/Time';
import { createTestSetup } from '../../testing/createTestSetup';
import { FakeNativeFiles } from '../../testing/fakes/FakeNativeFiles';
import { FakeNoteStore } from '../../testing/fakes/FakeNoteStore';
import { IndexedDbTextDriver } from '../storage/IndexedDbTextDriver';
import { NativeFileTextDriver } from '../storage/NativeFileTextDriver';
import { SingleWindow } from '../storage/SingleWindow';
import { FrameSlices } from '../time/FrameSlices';
import { GameTimeService } from '../time/GameTimeService';
import { getCurrentSave } from './currentSave';
import { SaveFiles } from './files/SaveFiles';
import { serializeSaveText } from './files/SaveText';
import type { GameSave } from './GameSave';
import { GameSaveService } from './GameSaveService';
import { createInitialGameSave } from './newGame/createInitialGameSave';
import type { SaveWithInheritance } from './newGame/FarmlandInheritance';
import { writeSave } from './slots/writeSlot';

// Generating the force rosters takes a second and is irrelevant to these tests.
vi.mock('../../world/rosters/ForceRosterRepository', () => ({
  ensureForceRostersInSave: () => {},
  ensureForceRostersInSaveSteps: function* () {},
  rehydrateForceRosterGroupReferences: () => false,
}));

let disk: FakeNativeFiles;
let now: number;
let restoreTime: () => void;

/**
 * The three helpers read the disk directly, past the service and its caches, so they show what a
 * restart would find.
 */
const pathOf = (slotId: string) => `/device/files/saves/slots/${slotId}.json`;
const stored = (slotId: string): SaveWithInheritance => JSON.parse(disk.readText(pathOf(slotId)));
const readIndex = () => JSON.parse(disk.readText('/device/files/saves/index.json'));

/** Simulates restarting the program on the same disk. */
function restart(): void {
  // Only `disk` outlives this call. The service gets new slot files, so whatever it remembered
  // about slots has to be read again.
  GameSaveService.startOver(new SaveFiles(() => new NativeFileTextDriver(disk)));
}

/**
 * Writes a file without telling the service: neither the index nor a slot list already read knows
 * of it. The digit of the slot is the seed, so `slot_3` has seed 3.
 */
function putGame(slotId: string, change: (save: SaveWithInheritance) => void = () => {}): void {
  const save = createInitialGameSave(createTestSetup({ seed: Number(slotId.at(-1)) }), slotId);
  change(save);
  disk.files.set(pathOf(slotId), serializeSaveText(save));
}

const create = (seed = 1) => GameSaveService.createNewSaveFromStartSetup(createTestSetup({ seed }));
const load = (slotId: string) => GameSaveService.loadSaveSlot(slotId, { syncTime: true });
const persist = () => GameSaveService.persistCurrentSave(() => {});

/**
 * At speed 1 a tick of 1.5 is enough for one month, so the number of ticks is the number of
 * months. The speed goes back to 0 so that later ticks or frames do not move the clock unasked.
 */
function passMonths(count: number): void {
  GameTimeService.setSpeed(1);
  for (let i = 0; i < count; i++) GameTimeService.tick(1.5);
  GameTimeService.setSpeed(0);
}

beforeEach(() => {
  for (const method of ['warn', 'info'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  now = 1000;
  // Each look at the wall clock is one millisecond later than the last, so two writes can't share
  // a time stamp and their order stays visible.
  restoreTime = Time.replace({ wallNow: () => ++now });
  disk = new FakeNativeFiles();
  restart();
});
afterEach(() => {
  restoreTime();
  vi.restoreAllMocks();
});

describe('the running game', () => {
  it('can still be saved after an autosave overlapped loading its slot again', async () => {
    await create();
    // The save starts 0, 3, 6 and up to 39 promise steps after the load, which lets it fall
    // before, during and after the moment the loaded game takes over.
    for (let steps = 0; steps < 40; steps += 3) {
      const loading = load('slot_1');
      for (let step = 0; step < steps; step++) await Promise.resolve();
      await Promise.all([persist(), loading]);
      // `persist` resolves to the game that it wrote. It has to be the very object that the load
      // returned, otherwise later changes to the running game would not be stored.
      expect(await persist()).toBe(await loading);
    }
  });

  it('is created in the first free slot, written with its time and reloaded with the clock stopped', async () => {
    const save = await create();
    expect(getCurrentSave()).toBe(save);
    passMonths(7);
    expect(await persist()).toBe(save);
    restart();
    const loaded = (await GameSaveService.loadRecentSave({ syncTime: true }))!;
    // The creation is the first write and `persist` the second, hence revision 2.
    expect(loaded).toMatchObject({ slotId: 'slot_1', persistenceRevision: 2, time: { totalMonths: 7 } });
    expect(GameTimeService.totalMonths).toBe(7);
    expect(GameTimeService.speed).toBe(0);
  });

  it('knows when it was last stored, whatever failed since', async () => {
    await create();
    const storedAt = GameSaveService.getStoredAt();
    expect(storedAt).toBe(stored('slot_1').updatedAt);
    // A share of 0 makes a change fail completely. Only writes are hit; other kinds of change
    // still go through.
    disk.beforeChange = kind => ({ share: kind === 'write' ? 0 : 1 });
    await expect(persist()).rejects.toThrow();
    expect(GameSaveService.getStoredAt()).toBe(storedAt);
    disk.beforeChange = () => ({ share: 1 });
    restart();
    await load('slot_1');
    // After the restart the time can come only from the file, so the failed write must not have
    // left a newer stamp there.
    expect(GameSaveService.getStoredAt()).toBe(storedAt);
    await persist();
    expect(GameSaveService.getStoredAt()).toBe(stored('slot_1').updatedAt);
  });

  it('writes nothing while no game runs', async () => {
    // The clock stands at 0 while the file says 50 months. A write without a running game would
    // put the clock's 0 over them.
    putGame('slot_1', save => (save.time.totalMonths = 50));
    expect(await persist()).toBeNull();
    expect(stored('slot_1').time.totalMonths).toBe(50);
  });

  it('keeps its own months when another game is loaded during its write', async () => {
    putGame('slot_2', save => (save.time.totalMonths = 50));
    await create();
    passMonths(3);
    // The write is left running while the load sets the clock to 50. If it took the months from
    // the clock too late, slot 1 would be stored with 50 instead of 3.
    const write = persist();
    await load('slot_2');
    await write;
    await persist();
    expect(getCurrentSave()!.slotId).toBe('slot_2');
    expect([stored('slot_1').time.totalMonths, stored('slot_2').time.totalMonths]).toEqual([3, 50]);
    expect(readIndex().recentSlotId).toBe('slot_2');
  });

  it('is written once a month is settled, never in the middle of it', async () => {
    const save = await create();
    const steps: string[] = [];
    const finish = () => steps.push('settled');
    // This listener does not finish within the tick but asks for another frame, so the month is
    // still unsettled when `writeSave` is called. The short tick further down is too small for a
    // month and only provides that frame.
    const stop = GameTimeService.onMonthPassed(() => {
      GameTimeService.continueMonthSettlementNextFrame(finish, 'test');
    }, 'TaskDispatchService');
    GameTimeService.onMonthPassed(() => {}, { phase: 'ui' });
    passMonths(1);
    const write = writeSave(save, () => steps.push('written'));
    await Promise.resolve();
    GameTimeService.tick(0.01);
    await write;
    stop();
    // The set drops repeated entries but keeps the order in which each step first appeared, and
    // that order is what counts.
    expect([...new Set(steps)]).toEqual(['settled', 'written']);
  });
});

describe('a large game', () => {
  /** Draws frames, each of which leaves time for a few steps of the write only. */
  async function playUntil(write: Promise<unknown>, playFrame = () => {}): Promise<void> {
    // Each reading of the clock costs half a millisecond, so the time allowed for a frame is used
    // up after a few readings, however fast the machine is. This forces the write to stretch over
    // many frames.
    let clock = 0;
    const restoreClock = Time.replace({ now: () => (clock += 0.5), wallNow: () => ++now });
    let isWritten = false;
    void write.finally(() => {
      isWritten = true;
    });
    while (!isWritten) {
      Time.runFrame(0.016);
      playFrame();
      // A real timer lets pending promises and callbacks run between two frames; without it the
      // loop would never see that the write has ended.
      await new Promise(resolve => setTimeout(resolve));
    }
    restoreClock();
  }

  it('is written as it stood after one month while months pass at full speed', async () => {
    const save = await create();
    const forces = Array.from({ length: 60 }, (_, i) => `force_${i}`);
    const rosters = Object.fromEntries(forces.map(id => [id, { month: 0, text: '修'.repeat(9000) }]));
    Object.assign(save.world, { rosters });
    let settled = 0;
    // Settles one force and leaves the next to a later frame. During a month some rosters
    // therefore carry the new month and others the old one, and a write that read them at such a
    // moment would mix the two.
    const settleForce = () => {
      // A month's work is spread over frames, as that of the real services is.
      rosters[forces[settled++]].month = GameTimeService.totalMonths;
      if (settled < forces.length) GameTimeService.continueMonthSettlementNextFrame(settleForce, 'forces');
    };
    const stop = GameTimeService.onMonthPassed(() => {
      settled = 0;
      settleForce();
    }, 'WorldNpcEvolution');
    GameTimeService.setSpeed(3);
    await playUntil(persist());
    stop();
    const { world, time } = stored('slot_1') as unknown as {
      world: { rosters: typeof rosters };
      time: GameSave['time'];
    };
    // Months have to pass before the state is taken, or the comparison below would hold trivially
    // with zeros everywhere.
    expect(time.totalMonths).toBeGreaterThan(0);
    // All sixty rosters and the game's own clock must agree on one month. Two values in the set
    // would mean that the text was gathered across a settlement.
    expect(new Set(Object.values(world.rosters).map(({ month }) => month))).toEqual(
      new Set([time.totalMonths]),
    );
  });

  it('supersedes the save made on leaving the page, if the page returned during the write', async () => {
    const driver = new IndexedDbTextDriver(new IDBFactory(), new FakeNoteStore());
    const open = () => GameSaveService.startOver(new SaveFiles(() => driver));
    open();
    const save = await create();
    Object.assign(save.world, { people: Array.from({ length: 400 }, () => '修'.repeat(900)) });
    let frame = 0;
    // The money equals the number of the frame, so it tells when a stored state was taken. The
    // save on leaving happens in frame 3 and holds 3.
    await playUntil(persist(), () => {
      save.economy.lingShi = ++frame;
      if (frame === 3) expect(GameSaveService.persistOnLeaving(() => {})).toBe(true);
    });
    // The write must outlast the leaving by several frames, otherwise the two would not have
    // overlapped.
    expect(frame).toBeGreaterThan(6);
    open();
    // A value above 3 can only come from the write that ended later. Reading 3 would mean that the
    // older leaving save had been put over it.
    expect((await load('slot_1'))!.economy.lingShi).toBeGreaterThan(3);
  });

  it('is written whole when the page is hidden in the middle, and months pass before it returns', async () => {
    const save = await create();
    const forceRosters = Object.fromEntries(
      Array.from({ length: 60 }, (_, i) => [`force_${i}`, [{ month: 0, text: '修'.repeat(9000) }]]),
    );
    Object.assign(save.world, { forceRosters });
    // Ages all rosters in one go, so between two months they always agree, and a mixed text can
    // only come from a write that spans several months.
    const age = () => {
      for (const [member] of Object.values(forceRosters)) member.month = GameTimeService.totalMonths;
    };
    const stop = GameTimeService.onMonthPassed(age, 'WorldNpcEvolution');
    const write = persist();
    let frame = 0;
    await playUntil(write, () => {
      frame++;
      // Plays the hiding of the page: the work is hurried, the open settlement is completed at
      // once, and two months pass before frames are drawn normally again. Parts of the game that
      // the write has already gathered are outdated by then.
      if (frame === 4) {
        FrameSlices.setHurried(true);
        GameTimeService.finishMonthSettlementImmediately();
        passMonths(2);
        FrameSlices.setHurried(false);
      }
    });
    stop();
    expect(frame).toBeGreaterThan(6);
    const { world, time } = stored('slot_1') as unknown as {
      world: { forceRosters: typeof forceRosters };
      time: GameSave['time'];
    };
    expect(time.totalMonths).toBeGreaterThan(0);
    const months = Object.values(world.forceRosters).map(([{ month }]) => month);
    // The text may show the game before or after the pause, but rosters and clock must belong to
    // the same month.
    expect(new Set(months)).toEqual(new Set([time.totalMonths]));
  });
});

describe('slots', () => {
  it('shows a damaged slot with its error and never offers it as empty', async () => {
    putGame('slot_2');
    disk.files.set(pathOf('slot_1'), '{"cut');
    const entries = await GameSaveService.listSaveSlots();
    // Each of the six entries is reduced to true for a readable game, its message for a damaged
    // one and undefined for an empty slot.
    expect(entries.map(({ save, error }) => Boolean(save) || error)).toEqual([
      '存档无法读取或校验未通过，现有文件已保留。',
      true,
      ...Array(4).fill(undefined),
    ]);
    // Slot 1 is damaged and slot 2 holds a game, so 3 is the first that can be given away without
    // overwriting anything.
    expect(await GameSaveService.getNextEmptySlotId()).toBe('slot_3');
  });

  it('are usable when the browser denies the lock API', async () => {
    const refuse = () => Promise.reject(new DOMException('denied', 'SecurityError'));
    // Both asking about locks and requesting one are refused, as a browser may do for a page
    // without access to storage.
    vi.stubGlobal('navigator', { locks: { query: refuse, request: refuse } });
    expect(await GameSaveService.getNextEmptySlotId()).toBe('slot_1');
    await create();
    vi.unstubAllGlobals();
  });

  it('recovers a write that was cut short, says so once, and keeps what it recovered', async () => {
    putGame('slot_1', save => (save.persistenceRevision = 5));
    const [main, temporary] = [pathOf('slot_1'), `${pathOf('slot_1')}.tmp`];
    // The main file has revision 5 and its temporary companion a complete text of revision 6, as
    // if the program had ended before the new text took its place.
    disk.files.set(temporary, serializeSaveText({ ...stored('slot_1'), persistenceRevision: 6 }));
    expect((await load('slot_1'))!.persistenceRevision).toBe(6);
    expect(GameSaveService.consumeRecoveryNotice()).toContain('已自动恢复');
    expect(GameSaveService.consumeRecoveryNotice()).toBeNull();
    await persist();
    // The backup must hold the recovered revision 6 and not the older 5, so that a failure of the
    // next write would not lose the recovery.
    expect(JSON.parse(disk.readText(`${main}.bak`)).persistenceRevision).toBe(6);
    expect(stored('slot_1').persistenceRevision).toBe(7);
  });

  it('leaves a game of a newer version as it is, listed and not empty', async () => {
    putGame('slot_1', save => (save.schemaVersion = 93));
    // The text is compared as a whole at the end: a refused load must not even raise the revision
    // or rewrite the file.
    const before = disk.readText(pathOf('slot_1'));
    await expect(load('slot_1')).rejects.toThrow('存档资料恢复失败，原文件已保留。');
    expect(await GameSaveService.getNextEmptySlotId()).toBe('slot_2');
    expect(disk.readText(pathOf('slot_1'))).toBe(before);
  });

  it('refuses a seventh game', async () => {
    for (let i = 1; i <= 6; i++) putGame(`slot_${i}`);
    await expect(create()).rejects.toThrow('SAVE_SLOTS_FULL');
  });

  it('does not take a slot for empty that was filled since the list was read', async () => {
    // This reading lets the service remember slot 1 as empty. The creation has to look at the
    // files again, or it would overwrite the game put there afterwards.
    await GameSaveService.listSaveSlots();
    putGame('slot_1');
    expect((await create()).slotId).toBe('slot_2');
  });
});

describe('closing the page', () => {
  const SLOTS = ['slot_1', 'slot_2', 'slot_3'];
  const GAME_SIZE = 60_000;
  let notes: FakeNoteStore;
  let database: IndexedDbTextDriver;

  // Waits for whole turns of the event loop. Unlike the promise steps used above, these also let
  // the callbacks of the fake database run.
  const turns = async (count: number) => {
    for (let turn = 0; turn < count; turn++) await new Promise(setImmediate);
  };
  const reopen = () => GameSaveService.startOver(new SaveFiles(() => database));
  const isKept = () => GameSaveService.persistOnLeaving(() => {});
  // Only the database refuses writes. The notes have a limit of their own, so saves on leaving may
  // still succeed.
  const fillDisk = () =>
    vi.spyOn(database, 'writeText').mockRejectedValue(new DOMException('full', 'QuotaExceededError'));
  const texts = () => Promise.all(SLOTS.map(slot => database.readText(`slots/${slot}.json`)));

  /** Changes most of the game, as the first seconds of a new one do. */
  function playTo(save: GameSave, month: number): void {
    const random = mulberry32(month + Number(save.slotId.at(-1)));
    // A random number takes about 20 characters as JSON, so 3000 of them come to roughly 60,000.
    // Being random, they differ from the stored ones almost entirely, and the changes are as large
    // as the data.
    Object.assign(save.world, { people: Array.from({ length: GAME_SIZE / 20 }, () => random()) });
    passMonths(month - GameTimeService.totalMonths);
  }

  beforeEach(async () => {
    notes = new FakeNoteStore();
    database = new IndexedDbTextDriver(new IDBFactory(), notes);
    const read = database.readText.bind(database);
    vi.spyOn(database, 'readText').mockImplementation(async path => {
      // Large files take longer than the index.
      if (path.startsWith('slots/')) await turns(8);
      return read(path);
    });
    reopen();
    // The slots are filled in order, which leaves `slot_3` as the running game; the tests load the
    // one they need.
    for (const slot of SLOTS) expect((await create()).slotId).toBe(slot);
  });

  it('loses nothing of several games, although the changes of only one fit into the notes', async () => {
    // 90,000 characters hold the changes of one game, about 60,000, but not those of two. Older
    // changes must therefore move into the database before the next game can leave its own.
    notes.quota = GAME_SIZE * 1.5;
    for (let month = 5; month < 20; month += 5) {
      for (const slot of SLOTS) {
        reopen();
        const save = (await load(slot))!;
        // Each round continues from the one before: in the round of month 10 every slot has to
        // come back with month 5, which was stored only on leaving.
        expect([slot, GameTimeService.totalMonths]).toEqual([slot, month - 5]);
        await GameSaveService.foldDeltas();
        playTo(save, month);
        expect(isKept()).toBe(true);
      }
    }
  });

  it('makes room when a new game is founded', async () => {
    playTo((await load('slot_1'))!, 5);
    isKept();
    reopen();
    await create();
    await GameSaveService.foldDeltas();
    // The file itself is read, not the game as loaded, because loading would add the noted changes
    // and hide that they had not been moved.
    expect(JSON.parse((await texts())[0]!).time.totalMonths).toBe(5);
  });

  it('tells at the next start what was lost, if nothing could make room', async () => {
    const save = (await load('slot_1'))!;
    playTo(save, 5);
    expect(isKept()).toBe(true);
    notes.quota = GAME_SIZE * 1.5;
    // A third of the game's size is taken by an entry of someone else, which the service can't
    // clear away to make room.
    notes.setItem('of another page', 'x'.repeat(GAME_SIZE / 3));
    // With 60,000 more numbers the changes far exceed the notes, and the database is full too, so
    // this save on leaving has nowhere to go.
    Object.assign(save.world, { more: Array.from({ length: GAME_SIZE }, () => Math.random()) });
    passMonths(3);
    const fullDisk = fillDisk();
    expect(isKept()).toBe(false);
    reopen();
    await load('slot_1');
    fullDisk.mockRestore();
    // The game returns as first kept, at month 5. It had reached month 8, which makes the 3 months
    // in the notice.
    expect(GameTimeService.totalMonths).toBe(5);
    expect(GameSaveService.consumeRecoveryNotice()).toBe('上次未能及时存档，至少3个月的进度已丢失。');
    await persist();
    reopen();
    await load('slot_1');
    expect(GameSaveService.consumeRecoveryNotice()).toBeNull();
  });

  describe('without a chance to save', () => {
    let base: string;

    const readNotice = async () => {
      reopen();
      await load('slot_1');
      return GameSaveService.consumeRecoveryNotice();
    };

    beforeEach(async () => {
      // Progress is noted only by a window that holds the lock. The test on another window,
      // further down, leaves this out and expects no notice.
      vi.spyOn(SingleWindow, 'isLocked').mockReturnValue(true);
      await load('slot_1');
      passMonths(2);
      await persist();
      // The text is taken at month 2. The seven months after it are noted as progress but not
      // saved, so the game stands at 9 and a reload returns to 2.
      base = (await texts())[0]!;
      passMonths(7);
      GameSaveService.noteProgress();
    });

    it('makes the next start tell how many months are missing, until the game is saved again', async () => {
      const notice = '上次未能及时存档，至少7个月的进度已丢失。';
      // Two starts in a row give the same notice: reading it does not settle the matter, only
      // storing the game does.
      expect([await readNotice(), await readNotice()]).toEqual([notice, notice]);
      passMonths(1);
      await persist();
      expect(await readNotice()).toBeNull();
    });

    it('is told if the disk was full, too, but not again when less is lost the next time', async () => {
      const fullDisk = fillDisk();
      passMonths(4);
      GameSaveService.noteProgress();
      // Seven months were unsaved already and four more follow, which makes 11 since the last save
      // at month 2.
      expect(await readNotice()).toContain('至少11个月');
      fullDisk.mockRestore();
      passMonths(1);
      GameSaveService.noteProgress();
      // The reload began again at month 2, so just one month is missing now. The larger number of
      // the earlier loss must not be kept.
      expect(await readNotice()).toContain('至少1个月');
    });

    it.each<[string, () => unknown]>([
      ['a save', persist],
      ['a normal exit', isKept],
      [
        'the import of the state that it started from',
        () => GameSaveService.importCloudSaveContent('slot_1', base),
      ],
      [
        'the founding of a new game in its slot',
        async () => {
          await GameSaveService.deleteSaveSlot('slot_1');
          expect((await create()).slotId).toBe('slot_1');
        },
      ],
    ])('says nothing after %s, whether or not the disk was full before', async (_, end) => {
      // The progress is noted while the database is full and the disk is freed afterwards, so each
      // ending has to clear what was left from that time too.
      const fullDisk = fillDisk();
      GameSaveService.noteProgress();
      await turns(1);
      fullDisk.mockRestore();
      // Makes sure that there is a note to clear; without it the null at the end would prove
      // nothing.
      expect(notes.getItem('vorelune2/slot_1/unsaved')).not.toBeNull();
      await end();
      expect(await readNotice()).toBeNull();
    });
  });

  it('notes no progress that another window could take for lost', async () => {
    await load('slot_1');
    passMonths(7);
    GameSaveService.noteProgress();
    reopen();
    await load('slot_1');
    expect(GameSaveService.consumeRecoveryNotice()).toBeNull();
  });

  it.each([
    ['folded while it is loaded', () => load('slot_1'), () => GameSaveService.foldDeltas()],
    ['loaded while it is folded', () => GameSaveService.foldDeltas(), () => load('slot_1')],
  ])('leaves a game that can be saved after it was %s', async (_, begin, follow) => {
    // The second operation starts 0 to 39 turns after the first. A slot's file takes at least 8
    // turns to read, so the starts fall on both sides of that reading.
    for (let steps = 0; steps < 40; steps += 3) {
      playTo((await load('slot_1'))!, steps + 1);
      isKept();
      reopen();
      const first = begin();
      await turns(steps);
      await Promise.all([first, follow()]);
      expect(GameTimeService.totalMonths).toBe(steps + 1);
      // The final save matters as much as the month: it fails if the overlap left the running game
      // and the slot files with different ideas of what is stored.
      await persist();
    }
  });

  it('does not bring back a game that is deleted while its changes are being folded', async () => {
    for (let steps = 0; steps < 40; steps += 4) {
      // Three slots are taken by the setup, so the game goes to the fourth, which the deletion at
      // the end of each round frees again.
      const save = await create();
      playTo(save, 1);
      isKept();
      reopen();
      const folding = GameSaveService.foldDeltas();
      await turns(steps);
      await Promise.all([GameSaveService.deleteSaveSlot(save.slotId), folding]);
      reopen();
      expect(await load(save.slotId), `deleted after ${steps} steps`).toBeNull();
      // A remaining delta would be applied to whatever game is stored in this slot next, so the
      // notes must be gone as well as the file.
      expect([...notes.items.keys()].filter(key => key.includes(`${save.slotId}/delta`))).toEqual([]);
    }
  });
});

describe('deletion', () => {
  it('succeeds on a full disk, where the index cannot be rewritten', async () => {
    putGame('slot_2');
    await create();
    // Removing files works while writing fails, so the index still names the deleted `slot_1` as
    // the recent one. The start has to notice that and take `slot_2`.
    disk.beforeChange = kind => ({ share: kind === 'write' ? 0 : 1 });
    await GameSaveService.deleteSaveSlot('slot_1');
    restart();
    expect((await GameSaveService.loadRecentSave())?.slotId).toBe('slot_2');
  });

  it('ends the running game, and the newest other one becomes the recent one', async () => {
    putGame('slot_2', save => (save.updatedAt = 5));
    putGame('slot_3', save => (save.updatedAt = 9));
    await create();
    passMonths(2);
    await GameSaveService.deleteSaveSlot('slot_1');
    expect(getCurrentSave()).toBeNull();
    expect(GameTimeService.totalMonths).toBe(0);
    expect([...disk.files.keys()].filter(path => path.includes('slot_1'))).toEqual([]);
    // Of the remaining games `slot_3` has the later update, 9 against 5, so the order of the slots
    // does not decide.
    expect(readIndex().recentSlotId).toBe('slot_3');
  });

  it('gives the game and its time back when the files can not be removed', async () => {
    const save = await create();
    passMonths(2);
    // This time only removal fails. The deletion must undo the end of the running game, including
    // its clock, since the files are still there.
    disk.beforeChange = kind => ({ share: kind === 'remove' ? 0 : 1 });
    await expect(GameSaveService.deleteSaveSlot('slot_1')).rejects.toThrow();
    expect(getCurrentSave()).toBe(save);
    expect(GameTimeService.totalMonths).toBe(2);
  });

  it('is final, at whatever step of a write it begins', async () => {
    // The deletion begins after 0 to 80 promise steps of the write. At some of them temporary or
    // backup files exist, and a write that went on after the removal would bring the slot back.
    for (let steps = 0; steps <= 80; steps++) {
      const write = writeSave(await create());
      for (let step = 0; step < steps; step++) await Promise.resolve();
      await Promise.all([GameSaveService.deleteSaveSlot('slot_1'), write]);
      const left = [...disk.files.keys()].filter(path => path.includes('slot_1'));
      expect(left, `deleted after ${steps} steps`).toEqual([]);
    }
  });

  it('drops the writes of the deleted game, and a new game waits for the slot', async () => {
    const old = await create();
    const writes = [1, 2, 3].map(() => writeSave(old));
    const deletion = GameSaveService.deleteSaveSlot('slot_1');
    // The new game is requested while the deletion and three older writes are unfinished. It must
    // still get `slot_1`, and seed 2 on the disk proves that no late write of the old game, with
    // seed 1, came after it.
    const [created] = await Promise.all([create(2), deletion, ...writes]);
    expect(created.slotId).toBe('slot_1');
    expect(stored('slot_1').setup.seed).toBe(2);
  });
});

describe('an imported game', () => {
  it('replaces the running one of its slot, clock and all, whatever was being written', async () => {
    await create();
    passMonths(3);
    const archive = createInitialGameSave(createTestSetup({ seed: 9 }), 'slot_1');
    archive.time.totalMonths = 80;
    const writes = [persist()];
    const importing = GameSaveService.importCloudSaveContent('slot_1', serializeSaveText(archive));
    for (let step = 0; step < 30; step++) {
      await Promise.resolve();
      // Six more saves are started at steps 0, 5 and so on to 25, so that autosaves meet the
      // import at different stages. None of them may put the old game over the archive.
      if (step % 5 === 0) writes.push(persist());
    }
    const imported = await importing;
    await Promise.all(writes);
    expect(getCurrentSave()).toBe(imported);
    expect(stored('slot_1').setup.seed).toBe(9);
    await persist();
    // The running game stood at month 3 and the archive at 80. A clock left as it was would have
    // been stored by this last save.
    expect(stored('slot_1').time.totalMonths).toBe(80);
  });
});

describe('farmland left to the next game', () => {
  const old =
    (plots: number, months = 60_001) =>
    (save: GameSave) => {
      save.createdAt = 10;
      save.time.totalMonths = months;
      save.buildings.plots = { lingtian: plots };
    };

  // The heir gets 30 percent, rounded down: 10 plots give 3, 7 give 2, and 700 would give 210 but
  // are capped at 200. Three plots give nothing, and 60,000 months are not yet enough. In the
  // fourth row the new game has 3 plots although only 2 were inherited.
  it.each([
    [10, 60_000, undefined, undefined],
    [3, 60_001, undefined, undefined],
    [10, 60_001, 3, 3],
    [7, 60_001, 2, 3],
    [700, 60_001, 200, 200],
  ])('%i plots after %i months leave %s', async (plots, months, inherited, plotsOfNewGame) => {
    putGame('slot_1', old(plots, months));
    const save: SaveWithInheritance = await create(9);
    expect(save.farmlandInheritance?.inheritedPlots).toBe(inherited);
    expect(save.buildings.plots?.lingtian).toBe(plotsOfNewGame);
    expect(readIndex().farmlandInheritance?.pending).toBeUndefined();
  });

  it('is given once, and given back when the new game was never written', async () => {
    putGame('slot_1', old(100));
    // Once the temporary file of the new game exists, every change to the disk fails. The index
    // has been written by then and the game has not, which is the gap under test.
    const isNewGame = () => disk.files.has(`${pathOf('slot_2')}.tmp`);
    disk.beforeChange = () => (isNewGame() ? { share: 0 } : { share: 1 });
    await expect(create(2)).rejects.toThrow();
    // The source is marked as used before the game is written, so a crash in between can't let two
    // games inherit the same land.
    expect(readIndex().farmlandInheritance.consumedSourceKeys).toEqual(['10:1']);
    disk.beforeChange = () => ({ share: 1 });
    // With the remains gone, the restart finds no game that received the land and can offer it
    // again: 30 of the 100 plots.
    for (const path of [...disk.files.keys()]) if (path.includes('slot_2')) disk.files.delete(path);
    restart();
    const heir: SaveWithInheritance = await create(3);
    expect(heir.farmlandInheritance).toEqual({ sourceSaveKey: '10:1', inheritedPlots: 30 });
    const next: SaveWithInheritance = await create(4);
    expect(next.farmlandInheritance).toBeUndefined();
  });

  it('goes on while the new game is damaged, and is decided when that game is deleted', async () => {
    putGame('slot_1', old(100));
    await create(2);
    const index = readIndex();
    // Puts back the state of an unfinished handover to `slot_2`, whose files are all damaged next.
    // Whether that game has received the land can then no longer be read from it.
    index.farmlandInheritance.pending = { sourceSaveKey: '10:1', targetSaveKey: 'x', targetSlotId: 'slot_2' };
    disk.files.set('/device/files/saves/index.json', serializeSaveText(index));
    for (const path of disk.files.keys()) if (path.includes('slot_2')) disk.files.set(path, '{"cut');
    restart();

    // Deleting must work on a full disk, where the index can't be written.
    putGame('slot_5');
    disk.beforeChange = kind => ({ share: kind === 'write' ? 0 : 1 });
    await GameSaveService.deleteSaveSlot('slot_5');
    disk.beforeChange = () => ({ share: 1 });

    const meanwhile: SaveWithInheritance = await create(3);
    // While the handover is undecided the land is withheld, because the damaged game might turn
    // out to own it.
    expect(meanwhile.farmlandInheritance).toBeUndefined();
    await GameSaveService.deleteSaveSlot(meanwhile.slotId);
    await GameSaveService.deleteSaveSlot('slot_2');
    // Deleting the target settles the question: the pending entry goes, the source is no longer
    // marked as used, and the next game inherits 30 plots.
    expect(readIndex().farmlandInheritance).toEqual({ consumedSourceKeys: [] });
    const heir: SaveWithInheritance = await create(4);
    expect(heir.farmlandInheritance?.inheritedPlots).toBe(30);
  });
});
