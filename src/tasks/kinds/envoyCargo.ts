/*
 * Decides what an envoy or caravan still carries and settles it when the commission ends. Delivery
 * months on the task tell what has been handed over: the meeting sets them, and the checks here
 * read them. An undelivered gift goes back to the sect's stores, while a spot trade is either
 * completed or rolled back, and both trade endings are logged.
 */
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { MerchantSpotTradeService, type SpotTradeOrder } from '../../events/trade/MerchantSpotTradeService';
import { sumLines } from '../../events/trade/tradeGoods';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { listOriginalTeam } from '../dispatch/team';
import type { ActiveTaskEntry, TaskEntry } from '../TaskEntry';
import type { ReturnedCargo } from './TaskKind';

const GOODS_NAMED_IN_LOG = 3;

export const getEnvoyForceId = (task: TaskEntry) => task.diplomacyForceId ?? task.targetId;

/**
 * A gift counts as carried until its delivery month is set. A delivery in month 0 also ends it,
 * because the test is for undefined.
 */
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
  // A stored total wins, even at 0; the lines are summed when there is none.
  const total = task.merchantSpotTradeTotal ?? sumLines(lines);
  return { direction, lines, total, restockYear: task.merchantSpotTradeRestockYear ?? 0 };
}

function logSpotTrade(
  task: ActiveTaskEntry,
  { direction, lines, total }: SpotTradeOrder,
  returnReason = '',
): void {
  // With five lines, the entry names the first three and adds 等5种货物; with three or fewer, nothing
  // is added.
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

/** Hands in what an envoy to a force brings home, or takes back what it could not hand over. */
export function unloadEnvoy(task: ActiveTaskEntry, ending: 'settled' | 'recalled'): ReturnedCargo {
  if (carriesGift(task)) {
    EconomyRepository.addLingShi(task.diplomacyGiftLingShi ?? 0);
    for (const { itemId, quantity } of task.diplomacyGiftItems ?? [])
      InventoryRepository.add(itemId, quantity, false);
    return { gift: true };
  }
  const order = getMerchantSpotTradeOrder(task);
  if (!order) return {};
  // All three conditions must hold for the goods to be delivered, so a recall rolls the order back
  // even after a successful exchange.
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
