/*
 * Drives the static game clock with hand-picked frame times and checks its dates, flow, pauses,
 * month settlement, paused jobs and background work. The clock is shared by all tests, so each
 * starts from a reset that leaves it stopped at month 0, and needs a speed before time can pass.
 * Game time and work time are separate: the argument of `tick` moves the date, while `now` moves
 * only when a job adds to it, so the number of jobs that fit into a frame is exact. The background
 * tests go through `GameTimeDriver.update`, which runs the background step after the tick.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Time } from '../../engine/Time';
import { GameTimeDriver } from './GameTimeDriver';
import { GameTimeService } from './GameTimeService';

/**
 * Undo functions of the running test. `initFromSave` doesn't remove listeners, so one that isn't
 * undone here would also run in later tests.
 */
const cleanups: (() => void)[] = [];
/** A fake clock for the frame budgets, which advances only when a job takes time. */
let now = 0;

type ListenerArguments = Parameters<typeof GameTimeService.onMonthPassed>;

/** The listeners of one name run in the order of their registration. */
function onMonth(
  listener: ListenerArguments[0],
  options: ListenerArguments[1] = 'CultivationService',
): () => void {
  const stop = GameTimeService.onMonthPassed(listener, options);
  cleanups.push(stop);
  return stop;
}

beforeEach(() => {
  // Besides resetting the time, this hands the clock to `GameTimeDriver`, whose `update` relies on
  // having one.
  GameTimeService.initFromSave();
  // `now` keeps its value from test to test, so expectations may only use it relatively, as in
  // `now + 2`.
  cleanups.push(Time.replace({ now: () => now }));
});
afterEach(() => {
  // `splice(0)` empties the array while handing over its content, so no cleanup is repeated after
  // the next test.
  for (const cleanup of cleanups.splice(0)) cleanup();
  vi.restoreAllMocks();
});

describe('date', () => {
  it.each([
    [0, 0, '仙元0年1月1日'],
    [11, 0.5, '仙元0年12月16日'],
    [12, 0.999, '仙元1年1月30日'],
  ])('reads month %d, progress %d', (totalMonths, monthProgress, text) => {
    // Progress 0.5 is 15 passed days, hence day 16; 0.999 is 29.97 days, of which 29 are whole,
    // hence day 30. Month 12 is the first month of year 1.
    GameTimeService.initFromSave({ totalMonths, monthProgress });
    expect(GameTimeService.formatDetailedDate()).toBe(text);
  });

  it.each([
    [{ totalMonths: 7.9, monthProgress: 1.5, speed: 3 }, 7, 0.999999],
    [{ totalMonths: -4, monthProgress: -0.2 }, 0, 0],
    [{ totalMonths: 'many', monthProgress: null }, 0, 0],
    [{ totalMonths: Number.NaN }, 0, 0],
    [undefined, 0, 0],
  ])('starts stopped and in a valid state from %j', (time, totalMonths, monthProgress) => {
    // The saved speed 3 is dropped as well: a loaded game waits for the player to start time.
    // Progress 1.5 is cut to just below a whole month, because a full one would be a month that
    // was never settled.
    GameTimeService.initFromSave(time as never);
    expect(GameTimeService.toSaveState()).toEqual({ totalMonths, speed: 0, monthProgress });
  });
});

describe('flow', () => {
  it('settles the months of one long frame together', () => {
    const listener = vi.fn();
    onMonth(listener);
    GameTimeService.setSpeed(1);
    // At speed 1 a month takes 1.5 seconds, so 3 seconds are two months. The listener gets one
    // call with the count 2, not two calls.
    GameTimeService.tick(3);
    expect(listener.mock.calls).toEqual([[2]]);
    expect(GameTimeService.totalMonths).toBe(2);
  });

  it('counts a month that floating-point error left slightly short', () => {
    GameTimeService.setSpeed(3);
    // Each tick adds 0.1 * 3 / 1.5 = 0.2 of a month, so five make one month, give or take the
    // rounding error that the tolerance absorbs.
    for (let i = 0; i < 5; i++) GameTimeService.tick(0.1);
    expect(GameTimeService.totalMonths).toBe(1);
    expect(GameTimeService.getMonthProgress()).toBeCloseTo(0);
  });

  it('accepts only integer speeds and notifies only of changes', () => {
    const listener = vi.fn();
    cleanups.push(GameTimeService.onSpeedChanged(listener));
    // The second 2 changes nothing. 2.5 is turned into 0, which is the second notification, so the
    // final 0 is no change either.
    for (const speed of [2, 2, 2.5, 0]) GameTimeService.setSpeed(speed);
    expect(listener.mock.calls).toEqual([[2], [0]]);
  });

  it('emits days in day mode and skips the first frame after it', () => {
    const days = vi.fn();
    cleanups.push(GameTimeService.onDayPassed(days));
    GameTimeService.setSpeed(1);
    // A key that is blank after trimming is ignored; otherwise it would switch to day mode.
    GameTimeService.setDailyModeRequest(' ', true);
    expect(GameTimeService.timeUnit).toBe('month');
    GameTimeService.setDailyModeRequest('cave', true);
    // A month lasts 30 seconds in day mode, so 2.5 seconds are 2.5 days, of which two are whole
    // and reported in one call.
    GameTimeService.tick(2.5);
    expect(days.mock.calls).toEqual([[2]]);

    GameTimeService.setDailyModeRequest('cave', false);
    const before = GameTimeService.getMonthProgress();
    // This frame is swallowed by the switch back to months. The next one counts again: 0.3 / 1.5 =
    // 0.2.
    GameTimeService.tick(0.3);
    expect(GameTimeService.getMonthProgress()).toBe(before);
    GameTimeService.tick(0.3);
    expect(GameTimeService.getMonthProgress()).toBeCloseTo(before + 0.2);
  });

  it('does the work that a day listener queues on the first day of a month before that of the month', () => {
    const log: string[] = [];
    const work = () => log.push('day');
    cleanups.push(
      GameTimeService.onDayPassed(() => GameTimeService.enqueueSimulationInitialization(work, 'work')),
    );
    onMonth(() => log.push('month'));
    // 0.99 is day 29.7 of the month, and one second in day mode adds a day, so a single tick
    // passes both a day and the month. The day listener then opens a settlement of its own, whose
    // waiting job must be carried over into that of the month. The speed has to be set after this
    // reset, which clears it.
    GameTimeService.initFromSave({ totalMonths: 3, monthProgress: 0.99 });
    GameTimeService.setSpeed(1);
    GameTimeService.setDailyModeRequest('cave', true);
    GameTimeService.tick(1);
    GameTimeService.finishMonthSettlementImmediately();
    expect([GameTimeService.totalMonths, log]).toEqual([4, ['day', 'month']]);
  });
});

describe('pauses', () => {
  it('resumes when every pause is released, and counts a double release once', () => {
    GameTimeService.setSpeed(1);
    const releaseMenu = GameTimeService.acquirePause('menu');
    const releaseDialog = GameTimeService.acquirePause('dialog');
    releaseDialog();
    // Each pause is an object of its own in a set, so the second release finds nothing to delete
    // and can't lift the menu's pause.
    releaseDialog();
    expect(GameTimeService.isFlowing()).toBe(false);
    expect(GameTimeService.listPauseOwners()).toEqual(['menu']);
    releaseMenu();
    expect(GameTimeService.isFlowing()).toBe(true);
  });

  it('drops the pauses of the previous game and ignores their late release', () => {
    const release = GameTimeService.acquirePause('old game');
    GameTimeService.initFromSave();
    expect(GameTimeService.isPauseRequested()).toBe(false);
    GameTimeService.acquirePause('new game');
    // The old pause was already cleared with its game, so releasing it must not touch the pause of
    // the new one.
    release();
    expect(GameTimeService.listPauseOwners()).toEqual(['new game']);
  });
});

describe('month settlement', () => {
  const log: string[] = [];
  beforeEach(() => {
    log.length = 0;
    GameTimeService.setSpeed(1);
  });
  // Exactly one month at speed 1, which opens a settlement and gives it its first slice.
  const passMonth = () => GameTimeService.tick(1.5);
  // Too short to pass a month; it serves to give the open settlement another slice.
  const nextFrame = () => GameTimeService.tick(0.01);

  it('runs game work in the listed order, then screens by registration, and past a listener that throws', () => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    const moveToScreens = () => log.push('first screen');
    // Registered first as game work, then again below as a screen. It keeps its first position, so
    // it precedes the second screen, although its change of phase comes last.
    onMonth(moveToScreens, 'WorldAuctionService');
    onMonth(() => log.push('second screen'), { phase: 'ui' });
    // The three services are registered in the reverse of the expected order, so the result can
    // only come from `monthOrder.ts`.
    onMonth(() => log.push('auction'), 'WorldAuctionService');
    onMonth(() => log.push('caves'), 'WorldCaveIncidentService');
    onMonth(() => log.push('tasks'), 'TaskDispatchService');
    onMonth(() => {
      throw new Error('broken');
    }, 'CultivationService');
    onMonth(moveToScreens, { label: 'another label', phase: 'ui' });
    passMonth();
    expect(log).toEqual(['tasks', 'caves', 'auction', 'first screen', 'second screen']);
    expect(error).toHaveBeenCalledWith(
      '[MonthSettlement] CultivationService 执行失败，已跳过',
      expect.any(Error),
    );
  });

  it('refuses game work that has no place in the month', () => {
    expect(() => onMonth(() => {}, 'Unlisted' as never)).toThrow('"Unlisted"');
  });

  it('spreads slow work over frames, holds time meanwhile and keeps what accrues below a month', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    for (const name of ['a', 'b', 'c', 'd']) {
      onMonth(() => {
        log.push(name);
        // Each listener costs 2 ms of a 4 ms budget, so a frame has room for two of the four.
        now += 2;
      });
    }
    passMonth();
    expect(log).toEqual(['a', 'b']);
    let isComplete = false;
    const completion = GameTimeService.waitForMonthSettlementComplete().then(() => {
      isComplete = true;
    });
    const release = GameTimeService.acquirePause();
    release();
    // 100 seconds would be over 66 months, but during a settlement they only accrue up to 0.999999
    // of one. That is added to the progress when the settlement closes in this same tick.
    GameTimeService.tick(100);
    expect(log).toEqual(['a', 'b', 'c', 'd']);
    await completion;
    expect(isComplete).toBe(true);
    expect(GameTimeService.toSaveState()).toMatchObject({ totalMonths: 1, monthProgress: 0.999999 });
  });

  it('skips listeners removed meanwhile, unless they registered again', () => {
    const stays = () => log.push('stays');
    // The jobs of a month are copied when it passes, so a removed listener still has one, and it
    // is skipped because it's no longer registered when its turn comes. `stays` is registered
    // again by then, and its one job runs. `stop` and `stopStaying` are defined below, which works
    // because this callback first runs in `passMonth`.
    onMonth(() => {
      stop();
      stopStaying();
      onMonth(stays);
    });
    const stop = onMonth(() => log.push('stopped'));
    const stopStaying = onMonth(stays);
    passMonth();
    expect(log).toEqual(['stays']);
  });

  it('runs follow-ups before the next listener and deferred tasks last', () => {
    onMonth(() => {
      GameTimeService.deferMonthUiTask(() => log.push('deferred'));
      GameTimeService.continueMonthSimulation(() => log.push('follow-up'), 'follow-up');
      // Like the follow-up, this goes directly behind the running job, so the one queued last runs
      // first.
      GameTimeService.enqueueSimulationInitialization(() => log.push('initialization'), 'initialization');
    });
    onMonth(() => log.push('next'));
    onMonth(() => log.push('ui'), { phase: 'ui' });
    passMonth();
    expect(log).toEqual(['initialization', 'follow-up', 'next', 'ui', 'deferred']);
  });

  it('holds everything behind a continuation, one run a frame, or all at once when the page goes', () => {
    let left = 0;
    const step = () => {
      log.push(`step ${left}`);
      if (--left > 0) GameTimeService.continueMonthSettlementNextFrame(step, 'steps');
    };
    onMonth(() => {
      left = 3;
      GameTimeService.continueMonthSettlementNextFrame(step, 'steps');
    });
    onMonth(() => log.push('next'));
    // The listener has run, but its continuation waits for a new frame and blocks `next`, so
    // nothing is logged yet. The last step queues no further one, which is why `next` follows in
    // the same frame.
    passMonth();
    expect(log).toEqual([]);
    nextFrame();
    nextFrame();
    expect(log).toEqual(['step 3', 'step 2']);
    nextFrame();
    expect(log).toEqual(['step 3', 'step 2', 'step 1', 'next']);

    log.length = 0;
    passMonth();
    GameTimeService.finishMonthSettlementImmediately();
    expect(log).toEqual(['step 3', 'step 2', 'step 1', 'next']);
    expect(GameTimeService.isMonthSettlementInProgress()).toBe(false);
  });

  it('repeats a simulation step in place within one frame', () => {
    let left = 3;
    const step = () => {
      log.push(`step ${left}`);
      // `true` puts the step in place of the one running, so `next` stays behind all three. The
      // fake clock stands still here, so the budget never ends the frame.
      if (--left > 0) GameTimeService.continueMonthSimulation(step, 'steps', true);
    };
    onMonth(() => GameTimeService.continueMonthSimulation(step, 'steps'));
    onMonth(() => log.push('next'));
    passMonth();
    expect(log).toEqual(['step 3', 'step 2', 'step 1', 'next']);
  });

  it('with none open runs follow-ups at once, refuses continuations and slices initializations', () => {
    GameTimeService.continueMonthSimulation(() => log.push('simulation'), 'x');
    GameTimeService.deferMonthUiTask(() => log.push('ui'));
    expect(GameTimeService.continueMonthSettlementNextFrame(() => log.push('never'), 'x')).toBe(false);
    // This opens a settlement of zero months, whose work waits for a tick. That tick is spent on
    // the work: its 1.5 seconds would be a full month, yet the visual time stays at 0.
    GameTimeService.enqueueSimulationInitialization(() => log.push('initialization'), 'x');
    expect(log).toEqual(['simulation', 'ui']);
    GameTimeService.tick(1.5);
    expect(log).toEqual(['simulation', 'ui', 'initialization']);
    expect(GameTimeService.getVisualTotalMonths()).toBe(0);
  });

  it('lets time flow on the map while a month is settled, but not during other work', () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const readings: boolean[] = [];
    const read = () => readings.push(GameTimeService.isVisualTimeFlowing());
    for (let count = 0; count < 2; count++) {
      onMonth(() => {
        // 5 ms exceed the budget of 4 ms, so the second listener is left for the next frame and
        // the settlement is still open at the first reading.
        now += 5;
      });
    }
    passMonth();
    read();
    GameTimeService.tick(100);
    GameTimeService.enqueueSimulationInitialization(() => {}, 'x');
    read();
    GameTimeService.tick(1);
    read();
    expect(readings).toEqual([true, false, true]);
  });

  it('drops the work of a replaced game, even from within a job, and releases waiters', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    onMonth(() => {
      now += 5;
    });
    onMonth(() => {
      log.push('replacing');
      // Replacing the game drops the settlement that is running this very job. The clock then sees
      // that it's no longer the current one and doesn't close it on the new game's time.
      GameTimeService.initFromSave({ totalMonths: 40 });
    });
    onMonth(() => log.push('never'));
    passMonth();
    const completion = GameTimeService.waitForMonthSettlementComplete();
    nextFrame();
    await completion;
    expect(log).toEqual(['replacing']);
    expect(GameTimeService.toSaveState()).toEqual({ totalMonths: 40, speed: 0, monthProgress: 0 });
  });
});

describe('paused simulation', () => {
  // `step` returns true once the job is finished.
  function createJob(step: () => boolean) {
    return { start: vi.fn(), step: vi.fn(step), complete: vi.fn(), failed: vi.fn(), cancel: vi.fn() };
  }

  it('steps from the second frame on, holds time, and lets the next job follow', () => {
    let left = 2;
    const first = createJob(() => --left === 0);
    const broken = createJob(() => {
      throw new Error('broken');
    });
    GameTimeService.setSpeed(1);
    GameTimeService.enqueuePausedSimulation(first);
    GameTimeService.enqueuePausedSimulation(broken);
    GameTimeService.tick(1.5);
    expect(first.step).not.toHaveBeenCalled();
    GameTimeService.tick(1.5);
    // The argument is a deadline, 2 ms after the start of the work.
    expect(first.step).toHaveBeenCalledWith(now + 2);
    GameTimeService.tick(1.5);
    expect(first.complete).toHaveBeenCalledOnce();
    // The finished job has released its pause, but the waiting one has held its own since it was
    // queued.
    expect(GameTimeService.isFlowing()).toBe(false);

    GameTimeService.tick(1.5);
    GameTimeService.tick(1.5);
    expect(broken.failed).toHaveBeenCalledOnce();
    expect(GameTimeService.totalMonths).toBe(0);
    expect(GameTimeService.isFlowing()).toBe(true);
  });

  it('fails a job that cannot start, and cancels all when the game is replaced', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const unstartable = createJob(() => true);
    unstartable.start.mockImplementation(() => {
      throw new Error('broken');
    });
    GameTimeService.enqueuePausedSimulation(unstartable);
    // The start is tried while the job is being added, so the failure and the release of its pause
    // need no frame.
    expect(unstartable.failed).toHaveBeenCalledOnce();
    expect(GameTimeService.isPauseRequested()).toBe(false);

    const stubborn = createJob(() => false);
    // A job that throws on cancelling must neither keep the next from being cancelled nor stop the
    // reset, which cancels the jobs before it sets the new time.
    stubborn.cancel.mockImplementation(() => {
      throw new Error('broken');
    });
    const second = createJob(() => false);
    GameTimeService.enqueuePausedSimulation(stubborn);
    GameTimeService.enqueuePausedSimulation(second);
    GameTimeService.initFromSave({ totalMonths: 3 });
    expect(second.cancel).toHaveBeenCalledOnce();
    expect(GameTimeService.totalMonths).toBe(3);
    expect(GameTimeService.isPausedSimulationInProgress()).toBe(false);
  });
});

it('does background work only in short frames in which time flows and nothing else is due', () => {
  const listener = vi.fn();
  cleanups.push(GameTimeService.onBackgroundFrame(listener));
  // Three frames without background work: the clock is stopped, then the frame is longer than 0.05
  // seconds, then a pause is held.
  GameTimeDriver.update(0.016);
  GameTimeService.setSpeed(1);
  GameTimeDriver.update(0.06);
  const release = GameTimeService.acquirePause();
  GameTimeDriver.update(0.016);
  release();
  expect(listener).not.toHaveBeenCalled();
  GameTimeDriver.update(0.016);
  expect(listener).toHaveBeenCalledOnce();
  GameTimeService.enqueueSimulationInitialization(() => {}, 'initialization');
  // The tick finishes the queued work, but the driver noted before it that a settlement was open,
  // so the frame counts as busy.
  GameTimeDriver.update(0.016);
  expect(listener).toHaveBeenCalledOnce();
});

it.each([
  ['all frames are long', 0.125, 1],
  ['every frame settles a month', 0.5, 3],
])('does background work once a second when %s', (_, frameSeconds, speed) => {
  const listener = vi.fn();
  cleanups.push(GameTimeService.onBackgroundFrame(listener));
  GameTimeService.setSpeed(speed);
  // Eight frames of 0.125 seconds or two of 0.5 make up the one-second wait. Both are exact in
  // binary, so the sums reach 1 without rounding error. At speed 3, half a second is 0.5 * 3 / 1.5
  // = 1 month.
  for (let seconds = 0; seconds < 3; seconds += frameSeconds) GameTimeDriver.update(frameSeconds);
  expect(listener.mock.calls).toEqual([[1], [1], [1]]);
});
