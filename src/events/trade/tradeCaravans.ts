/*
 * Sends the caravans that fetch goods under trade agreements and settles each one's purchase. An
 * agreement has at most one caravan under way; its order and prices are fixed when it leaves,
 * while the stock is counted only at settlement. Settling takes the goods from store, credits the
 * ling shi, moves the agreement on to its next collection and records the result. Agreements and
 * expeditions live in the state of `diplomaticAffairSection`, which these functions change in
 * place without committing it.
 */
import { fnv1a32 } from '../../base/random';
import { toWholeNumber } from '../../base/rounding';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { planDeparture, takeSerial } from '../envoys/envoyTravel';
import { type DiplomaticExpedition, diplomaticAffairSection } from './DiplomaticAffairSection';
import { TRADE_PRODUCTS, type TradeAgreement, type TradeDeliveryLine } from './TradeAgreement';
import { countStoredGoods, getGoodsSource, getTradeUnitPrice, takeStoredGoods } from './tradeGoods';
import { getPartnerName, getTradeAgreement, isTradable } from './tradeLookups';
import { listPlayerTradeProducts } from './tradeProposals';

const DELIVERY_SETTLED = 'force_trade_delivery_settled';

/** The agreement's caravan, on its way out or home. */
export function findCaravan({ id }: TradeAgreement): DiplomaticExpedition | null {
  const { expeditions } = diplomaticAffairSection.state;
  return (
    expeditions.find(({ tradeAgreementId, status }) => tradeAgreementId === id && status !== 'returned') ??
    null
  );
}

/** Deals the order out over the sect's weapons in turn, beginning with a different one for each caravan. */
function orderRandomWeapons({ id, deliverySequence, quantityMax }: TradeAgreement): TradeDeliveryLine[] {
  // The list comes sorted by id, so the same products and the same hash give the same order.
  const weapons = listPlayerTradeProducts('equipment');
  const first = fnv1a32(`${id}:${deliverySequence}:delivery`);
  // With 5 weapons and a quantity of 12, the turns get 3, 3, 2, 2 and 2, which add up to 12 again.
  // With 5 weapons and a quantity of 3, three weapons get one unit each. Without weapons the array
  // is empty and the modulo is never reached.
  return Array.from({ length: Math.min(weapons.length, quantityMax) }, (_, turn) => {
    const weapon = weapons[(first + turn) % weapons.length];
    return {
      itemId: weapon.id,
      itemName: weapon.name,
      quantity: Math.ceil((quantityMax - turn) / weapons.length),
      unitPrice: getTradeUnitPrice(weapon.id),
      source: 'equipment',
    };
  });
}

function buildDeliveryLines(agreement: TradeAgreement): TradeDeliveryLine[] {
  const { productKind, itemId, itemName, quantityMax, unitPrice } = agreement;
  if (productKind === 'equipment') return orderRandomWeapons(agreement);
  // An agreement without an item gives an empty order; the caravan still travels and comes to
  // settlement with nothing to buy.
  if (!itemId) return [];
  return [
    {
      itemId,
      itemName: itemName || itemId,
      quantity: quantityMax,
      unitPrice: unitPrice ?? getTradeUnitPrice(itemId),
      source: getGoodsSource(itemId),
    },
  ];
}

/** A caravan leaves just in time to arrive in the month of the collection. Returns whether one has left. */
export function sendCaravanIfDue(agreement: TradeAgreement): boolean {
  const { id, forceId, nextCollectionAtMonth, endsAtMonth } = agreement;
  // A collection that falls exactly in the last month still takes place.
  if (nextCollectionAtMonth > endsAtMonth || findCaravan(agreement)) return false;
  const departure = planDeparture(forceId);
  // If the trip takes 3 months and the collection is in month 24, month 20 is too early (arrival
  // in 23) and the caravan leaves in month 21. One that can only arrive late leaves at once.
  if (!departure || departure.arrivalAtMonth < nextCollectionAtMonth) return false;
  diplomaticAffairSection.state.expeditions.push({
    id: `trade_collection_${takeSerial()}`,
    purpose: 'trade_collection',
    ...departure,
    tradeAgreementId: id,
    deliveryLines: buildDeliveryLines(agreement),
  });
  // Raised after the order is built, because the sequence is part of the hash that picks the first
  // weapon.
  agreement.deliverySequence++;
  return true;
}

/** Moves on by one interval, and by more for a caravan that came so late that further collections have passed. */
function scheduleNextCollection(agreement: TradeAgreement): void {
  const { nextCollectionAtMonth, intervalMonths } = agreement;
  // A collection due in month 24 with an interval of 12, settled in month 48, has missed 2, so the
  // next is in month 60. Adding a single interval would give month 36, which is already past.
  const missed = toWholeNumber((GameTimeService.totalMonths - nextCollectionAtMonth) / intervalMonths);
  agreement.nextCollectionAtMonth += (1 + missed) * intervalMonths;
}

function explainEmptyReturn(lines: readonly TradeDeliveryLine[]): string {
  // A lock is given as the reason only if it holds back units that exist; a locked item with no
  // stock counts as missing.
  const isLocked = lines.some(
    ({ itemId }) => InventoryRepository.isLocked(itemId) && countStoredGoods(itemId) > 0,
  );
  return isLocked ? '货物已锁定' : '库中无货';
}

/** The caravan pays for what the warehouse holds of its order, and doesn't wait for the rest. */
export function settleTradeCollection({
  tradeAgreementId = '',
  deliveryLines = [],
}: DiplomaticExpedition): void {
  const agreement = getTradeAgreement(tradeAgreementId);
  // If the agreement has gone by now, the caravan takes nothing, and neither a record nor a new
  // date is made.
  if (!agreement || !isTradable(agreement)) return;
  let [delivered, earned] = [0, 0];
  const sold: TradeDeliveryLine[] = [];
  for (const line of deliveryLines) {
    // The units leave the store here, so a second line for the same item finds only what the first
    // has left.
    const taken = takeStoredGoods(line.itemId, line.quantity);
    if (taken > 0) sold.push(line);
    delivered += taken;
    earned += taken * toWholeNumber(line.unitPrice, 1);
  }
  if (earned > 0) EconomyRepository.addMonthlyLingShi(earned);
  agreement.totalDelivered += delivered;
  agreement.totalLingShiEarned += earned;
  // This happens after an empty trip too: a collection that found nothing is used up, not
  // repeated.
  scheduleNextCollection(agreement);
  // The record names only the first few.
  const named = (delivered > 0 ? sold : deliveryLines).toSorted((a, b) => b.unitPrice - a.unitPrice);
  // The set keeps the order of insertion, so the dearest goods stay in front. The fallbacks serve
  // an order without lines.
  const goods =
    [...new Set(named.map(({ itemName }) => itemName))].join('、') ||
    agreement.itemName ||
    TRADE_PRODUCTS[agreement.productKind].name;
  const args = [getPartnerName(agreement), goods, String(delivered), String(earned)];
  // The reason is a fifth argument that only an empty delivery has.
  if (delivered === 0) args.push(explainEmptyReturn(deliveryLines));
  RecordRepository.addRecent('force', DELIVERY_SETTLED, args);
  if (delivered > 0) return;
  const text = RecordRepository.formatText({ code: DELIVERY_SETTLED, args });
  // The first empty caravan of an agreement is announced differently from later ones. Nothing in
  // this function clears the flag, so a delivery in between doesn't start the count afresh.
  if (agreement.hasReportedEmptyCaravan) {
    ToastCenter.show(text, false, { routine: 'emptyCaravan', name: agreement.itemName || goods });
  } else {
    agreement.hasReportedEmptyCaravan = true;
    ToastCenter.show(text, true);
  }
}
