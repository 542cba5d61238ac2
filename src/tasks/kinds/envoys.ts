import { formatNumber } from '../../base/formatNumber';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { MerchantSpotTradeService, type SpotTradeOrder } from '../../events/trade/MerchantSpotTradeService';
import { sumLines } from '../../events/trade/tradeGoods';
import { getWorldLocalNegotiationApproachName } from '../../expansion/conquest/WorldLocalNegotiationRules';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { listOriginalTeam } from '../dispatch/team';
import type { ActiveTaskEntry, BoardTaskEntry, TaskEntry, TaskStatus } from '../TaskEntry';
import { meetForce, meetLocalController } from './meetings';
import type { PassEvents, ReturnedCargo, TaskClock, TaskKind, TaskToast } from './TaskKind';

const GOODS_NAMED_IN_LOG = 3;

export const getEnvoyForceId = (task: TaskEntry) => task.diplomacyForceId ?? task.targetId;

export function carriesGift(task: ActiveTaskEntry): boolean {
  const hasContent = Boolean(task.diplomacyGiftLingShi || task.diplomacyGiftItems);
  return task.diplomacyAction === 'gift' && task.diplomacyGiftDeliveredAtMonth === undefined && hasContent;
}

export function carriesOffer(task: ActiveTaskEntry): boolean {
  return (
    Boolean(task.localNegotiationOfferLingShi) && task.localNegotiationOfferDeliveredAtMonth === undefined
  );
}

export function getMerchantSpotTradeOrder(task: TaskEntry): SpotTradeOrder | null {
  const { merchantSpotTradeDirection: direction, merchantSpotTradeLines: lines } = task;
  if (!direction || !lines?.length) return null;
  const total = task.merchantSpotTradeTotal ?? sumLines(lines);
  return { direction, lines, total, restockYear: task.merchantSpotTradeRestockYear ?? 0 };
}

function logSpotTrade(
  task: ActiveTaskEntry,
  { direction, lines, total }: SpotTradeOrder,
  returnReason = '',
): void {
  const named = lines.slice(0, GOODS_NAMED_IN_LOG).map(line => `${line.itemName}×${line.quantity}`);
  RecordRepository.addRecent(
    'economy',
    returnReason ? 'merchant_spot_trade_returned' : 'merchant_spot_trade_settled',
    [
      listOriginalTeam(task)[0]?.name ?? '本宗领队',
      task.targetName || '目标势力',
      direction,
      lines.length,
      lines.reduce((sum, line) => sum + line.quantity, 0),
      total,
      named.join('、') + (lines.length > named.length ? `等${lines.length}种货物` : ''),
      returnReason,
    ],
  );
}

function unloadEnvoy(task: ActiveTaskEntry, ending: 'settled' | 'recalled'): ReturnedCargo {
  if (carriesGift(task)) {
    EconomyRepository.addLingShi(task.diplomacyGiftLingShi ?? 0);
    for (const { itemId, quantity } of task.diplomacyGiftItems ?? [])
      InventoryRepository.add(itemId, quantity, false);
    return { gift: true };
  }
  const order = getMerchantSpotTradeOrder(task);
  if (!order) return {};
  if (
    ending === 'settled' &&
    task.diplomacySucceeded &&
    task.merchantSpotTradeDeliveredAtMonth !== undefined
  ) {
    MerchantSpotTradeService.deliverCompletedOrder(order);
    logSpotTrade(task, order);
    return {};
  }
  MerchantSpotTradeService.rollbackReservedOrder(getEnvoyForceId(task), order);
  logSpotTrade(task, order, ending === 'settled' ? '交易未完成' : '任务召回');
  return { order: true };
}

function nameAction(offer: BoardTaskEntry): string {
  if (offer.diplomacyAction === 'gift') return '携礼拜访';
  if (offer.diplomacyAction === 'trade') return '贸易协商';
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
  if (!hasReached(task.outboundMonths)) return 'travelling';
  if (!hasReached(task.outboundMonths + task.workMonths)) return 'working';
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
    const offer = carriesOffer(task);
    if (offer) EconomyRepository.addLingShi(task.localNegotiationOfferLingShi ?? 0);
    return { offer };
  },
  describeHomecoming(task, { offer }) {
    if (task.diplomacySucceeded) return { text: `交涉使者已返宗：${task.title}` };
    return warn(`交涉使者已返宗：本次未能取得地块${offer ? '，未交付的灵石已退回宗门账册' : ''}`);
  },
};
