/*
 * Tests the daily counting of rewarded videos, with a storage driver in memory, a clock that the
 * tests move and an adapter whose outcome they choose. Every test gets a fresh driver and starts
 * at noon of the same day. startGame then makes a game current and can first place a file of
 * counts for the service to find.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { MemoryTextDriver } from '../../core/storage/MemoryTextDriver';
import { Time } from '../../engine/Time';
import { loadNewSave } from '../../testing';
import {
  RewardedAdService as Ads,
  getRewardedAdProgressText,
  type RewardedAdOutcome,
} from './RewardedAdService';

let driver = new MemoryTextDriver();
vi.mock('../../core/storage/PlatformStorage', async importOriginal => ({
  ...(await importOriginal<object>()),
  // Looks up the driver at each call, so a text driver created once still reaches the one that
  // beforeEach has put in place.
  createTextDriver: () => ({
    readText: (path: string) => driver.readText(path),
    writeText: (path: string, text: string) => driver.writeText(path, text),
  }),
}));

const DAY_MS = 86_400_000;
const show = vi.fn<() => Promise<RewardedAdOutcome>>();
/** Games are identified by their creation time, so each needs its own. */
let games = 0;
let now: number;
let restoreClock: () => void;

/** A new game, with the counts that its file holds from an earlier run. */
function startGame(stored?: object | string) {
  // The number of games isn't reset between tests, though the clock is. The first test's game is
  // made 1 ms after noon, the second's 2 ms, and the third test's two games 3 and 7 ms, so no
  // creation time comes twice.
  now += ++games;
  const save = loadNewSave();
  const path = `settings/rewarded_ads_by_save/slot_1_${save.createdAt}_1.json`;
  // A string is written as it stands, which lets a test store broken JSON.
  if (stored) void driver.writeText(path, typeof stored === 'string' ? stored : JSON.stringify(stored));
  return { save, readFile: async () => JSON.parse((await driver.readText(path)) ?? 'null') };
}

beforeEach(() => {
  driver = new MemoryTextDriver();
  // Months count from 0, so this is 9 March. Noon leaves the few added milliseconds far from a
  // change of date.
  now = new Date(2026, 2, 9, 12).getTime();
  // Reads the variable at each call, so adding to now moves the clock during a test.
  restoreClock = Time.replace({ wallNow: () => now });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  show.mockReset().mockResolvedValue('completed');
  Ads.installAdapter({ show });
});

afterEach(() => {
  restoreClock();
  vi.restoreAllMocks();
});

it('needs no video after the tenth of the day, but keeps the other limits', async () => {
  const { readFile } = startGame();
  for (let count = 1; count <= 10; count++) {
    expect(await Ads.showRewardedAd('farmland_plot')).toMatchObject({
      reason: 'watched',
      todayWatchedCount: count,
      adFreeToday: count === 10,
    });
  }
  // Ten requests at once must each be counted: with the ten before they make the placement's limit
  // of 20, and no further video is shown.
  await Promise.all(Array.from({ length: 10 }, () => Ads.showRewardedAd('farmland_plot')));
  expect(show).toHaveBeenCalledTimes(10);
  expect(await Ads.showRewardedAd('farmland_plot')).toMatchObject({
    granted: false,
    reason: 'placement_limit',
  });
  expect(await Ads.showRewardedAd('shanmen_refresh')).toMatchObject({
    granted: true,
    reason: 'daily_ad_free',
  });
  // Grants without a video raise the placement's count but not watchedCount, and shanmen_refresh
  // leaves no entry.
  expect(await readFile()).toEqual({
    version: 3,
    dateKey: '2026-03-09',
    watchedCount: 10,
    placementGrantCounts: { farmland_plot: 20 },
  });
  // A day later both counts start anew.
  now += DAY_MS;
  expect(await Ads.getPlacementDailyStatus('farmland_plot')).toMatchObject({
    todayWatchedCount: 0,
    remainingToday: 20,
  });
});

it('counts and grants nothing for a video that wasn’t watched', async () => {
  startGame();
  for (const outcome of ['cancelled', 'failed'] as const) {
    show.mockResolvedValueOnce(outcome);
    expect(await Ads.showRewardedAd('member_revive')).toMatchObject({ granted: false, reason: outcome });
  }
  // An adapter that throws counts as a failed video.
  show.mockRejectedValueOnce(new Error('broken'));
  expect(await Ads.showRewardedAd('member_revive')).toMatchObject({ granted: false, reason: 'failed' });
  expect(await Ads.getPlacementDailyStatus('member_revive')).toMatchObject({
    todayWatchedCount: 0,
    remainingToday: 5,
  });
});

it('gives the reward to no other game than the one that asked', async () => {
  const first = startGame();
  // Another game becomes current while the first video is running.
  show.mockImplementationOnce(async () => {
    startGame();
    return 'completed';
  });
  const waiting = [Ads.showRewardedAd('farmland_plot'), Ads.showRewardedAd('farmland_plot')];
  expect(await Promise.all(waiting)).toMatchObject([{ reason: 'cancelled' }, { reason: 'cancelled' }]);
  // The second request was waiting behind the first and is cancelled without a video of its own.
  expect(show).toHaveBeenCalledTimes(1);
  // The watched video still counts for the game that asked, but no grant does.
  expect(await first.readFile()).toMatchObject({ watchedCount: 1, placementGrantCounts: {} });
});

it('reads what an earlier run has counted today', async () => {
  // Fractions are cut off, so 3.9 gives 3, and 12.7 videos are capped at 10. The other entries are
  // invalid and must not upset the reading.
  const counts = { farmland_plot: 3.9, member_revive: -1, unknown: 4, shanmen_refresh: 'many' };
  startGame({ dateKey: '2026-03-09', watchedCount: 12.7, placementGrantCounts: counts });
  expect(await Ads.getPlacementDailyStatus('farmland_plot')).toMatchObject({
    todayWatchedCount: 10,
    grantedToday: 3,
  });
  // Counts from another day are dropped, and the file is rewritten with today's date.
  const yesterday = startGame({ dateKey: '2026-03-08', watchedCount: 9 });
  expect(await Ads.getPlacementDailyStatus('farmland_plot')).toMatchObject({ todayWatchedCount: 0 });
  expect(await yesterday.readFile()).toMatchObject({ dateKey: '2026-03-09', watchedCount: 0 });
  // A file that can't be parsed counts as empty.
  startGame('[');
  expect(await Ads.getPlacementDailyStatus('farmland_plot')).toMatchObject({ todayWatchedCount: 0 });
});

it('reports how many videos remain until rewards need none', () => {
  // 10 − 3 leaves 7 videos to go.
  const status = { todayWatchedCount: 3, adFreeToday: false, threshold: 10 };
  expect(getRewardedAdProgressText(status)).toBe('今日看广告 3/10 · 再看 7 次可免今日广告');
  expect(getRewardedAdProgressText(null)).toBe('今日免广告进度加载中…');
});
