/*
 * Runs the commissions of envoys, both to forces and to the controllers of unowned cells, from the
 * journey through one meeting to the homecoming message. The two kinds share a timetable and
 * differ in the meeting function they pass to it. The meeting's result is kept on the task, where
 * the homecoming texts read it, together with a record of what unloading gave back.
 */
import { formatNumber } from '../../base/formatNumber';
import { MerchantSpotTradeService } from '../../events/trade/MerchantSpotTradeService';
import { getWorldLocalNegotiationApproachName } from '../../expansion/conquest/WorldLocalNegotiationRules';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import type { ActiveTaskEntry, BoardTaskEntry, TaskStatus } from '../TaskEntry';
import { carriesOffer, getEnvoyForceId, getMerchantSpotTradeOrder, unloadEnvoy } from './envoyCargo';
import { meetForce, meetLocalController } from './meetings';
import type { PassEvents, TaskClock, TaskKind, TaskToast } from './TaskKind';

function nameAction(offer: BoardTaskEntry): string {
  if (offer.diplomacyAction === 'gift') return '携礼拜访';
  if (offer.diplomacyAction === 'trade') return '贸易协商';
  // A plain visit and an offer without an action both get this name.
  if (offer.diplomacyAction !== 'spot_trade') return '拜访';
  return MerchantSpotTradeService.isProductMarket(getEnvoyForceId(offer)) ? '成品购置' : '现货交易';
}

/** The meeting takes place at the end of the month of work. */
function advanceEnvoy(
  task: ActiveTaskEntry,
  { now, hasReached }: TaskClock,
  events: PassEvents,
  meet: (task: ActiveTaskEntry) => boolean,
): TaskStatus {
  // With 2 months out, 1 of work and a duration of 5, the envoy travels before month 2, works
  // before month 3, meets at 3 and is claimable from 5.
  if (!hasReached(task.outboundMonths)) return 'travelling';
  if (!hasReached(task.outboundMonths + task.workMonths)) return 'working';
  // The stored month lets the meeting run once. A pass that comes after the whole duration still
  // holds it before the task turns claimable.
  if (task.diplomacyResolvedAtMonth === undefined) {
    task.diplomacyResolvedAtMonth = now;
    task.diplomacySucceeded = meet(task);
    events.markChanged(task);
  }
  return hasReached(task.durationMonths) ? 'claimable' : 'returning';
}

const warn = (text: string): TaskToast => ({ text, isHighlighted: true });

function describeCaravanHomecoming(task: ActiveTaskEntry): TaskToast {
  const order = getMerchantSpotTradeOrder(task);
  if (!order || !task.diplomacySucceeded) return warn('商队已返宗：交易未完成，暂扣的灵石或货物已退回');
  const deal = order.direction === 'sell' ? '出售' : '购入';
  return { text: `商队已返宗：完成${deal}${order.lines.length}种货物，货值${formatNumber(order.total)}灵石` };
}

const getWorkLocation = ({ targetName }: ActiveTaskEntry) => `会面·${targetName}`;

/** Visits, gifts, trade talks and caravans to another force. */
export const ENVOY_KIND: TaskKind = {
  getTitle: offer => `${nameAction(offer)}·${offer.targetName}`,
  getWorkLocation,
  advance: (task, clock, events) => advanceEnvoy(task, clock, events, meetForce),
  unload: unloadEnvoy,
  describeHomecoming(task, { gift }) {
    if (task.diplomacyAction === 'spot_trade') return describeCaravanHomecoming(task);
    if (task.diplomacySucceeded) return { text: `外交使者已返宗：${task.title}` };
    return warn(`外交使者已返宗：本次会面未能完成${gift ? '，未交付的礼金已退回宗门账册' : ''}`);
  },
};

/** Talks with the controller of a cell that no force owns. */
export const NEGOTIATION_KIND: TaskKind = {
  getTitle: offer =>
    `${getWorldLocalNegotiationApproachName(offer.localNegotiationApproach)}·${offer.locationName}`,
  getWorkLocation,
  advance: (task, clock, events) => advanceEnvoy(task, clock, events, meetLocalController),
  unload(task) {
    // The ending doesn't matter here: the refund depends on the delivery month, which a successful
    // handover sets, so the offer for a won cell isn't paid back.
    const offer = carriesOffer(task);
    if (offer) EconomyRepository.addLingShi(task.localNegotiationOfferLingShi ?? 0);
    return { offer };
  },
  describeHomecoming(task, { offer }) {
    if (task.diplomacySucceeded) return { text: `交涉使者已返宗：${task.title}` };
    return warn(`交涉使者已返宗：本次未能取得地块${offer ? '，未交付的灵石已退回宗门账册' : ''}`);
  },
};
