import { getLocalDateKey } from '../../base/localDate';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { PlatformStorage } from '../../core/storage/PlatformStorage';
import { SettingsFiles } from '../../core/storage/SettingsFiles';
import { Time } from '../../engine/Time';
import { NativeApplication } from './native/NativeBridge';
import { TapAdnRewardedAdAdapter } from './TapAdnRewardedAdAdapter';

export type RewardedAdPlacement =
  | 'shanmen_refresh'
  | 'farmland_plot'
  | 'farmland_yield_boost'
  | 'territory_tribute_boost'
  | 'sect_cultivation_boost'
  | 'member_revive'
  | 'member_talent_reset';

export type RewardedAdOutcome = 'completed' | 'cancelled' | 'failed';

/** Plays one rewarded video on a particular platform. */
export interface RewardedAdAdapter {
  show(placement: RewardedAdPlacement): Promise<RewardedAdOutcome>;
}

export interface RewardedAdDailyStatus {
  todayWatchedCount: number;
  adFreeToday: boolean;
  threshold: number;
}

export interface RewardedAdPlacementStatus extends RewardedAdDailyStatus {
  grantedToday: number;
  /** Null means unlimited. */
  dailyLimit: number | null;
  remainingToday: number | null;
}

export interface RewardedAdResult extends RewardedAdDailyStatus {
  granted: boolean;
  reason: 'watched' | 'daily_ad_free' | 'placement_limit' | 'cancelled' | 'failed';
}

type Platform = 'wechat' | 'douyin' | 'app' | 'development';

interface DayState {
  dateKey: string;
  watchedCount: number;
  placementGrantCounts: Record<string, number>;
}

/** The ad counters of one game, stored beside its save. */
interface AdContext {
  /** Null when no game is loaded; nothing is written then. */
  path: string | null;
  day: DayState;
  reading: Promise<void> | null;
}

export const MEMBER_REVIVE_AD_DAILY_LIMIT = 5;

const AD_FREE_THRESHOLD = 10;
const FILE_VERSION = 3;
const DAILY_LIMITS: Partial<Record<string, number>> = {
  farmland_plot: 20,
  member_revive: MEMBER_REVIVE_AD_DAILY_LIMIT,
};
const STORED_PLACEMENTS: readonly RewardedAdPlacement[] = [
  'shanmen_refresh',
  'farmland_plot',
  'farmland_yield_boost',
  'territory_tribute_boost',
  'sect_cultivation_boost',
  'member_revive',
];

/** Used only in logs; the native application has its own ad unit id. */
const REWARDED_AD_UNIT_IDS: Readonly<Record<Platform, string>> = {
  wechat: '',
  douyin: '',
  app: 'TAPADN_REWARDED_SPACE_ID',
  development: '',
};

function findPlatform(): Platform {
  const hosts = globalThis as { wx?: unknown; tt?: unknown };
  if (hosts.wx) return 'wechat';
  if (hosts.tt) return 'douyin';
  return NativeApplication.isAndroid || PlatformStorage.nativeFiles ? 'app' : 'development';
}

/** On platforms without ads, every request counts as watched. */
class ImmediateAdapter implements RewardedAdAdapter {
  constructor(private readonly platform: Platform) {}

  async show(placement: RewardedAdPlacement): Promise<RewardedAdOutcome> {
    const unitId = REWARDED_AD_UNIT_IDS[this.platform];
    const unit = unitId && ` adUnitId=${unitId}`;
    console.info(
      `[RewardedAdService] ${this.platform} 激励广告暂未接入，直接按观看完成处理。 placement=${placement}${unit}`,
    );
    return 'completed';
  }
}

function createDay(): DayState {
  return { dateKey: getLocalDateKey(Time.wallNow()), watchedCount: 0, placementGrantCounts: {} };
}

function readDay(text: string): DayState {
  const stored = JSON.parse(text) as Partial<Record<keyof DayState, unknown>>;
  const grants = (stored.placementGrantCounts ?? {}) as Record<string, unknown>;
  const counted = STORED_PLACEMENTS.map(placement => [placement, toWholeNumber(grants[placement])] as const);
  return {
    dateKey: String(stored.dateKey),
    watchedCount: Math.min(AD_FREE_THRESHOLD, toWholeNumber(stored.watchedCount)),
    placementGrantCounts: Object.fromEntries(counted.filter(([, granted]) => granted > 0)),
  };
}

/** Stable for the life of a game, and different for the next game in the same slot. */
function getSaveKey(save: GameSave): string {
  // An imported save may hold any text here; escaping prevents path traversal.
  return [save.slotId, save.createdAt, save.setup.seed].map(part => encodeURIComponent(part)).join('_');
}

function describeDay(day: DayState): RewardedAdDailyStatus {
  return {
    todayWatchedCount: day.watchedCount,
    adFreeToday: day.watchedCount >= AD_FREE_THRESHOLD,
    threshold: AD_FREE_THRESHOLD,
  };
}

function describePlacement(day: DayState, placement: RewardedAdPlacement): RewardedAdPlacementStatus {
  const grantedToday = day.placementGrantCounts[placement] ?? 0;
  const dailyLimit = DAILY_LIMITS[placement] ?? null;
  const remainingToday = dailyLimit === null ? null : Math.max(0, dailyLimit - grantedToday);
  return { ...describeDay(day), grantedToday, dailyLimit, remainingToday };
}

/** The line shown beside every button that offers an ad. */
export function getRewardedAdProgressText(status: RewardedAdDailyStatus | null | undefined): string {
  if (!status) return '今日免广告进度加载中…';
  const { adFreeToday, threshold, todayWatchedCount } = status;
  if (adFreeToday) return `今日已看满 ${threshold} 次 · 今日广告已免除`;
  const missing = Math.max(0, threshold - todayWatchedCount);
  return `今日看广告 ${todayWatchedCount}/${threshold} · 再看 ${missing} 次可免今日广告`;
}

/**
 * Shows an ad and reports whether the reward is due; the caller grants it. After ten ads the rest of the day is
 * ad-free.
 */
export class RewardedAdService {
  private static adapter: RewardedAdAdapter | null = null;
  private static readonly contexts = new Map<string, AdContext>();
  private static readonly files = new SettingsFiles('[RewardedAdService] 保存每日广告状态失败。');
  private static lastRequest: Promise<unknown> = Promise.resolve();

  /** False on platforms without ads, such as a browser. Every reward is a gift there, and no text may mention ads. */
  static get hasAds(): boolean {
    return !(RewardedAdService.getAdapter() instanceof ImmediateAdapter);
  }

  static installAdapter(adapter: RewardedAdAdapter): void {
    RewardedAdService.adapter = adapter;
  }

  static async getPlacementDailyStatus(placement: RewardedAdPlacement): Promise<RewardedAdPlacementStatus> {
    return describePlacement(await RewardedAdService.readyContext(RewardedAdService.getContext()), placement);
  }

  /** One request at a time, in the order asked, so that two taps never earn two rewards for one video. */
  static showRewardedAd(placement: RewardedAdPlacement): Promise<RewardedAdResult> {
    const save = getCurrentSave();
    const context = RewardedAdService.getContext();
    const request = RewardedAdService.lastRequest.then(() =>
      RewardedAdService.serve(placement, save, context),
    );
    RewardedAdService.lastRequest = request.catch(() => {});
    return request;
  }

  private static async serve(
    placement: RewardedAdPlacement,
    save: GameSave | null,
    context: AdContext,
  ): Promise<RewardedAdResult> {
    const isSameGame = () => save !== null && getCurrentSave() === save;
    const answer = (reason: RewardedAdResult['reason']): RewardedAdResult => ({
      granted: reason === 'watched' || reason === 'daily_ad_free',
      reason,
      ...describeDay(context.day),
    });

    const day = await RewardedAdService.readyContext(context);
    if (!isSameGame()) return answer('cancelled');
    const status = describePlacement(day, placement);
    if (status.remainingToday === 0) return answer('placement_limit');
    if (status.adFreeToday) {
      RewardedAdService.countGrant(day, placement);
      await RewardedAdService.write(context);
      return answer(isSameGame() ? 'daily_ad_free' : 'cancelled');
    }

    const outcome = await RewardedAdService.showVideo(placement);
    if (outcome !== 'completed') return answer(outcome);
    // The video may have run past midnight.
    if (context.day.dateKey !== getLocalDateKey(Time.wallNow())) context.day = createDay();
    context.day.watchedCount = Math.min(AD_FREE_THRESHOLD, context.day.watchedCount + 1);
    if (isSameGame()) RewardedAdService.countGrant(context.day, placement);
    await RewardedAdService.write(context);
    return answer(isSameGame() ? 'watched' : 'cancelled');
  }

  private static async showVideo(placement: RewardedAdPlacement): Promise<RewardedAdOutcome> {
    try {
      return await RewardedAdService.getAdapter().show(placement);
    } catch (error) {
      console.warn(`[RewardedAdService] 激励广告调用失败: ${placement}`, error);
      return 'failed';
    }
  }

  private static getAdapter(): RewardedAdAdapter {
    RewardedAdService.adapter ??= NativeApplication.isAndroid
      ? new TapAdnRewardedAdAdapter()
      : new ImmediateAdapter(findPlatform());
    return RewardedAdService.adapter;
  }

  private static countGrant(day: DayState, placement: RewardedAdPlacement): void {
    if (DAILY_LIMITS[placement] === undefined) return;
    day.placementGrantCounts[placement] = (day.placementGrantCounts[placement] ?? 0) + 1;
  }

  private static getContext(): AdContext {
    const save = getCurrentSave();
    const key = save ? getSaveKey(save) : '';
    let context = RewardedAdService.contexts.get(key);
    if (!context) {
      const path = key ? `settings/rewarded_ads_by_save/${key}.json` : null;
      context = { path, day: createDay(), reading: null };
      RewardedAdService.contexts.set(key, context);
    }
    return context;
  }

  /** Today's counters: read from the file once, and reset when the date changes. */
  private static async readyContext(context: AdContext): Promise<DayState> {
    context.reading ??= RewardedAdService.read(context);
    await context.reading;
    if (context.day.dateKey !== getLocalDateKey(Time.wallNow())) {
      context.day = createDay();
      void RewardedAdService.write(context);
    }
    return context.day;
  }

  private static async read(context: AdContext): Promise<void> {
    if (!context.path) return;
    try {
      const text = await RewardedAdService.files.read(context.path);
      if (text) context.day = readDay(text);
    } catch (error) {
      console.warn('[RewardedAdService] 读取每日广告状态失败，使用当天初始状态。', error);
      context.day = createDay();
    }
  }

  private static async write({ path, day }: AdContext): Promise<void> {
    if (!path) return;
    const { dateKey, watchedCount, placementGrantCounts } = day;
    const content = { version: FILE_VERSION, dateKey, watchedCount, placementGrantCounts };
    await RewardedAdService.files.write(path, JSON.stringify(content));
  }
}

/** Picks the wording of an offer: that of a rewarded ad, or that of a gift on platforms without ads. */
export function adOrGift<Wording>(ad: Wording, gift: Wording): Wording {
  return RewardedAdService.hasAds ? ad : gift;
}
