/*
 * Draws the warehouse screen from a snapshot of stock and passes taps on to the repositories and
 * the merchant's sale panel. `readStock` fills `entries` with the whole stock and `shown` with the
 * part that passes the filter, and both hold the same entry objects. A stock change only marks the
 * snapshot as stale and asks for a refresh; the next `build` reads stock again in `catchUp` before
 * it draws. Filter and selection are view state, which the handlers change through `set`. Lock
 * states and the merchant's visit stay out of the snapshot and are looked up at each drawing.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { Assets, type GameNode } from '../../../engine';
import type { WanderingMerchantSaleEntry } from '../../../events/visitors/merchantSale';
import { WanderingMerchantPanelView } from '../../../events/visitors/screens/WanderingMerchantPanelView';
import { WanderingMerchantService } from '../../../events/visitors/WanderingMerchantService';
import {
  checkbox,
  formatNumber,
  grow,
  onTap,
  searchBox,
  summaryStrip,
  tabStrip,
  tabs,
  windowedList,
} from '../../../ui';
import { ArrayPlateInstanceRepository } from '../../instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../instances/EquipmentInstanceRepository';
import { WEAPON_QUALITY_NAMES } from '../../instances/EquipmentInstanceTypes';
import { InventoryRepository } from '../../items/InventoryRepository';
import type { FormationClass } from '../../recipes/FormationTypes';
import { CollectionPanelView, toolbar } from '../CollectionPanelView';
import { ITEM_CARD_FRAME, ITEM_CARD_HEIGHT, itemCardView } from './itemCardView';
import { itemDetailView } from './itemDetailView';
import {
  createWarehouseFilter,
  describeEmptyWarehouse,
  filterWarehouseEntries,
  listWarehouseEntries,
  WAREHOUSE_CATEGORY_NAMES,
  type WarehouseCategory,
  type WarehouseEntry,
  type WarehouseFilter,
} from './warehouseEntries';

/** The initial selection, if the sect has this herb. */
const FIRST_CHOICE = 'ice_heart_lotus';

/**
 * `as const` keeps the ids as literal types, so that a chosen tab arrives in `chooseCategory` as a
 * `WarehouseCategory` and not as a plain string.
 */
const CATEGORIES = (
  ['all', 'equipment', 'artifact', 'pill', 'talisman', 'array_plate', 'herb', 'ore'] as const
).map(id => ({ id, label: WAREHOUSE_CATEGORY_NAMES[id] }));

const PLATE_CLASSES: readonly { id: FormationClass | 'all'; label: string }[] = [
  { id: 'all', label: '全部' },
  { id: 'fixed', label: '固定' },
  { id: 'team', label: '战阵' },
  { id: 'sect', label: '护宗' },
];

/**
 * The id list is copied, so that the sale can't change the entry's own list. `detail` prefers the
 * weapon text: a sect plate at 80 of 100 gets "耐久：80/100", and a plain stack has neither text and
 * gets undefined.
 */
function toSaleEntry(entry: WarehouseEntry): WanderingMerchantSaleEntry {
  const { id, templateId, name, quantity, instanceSource, instanceIds, quality } = entry;
  const weapon = quality && `${WEAPON_QUALITY_NAMES[quality]} · ${entry.washEffect}`;
  const plate = entry.durabilityText && `耐久：${entry.durabilityText}`;
  return {
    id,
    templateId,
    name,
    quantity,
    instanceSource,
    instanceIds: instanceIds && [...instanceIds],
    detail: weapon || plate,
  };
}

/** Null for kinds that can't be locked. */
function getLock({ templateId }: WarehouseEntry): boolean | null {
  // Locks belong to the template, not to the entry. Two groups of one template that differ in
  // quality or durability share one lock state.
  return InventoryRepository.canLock(templateId) ? InventoryRepository.isLocked(templateId) : null;
}

function markSeen(entry: WarehouseEntry): void {
  if (!entry.isNew) return;
  // Changed in place, so that the card loses its mark without another read of stock.
  entry.isNew = false;
  const { instanceIds = [], instanceSource } = entry;
  // The id of a group is a key made up for this screen, so the instances have to be marked by
  // their own ids. For a stack, the entry id is the item id.
  if (instanceSource === 'equipment') EquipmentInstanceRepository.markSeenMany(instanceIds);
  else if (instanceSource === 'array_plate') ArrayPlateInstanceRepository.markSeenMany(instanceIds);
  else InventoryRepository.markSeen(entry.id);
}

/** The warehouse: a grid of everything that the sect stores, above a card with the selected entry. */
export class WarehousePanelView extends CollectionPanelView {
  protected readonly buildingId = 'kufang';
  private readonly filter = this.viewState(createWarehouseFilter());
  /**
   * The id may name something that isn't in stock, as the first choice can. `buildDetail` then
   * finds no entry and the detail card shows its hint.
   */
  private readonly selection = this.viewState({
    id: FIRST_CHOICE as string | null,
    /** The ids chosen for a batch sale; null outside one. */
    forSale: null as ReadonlySet<string> | null,
  });
  /**
   * The whole stock, whatever the filter. Totals, the detail card and sales use this list, so an
   * entry hidden by the filter can still be selected or sold.
   */
  private entries: readonly WarehouseEntry[] = [];
  /** Filtered only when stock or filter change, so that a new entry stays listed as new after it is tapped. */
  private shown: readonly WarehouseEntry[] = [];
  /**
   * Set by stock changes and cleared by `readStock`. Several changes before the next drawing cost
   * only one read.
   */
  private isStockStale = false;

  protected override async load(): Promise<void> {
    await Promise.all([super.load(), Assets.loadFrame(ITEM_CARD_FRAME)]);
    // Read after the loads have finished, so that changes made while waiting are already in the
    // first snapshot.
    this.readStock();
  }

  protected override subscribe(): void {
    // A changed lock skips this and only asks for a refresh, because entries don't hold the lock
    // state.
    const noteStockChange = () => {
      this.isStockStale = true;
      this.requestRefresh();
    };
    this.watch(
      InventoryRepository.onChanged(({ lockChanged }) =>
        lockChanged ? this.requestRefresh() : noteStockChange(),
      ),
      EquipmentInstanceRepository.onChanged(noteStockChange),
      ArrayPlateInstanceRepository.onChanged(noteStockChange),
      WanderingMerchantService.onChanged(this.requestRefresh),
    );
  }

  protected override build(): void {
    // Has to run before the fields are read below: `readStock` replaces both arrays, and lists
    // taken earlier would be the old ones.
    this.catchUp();
    const { filter, entries, shown } = this;
    // Pieces add up quantities, while kinds count entries: a stack of 30 herbs and a group of 2
    // swords give 32 pieces of 2 kinds.
    const pieces = entries.reduce((sum, entry) => sum + entry.quantity, 0);
    this.buildPage(
      slot => summaryStrip(slot, [`库存  ${formatNumber(pieces)}件`, `材料  ${entries.length}种`]),
      [
        slot => tabStrip(slot, CATEGORIES, filter.category, id => this.chooseCategory(id)),
        toolbar([
          grow(slot =>
            filter.category === 'array_plate' ? this.buildPlateClasses(slot) : this.buildSearch(slot),
          ),
          this.gradeFilter(filter.grade, grade => this.narrow({ grade })),
          slot => checkbox(slot, '仅看新品', filter.newOnly, newOnly => this.narrow({ newOnly })),
        ]),
        grow(slot =>
          windowedList(slot, {
            columns: 4,
            rowHeight: ITEM_CARD_HEIGHT,
            count: shown.length,
            // The assertion relies on the list asking only for indices below `count`, which is the
            // length of the same `shown`.
            drawCell: (cell, index) => this.buildCard(cell, shown[index]!),
            emptyText: describeEmptyWarehouse(filter),
            resetOn: Object.values(filter),
          }),
        ),
        slot => this.buildDetail(slot),
      ],
    );
  }

  private buildSearch(slot: GameNode): void {
    searchBox(slot, this.filter.search, search => this.narrow({ search }), { placeholder: '搜索物品名称' });
  }

  private buildPlateClasses(slot: GameNode): void {
    const style = { gap: 8, style: 'detail' } as const;
    tabs(slot, PLATE_CLASSES, this.filter.plateClass, plateClass => this.turnTo({ plateClass }), style);
  }

  private buildCard(cell: GameNode, entry: WarehouseEntry): void {
    // Without a batch sale there is no set, and undefined becomes null. During one the result is
    // true or false, so `??` below keeps a false and the chosen frame follows the ticks instead of
    // the selected id.
    const isForSale = this.selection.forSale?.has(entry.id) ?? null;
    const card = itemCardView(cell, entry, {
      isChosen: isForSale ?? entry.id === this.selection.id,
      isLocked: getLock(entry) === true,
      isForSale,
    });
    onTap(card, () => this.tapCard(entry));
  }

  private buildDetail(slot: GameNode): void {
    const { id, forSale } = this.selection;
    // Searched in the whole stock, so that narrowing the list doesn't empty the detail card.
    const entry = this.entries.find(each => each.id === id) ?? null;
    const isLocked = entry && getLock(entry);
    const visit = WanderingMerchantService.getVisit();
    // The length check matters because `every` is true for an empty list. With three entries shown
    // and two ticked this is false, and the button then ticks the third. Ticks hidden by the
    // filter don't count.
    const isAllForSale = this.shown.length > 0 && this.shown.every(each => forSale?.has(each.id));
    itemDetailView(
      slot,
      { entry, isLocked, visit, saleCount: forSale?.size ?? null, isAllForSale },
      {
        // The assertion holds because the lock button is drawn only if `isLocked` isn't null,
        // which takes an entry.
        toggleLock: () => InventoryRepository.setLocked(entry!.templateId, !isLocked),
        sell: () => this.sell(),
        // A batch starts with nothing ticked, and leaving it discards the ticks.
        toggleBatchSale: () => this.selection.set({ forSale: forSale ? null : new Set() }),
        toggleAllForSale: () => this.markForSale(this.shown, !isAllForSale),
      },
    );
  }

  private readStock(): void {
    this.entries = listWarehouseEntries();
    this.shown = filterWarehouseEntries(this.entries, this.filter);
    this.isStockStale = false;
  }

  /** Drops from the selection what has left the stock, and ends a batch sale once the merchant is gone. */
  private catchUp(): void {
    const { selection } = this;
    // Checked before the early return, because a merchant who leaves doesn't make the stock stale.
    if (selection.forSale && !WanderingMerchantService.getVisit()) selection.set({ forSale: null });
    if (!this.isStockStale) return;
    this.readStock();
    const present = new Set(this.entries.map(entry => entry.id));
    // Runs after `readStock`, as the fallback is the first entry of the new list, or null if that
    // is empty. Group ids contain the durability of sect plates, so a plate that drops from 80 to
    // 79 leaves its old group and may take the selection with it.
    selection.set({
      id: selection.id !== null && present.has(selection.id) ? selection.id : (this.shown[0]?.id ?? null),
      forSale: selection.forSale && new Set([...selection.forSale].filter(id => present.has(id))),
    });
  }

  private narrow(change: Partial<WarehouseFilter>): void {
    // The change has to be in the filter before the list is made from it. Stock isn't read again,
    // but entries seen since the last filtering now drop out of a list of new ones.
    this.filter.set(change);
    this.shown = filterWarehouseEntries(this.entries, this.filter);
  }

  /** Unlike the other filters, a tab also selects its first entry. */
  private turnTo(change: Partial<WarehouseFilter>): void {
    // Comes first, because the selection below is taken from the newly filtered list.
    this.narrow(change);
    this.selection.set({ id: this.shown[0]?.id ?? null });
  }

  private chooseCategory(category: WarehouseCategory): void {
    // The array plate tab shows class tabs in place of the search box, so a search text left
    // behind would narrow the list with no visible cause.
    this.turnTo({ category, search: category === 'array_plate' ? '' : this.filter.search });
  }

  private tapCard(entry: WarehouseEntry): void {
    const { id, forSale } = this.selection;
    // In a batch sale the tap flips the tick and then goes on, so it also selects the entry and
    // clears its new mark. Outside one, a tap on the selected entry does nothing unless the entry
    // is still new.
    if (forSale) this.markForSale([entry], !forSale.has(entry.id));
    else if (entry.id === id && !entry.isNew) return;
    // Kept so that a real stock change still waiting for its read isn't forgotten when the flag is
    // put back.
    const wasStockStale = this.isStockStale;
    markSeen(entry);
    // Instances report a cleared mark as a change. Reading them again would drop the entry from a list of new ones.
    this.isStockStale = wasStockStale;
    this.selection.set({ id: entry.id });
  }

  private markForSale(entries: readonly WarehouseEntry[], isForSale: boolean): void {
    // Works on a copy, since the set in the selection is read-only. Ticks of entries outside the
    // given list are kept.
    const forSale = new Set(this.selection.forSale);
    for (const { id } of entries) {
      if (isForSale) forSale.add(id);
      else forSale.delete(id);
    }
    this.selection.set({ forSale });
  }

  private sell(): void {
    // Asked again at the tap, because the visit may have ended since the button was drawn.
    if (!WanderingMerchantService.getVisit()) {
      ToastCenter.show('云游商人已辞别本宗');
      this.requestRefresh();
      return;
    }
    const { id: selectedId, forSale } = this.selection;
    // Taken from the whole stock, so ticked entries that the filter hides are sold too. The goods
    // keep the order of the warehouse, not that of the ticks.
    const goods = this.entries.filter(({ id }) => (forSale ? forSale.has(id) : id === selectedId));
    // One entry without a price stops the whole sale, and only the first such entry is named.
    const unwanted = goods.find(
      ({ templateId }) => WanderingMerchantService.getUnitPrice(templateId) === null,
    );
    if (goods.length === 0) ToastCenter.show('请先选择要出售的物品');
    else if (unwanted) ToastCenter.show(`${unwanted.name}尚无收购定价，请先移出本次货单`);
    else {
      // The callback ends the batch sale and leaves the selected id as it is.
      WanderingMerchantPanelView.openSale(this.node, goods.map(toSaleEntry), () =>
        this.selection.set({ forSale: null }),
      );
    }
  }
}
