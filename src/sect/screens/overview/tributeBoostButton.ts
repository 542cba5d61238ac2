/*
 * Offers a timed boost of the territory's tribute through a button that reflects its state. The
 * button reads the remaining time and the offer when it is built, so the panel has to rebuild it
 * to keep it current. A tap hands the boost, the offer and the texts to askForBoost, which runs
 * the confirmation. The wording depends on whether an ad is still needed.
 */
import { MONTHS_PER_YEAR } from '../../../core/time/calendar';
import type { GameNode } from '../../../engine';
import {
  TERRITORY_TRIBUTE_BOOST_DURATION_MONTHS,
  TERRITORY_TRIBUTE_BOOST_PERCENT,
  TerritoryTributeService,
} from '../../../expansion/conquest/TerritoryTributeService';
import type { RewardedAdOffer } from '../../../shell/ads/RewardedAdOffer';
import { describeRewardPrice, needsAd } from '../../../shell/ads/rewardedAdPieces';
import { askForBoost, formatBoostRemainder, type TimedBoost } from '../../../shell/ads/timedBoost';
import type { RewardedAdDailyStatus } from '../../../shell/services/RewardedAdService';
import { adOrGift } from '../../../shell/services/RewardedAdService';
import { button, palette } from '../../../ui';

function getAdRitualProgressText(status: RewardedAdDailyStatus | null): string {
  if (!status) return '今日天机尚在推演……';
  const { todayWatchedCount, threshold, adFreeToday } = status;
  // With 3 of 5 ads watched it says "3/5" and that 2 more are needed. The count left never drops
  // below zero.
  return adFreeToday
    ? `今日已观满 ${threshold} 次天机\n此番可直接启福`
    : `今日已观天机 ${todayWatchedCount}/${threshold}\n再观 ${Math.max(0, threshold - todayWatchedCount)} 次可免观`;
}

const TRIBUTE_BOOST: TimedBoost = {
  // Asks the service at every call, because this object is created once, on import, and outlives
  // any single game.
  getRemainingMonths: () => TerritoryTributeService.getTributeBoostRemainingMonths(),
  activate: () => TerritoryTributeService.activateTributeBoost(),
  toasts: {
    granted: '福泽已降！未来一百载，辖地供奉提升五成',
    cancelled: '天机未观尽，四境福泽未能降临',
    unavailable: '天机暂不可观，请稍后再试',
    noGame: '当前存档尚未就绪，福泽未能落定',
  },
};

function ask(panel: GameNode, offer: RewardedAdOffer): void {
  // Only the effects line follows the constants. The story and the toast for a granted boost spell
  // out a century and fifty percent in words, so they have to be changed along with them.
  const years = TERRITORY_TRIBUTE_BOOST_DURATION_MONTHS / MONTHS_PER_YEAR;
  // While the boost runs, a tap leads to the `stillRunning` text with the time left instead of a
  // new boost.
  askForBoost(TRIBUTE_BOOST, offer, {
    owner: panel,
    title: '巡 疆 祈 福',
    story: `焚香告天，引福泽遍及本宗疆域。\n${adOrGift('观得一段天机，\n', '')}一百载内辖地供奉提升五成。`,
    effects: `福泽效力：辖地供奉提升${TERRITORY_TRIBUTE_BOOST_PERCENT}%\n护持岁月：${years}载\n福泽未散，不可重启`,
    footnote: adOrGift(getAdRitualProgressText(offer.status), describeRewardPrice(offer.status)),
    cancelLabel: '且缓',
    confirmLabel: needsAd(offer.status) ? '观天机' : '启福泽',
    stillRunning: '四境福泽正盛，尚可护持',
  });
}

/** Raises the territory's tribute for a century, after a confirmation over `panel`. */
export function tributeBoostButton(parent: GameNode, panel: GameNode, offer: RewardedAdOffer): void {
  const remainder = formatBoostRemainder(TRIBUTE_BOOST);
  const idleCaption = remainder ? '四境承恩' : '巡疆祈福';
  // A pending offer takes precedence over both idle captions, while the note with the time left
  // stays as long as a boost runs.
  const { label } = button(parent, offer.isPending ? '正在祈告四境…' : idleCaption, () => ask(panel, offer), {
    name: 'TributeBoostButton',
    kind: 'plain',
    width: 240,
    size: 27,
    note: remainder ? `余${remainder}` : undefined,
  });
  if (remainder) label.color = palette.jade;
}
