/*
 * Runs the spot markets, from quoting goods to settling an order. The stock of each force lives in
 * the current save's world and is drawn on demand by `openMarket`, through which quotes,
 * reservations and refunded purchases pass. `reserveOrder` merges and prices the requested lines,
 * then takes the lingShi or the goods at once. The order that it returns carries all that is
 * needed to deliver it or roll it back later, at the prices of the reservation.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { compareNames } from '../../base/collation';
import { formatNumber } from '../../base/formatNumber';
import { GRADES, type Grade } from '../../base/Grade';
import { toWholeNumber } from '../../base/rounding';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import {
  getItemDefinition,
  type ItemDefinition,
  listItemDefinitions,
} from '../../catalogs/items/ItemCatalog';
import { getCurrentSave } from '../../core/save/currentSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import type { SpotMarketState, SpotTradeDirection } from './SpotMarketState';
import {
  dealsIn,
  drawSpotStock,
  getSpotGradeCap,
  getSpotMarketKind,
  getSpotUnitPrice,
  type SpotMarketKind,
} from './spotMarketRules';
import { TRADE_PRODUCTS, type TradeLine } from './TradeAgreement';
import { countOwnedGoods, receiveGoods, sumLines } from './tradeGoods';

/**
 * Raise this when the drawing rules change: a stock stored under another version is discarded and
 * drawn anew at the next reading.
 */
const STOCK_RULE_VERSION = 2;
/**
 * Keep this a multiple of `MONTHS_PER_YEAR`, or `restockYear` is no longer a whole year.
 */
const RESTOCK_MONTHS = 60;

export interface SpotTradeRequest {
  readonly direction: SpotTradeDirection;
  readonly lines: readonly Pick<TradeLine, 'itemId' | 'quantity'>[];
}

/** A reserved order. It must be either delivered or rolled back, exactly once. */
export interface SpotTradeOrder {
  readonly direction: SpotTradeDirection;
  readonly lines: readonly TradeLine[];
  readonly total: number;
  /**
   * Identifies the stock that the goods came from, so that a rollback can tell whether the market
   * has been restocked since.
   */
  readonly restockYear: number;
}

export interface SpotTradeQuote {
  readonly item: ItemDefinition;
  readonly unitPrice: number;
  /** Includes weapons and plates that are in use. */
  readonly playerQuantity: number;
  /** The force's stock when buying, the sect's holding when selling. */
  readonly maxQuantity: number;
}

interface Market {
  readonly force: ForceDefinition;
  /**
   * The object in the save itself and not a copy, so a change to it changes the saved stock.
   */
  readonly state: SpotMarketState;
}

/**
 * Months 0 to 59 are period 0, and month 60 opens period 1.
 */
const getPeriod = () => toWholeNumber(GameTimeService.totalMonths / RESTOCK_MONTHS);

/** Draws a fresh stock when the market is first read in a period. */
function openMarket(forceId: string): Market | null {
  const save = getCurrentSave();
  const force = getForceDefinition(forceId);
  // Null without a running game, for an unknown force, and for a force that keeps no market.
  if (!save || !force || !getSpotMarketKind(force)) return null;
  const restockYear = (getPeriod() * RESTOCK_MONTHS) / MONTHS_PER_YEAR;
  save.world.merchantSpotTradeByForceId ??= {};
  const states = save.world.merchantSpotTradeByForceId;
  const stored = states[forceId];
  // An emptied stock is still an object, so buying everything does not bring a new draw before the
  // next period.
  if (
    stored?.stockRuleVersion !== STOCK_RULE_VERSION ||
    stored.restockYear !== restockYear ||
    !stored.stockByItemId
  ) {
    // The draw gets the period and not the month, so it does not matter when within the period the
    // market is first visited.
    const stockByItemId = drawSpotStock(force, save.setup.seed, getPeriod());
    states[forceId] = { stockRuleVersion: STOCK_RULE_VERSION, restockYear, stockByItemId };
  }
  return { force, state: states[forceId] };
}

function quote({ state }: Market, item: ItemDefinition, direction: SpotTradeDirection): SpotTradeQuote {
  const playerQuantity = countOwnedGoods(item.id);
  // `toWholeNumber` also covers goods that the force deals in but that have no entry in its stock.
  const maxQuantity = direction === 'buy' ? toWholeNumber(state.stockByItemId[item.id]) : playerQuantity;
  return { item, unitPrice: getSpotUnitPrice(item.id, direction), playerQuantity, maxQuantity };
}

function changeStock(
  { stockByItemId: stock }: SpotMarketState,
  lines: readonly TradeLine[],
  sign: 1 | -1,
): void {
  // Does not check for a shortage itself: `priceLines` must have compared the merged quantities
  // with the stock before a subtraction.
  for (const { itemId, quantity } of lines) stock[itemId] = toWholeNumber(stock[itemId]) + sign * quantity;
}

function mergeLines(lines: SpotTradeRequest['lines']): Map<string, number> {
  const merged = new Map<string, number>();
  for (const { itemId, quantity } of lines) {
    // Each line is rounded down before it is added, so two lines of 0.6 give nothing, not 1.
    // Merging by item matters for the stock check, which would otherwise let several small lines
    // exceed the stock together.
    if (toWholeNumber(quantity) > 0) merged.set(itemId, (merged.get(itemId) ?? 0) + toWholeNumber(quantity));
  }
  return merged;
}

function priceLines(market: Market, { direction, lines }: SpotTradeRequest): ActionResult<TradeLine[]> {
  const priced: TradeLine[] = [];
  // The first line that fails refuses the whole order, and nothing has been changed by then.
  for (const [itemId, quantity] of mergeLines(lines)) {
    const item = getItemDefinition(itemId);
    const offer = item && dealsIn(market.force, item) && quote(market, item, direction);
    // A product market reports sold-out goods as not on offer. At a material market they pass this
    // test and are refused below, with a maximum of 0.
    const isSoldOut =
      offer && offer.maxQuantity === 0 && MerchantSpotTradeService.isProductMarket(market.force.id);
    if (!offer || isSoldOut) return refuse(`${item?.name ?? '该物品'}不在对方本期经营范围内`);
    if (quantity > offer.maxQuantity) {
      const problem = direction === 'buy' ? '库存不足，最多可购买' : '库存已经变化，最多可出售';
      return refuse(`${item.name}${problem}${offer.maxQuantity}份`);
    }
    priced.push({ itemId, itemName: item.name, quantity, unitPrice: offer.unitPrice });
  }
  // The list is empty when no requested line came to at least one unit.
  return priced.length > 0 ? succeed(priced) : refuse('货单中还没有物品');
}

const toAmounts = (lines: readonly TradeLine[]) =>
  lines.map(({ itemId, quantity }) => ({ id: itemId, count: quantity }));

/** The markets that the sect's caravans visit. Merchants buy and sell materials; crafting forces only sell their products. */
export class MerchantSpotTradeService {
  static getMarketKind(forceId: string): SpotMarketKind | null {
    const force = getForceDefinition(forceId);
    return force ? getSpotMarketKind(force) : null;
  }

  /** Whether the force sells finished products and not raw materials. */
  static isProductMarket(forceId: string): boolean {
    // A force without any market counts as `material` here, so false does not mean that it trades.
    return (MerchantSpotTradeService.getMarketKind(forceId) ?? 'material') !== 'material';
  }

  static getMarketUnavailableReason(forceId: string): string | null {
    const force = getForceDefinition(forceId);
    if (!force) return '目标势力不存在';
    if (getSpotMarketKind(force)) return null;
    if (force.type === 'escort') return '镖局不经营材料或宗门成品现货';
    return force.tradition === 'wudao'
      ? '武宗暂不提供可购置的专业成品'
      : `${force.name}当前没有可供交易的现货`;
  }

  /** The word for what the force's market trades. */
  static getGoodsLabel(forceId: string): string {
    const kind = MerchantSpotTradeService.getMarketKind(forceId) ?? 'material';
    return kind === 'material' ? '材料' : TRADE_PRODUCTS[kind].name;
  }

  /** Null unless the force keeps a product market. */
  static getProductGradeCap(forceId: string): Grade | null {
    const force = getForceDefinition(forceId);
    return force && MerchantSpotTradeService.isProductMarket(forceId) ? getSpotGradeCap(force) : null;
  }

  /** All markets are restocked in the same month. */
  static getRestockSchedule(): {
    nextTotalMonth: number;
    year: number;
    month: number;
    remainingMonths: number;
  } {
    // In month 59 the next restock is month 60, with 1 month remaining. In month 60 it is already
    // month 120, so the remainder runs from 60 down to 1 and never reaches 0.
    const nextTotalMonth = RESTOCK_MONTHS * (getPeriod() + 1);
    return {
      nextTotalMonth,
      year: Math.floor(nextTotalMonth / MONTHS_PER_YEAR),
      month: (nextTotalMonth % MONTHS_PER_YEAR) + 1,
      remainingMonths: nextTotalMonth - GameTimeService.totalMonths,
    };
  }

  /** Only goods of which at least one unit can be traded; the lowest grade first. */
  static listQuotes(forceId: string, direction: SpotTradeDirection): SpotTradeQuote[] {
    const market = openMarket(forceId);
    if (!market || (direction === 'sell' && MerchantSpotTradeService.isProductMarket(forceId))) return [];
    // `filter` builds a new array, so the sorting leaves the catalogue's own list alone.
    return listItemDefinitions()
      .filter(item => dealsIn(market.force, item))
      .sort((a, b) => GRADES.indexOf(a.grade) - GRADES.indexOf(b.grade) || compareNames(a.name, b.name))
      .map(item => quote(market, item, direction))
      .filter(({ maxQuantity }) => maxQuantity > 0);
  }

  /** Takes the price or the goods from the sect. A refusal changes nothing. */
  static reserveOrder(
    forceId: string,
    direction: SpotTradeDirection,
    requested: SpotTradeRequest['lines'],
  ): ActionResult<SpotTradeOrder> {
    const reason = MerchantSpotTradeService.getMarketUnavailableReason(forceId);
    if (reason) return refuse(reason);
    // Comes before the market is opened and the lines are priced, so such an order gets this
    // reason whatever it contains.
    if (direction === 'sell' && MerchantSpotTradeService.isProductMarket(forceId))
      return refuse('专业势力只向本宗出售成品，不收购宗门库存');
    const market = openMarket(forceId);
    if (!market) return refuse('现货市场尚未就绪');
    const priced = priceLines(market, { direction, lines: requested });
    if (!priced.ok) return priced;
    const lines = priced.value;
    const total = sumLines(lines);
    if (direction === 'buy') {
      // Payment is the last step that can fail, and the stock is reduced only after it. In the
      // other order, a refusal would leave goods missing from the shelves.
      if (!EconomyRepository.spendLingShi(total))
        return refuse(`灵石不足，还需${formatNumber(total - EconomyRepository.getLingShi())}灵石`);
      changeStock(market.state, lines, -1);
    } else if (!InventoryRepository.removeMany(toAmounts(lines))) {
      // The lines were checked against `countOwnedGoods`, but the inventory decides: if it cannot
      // hand over the goods, the sale is refused here. A sale does not add to the force's stock.
      return refuse('宗门材料库存已经变化，请重新确认货单');
    }
    return succeed({ direction, lines, total, restockYear: market.state.restockYear });
  }

  /**
   * Completes the half of the exchange that the reservation left open. The order is not marked as
   * settled, so a second call would pay or deliver again.
   */
  static deliverCompletedOrder({ direction, lines, total }: SpotTradeOrder): void {
    if (direction === 'sell') EconomyRepository.addLingShi(total);
    else lines.forEach(receiveGoods);
  }

  /** Goods go back on the force's shelves only in the period in which they were reserved. */
  static rollbackReservedOrder(
    forceId: string,
    { direction, lines, total, restockYear }: SpotTradeOrder,
  ): void {
    if (direction === 'sell') {
      InventoryRepository.addMany(toAmounts(lines), false);
      // The sale has paid nothing yet and never touched the force's stock, so returning the goods
      // undoes all of it.
      return;
    }
    EconomyRepository.addLingShi(total);
    // Opening the market may itself draw the new period's stock. The years then differ, and the
    // old goods are not added: an order from month 59 carries year 0, which no longer matches from
    // month 60 on.
    const state = openMarket(forceId)?.state;
    if (state?.restockYear === restockYear) changeStock(state, lines, 1);
  }
}
