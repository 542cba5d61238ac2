/*
 * Reports two combat power scores to the TapTap boards on Android and opens a board when the
 * player asks for it. Both routes lead to submit, which lets one submission run at a time and
 * skips a recently sent, unchanged score unless it is forced. Opening a board first passes the
 * anti-addiction gate, then forces a submission, and only then asks the native side to show the
 * board. The account and save are noted beforehand and compared again after the submission,
 * because either can change while it waits.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { Time } from '../../engine/Time';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { NativeApplication, tapTapBridge } from './native/NativeBridge';
import { NativeRequests } from './native/NativeRequests';
import { TapTapAntiAddictionService } from './TapTapAntiAddictionService';

/** The value is a warning for the player when the board opened with an old score, otherwise empty. */
export type LeaderboardResult = ActionResult<string>;

/** The ids of the boards at the leaderboard service. A publisher replaces them with its own. */
export const SECT_POWER_LEADERBOARD_ID = 'sectpowerboard0001';
export const TIANJIAO_POWER_LEADERBOARD_ID = 'tianjiaoboard00001';

const REQUEST_TIMEOUT_MS = 15_000;
/** An unchanged score is not submitted again within this time. */
const REPEAT_AFTER_MS = 60_000;

interface Board {
  id: string;
  getScore(): number;
}

const SECT_BOARD: Board = {
  id: SECT_POWER_LEADERBOARD_ID,
  getScore: () => SectAdvancementService.getTotalCombatPower(),
};

/**
 * The highest power among the living members counts, not their sum: 120, 340 and 90 give 340. With
 * nobody alive the start value 0 becomes the score, which submit accepts.
 */
const TIANJIAO_BOARD: Board = {
  id: TIANJIAO_POWER_LEADERBOARD_ID,
  getScore: () =>
    DiscipleRepository.listLiving().reduce(
      (best, member) => Math.max(best, calculateDiscipleCombatPower(member)),
      0,
    ),
};

const NOT_SUPPORTED = refuse('请在 Android 游戏中查看 TapTap 排行榜');
const CHANGED_MEANWHILE = refuse('账号或存档已变化，请重新打开排行榜');

/**
 * A bridge that throws reads as no account, so callers need one check for empty text and no error
 * handling of their own.
 */
function getAccountId(): string {
  try {
    return tapTapBridge.readText('getLeaderboardAccountId');
  } catch {
    return '';
  }
}

/** The account and the game of a request; its answer is dropped if either has changed. */
interface Player {
  accountId: string;
  save: GameSave | null;
}

function getPlayer(): Player {
  return { accountId: getAccountId(), save: getCurrentSave() };
}

/**
 * Compares the save by reference, so a different GameSave object counts as a change even when it
 * belongs to the same slot.
 */
function isStillPlaying({ accountId, save }: Player): boolean {
  const now = getPlayer();
  return now.accountId === accountId && now.save === save;
}

/** Submits the combat power of the sect and of its strongest member to the Android leaderboards, and opens them. */
export class TapTapLeaderboardService {
  private static readonly requests = new NativeRequests({
    owner: 'TapTapLeaderboardService',
    subject: '排行榜',
    callbackName: '__taptapLeaderboardCallback',
    timeoutMs: REQUEST_TIMEOUT_MS,
    unavailableMessage: '排行榜暂时不可用，请稍后重试',
  });
  /**
   * The native request under way for either board; submit waits for it before sending its own.
   */
  private static submission: Promise<unknown> | null = null;
  private static isOpening = false;
  /**
   * The last accepted score by board id. One entry per board is enough, because its key also holds
   * the account and the save.
   */
  private static readonly lastSyncByBoard = new Map<string, { key: string; at: number }>();

  static isSupported(): boolean {
    return NativeApplication.isAndroid;
  }

  /** Called whenever a game scene opens; failures are not shown. */
  static async syncCurrentLeaderboards(): Promise<void> {
    if (!TapTapLeaderboardService.isSupported()) return;
    // The results are ignored, so a refusal for the first board doesn't keep the second from being
    // tried.
    for (const board of [SECT_BOARD, TIANJIAO_BOARD]) await TapTapLeaderboardService.submit(board, false);
  }

  static openSectLeaderboard(): Promise<LeaderboardResult> {
    return TapTapLeaderboardService.open(SECT_BOARD);
  }

  static openTianjiaoLeaderboard(): Promise<LeaderboardResult> {
    return TapTapLeaderboardService.open(TIANJIAO_BOARD);
  }

  private static async submit(board: Board, force: boolean): Promise<ActionResult> {
    if (!TapTapLeaderboardService.isSupported()) return NOT_SUPPORTED;
    // Another submission may have started by the time the first has ended.
    while (TapTapLeaderboardService.submission) await TapTapLeaderboardService.submission;
    // There is no await between the end of the loop and the assignment of submission. Of several
    // waiting calls, the first to resume claims the field, and the others find it set and wait
    // again.
    try {
      const player = getPlayer();
      if (!player.save || !player.accountId) return refuse('请先登录 TapTap 并进入游戏');
      const score = board.getScore();
      // Refuses NaN, Infinity, fractions, negative scores and integers above 2^53 - 1, beyond
      // which numbers lose exactness.
      if (!Number.isSafeInteger(score) || score < 0) return refuse('战力数据无效，暂时无法同步');
      const { slotId, createdAt } = player.save;
      // With createdAt in the key, a new game in the same slot isn't taken for a repeat of the old
      // one when the scores are equal.
      const key = JSON.stringify([player.accountId, slotId, createdAt, score]);
      const last = TapTapLeaderboardService.lastSyncByBoard.get(board.id);
      // The same key 20 seconds after a success returns success without a request. After 60
      // seconds, or with another score, it is sent again.
      if (!force && last?.key === key && Time.wallNow() - last.at < REPEAT_AFTER_MS) {
        return succeed();
      }
      const submission = TapTapLeaderboardService.requests.request(
        'submitSectLeaderboard',
        board.id,
        player.accountId,
        String(score),
      );
      TapTapLeaderboardService.submission = submission;
      const { ok, message } = await submission;
      // If the account or save changed meanwhile, the caller still gets the success, but the score
      // isn't remembered.
      if (ok && isStillPlaying(player)) {
        TapTapLeaderboardService.lastSyncByBoard.set(board.id, { key, at: Time.wallNow() });
      }
      return ok ? succeed() : refuse(message);
    } catch (error) {
      console.warn('[TapTapLeaderboardService] 同步战力失败', error);
      return refuse('战力同步失败，请稍后重试');
    } finally {
      TapTapLeaderboardService.submission = null;
    }
  }

  private static async open(board: Board): Promise<LeaderboardResult> {
    if (TapTapLeaderboardService.isOpening) return refuse('正在打开排行榜，请稍候');
    TapTapLeaderboardService.isOpening = true;
    try {
      // The await is needed: without it a rejection would bypass the catch, and finally would
      // clear isOpening while the board is still opening.
      return await TapTapLeaderboardService.submitAndOpen(board);
    } catch (error) {
      console.warn('[TapTapLeaderboardService] 打开排行榜失败', error);
      return refuse('无法打开战力榜，请稍后重试');
    } finally {
      TapTapLeaderboardService.isOpening = false;
    }
  }

  private static async submitAndOpen(board: Board): Promise<LeaderboardResult> {
    if (!TapTapLeaderboardService.isSupported()) return NOT_SUPPORTED;
    const save = getCurrentSave();
    if (!save) return refuse('请先进入游戏');
    const gate = await TapTapAntiAddictionService.ensureAuthorized();
    if (!gate.allowed) return refuse(gate.message);
    // Read after the gate, since the wait there leaves time for the account to change. The save
    // must still be the one seen before it.
    const player = getPlayer();
    if (!player.accountId || player.save !== save) return CHANGED_MEANWHILE;
    // Forced, so that the repeat time doesn't hold back the present score. A refusal doesn't stop
    // the opening; it becomes the warning returned at the end.
    const submitted = await TapTapLeaderboardService.submit(board, true);
    if (!isStillPlaying(player)) return CHANGED_MEANWHILE;
    const { ok, message } = await TapTapLeaderboardService.requests.request(
      'openSectLeaderboard',
      board.id,
      player.accountId,
    );
    if (!ok) return refuse(message);
    return succeed(submitted.ok ? '' : '本次战力同步失败，榜单显示上次成绩');
  }
}
