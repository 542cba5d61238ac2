/*
 * Checks how a hold on game time begins, what it stops, and what its answer says about work done
 * since the last call. The clock advances when a test plays frames by hand. The three mocks stand
 * for work at a month, a day and a background frame, and show whether any got through while time
 * was held. Most tests first wait until the hold is quiet, then act on the clock and ask again.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Time } from '../../engine/Time';
import { GameTimeService } from './GameTimeService';
import { MonthHold } from './MonthHold';

/**
 * Identity matters here, not content: the clock and the hold share this object, and a fresh `{}`
 * counts as another game.
 */
const record = {};
const monthPassed = vi.fn();
const dayPassed = vi.fn();
const worked = vi.fn();
let cleanUps: (() => void)[];

async function play(frames: number, seconds = 0.05): Promise<void> {
  for (let frame = 0; frame < frames; frame++) {
    Time.runFrame(seconds);
    // Gives pending promise callbacks a turn between frames; without it the hold couldn't react to
    // one frame before the next runs.
    await new Promise(resolve => setTimeout(resolve));
  }
}

/** Runs frames until time is held. Returns the number of frames. */
async function playUntilHeld(hold: MonthHold): Promise<number> {
  let isHeld = false;
  void hold.waitUntilQuiet().then(() => {
    isHeld = true;
  });
  // A hold that needs no wait begins within this turn, which is why the count can be 0.
  await new Promise(resolve => setTimeout(resolve));
  let frames = 0;
  for (; !isHeld; frames++) await play(1);
  // The month that led to the hold may have called the listeners. From here on, a call means that
  // work got through.
  for (const listener of [monthPassed, dayPassed, worked]) listener.mockClear();
  return frames;
}

function expectNothingHappened(): void {
  for (const listener of [monthPassed, dayPassed, worked]) expect(listener).not.toHaveBeenCalled();
}

beforeEach(() => {
  GameTimeService.initFromSave(null, record);
  cleanUps = [
    GameTimeService.onMonthPassed(monthPassed, 'CultivationService'),
    GameTimeService.onDayPassed(dayPassed),
    GameTimeService.onBackgroundFrame(worked),
  ];
});
afterEach(() => {
  for (const cleanUp of cleanUps) cleanUp();
  GameTimeService.initFromSave();
});

describe('MonthHold', () => {
  it('begins when a month has been settled, and the visible date goes on for the rest of the next', async () => {
    GameTimeService.setSpeed(1);
    const hold = new MonthHold(record);
    // 25 frames are 1.25 seconds, so the hold must have waited for the month to end instead of
    // starting at once.
    expect(await playUntilHeld(hold)).toBeGreaterThan(25);
    expect(GameTimeService.getExactMonth()).toBe(1);
    await play(20);
    expect(GameTimeService.getVisualTotalMonths()).toBeGreaterThan(1.6);
    expect(GameTimeService.isVisualTimeFlowing()).toBe(true);
    await play(20);
    expect(GameTimeService.getVisualTotalMonths()).toBeCloseTo(2);
    expectNothingHappened();
    // The call in `playUntilHeld` had opened the settlement; this one finds the same settlement
    // with as many jobs, hence true.
    expect(await hold.waitUntilQuiet()).toBe(true);

    hold.release();
    expect(GameTimeService.getExactMonth()).toBeCloseTo(2);
    await play(2);
    expect(monthPassed).toHaveBeenCalledTimes(1);
  });

  it.each<[string, () => void]>([
    ['stands', () => GameTimeService.setSpeed(0)],
    ['is paused', () => void GameTimeService.acquirePause()],
    ['runs by days', () => GameTimeService.setDailyModeRequest('battle', true)],
  ])('begins at once while the clock %s', async (_, prepare) => {
    GameTimeService.setSpeed(2);
    prepare();
    const hold = new MonthHold(record);
    expect(await playUntilHeld(hold)).toBe(0);
    await play(30);
    expectNothingHappened();
    const visible = GameTimeService.getVisualTotalMonths();
    hold.release();
    expect(GameTimeService.getExactMonth()).toBe(visible);
    expect(GameTimeService.isMonthSettlementInProgress()).toBe(false);
  });

  it('waits for work that the player starts meanwhile, and reports it', async () => {
    const hold = new MonthHold(record);
    await hold.waitUntilQuiet();
    GameTimeService.enqueueSimulationInitialization(worked, 'test');
    const quiet = hold.waitUntilQuiet();
    // A microtask runs no frame, so the job is queued but hasn't started.
    await null;
    expect(worked).not.toHaveBeenCalled();
    await play(3);
    expect(worked).toHaveBeenCalledTimes(1);
    expect(await quiet).toBe(false);
    // A screen task isn't counted as a game job: the wait lasts until it has run, yet the answer
    // stays true.
    GameTimeService.deferMonthUiTask(() => {});
    const shown = hold.waitUntilQuiet();
    await play(1);
    expect(await shown).toBe(true);
    hold.release();
  });

  it('gives way when the month must be finished at once, and reports it', async () => {
    const hold = new MonthHold(record);
    await hold.waitUntilQuiet();
    GameTimeService.finishMonthSettlementImmediately();
    expect(GameTimeService.isMonthSettlementInProgress()).toBe(false);
    // Finishing closed the held settlement, so this call opens another and reports the change. The
    // next call finds that one unchanged.
    expect(await hold.waitUntilQuiet()).toBe(false);
    expect(await hold.waitUntilQuiet()).toBe(true);
    hold.release();
  });

  it('leaves the clock alone once it belongs to another game', async () => {
    const hold = new MonthHold(record);
    await hold.waitUntilQuiet();
    GameTimeService.initFromSave(null, {});
    expect(await hold.waitUntilQuiet()).toBe(false);
    expect(GameTimeService.isMonthSettlementInProgress()).toBe(false);
    // The call before forgot the old settlement, so nothing is left to report.
    expect(await hold.waitUntilQuiet()).toBe(true);
  });

  it('never holds the months of a game that was loaded while it waited', async () => {
    GameTimeService.setSpeed(1);
    const ended = vi.fn();
    void new MonthHold(record).waitUntilQuiet().then(ended);
    await play(3);
    GameTimeService.initFromSave(null, {});
    GameTimeService.setSpeed(1);
    await play(100);
    // Months can pass here because the abandoned wait opened no settlement on the new clock.
    expect(GameTimeService.totalMonths).toBeGreaterThan(2);
    // Later writes would otherwise wait for as long as that game runs.
    expect(ended).toHaveBeenCalledWith(true);
  });
});
