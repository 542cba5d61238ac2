/*
 * Checks when the running game is written: on request, every minute, and when the page is hidden
 * or left. Page events are fired by calling the listeners that the stubs below have collected, and
 * timers move only when a test advances them. Most tests replace the write with a mock and count
 * its calls; the one about leaving also reads back what was really stored. The last block uses the
 * same running game to check which technique a member practises.
 */
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { PeakGongfaResolver } from '../../members/techniques/PeakGongfaResolver';
import { createTestSetup } from '../../testing/createTestSetup';
import { FakeNoteStore } from '../../testing/fakes/FakeNoteStore';
import { ToastCenter } from '../log/ToastCenter';
import { MemoryTextDriver } from '../storage/MemoryTextDriver';
import { FrameSlices } from '../time/FrameSlices';
import { GameTimeService } from '../time/GameTimeService';
import { SaveFiles } from './files/SaveFiles';
import { StaleWriteError } from './files/storeText';
import { GameSaveService } from './GameSaveService';
import { createInitialGameSave } from './newGame/createInitialGameSave';
import { RuntimeSaveSync } from './RuntimeSaveSync';
import { readSave } from './slots/loadSlot';
import { writeSave } from './slots/writeSlot';

/**
 * Keyed by event name alone, so document and window listeners share one entry for each name.
 */
const pageListeners = new Map<string, () => void>();
vi.stubGlobal('document', {
  hidden: false,
  addEventListener: (event: string, listener: () => void) => pageListeners.set(event, listener),
});
// Window listeners are chained: a second one for an event calls the first and then itself. The
// document stub above keeps just the latest.
vi.stubGlobal('addEventListener', (event: string, listener: () => void) => {
  const earlier = pageListeners.get(event);
  pageListeners.set(event, () => {
    earlier?.();
    listener();
  });
});

/**
 * The flag changes first, so that the listener already sees the new state. If nothing has
 * registered for the event, the call throws.
 */
function setPageHidden(hidden: boolean): void {
  Object.assign(document, { hidden });
  pageListeners.get('visibilitychange')!();
}

const AUTOSAVE_MS = 60_000;
let save: ReturnType<typeof createInitialGameSave>;
/**
 * The nth entry completes the nth held write; a call that a test rejects instead adds no entry.
 */
let finishWrites: (() => void)[];

/** Stubs the write with one that the test completes explicitly. */
function holdWrites() {
  finishWrites = [];
  // The mutator runs at once, as the write begins, while the promise stays open until the test
  // calls the matching entry.
  return vi.spyOn(GameSaveService, 'persistCurrentSave').mockImplementation(mutator => {
    mutator(save);
    return new Promise(resolve => finishWrites.push(() => resolve(save)));
  });
}

/**
 * Advancing by zero fires the timers that are already due and lets waiting promise callbacks run,
 * without bringing the next autosave nearer.
 */
async function settle(): Promise<void> {
  await vi.advanceTimersByTimeAsync(0);
}

// Installed once for all tests, because the service starts its timer only once.
vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });

// The order matters: startOver leaves no running game, so the new one must be put in after it.
// Each test gets its own memory driver and therefore finds no files of an earlier one.
beforeEach(() => {
  for (const method of ['warn', 'info'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  GameSaveService.startOver(new SaveFiles(() => new MemoryTextDriver()));
  save = createInitialGameSave(createTestSetup(), 'slot_1');
  GameSaveService.replaceCurrentSave(save);
  RuntimeSaveSync.ensureStarted();
});
// Removes the spies, but not the stubbed globals or the collected listeners, which the service
// still needs in the next test.
afterEach(() => vi.restoreAllMocks());
afterAll(() => vi.useRealTimers());

describe('requests', () => {
  it('of one frame share one write, which begins after 100 ms without a frame', async () => {
    const write = holdWrites();
    const sync = vi.spyOn(RuntimeSaveSync, 'syncToCachedSave');
    // Only the middle request asks for a sync, and the shared write must still honour it.
    const requests = [false, true, false].map(requiresSync =>
      RuntimeSaveSync.flushToDiskAfterFrameImmediately(requiresSync),
    );
    await vi.advanceTimersByTimeAsync(99);
    expect(write).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(write).toHaveBeenCalledTimes(1);
    expect(sync).toHaveBeenCalled();
    finishWrites[0]();
    await Promise.all(requests);
    expect(write).toHaveBeenCalledTimes(1);
  });

  it('during a write share one more, and a failure reaches every waiting caller', async () => {
    const write = holdWrites();
    const first = RuntimeSaveSync.flushToDiskImmediately();
    await settle();
    const later = [RuntimeSaveSync.flushToDiskImmediately(), RuntimeSaveSync.flushToDiskImmediately()];
    // Takes the place of the held write for the next call only, so the first write still succeeds
    // and the second fails.
    write.mockRejectedValueOnce(new Error('disk full'));
    finishWrites[0]();
    const results = await Promise.allSettled([first, ...later]);
    // The first caller is rejected too, although its own write succeeded, because it also waits
    // for the one that followed.
    expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected']);
    expect(write).toHaveBeenCalledTimes(2);
  });
});

describe('automatic saves', () => {
  it('run every minute during a game, and report consecutive failures once', async () => {
    const toast = vi.spyOn(ToastCenter, 'show');
    const write = vi.spyOn(GameSaveService, 'persistCurrentSave').mockRejectedValue(new Error('disk full'));
    await vi.advanceTimersByTimeAsync(3 * AUTOSAVE_MS + 100);
    expect(write).toHaveBeenCalledTimes(3);
    expect(toast.mock.calls).toEqual([['保存未完成，请检查存储空间并手动保存后再退出。', true]]);
    // Without a running game, two more minutes must leave the count at three.
    GameSaveService.replaceCurrentSave(null);
    await vi.advanceTimersByTimeAsync(2 * AUTOSAVE_MS);
    expect(write).toHaveBeenCalledTimes(3);
  });

  it('are joined every few seconds by a note of the month, unless neither it nor the stored state is new', async () => {
    const note = vi.spyOn(GameSaveService, 'noteProgress');
    // Gives the service time to note the starting state, so that the count below begins with
    // nothing new to note.
    await vi.advanceTimersByTimeAsync(5000);
    note.mockClear();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(note).not.toHaveBeenCalled();
    GameTimeService.setSpeed(1);
    // Carries the clock into the next month. The ten seconds after it span several chances for a
    // note, but the month is new just once.
    GameTimeService.tick(1.5);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(note).toHaveBeenCalledTimes(1);
    // The month stands still here; a changed storage time alone must bring the second note.
    vi.spyOn(GameSaveService, 'getStoredAt').mockReturnValue(7);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(note).toHaveBeenCalledTimes(2);
  });

  it('begin at once for a game that differs much from its file, such as one that was founded just now', async () => {
    const write = vi.spyOn(GameSaveService, 'persistCurrentSave').mockImplementation(async () => {
      // Revision 1 is what marks the game as outdated. Raising it, as a real write would, keeps
      // the second and third round from writing again.
      save.persistenceRevision = 2;
      return save;
    });
    save.persistenceRevision = 1;
    for (let scene = 0; scene < 3; scene++) {
      RuntimeSaveSync.ensureStarted();
      await vi.advanceTimersByTimeAsync(200);
    }
    expect(write).toHaveBeenCalledTimes(1);
  });

  it('say every time, in its own words, that another window has taken over the slot', async () => {
    const toast = vi.spyOn(ToastCenter, 'show');
    const refusal = new StaleWriteError();
    vi.spyOn(GameSaveService, 'persistCurrentSave').mockRejectedValue(refusal);
    await vi.advanceTimersByTimeAsync(2 * AUTOSAVE_MS);
    // Two minutes give two messages, whereas an ordinary failure is reported once for a whole
    // series.
    expect(toast.mock.calls).toEqual(Array(2).fill([refusal.message, true]));
  });

  it('come at once when the page is hidden, with the open month settled', async () => {
    const write = vi.spyOn(GameSaveService, 'persistCurrentSave').mockResolvedValue(save);
    let isSettled = false;
    const finish = () => {
      isSettled = true;
    };
    // Puts the end of the month off to a frame that never comes here, so the month stays open
    // until the page is hidden.
    const finishLater = () => GameTimeService.continueMonthSettlementNextFrame(finish, 'test');
    GameTimeService.onMonthPassed(finishLater, 'TaskDispatchService');
    GameTimeService.onMonthPassed(() => {}, { phase: 'ui' });
    GameTimeService.setSpeed(1);
    GameTimeService.tick(1.5);
    expect(isSettled).toBe(false);
    setPageHidden(true);
    // Checked without awaiting anything: the settlement must end inside the event handler, before
    // the write takes the state.
    expect(isSettled).toBe(true);
    await settle();
    expect(write).toHaveBeenCalledTimes(1);
    setPageHidden(false);
    await settle();
    expect(write).toHaveBeenCalledTimes(1);
  });

  it('are repeated in a hidden page only until one has succeeded', async () => {
    const write = vi.spyOn(GameSaveService, 'persistCurrentSave');
    write.mockRejectedValueOnce(new Error('disk full')).mockResolvedValue(save);
    setPageHidden(true);
    // The write on hiding fails and a later one succeeds; the rest of the four minutes must add
    // none, which makes two calls.
    await vi.advanceTimersByTimeAsync(4 * AUTOSAVE_MS + 200);
    // The stubbed document outlives the test, so the flag is put back for the next one.
    setPageHidden(false);
    expect(write).toHaveBeenCalledTimes(2);
  });
});

describe('a page that is left', () => {
  it('stores its changes before the closing begins, because Firefox aborts later handlers', () => {
    const store = vi.spyOn(GameSaveService, 'persistOnLeaving');
    pageListeners.get('beforeunload')!();
    expect(store).toHaveBeenCalledTimes(1);
    store.mockRestore();
  });

  it('stores the current state at once, and writes the file only if it lives on', async () => {
    const write = vi.spyOn(GameSaveService, 'persistCurrentSave').mockResolvedValue(save);
    const driver = Object.assign(new MemoryTextDriver(), { notes: new FakeNoteStore() });
    // Both starts use the same driver and notes, so the second acts like a reopened page: memory
    // is gone, storage remains.
    const startAnew = () => GameSaveService.startOver(new SaveFiles(() => driver));
    startAnew();
    // No frames are drawn here, so the first write must not wait for one.
    FrameSlices.setHurried(true);
    await writeSave(save);
    // startAnew has left no running game, so the record is put back before the clock moves.
    GameSaveService.replaceCurrentSave(save);
    const finishLater = () => GameTimeService.continueMonthSettlementNextFrame(() => {}, 'test');
    GameTimeService.onMonthPassed(finishLater, 'TaskDispatchService');
    GameTimeService.setSpeed(1);
    GameTimeService.tick(1.5);
    pageListeners.get('pagehide')!();
    setPageHidden(true);
    await settle();
    expect(write).not.toHaveBeenCalled();
    // Set without firing visibilitychange, so that the write expected at the end is owed to
    // pageshow.
    Object.assign(document, { hidden: false });
    pageListeners.get('pageshow')!();
    startAnew();
    const left = await readSave('slot_1', { buildRoster: false });
    // The file was written before the clock moved and later writes are mocked, so month 1 can only
    // come from what was stored on leaving.
    expect(left).toMatchObject({ time: { totalMonths: 1 }, persistenceRevision: 2 });
    await vi.advanceTimersByTimeAsync(100);
    expect(write).toHaveBeenCalledTimes(1);
  });
});

describe('the technique a member practises', () => {
  const member = {
    id: 'a',
    peak: 'main',
    spiritRootId: '',
    currentGongfaId: 'own',
  } as unknown as DiscipleRecord;

  // With "off" the member keeps their own technique, or gets the universal one if they have none.
  // An unknown priority gives the same result as "suitability".
  it.each([
    ['off', member, 'own'],
    ['off', { ...member, currentGongfaId: null }, UNIVERSAL_FAN_GONGFA.id],
    ['suitability', member, UNIVERSAL_FAN_GONGFA.id],
    ['of another time', member, UNIVERSAL_FAN_GONGFA.id],
  ])('with the priority "%s"', (priority, disciple, expected) => {
    // The resolver isn't given the settings, so they are changed in place on the running game.
    Object.assign(save.memberSettings, { gongfaPriority: priority });
    expect(PeakGongfaResolver.resolve(disciple, disciple.peak)).toBe(expected);
  });
});
