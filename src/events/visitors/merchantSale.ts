/*
 * Prices goods at half their value, counts what can be sold of them, and sells a list as a whole
 * or not at all. A sale runs in two phases. The first gathers the lines into sets of instance ids
 * and stack totals and changes nothing, so a refusal there needs no undoing. The second takes
 * weapons, array plates and stacks out of their repositories, puts the instances back if a later
 * removal fails, and only then adds the payment and a record.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { isWeaponStored } from '../../catalogs/instances/EquipmentInstanceTypes';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { ItemCostService } from '../../catalogs/items/ItemCostService';
import { RecordRepository } from '../../core/log/RecordRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';

/** One kind of goods, as the warehouse shows it. */
export interface WanderingMerchantSaleEntry {
  readonly id: string;
  readonly templateId: string;
  readonly name: string;
  readonly quantity: number;
  /** Absent for warehouse stacks. */
  readonly instanceSource?: 'equipment' | 'array_plate';
  readonly instanceIds?: readonly string[];
  readonly detail?: string;
}

export interface SaleLine {
  readonly item: WanderingMerchantSaleEntry;
  readonly quantity: number;
}

const STOCK_CHANGED = '库存已变化，请重新确认数量';

/** Half the item's value; null for items that the merchant doesn't buy. */
export function getUnitPrice(itemId: string): number | null {
  // The product cost is looked up only when there is no material value at all; a material value of
  // 0 stays 0 and ends as null below.
  const value =
    ItemCostService.getMaterialUnitValue(itemId) ?? ItemCostService.getProductCost(itemId)?.totalCost;
  // Rounds down, so a value of 7 sells for 3. A value of 1 gives 0, which is still a price and not
  // null.
  return value && Number.isFinite(value) && value > 0 ? Math.floor(value / 2) : null;
}

function listStoredIds({
  instanceSource,
  instanceIds = [],
  templateId,
}: WanderingMerchantSaleEntry): string[] {
  // Rechecks the ids at each call, because the entry may be older than the repositories. An id
  // counts only if its instance still exists, has the entry's template and is stored or
  // unassigned. The order of the ids is kept.
  return instanceIds.filter(id => {
    if (instanceSource === 'equipment') {
      const weapon = EquipmentInstanceRepository.get(id);
      return weapon?.templateId === templateId && isWeaponStored(weapon);
    }
    const plate = ArrayPlateInstanceRepository.get(id);
    return plate?.templateId === templateId && plate.assignmentKind === null;
  });
}

export function getStock(item: WanderingMerchantSaleEntry): number {
  return item.instanceSource ? listStoredIds(item).length : InventoryRepository.getQuantity(item.templateId);
}

/** Sells all of the lines or nothing, and returns the price. */
export function sellGoods(allLines: readonly SaleLine[]): ActionResult<number> {
  // The sheet passes its untouched and zeroed goods too, so zero lines are dropped here. Negative
  // quantities stay in and are refused in the loop.
  const lines = allLines.filter(({ quantity }) => quantity !== 0);
  if (lines.length === 0) return refuse('请先填写要出售的数量');
  const instances = { equipment: new Set<string>(), array_plate: new Set<string>() };
  const stacks = new Map<string, number>();
  let total = 0;
  let pieces = 0;
  for (const { item, quantity } of lines) {
    const { templateId, instanceSource } = item;
    const price = getUnitPrice(templateId);
    if (!Number.isSafeInteger(quantity) || quantity < 0 || price === null || !getItemDefinition(templateId))
      return refuse('货单有误，请重新选择出售物品');
    total += quantity * price;
    pieces += quantity;
    if (!instanceSource) {
      // Lines with the same template add up: 3 and 2 of one ore are checked later as 5, so a stock
      // of 4 refuses them although each line alone would fit.
      stacks.set(templateId, (stacks.get(templateId) ?? 0) + quantity);
      continue;
    }
    // The first free ids stand for the quantity, since pieces of one entry share a price.
    const ids = listStoredIds(item).slice(0, quantity);
    for (const id of ids) {
      if (instances[instanceSource].has(id)) return refuse('货单中有重复物品，请重新选择');
      instances[instanceSource].add(id);
    }
    if (ids.length < quantity) return refuse(item.name + STOCK_CHANGED);
  }
  // Checks the balance after payment as well as the sums, since integers beyond the safe range
  // lose exactness.
  if (![total, pieces, EconomyRepository.getLingShi() + total].every(Number.isSafeInteger))
    return refuse('这批货物数额过大，请分批出售');
  for (const [id, count] of stacks) {
    if (!InventoryRepository.has(id, count)) return refuse(getItemDefinition(id)!.name + STOCK_CHANGED);
  }

  // Each removal notifies listeners, which may claim goods that have not been taken yet.
  const weapons = EquipmentInstanceRepository.takeStoredByIds([...instances.equipment]);
  if (weapons.length < instances.equipment.size) return refuse('武器库存已变化，请重新确认');
  const plates = ArrayPlateInstanceRepository.takeStoredByIds([...instances.array_plate]);
  const hasPlates = plates.length === instances.array_plate.size;
  const amounts = [...stacks].map(([id, count]) => ({ id, count }));
  // Stacks go last, and only if the plates came out complete, because the undo below covers
  // instances only. With no stacks on the list, removeMany isn't called.
  if (!hasPlates || (amounts.length > 0 && !InventoryRepository.removeMany(amounts))) {
    ArrayPlateInstanceRepository.restoreSnapshots(plates);
    EquipmentInstanceRepository.restoreSnapshots(weapons);
    return refuse(hasPlates ? '库存已变化，请重新确认出售清单' : '阵盘库存已变化，请重新确认');
  }
  EconomyRepository.addLingShi(total);
  RecordRepository.addRecent('economy', 'wandering_merchant_sale', [lines.length, pieces, total]);
  return succeed(total);
}
