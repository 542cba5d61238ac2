/*
 * Lets a player revive a fallen member through a rewarded ad, within a daily limit. The button
 * opens a confirmation sheet after fetching the current count; confirming sends the request, and
 * its result is settled by member id. Button, sheet and request of a screen share one offer, which
 * holds the count and the pending state. The member is looked up again at each stage, because time
 * passes between them.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import { RevivePillService } from '../../growth/pills/RevivePillService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { RewardedAdOffer } from '../../shell/ads/RewardedAdOffer';
import {
  describeRewardPrice,
  getRewardIcon,
  needsAd,
  rewardedAdButton,
} from '../../shell/ads/rewardedAdPieces';
import {
  adOrGift,
  MEMBER_REVIVE_AD_DAILY_LIMIT,
  type RewardedAdResult,
} from '../../shell/services/RewardedAdService';
import { openFactorPopup } from '../breakdowns/factorPopup';
import type { MemberScreen } from '../MemberScreen';
import { getFallenReasonRow } from './medicineSheets';

/**
 * Weak keys let an offer go together with its screen, so no clean-up is needed on closing.
 */
const offers = new WeakMap<MemberScreen, RewardedAdOffer>();

/** One for each screen, so that a running request outlives the rebuilds of its button. */
function getOffer(screen: MemberScreen): RewardedAdOffer {
  const known = offers.get(screen);
  if (known) return known;
  const offer = new RewardedAdOffer('member_revive', () => screen.refresh());
  // Stored before loading starts, so a button rebuilt in the meantime finds this offer and doesn't
  // create a second one.
  offers.set(screen, offer);
  void offer.reload();
  return offer;
}

/**
 * Shows "--/5" until a status has arrived, with 5 as the daily limit, then for example "3/5".
 */
function formatRemaining({ status }: RewardedAdOffer): string {
  return `${status?.remainingToday ?? '--'}/${MEMBER_REVIVE_AD_DAILY_LIMIT}`;
}

/**
 * Any reason other than the limit or a cancelled ad, a missing one included, ends in the general
 * request to try again later.
 */
function describeRefusal(reason: RewardedAdResult['reason']): string {
  if (reason === 'placement_limit') {
    return `${adOrGift('今天通过广告复生', '今日天机复生')}已达${MEMBER_REVIVE_AD_DAILY_LIMIT}人上限`;
  }
  return reason === 'cancelled' ? '灵影未观尽，成员未能复生' : '天机灵影暂不可观，请稍后再试';
}

function findFallenOrToast(memberId: string): DiscipleRecord | null {
  const member = DiscipleRepository.getById(memberId);
  if (member && isFallen(member)) return member;
  ToastCenter.show('该成员当前并未陨落');
  return null;
}

/** Also runs when the screen has been closed meanwhile, because the grant has been counted. */
function settleRevival(memberId: string, { granted, reason }: RewardedAdResult): void {
  // An ad can run for a long time, so the record is fetched by id now and not carried along from
  // the request; it may have gone since.
  const member = DiscipleRepository.getById(memberId);
  if (!granted) ToastCenter.show(describeRefusal(reason));
  else if (!member) ToastCenter.show('成员资料已发生变化，复生失败');
  else if (succeededOrToast(RevivePillService.reviveFromAd(member))) {
    ToastCenter.show(`${member.name}借天机${adOrGift('灵影', '')}复生`, true);
  }
}

/**
 * Checks once more that the member is fallen, because a revival by other means may have happened
 * while the sheet was open. No ad is then requested.
 */
function requestAdRevive(screen: MemberScreen, memberId: string): void {
  screen.closePopup();
  if (findFallenOrToast(memberId)) void getOffer(screen).request(result => settleRevival(memberId, result));
}

async function openAdReviveConfirm(screen: MemberScreen, memberId: string): Promise<void> {
  const offer = getOffer(screen);
  // A running request makes the tap do nothing, without a toast; a living member gets one from the
  // lookup.
  const member = offer.isPending ? null : findFallenOrToast(memberId);
  if (!member) return;
  await offer.reload();
  // The screen may have been closed while the count was loading, and a sheet must not open on a
  // hidden one.
  if (!screen.node.activeInHierarchy) return;
  const { status } = offer;
  // Judged by the count just loaded, not by the caption on the button, which may be older.
  if (!status?.remainingToday) {
    ToastCenter.show(describeRefusal('placement_limit'));
    return;
  }
  openFactorPopup(screen, {
    title: '天 机 复 生',
    rows: [
      { name: '复生成员', value: member.name },
      { name: '当前境界', value: getRealmName(member.realm) },
      getFallenReasonRow(member),
      { name: '今日剩余', value: `${formatRemaining(offer)} 人` },
    ],
    total: { name: '复生代价', value: '不消耗复活丹' },
    note: `复生后保留境界与属性，寿元至少延至当前年龄后一载。\n${describeRewardPrice(status)}`,
    cancel: { label: '取 消' },
    action: {
      label: needsAd(status) ? '观看广告复生' : '立即复生',
      icon: getRewardIcon(),
      size: 32,
      run: () => requestAdRevive(screen, memberId),
    },
  });
}

/** The header's button for a fallen member, as wide as its slot. */
export function adReviveButton(slot: GameNode, screen: MemberScreen, memberId: string): void {
  const offer = getOffer(screen);
  // Drawn from the offer's state at this moment; a change shows up when the offer's callback
  // refreshes the screen and the button is built again.
  const caption = offer.isPending ? '请候' : `复生 ${formatRemaining(offer)}`;
  rewardedAdButton(slot, caption, () => void openAdReviveConfirm(screen, memberId), {
    name: 'AdReviveButton',
  });
}
