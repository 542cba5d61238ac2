import { formatNumber } from '../../base/formatNumber';
import type { Grade } from '../../base/Grade';
import { toWholeNumber } from '../../base/rounding';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import {
  getItemDefinition,
  type ItemDefinition,
  listItemDefinitions,
} from '../../catalogs/items/ItemCatalog';
import { ItemCostService } from '../../catalogs/items/ItemCostService';
import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import { isTradeProductKind, TRADE_PRODUCTS, type TradeDeliveryLine, type TradeLine } from './TradeAgreement';

/** For items that are neither crafted nor in the table of material values. */
const BASE_UNIT_PRICES: Readonly<Record<Grade, number>> = {
  common: 500,
  refined: 2500,
  spirit: 12_500,
  treasure: 62_500,
  dao: 375_000,
  immortal: 7_500_000,
};
const UNKNOWN_ITEM_PRICE = 50;
const MAX_NAMES = 2;

/** Gongfa and shentong are never bought or sold. */
export function isTechniqueScripture(id: string | undefined): boolean {
  const kind = getScriptureDefinition(id)?.kind;
  return kind === 'gongfa' || kind === 'shentong';
}

export function isMaterial({ kind }: Pick<ItemDefinition, 'kind'>): boolean {
  return kind === 'herb' || kind === 'ore';
}

export function sumLines(lines: readonly Pick<TradeLine, 'unitPrice' | 'quantity'>[]): number {
  return toWholeNumber(lines.reduce((sum, { unitPrice, quantity }) => sum + unitPrice * quantity, 0));
}

/** What a force pays the sect for one unit under an agreement. */
export function getTradeUnitPrice(itemId: string): number {
  const item = getItemDefinition(itemId);
  return (
    ItemCostService.getSuggestedOrderReward(itemId) ??
    ItemCostService.getMaterialUnitValue(itemId) ??
    (item ? BASE_UNIT_PRICES[item.grade] : UNKNOWN_ITEM_PRICE)
  );
}

export function getGoodsSource(itemId: string): TradeDeliveryLine['source'] {
  const kind = getItemDefinition(itemId)?.kind;
  return kind === 'equipment' || kind === 'array_plate' ? kind : 'inventory';
}

/** Null for goods that the warehouse keeps as stacks. */
export function findInstanceStore(itemId: string) {
  const stores = {
    equipment: EquipmentInstanceRepository,
    array_plate: ArrayPlateInstanceRepository,
    inventory: null,
  };
  return stores[getGoodsSource(itemId)];
}

/** Without the weapons and plates that are in use. */
export function countStoredGoods(itemId: string): number {
  return (
    findInstanceStore(itemId)?.countStoredByTemplateId(itemId) ?? InventoryRepository.getQuantity(itemId)
  );
}

/** What a caravan would find: a locked item isn't sold. Without an item, it takes any of the sect's weapons. */
export function countSaleableGoods(itemId?: string): number {
  if (itemId) return InventoryRepository.isLocked(itemId) ? 0 : countStoredGoods(itemId);
  const isForSale = ({ templateId }: { templateId: string }) => !InventoryRepository.isLocked(templateId);
  return EquipmentInstanceRepository.listStored().filter(isForSale).length;
}

/** What an order for random weapons would take today, the dearest first; empty when it would take nothing. */
function describeSaleableWeapons(): string {
  const names = listStoredGoods('equipment')
    .filter(({ id }) => !InventoryRepository.isLocked(id))
    .sort((a, b) => getTradeUnitPrice(b.id) - getTradeUnitPrice(a.id))
    .map(({ name }) => name);
  return names.slice(0, MAX_NAMES).join('、') + (names.length > MAX_NAMES ? `等${names.length}种` : '');
}

/** Why the sect can't make more of a product, or null. */
function getCraftObstacle(itemId: string | undefined): string | null {
  const kind = itemId ? getItemDefinition(itemId)?.kind : 'equipment';
  if (!isTradeProductKind(kind)) return null;
  const { recipeKind, peak } = TRADE_PRODUCTS[kind];
  const hasRecipe = ScriptureRepository.listOfKind(recipeKind).some(
    ({ productId }) => !itemId || productId === itemId,
  );
  if (!hasRecipe) return '无配方';
  return PeakUnlockService.isUnlocked(peak) ? null : `${SECT_PEAK_NAMES[peak]}未开`;
}

function describeLock(itemId: string, unit: string): string {
  if (!InventoryRepository.isLocked(itemId)) return '';
  const locked = countStoredGoods(itemId);
  return `已锁定${locked > 0 ? formatNumber(locked) + unit : ''}`;
}

/**
 * What `countSaleableGoods` gives, how much of it a lock holds back, and why it won't become more. Without an item, it
 * names the weapons.
 */
export function describeSaleableStock(itemId: string | undefined, unit: string): string {
  const saleable = `${formatNumber(countSaleableGoods(itemId))}${unit}`;
  const detail = itemId ? describeLock(itemId, unit) : describeSaleableWeapons();
  const notes = [detail, getCraftObstacle(itemId)].filter(Boolean);
  return notes.length > 0 ? `${saleable}（${notes.join('，')}）` : saleable;
}

/** Without an item, the order takes weapons, each of which has its own price. */
export function describeTradePrice(itemId: string | undefined, unitPrice?: number): string {
  return itemId
    ? `单价 ${formatNumber(unitPrice ?? getTradeUnitPrice(itemId))} 灵石`
    : '每把按造价加两成计价';
}

/** The goods of one kind of which at least one is stored. Weapons and plates are counted in a single pass. */
export function listStoredGoods(kind: ItemDefinition['kind']): ItemDefinition[] {
  const goods = listItemDefinitions().filter(item => item.kind === kind);
  const counts = findInstanceStore(goods[0].id)?.countStoredByTemplate();
  return goods.filter(({ id }) => (counts ? counts.has(id) : InventoryRepository.getQuantity(id) > 0));
}

/** With the weapons and plates that are in use. */
export function countOwnedGoods(itemId: string): number {
  const instances = findInstanceStore(itemId)?.listAll();
  return (
    instances?.filter(({ templateId }) => templateId === itemId).length ??
    InventoryRepository.getQuantity(itemId)
  );
}

/** Takes as many of the wanted units as are stored, none of a locked item, and returns their number. */
export function takeStoredGoods(itemId: string, wanted: number): number {
  const count = Math.min(toWholeNumber(wanted), countStoredGoods(itemId));
  if (count === 0 || InventoryRepository.isLocked(itemId)) return 0;
  const taken = findInstanceStore(itemId)?.takeStoredByTemplateId(itemId, count, true);
  return taken?.length ?? (InventoryRepository.remove(itemId, count, true) ? count : 0);
}

/** Goods that are bought or won arrive marked as new; weapons are of middle quality. */
export function receiveGoods({ itemId, quantity }: Pick<TradeLine, 'itemId' | 'quantity'>): void {
  const store = findInstanceStore(itemId);
  if (!store) InventoryRepository.add(itemId, quantity);
  else
    for (let i = 0; i < quantity; i++)
      store.create(itemId, { craftedMonth: GameTimeService.totalMonths, isNew: true });
}

/** What an item or a scripture does, on one line. A longer text is cut after `longest` characters. */
export function describeGoodsEffect(id: string, isScripture: boolean, longest: number): string {
  const definition = isScripture ? getScriptureDefinition(id) : getItemDefinition(id);
  const effect = definition?.effect?.replace(/\s+/g, ' ').trim() || '暂无属性说明';
  return `作用：${effect.length > longest ? `${effect.slice(0, longest)}…` : effect}`;
}
