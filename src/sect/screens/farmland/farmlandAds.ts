/*
 * Supplies the farmland's two reward buttons, a permanent extra plot and a timed yield boost. Each
 * button derives its caption from the state at build time, and a tap leads through an optional or
 * fixed question to the offer's request, whose result is settled in the building repository.
 * `adOrGift` picks the wording for ads or for free gifts throughout, its first argument being the
 * ad variant. Settling a plot uses no node, so it also works once the panel has gone.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { MONTHS_PER_YEAR } from '../../../core/time/calendar';
import type { GameNode } from '../../../engine';
import type { RewardedAdOffer } from '../../../shell/ads/RewardedAdOffer';
import { needsAd, rewardedAdButton } from '../../../shell/ads/rewardedAdPieces';
import { askForBoost, formatBoostRemainder, type TimedBoost } from '../../../shell/ads/timedBoost';
import {
  adOrGift,
  type RewardedAdDailyStatus,
  type RewardedAdResult,
} from '../../../shell/services/RewardedAdService';
import { confirm, palette } from '../../../ui';
import {
  BuildingRepository,
  FARMLAND_YIELD_BOOST_DURATION_MONTHS,
  FARMLAND_YIELD_BOOST_PERCENT,
} from '../../buildings/BuildingRepository';

const BUTTON_STYLE = { height: 96, size: 28 };
const GIFT_ADVICE = '这些赠礼会让宗门成长快上许多。\n若想慢慢经营，不领也无妨。';

/** Every plot beyond those of the building's level was a reward. */
function hasTakenReward(): boolean {
  // A missing level configuration counts as 0 plots of its own, so that a single plot would then
  // pass for a reward.
  const ownPlots = BuildingRepository.getLevelConfig('lingtian')?.initialPlots ?? 0;
  return (
    BuildingRepository.getPlots('lingtian') > ownPlots ||
    BuildingRepository.getFarmlandYieldBoostUntilMonth() !== null
  );
}

/** An ad deters by itself, but a gift that costs nothing needs a word before the first one. */
const needsAdvice = () => adOrGift(false, !hasTakenReward());

/**
 * Three outcomes have to be told apart: a grant that added a plot, a grant for which `addPlots`
 * returned null, and no grant at all. Testing `count` against null first keeps the second from
 * being reported as a cancelled ad.
 */
function settlePlot({ granted, reason }: RewardedAdResult, offer: RewardedAdOffer): void {
  const count = granted ? BuildingRepository.addPlots('lingtian', 1) : null;
  if (count !== null) ToastCenter.show(`已永久增加1块灵田，当前共${count}块`, true);
  else if (granted) ToastCenter.show('灵田增加失败，请稍后再试');
  else if (reason === 'placement_limit')
    ToastCenter.show(`${adOrGift('今天通过广告增加灵田', '今日赠田')}已达${offer.status?.dailyLimit}块上限`);
  else
    ToastCenter.show(reason === 'cancelled' ? '未完整观看广告，灵田没有增加' : '广告暂时不可用，请稍后再试');
}

function describePlotOffer({ status, isPending }: RewardedAdOffer): {
  caption: string;
  note?: string;
  enabled?: boolean;
} {
  // Until the status has loaded there are no counts to show, so the caption stands without a note.
  if (!status) return { caption: adOrGift('广告状态加载中', '今日赠礼') };
  const { remainingToday, grantedToday, dailyLimit } = status;
  // Comes before the pending check, so a used-up day shows its limit whatever else is going on.
  // The disabled look does not swallow the tap, which is answered with the limit toast.
  if (remainingToday === 0) return { caption: `今日已增加${dailyLimit}块`, enabled: false };
  if (isPending) return { caption: needsAd(status) ? '广告加载中…' : '正在领取…' };
  return adOrGift(
    {
      caption: needsAd(status) ? '看广告 +1灵田块' : '免费领取 +1灵田块',
      note: `今日增田 ${grantedToday}/${dailyLimit}`,
    },
    { caption: '今日赠礼 · 灵田 +1', note: `今日还可领 ${remainingToday} 块` },
  );
}

async function requestPlot(panel: GameNode, offer: RewardedAdOffer): Promise<void> {
  // The question opens just in gift mode and before the first reward. In the other cases the left
  // side is true and `confirm` is not called.
  const accepts =
    !needsAdvice() ||
    (await confirm({ owner: panel, title: '今日赠礼', text: GIFT_ADVICE, no: '暂且不领', yes: '领取' }));
  // The result is settled in the callback, which may run long after the tap.
  if (accepts) await offer.request(result => settlePlot(result, offer));
}

/** Adds one plot permanently. The question before the first gift opens over `panel`. */
export function adPlotButton(parent: GameNode, panel: GameNode, offer: RewardedAdOffer): void {
  // The caption is a separate argument of the button. The remaining `note` and `enabled` are
  // spread last, and a key that is absent leaves the button's default in place.
  const { caption, ...look } = describePlotOffer(offer);
  rewardedAdButton(parent, caption, () => void requestPlot(panel, offer), {
    name: 'AdPlotButton',
    ...BUTTON_STYLE,
    ...look,
  });
}

/**
 * These toasts spell out the hundred years and the fifty percent in words, as does the story in
 * `askForYieldBoost`, so changed constants do not reach them by themselves.
 */
const YIELD_BOOST: TimedBoost = {
  getRemainingMonths: () => BuildingRepository.getFarmlandYieldBoostRemainingMonths(),
  activate: () => BuildingRepository.activateFarmlandYieldBoost(),
  toasts: {
    granted: '灵泽已降！未来一百载，诸田晶穗收成提升五成',
    cancelled: '灵影未观尽，灵泽未能降临',
    unavailable: '天外灵影暂不可观，请稍后再试',
  },
};

function askForYieldBoost(panel: GameNode, offer: RewardedAdOffer, mustWatch: boolean): void {
  // A duration of 1200 months at 12 to the year reads as 100.
  const years = FARMLAND_YIELD_BOOST_DURATION_MONTHS / MONTHS_PER_YEAR;
  // While a boost is running no popup opens. The remaining time is appended to `stillRunning` as a
  // toast, so that text has to end where a duration can follow, as in 尚可护持99载11月.
  askForBoost(YIELD_BOOST, offer, {
    owner: panel,
    title: '引 灵 泽 入 田',
    story: adOrGift(
      '观赏一段天外灵影，可截取一缕灵泽灌入沃土。\n灵影观毕，诸田晶穗将得一百载灵泽护持。',
      '天外垂落一缕灵泽，可引入沃土。\n诸田晶穗将得一百载灵泽护持。',
    ),
    effects: `灵泽效力：灵田月产提升${FARMLAND_YIELD_BOOST_PERCENT}%\n护持岁月：${years}载 · 灵泽未散不可重引`,
    footnote: needsAdvice() ? GIFT_ADVICE : undefined,
    cancelLabel: '且 缓',
    confirmLabel: mustWatch ? '观 影 引 泽' : '引 泽',
    stillRunning: '沃土灵泽正盛，尚可护持',
  });
}

/** Raises the yield of the whole farm for a century, after a confirmation over `panel`. */
export function yieldBoostButton(
  parent: GameNode,
  panel: GameNode,
  offer: RewardedAdOffer,
  status: RewardedAdDailyStatus | null,
): void {
  // Empty when no boost is running, which selects the idle caption below and leaves the label its
  // normal colour.
  const remainder = formatBoostRemainder(YIELD_BOOST);
  const idleCaption = remainder
    ? `灵泽润田 · 余${remainder}`
    : adOrGift('观灵影 · 收成增五成', '今日赠礼 · 收成增五成');
  const ask = () => askForYieldBoost(panel, offer, needsAd(status));
  // A pending request hides both the remainder and the idle caption.
  const { label } = rewardedAdButton(parent, offer.isPending ? '正在牵引灵泽…' : idleCaption, ask, {
    name: 'YieldBoostButton',
    ...BUTTON_STYLE,
  });
  if (remainder) label.color = palette.accent;
}
