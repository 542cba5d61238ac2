/*
 * Offers a timed boost to the whole sect's cultivation behind a single tool button. While a boost
 * runs, the button is lit and opens a popup with the time left; otherwise it opens an offer whose
 * acceptance goes to `requestBoost`. The remaining months are read once, when the button is built,
 * so its caption, its light and the popup it opens all agree until the next build.
 */
import { formatShortDuration, MONTHS_PER_YEAR } from '../../core/time/calendar';
import type { GameNode } from '../../engine';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import {
  SECT_CULTIVATION_BOOST_DURATION_MONTHS,
  SECT_CULTIVATION_BOOST_PERCENT,
} from '../../growth/cultivation/SectCultivationBoost';
import type { RewardedAdOffer } from '../../shell/ads/RewardedAdOffer';
import { describeRewardPrice, getRewardIcon, needsAd } from '../../shell/ads/rewardedAdPieces';
import { requestBoost, type TimedBoost } from '../../shell/ads/timedBoost';
import { adOrGift } from '../../shell/services/RewardedAdService';
import { openFactorPopup } from '../breakdowns/factorPopup';
import type { MemberScreen } from '../MemberScreen';
import { toolButton } from './toolButton';

/**
 * The `granted` toast spells out the duration and the percentage as plain text, so changing the
 * SECT_CULTIVATION_BOOST constants means rewording it too.
 */
const CULTIVATION_BOOST: TimedBoost = {
  getRemainingMonths: () => CultivationService.getSectCultivationBoostRemainingMonths(),
  activate: () => CultivationService.activateSectCultivationBoost(),
  toasts: {
    granted: '道韵已成！未来一百年，全宗修炼速度提升三成',
    cancelled: '道影未观尽，未能悟得天机',
    unavailable: '天外道影暂不可观，请稍后再试',
    noGame: '当前存档尚未就绪，道韵未能落定',
  },
};

/**
 * Shared by both popups, so the offer and the running boost quote the same percentage.
 */
const getSpeedRow = () => ({ name: '全宗修炼速度', value: `+${SECT_CULTIVATION_BOOST_PERCENT}%` });

function openRunningBoost(screen: MemberScreen, months: number): void {
  openFactorPopup(screen, {
    title: '道 韵 盈 门',
    rows: [getSpeedRow(), { name: '剩余时间', value: formatShortDuration(months) }],
    total: { name: '当前状态', value: '正在生效' },
    note: '道韵未散，不可再次悟道。',
    action: { label: '确 定' },
  });
}

async function openBoostOffer(screen: MemberScreen, offer: RewardedAdOffer): Promise<void> {
  // Revivals and talent reshaping also count towards today's ads.
  await offer.reload();
  // Read after the reload, so that the price line and the button label describe the same, current
  // status.
  const { status } = offer;
  const years = SECT_CULTIVATION_BOOST_DURATION_MONTHS / MONTHS_PER_YEAR;
  openFactorPopup(screen, {
    title: '天 机 悟 道',
    rows: [getSpeedRow(), { name: '持续时间', value: `${years}年` }],
    total: { name: '当前状态', value: '尚未生效' },
    note: `${adOrGift('观天外道影', '天外道韵垂落')}，全宗共悟天机。\n${describeRewardPrice(status)}`,
    cancel: { label: '取 消' },
    action: {
      label: needsAd(status) ? '观看悟道' : '立即悟道',
      icon: getRewardIcon(),
      // The popup closes before the request starts, and the request is not awaited, so nothing
      // here waits for an ad to end.
      run: () => {
        screen.closePopup();
        void requestBoost(CULTIVATION_BOOST, offer);
      },
    },
  });
}

/** Speeds up the whole sect's cultivation for a century, after a rewarded ad or as a gift. */
export function cultivationBoostButton(parent: GameNode, screen: MemberScreen, offer: RewardedAdOffer): void {
  const months = CULTIVATION_BOOST.getRemainingMonths();
  const idleCaption = months > 0 ? '道韵' : '悟道';
  const open = () => {
    // Checked at the tap as well as for the caption, because a request may have begun since the
    // button was built.
    if (offer.isPending) return;
    if (months > 0) openRunningBoost(screen, months);
    else void openBoostOffer(screen, offer);
  };
  toolButton(parent, offer.isPending ? '请候' : idleCaption, open, {
    name: 'SectCultivationBoostButton',
    icon: getRewardIcon(),
    isLit: months > 0,
  });
}
