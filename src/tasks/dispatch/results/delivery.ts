/*
 * Completes board offers that ask for finished products, with no team sent out. The offer is
 * checked against its prototype and the stock, then the goods leave the store, the offer is
 * closed, and reward, favour and two log records follow. The refusals come before the offer is
 * closed, so a refused delivery leaves it on the board.
 */
import { type ActionResult, refuse, succeed } from '../../../base/ActionResult';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { countStoredGoods, findInstanceStore } from '../../../events/trade/tradeGoods';
import { getSectTaskPrototype } from '../../catalog/SectTaskCatalog';
import type { TaskItemKind } from '../../catalog/SectTaskPrototype';
import { TaskRepository } from '../../TaskRepository';
import { changePublisherFavor, formatItemReward, grantFrozenRewards, type TaskPay } from './rewards';

export interface DeliveryReceipt extends TaskPay {
  readonly title: string;
  readonly deliveredItemName: string;
}

const DELIVERY_UNIT_NAMES: Readonly<Record<TaskItemKind, string>> = Object.freeze({
  pill: '颗',
  equipment: '件',
  talisman: '张',
  array_plate: '块',
});

/**
 * Goods kept as single instances count as taken when the store hands over exactly the quantity
 * asked for. Other goods are a plain number in the inventory.
 */
function takeGoods(productId: string, quantity: number): boolean {
  const store = findInstanceStore(productId);
  return store
    ? store.takeStoredByTemplateId(productId, quantity).length === quantity
    : InventoryRepository.remove(productId, quantity);
}

/** Hands in the product that an offer asks for. An automatic delivery leaves locked products alone. */
export function submitItemDelivery(offerId: string, automatic = false): ActionResult<DeliveryReceipt> {
  const offer = TaskRepository.getBoardById(offerId);
  if (!offer) return refuse('该委托已完成或已失效');
  const prototype = getSectTaskPrototype(offer.prototypeId);
  if (!prototype?.itemRequirement) return refuse('该委托不是成品交付订单');
  const { requiredProductId: productId, requiredProductName: name, requiredQuantity: quantity } = offer;
  if (!productId || !name || !quantity) return refuse('委托所需成品数据不完整');
  if (automatic && InventoryRepository.isLocked(productId)) return refuse(`${name}已锁定，仅可手动提交`);
  const { kind } = prototype.itemRequirement;
  // With 5 required and 3 in store, 2 are lacking and the order is refused. With 8 in store the
  // result is -3, which passes.
  const missing = quantity - countStoredGoods(productId);
  if (missing > 0) return refuse(`尚缺 ${missing} ${DELIVERY_UNIT_NAMES[kind]}${name}`);
  // The goods must be gone before anything is paid.
  if (!takeGoods(productId, quantity)) return refuse('库房数量已经变化，请重新确认');

  TaskRepository.completeBoardEntry(offerId);
  const pay = grantFrozenRewards(prototype, offer);
  changePublisherFavor(offer, true);
  const title = `求取${name}`;
  // Without a scripture the record gets an empty text, so it has five values either way.
  const scripture = pay.recipeRewardName ?? '';
  RecordRepository.addRecent('affair', 'task_item_delivered', [
    title,
    name,
    quantity,
    offer.publisherName,
    scripture,
  ]);
  RecordRepository.addRecent('affair', 'task_reward_granted', [
    title,
    pay.lingShi,
    pay.prestige,
    formatItemReward(pay),
  ]);
  return succeed({ ...pay, title, deliveredItemName: name });
}
