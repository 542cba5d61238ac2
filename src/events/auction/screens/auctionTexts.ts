/*
 * Puts the state of an auction and its lots into the words that the screens show. The functions
 * read the event and change nothing, so they can be called again on each redraw. `describeHeader`
 * picks title, venue and status line by the stage of the auction and leaves the journeys to
 * `describeJourneyStatus`, while `describeSummary` gives the longer text for the same stages. Both
 * ask `isWaitingAtVenue` and `hasAttended`, which keeps header and summary in step.
 */
import type { Refusal } from '../../../base/ActionResult';
import { GRADE_NAMES } from '../../../base/Grade';
import { formatMonth } from '../../../core/time/calendar';
import { getCalendarMonthsUntil, getMonthsUntil } from '../../../core/time/timePoints';
import { formatNumber, shorten } from '../../../ui';
import { describeGoodsEffect } from '../../trade/tradeGoods';
import { type AuctionEvent, type AuctionLot, getLotNumber, hasWonLots, SECT_BIDDER } from '../AuctionEvent';
import { resolveBidderName } from '../biddingRules';
import { findRepresentative, isWaitingAtVenue, type TripObstacle } from '../representative';

const LONGEST_EFFECT = 72;

/**
 * The Record type makes the compiler ask for a name when a kind is added. `lotIcon` draws the
 * first character in place of a missing icon, such as 丹 for a pill.
 */
export const LOT_KIND_NAMES: Readonly<Record<AuctionLot['kind'], string>> = {
  scripture: '典籍',
  pill: '丹药',
  equipment: '武器',
  talisman: '符箓',
  array_plate: '阵盘',
};

/**
 * Partial on purpose: a code without a mark here is shown by its shortened reason.
 */
const OBSTACLE_MARKS: Readonly<Partial<Record<TripObstacle, string>>> = {
  task: '任务中',
  out: '外出中',
  injured: '静养中',
  late: '来不及',
};

export function formatMemberUnavailableReason({ code, reason }: Refusal<TripObstacle>): string {
  // A refusal without a code, or with one that has no mark, falls back to the reason cut by
  // `shorten`; 'injured' gives 静养中.
  return (code && OBSTACLE_MARKS[code]) ?? shorten(reason, 5);
}

export function describeLotKind({ grade, kind }: AuctionLot): string {
  return `${GRADE_NAMES[grade]} · ${LOT_KIND_NAMES[kind]}`;
}

export function getLotEffectText({ kind, itemId }: AuctionLot): string {
  return describeGoodsEffect(itemId, kind === 'scripture', LONGEST_EFFECT);
}

/** A representative who fell on the way there never turned home. */
function hasAttended({ playerExpedition }: AuctionEvent): boolean {
  // Compared with undefined, so a return begun in month 0 would count. Without an expedition the
  // result is false as well.
  return playerExpedition?.returnStartedAtMonth !== undefined;
}

function describeJourneyStatus(event: AuctionEvent): string {
  // Asked before the status, because a representative who waits at the venue is still
  // 'travelling', as `describeSummary` shows.
  if (isWaitingAtVenue(event)) return '本宗代表已抵达会场 · 等待开场';
  switch (event.status) {
    case 'travelling':
      return '本宗代表赴会中 · 大地图可查看真实路线';
    case 'returning':
      // Comes first so that a return with empty hands mentions no goods, whoever would have
      // carried them.
      if (!hasWonLots(event)) return '拍卖结束 · 本宗代表返程中';
      return `拍卖结束 · ${event.playerExpedition?.isLost ? '商会代送拍品' : '本宗代表携拍品返程'}`;
    case 'npc_returning':
      return hasAttended(event) && !event.playerExpedition?.isLost
        ? '本宗代表已返宗 · 其余势力返程中'
        : '拍卖结束 · 各方势力返程中';
    default:
      return '本届拍卖会已结束';
  }
}

export function describeHeader(event: AuctionEvent): { title: string; venue: string; status: string } {
  const { status, hostName, venueName, lots } = event;
  if (status === 'announced') {
    return { title: '商会拍卖邀请函', venue: `${hostName} · 敬邀`, status: '谨奉一函，恭候仙驾' };
  }
  if (status === 'bidding') {
    // With the third of eight lots up, the venue is followed by 第3/8件.
    const venue = `${venueName} · 第${getLotNumber(event)}/${lots.length}件`;
    return { title: '商会驻地拍卖会', venue, status: '竞 拍 正 酣' };
  }
  return { title: '商 会 拍 卖 行 程', venue: venueName, status: describeJourneyStatus(event) };
}

/** The first line is the headline. */
export function describeSummary(event: AuctionEvent): string[] {
  const { status, playerExpedition: trip, summary } = event;
  // Without an expedition, 'travelling' and 'returning' skip both branches and end at the stored
  // summary or its default.
  if (trip && status === 'travelling') {
    const name = findRepresentative(event)?.name ?? '本宗代表';
    const opening = `开场时间：${formatMonth(event.opensAtMonth)}`;
    if (isWaitingAtVenue(event)) {
      const wait = `距开场约 ${getCalendarMonthsUntil(event.opensAtMonth)} 个月`;
      return [`${name}已抵达${event.hostName}`, wait, opening, '开场后进入现场竞拍。'];
    }
    return [
      `${name}正在赶往${event.hostName}`,
      `预计还需 ${getMonthsUntil(trip.arrivalAtMonth)} 个月`,
      opening,
      '大地图会持续显示代表头像、路线和移动进度；抵达后才进入现场竞拍。',
    ];
  }
  if (trip && status === 'returning') {
    // If the representative has died the goods still arrive, at the same `returnArrivalAtMonth`;
    // the wording changes from a homecoming to a delivery.
    const journey = trip.isLost ? '本宗代表已经陨落，拍品由商会代送' : '代表正携拍品返回宗门';
    const months = `预计还需 ${getMonthsUntil(trip.returnArrivalAtMonth)} 个月`;
    return [
      '本届拍卖已经结束',
      `竞得 ${trip.wonLotIds.length} 件 · 共支出 ${formatNumber(trip.totalSpent)} 灵石`,
      hasWonLots(event)
        ? `${journey}，${months}；${trip.isLost ? '送达' : '返宗'}后入库。`
        : `代表正在返回宗门，${months}。`,
    ];
  }
  if (status !== 'npc_returning') return [summary ?? '本届拍卖会已经结束。'];
  // False both for a sect that sent nobody and for a representative who never started home; the
  // stored summary is passed over then.
  return hasAttended(event)
    ? [summary ?? '本宗代表已经返宗。', '其余赴会势力仍在沿真实路线返回各自驻地。']
    : ['本宗未能参加本届拍卖', '各方势力已经竞得拍品，正沿原路返回各自驻地。'];
}

export function describeOutcome(lot: AuctionLot): { price: string; winner: string } {
  // The current bid stands in where a lot has no `soldPrice`.
  const { status, winnerId, soldPrice = lot.currentBid } = lot;
  if (status === 'sold' && winnerId) {
    const winner = winnerId === SECT_BIDDER ? '【本宗】' : resolveBidderName(winnerId);
    return { price: `${formatNumber(soldPrice)}灵石`, winner: `→ ${winner}` };
  }
  return status === 'passed' ? { price: '流拍', winner: '→ 无人竞得' } : { price: '尚未落槌', winner: '' };
}
