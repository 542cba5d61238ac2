/*
 * Checks score submission and board opening against a fake Android application that answers each
 * request through the native callback. The replies come from the `answers` table, which a test can
 * change at any point to make a request fail or stay silent. Each test begins with a new save and
 * a fixed combat power of 1234.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { loadNewSave } from '../../testing';
import { FakeNativeApplication } from '../../testing/fakes/FakeNativeApplication';
import { TapTapLeaderboardService as Boards, SECT_POWER_LEADERBOARD_ID } from './TapTapLeaderboardService';

let application: FakeNativeApplication;
/** The service's reply to each kind of request; without an entry it never replies. */
let answers: Record<string, object | undefined>;

const submittedScores = () =>
  application.calls.filter(([name]) => name === 'submitSectLeaderboard').map(texts => texts.at(-1));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(SectAdvancementService, 'getTotalCombatPower').mockReturnValue(1234);
  answers = { submitSectLeaderboard: { ok: true }, openSectLeaderboard: { ok: true } };
  application = new FakeNativeApplication();
  application.answers.queryState = () => 1;
  application.answers.getLeaderboardAccountId = () => 'player_1';
  for (const method of Object.keys(answers)) {
    // The table is read when the request comes in, so later changes take effect. The reply repeats
    // the request id and is queued, so it arrives after the native call has returned.
    application.answers[method] = requestId => {
      const answer = answers[method];
      if (answer) {
        queueMicrotask(() => application.send('__taptapLeaderboardCallback', { requestId, ...answer }));
      }
    };
  }
  loadNewSave();
});

afterEach(() => {
  application.leave();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

// The count runs 2, 2, 3, 5: a sync sends two scores, a repeat within the minute sends none, the
// change from 1234 to 1300 sends one, and after 60 seconds both go out again.
it('submits a score once a minute, and again when it has changed', async () => {
  await Boards.syncCurrentLeaderboards();
  expect(application.calls).toContainEqual([
    'submitSectLeaderboard',
    '1',
    SECT_POWER_LEADERBOARD_ID,
    'player_1',
    '1234',
  ]);
  expect(submittedScores()).toHaveLength(2);
  await Boards.syncCurrentLeaderboards();
  expect(submittedScores()).toHaveLength(2);
  vi.mocked(SectAdvancementService.getTotalCombatPower).mockReturnValue(1300);
  await Boards.syncCurrentLeaderboards();
  expect(submittedScores()).toHaveLength(3);
  await vi.advanceTimersByTimeAsync(60_000);
  await Boards.syncCurrentLeaderboards();
  expect(submittedScores()).toHaveLength(5);
});

it('submits before it opens a board, one opening at a time', async () => {
  const opening = Boards.openSectLeaderboard();
  expect(await Boards.openTianjiaoLeaderboard()).toEqual({ ok: false, reason: '正在打开排行榜，请稍候' });
  expect(await opening).toEqual({ ok: true, value: '' });
  // An `ok` of 1 is not accepted as success. The failed submission only adds a notice; the board
  // still opens.
  answers.submitSectLeaderboard = { ok: 1, message: '网络繁忙' };
  expect(await Boards.openSectLeaderboard()).toEqual({
    ok: true,
    value: '本次战力同步失败，榜单显示上次成绩',
  });
  answers.openSectLeaderboard = undefined;
  const silent = Boards.openSectLeaderboard();
  // The opening gets no reply now, so only the 15-second timeout can end it.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await silent).toEqual({ ok: false, reason: '排行榜请求超时，请检查网络后重试' });
});

it('says why nothing can be opened', async () => {
  application.answers.openSectLeaderboard = () => loadNewSave();
  application.answers.submitSectLeaderboard = requestId => {
    // The save is swapped while the submission is still running, so its successful reply no longer
    // belongs to the current game and the opening is abandoned.
    loadNewSave();
    application.send('__taptapLeaderboardCallback', { requestId, ok: true });
  };
  expect(await Boards.openSectLeaderboard()).toMatchObject({
    reason: '账号或存档已变化，请重新打开排行榜',
  });
  application.answers.submitSectLeaderboard = () => {
    throw new Error('no such method');
  };
  // Both calls throw now. A failed submission alone would not stop the opening, so this reason
  // comes from the opening itself.
  application.answers.openSectLeaderboard = application.answers.submitSectLeaderboard;
  expect(await Boards.openSectLeaderboard()).toMatchObject({ reason: '排行榜暂时不可用，请稍后重试' });
  GameSaveService.replaceCurrentSave(null);
  expect(await Boards.openSectLeaderboard()).toMatchObject({ reason: '请先进入游戏' });
  // There is still no save, yet the reason changes: the platform is checked ahead of the save.
  application.leave();
  expect(await Boards.openSectLeaderboard()).toMatchObject({
    reason: '请在 Android 游戏中查看 TapTap 排行榜',
  });
});
