import { ToastCenter } from '../../../core/log/ToastCenter';
import { Assets, type GameNode } from '../../../engine';
import {
  type MerchantSaleEntry,
  WanderingMerchantPanelView,
} from '../../../events/screens/WanderingMerchantPanelView';
import { WanderingMerchantService } from '../../../events/WanderingMerchantService';
import {
  checkbox,
  onTap,
  type SearchBox,
  type SummaryStrip,
  scrollRail,
  searchBox,
  spreadInRow,
  summaryStrip,
  tabStrip,
  tabs,
  type WindowedList,
  windowedList,
} from '../../../ui';
import { ArrayPlateInstanceRepository } from '../../instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../instances/EquipmentInstanceRepository';
import { WEAPON_QUALITY_NAMES } from '../../instances/EquipmentInstanceTypes';
import { type InventoryChangeEvent, InventoryRepository } from '../../items/InventoryRepository';
import type { FormationClass } from '../../recipes/FormationTypes';
import { CollectionPanelView } from '../CollectionPanelView';
import { ITEM_CARD_FRAME, ITEM_CARD_HEIGHT, type ItemCard, itemCardView } from './itemCardView';
import { ITEM_DETAIL_HEIGHT, ItemDetailView } from './itemDetailView';
import {
  createWarehouseFilter,
  describeEmptyWarehouse,
  filterWarehouseEntries,
  listWarehouseEntries,
  WAREHOUSE_CATEGORY_NAMES,
  type WarehouseCategory,
  type WarehouseEntry,
} from './warehouseEntries';

const COLUMNS = 4;
const COLUMN_STEP = 195;
const ROW_GAP = 18;
const GRID_BOTTOM_GAP = 36;
const LOWEST_GRID = 430;
const TOOLBAR_MARGIN = 14;
/** Every sect meets this herb early: the desk is not empty when the house is first entered. */
const FIRST_CHOICE = 'ice_heart_lotus';

const CATEGORIES = [
  'all',
  'equipment',
  'artifact',
  'pill',
  'talisman',
  'array_plate',
  'herb',
  'ore',
] as const;

const PLATE_CLASSES: readonly { id: FormationClass | 'all'; label: string }[] = [
  { id: 'all', label: '全部' },
  { id: 'fixed', label: '固定' },
  { id: 'team', label: '战阵' },
  { id: 'sect', label: '护宗' },
];

function toSaleEntry(entry: WarehouseEntry): MerchantSaleEntry {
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

/** The storehouse: everything that the sect keeps, on shelves, with a desk to look at one thing closely. */
export class WarehousePanelView extends CollectionPanelView {
  protected readonly buildingId = 'kufang';
  private readonly filter = createWarehouseFilter();
  private entries: readonly WarehouseEntry[] = [];
  private shown: readonly WarehouseEntry[] = [];
  private selectedId: string | null = FIRST_CHOICE;
  /** The entries chosen for sale; none while nothing is being chosen. */
  private forSale: Set<string> | null = null;
  private readonly cards = new Map<WarehouseEntry, ItemCard>();
  private summary!: SummaryStrip;
  private search!: SearchBox;
  private arrangeFilters!: () => void;
  private grid!: WindowedList;
  private detail!: ItemDetailView;

  protected override async load(): Promise<void> {
    await Promise.all([super.load(), Assets.loadFrame(ITEM_CARD_FRAME)]);
  }

  protected override subscribe(): void {
    this.watch(
      InventoryRepository.onChanged(event => this.noteInventoryChange(event)),
      EquipmentInstanceRepository.onChanged(this.requestRefresh),
      ArrayPlateInstanceRepository.onChanged(this.requestRefresh),
      WanderingMerchantService.onChanged(() => this.refreshMerchant()),
    );
  }

  /** Months may have passed while the panel was hidden, and the merchant with them. */
  protected override onEnable(): void {
    super.onEnable();
    if (this.detail) this.refreshMerchant();
  }

  protected override buildControls(): void {
    this.readStock();
    this.summary = summaryStrip(this.node, this.describeStock(), { y: this.heightOf('strip'), left: 60 });
    const items = CATEGORIES.map(id => ({ id, label: WAREHOUSE_CATEGORY_NAMES[id] }));
    tabStrip<WarehouseCategory>(this.node, items, 'all', category => this.chooseCategory(category), {
      y: this.heightOf('tabs'),
      width: this.innerWidth,
      look: 'jade',
    });
    this.buildFilters();
    this.buildGrid();
    const detailY = (ITEM_DETAIL_HEIGHT - this.panelHeight) / 2;
    this.detail = new ItemDetailView(this.node, this.innerWidth, detailY, {
      toggleLock: () => this.toggleLock(),
      sell: () => this.sell(),
      toggleBatchSale: () => this.toggleBatchSale(),
      toggleAllForSale: () => this.toggleAllForSale(),
    });
    this.refreshMerchant();
  }

  protected override refreshContents(): void {
    this.readStock();
    const present = new Set(this.entries.map(entry => entry.id));
    for (const id of this.forSale ?? []) if (!present.has(id)) this.forSale!.delete(id);
    if (!this.selectedId || !present.has(this.selectedId)) this.selectedId = this.shown[0]?.id ?? null;
    this.summary.setFacts(...this.describeStock());
    this.cards.clear();
    this.grid.refresh(this.shown.length);
    this.refreshMerchant();
  }

  // What is there

  private readStock(): void {
    this.entries = listWarehouseEntries();
    this.shown = filterWarehouseEntries(this.entries, this.filter);
  }

  private describeStock(): string[] {
    const pieces = this.entries.reduce((sum, entry) => sum + entry.quantity, 0);
    return [`库存  ${pieces}件`, `材料  ${this.entries.length}种`];
  }

  private noteInventoryChange({ lockChanged }: InventoryChangeEvent): void {
    if (!lockChanged) {
      this.requestRefresh();
      return;
    }
    this.refreshCards();
    this.refreshDetail();
  }

  // Choosing what is shown

  private buildFilters(): void {
    const toolbar = this.buildToolbar();
    this.search = searchBox(toolbar, search => this.narrow({ search }), {
      width: 295,
      placeholder: '搜索物品名称',
    });
    const classes = tabs(toolbar, PLATE_CLASSES, 'all', plateClass => this.choosePlateClass(plateClass), {
      width: 352,
      height: 46,
      gap: 8,
      size: 22,
      look: 'jade',
    });
    const grade = this.buildGradeFilter(toolbar, choice => this.narrow({ grade: choice }), {
      width: 108,
      menuWidth: 150,
    });
    const newOnly = checkbox(toolbar, '仅看新品', false, on => this.narrow({ newOnly: on }), {
      width: 156,
      size: 26,
    });
    this.arrangeFilters = () => {
      const isPlates = this.filter.category === 'array_plate';
      this.search.node.active = !isPlates;
      classes.node.active = isPlates;
      const first = isPlates ? classes.node : this.search.node;
      spreadInRow([first, grade.node, newOnly.node], this.innerWidth - 2 * TOOLBAR_MARGIN);
    };
    this.arrangeFilters();
  }

  private narrow(change: Partial<typeof this.filter>): void {
    Object.assign(this.filter, change);
    this.restartGrid();
    this.refreshDetail();
  }

  private chooseCategory(category: WarehouseCategory): void {
    this.filter.category = category;
    if (category === 'array_plate') {
      this.filter.search = '';
      this.search.clear();
    }
    this.arrangeFilters();
    this.showFromTop();
  }

  private choosePlateClass(plateClass: FormationClass | 'all'): void {
    this.filter.plateClass = plateClass;
    this.showFromTop();
  }

  private showFromTop(): void {
    this.selectedId = filterWarehouseEntries(this.entries, this.filter)[0]?.id ?? null;
    this.restartGrid();
    this.refreshMerchant();
  }

  // The shelves

  private buildGrid(): void {
    const top = this.heightOf('list');
    const room = top + this.panelHeight / 2 - ITEM_DETAIL_HEIGHT - GRID_BOTTOM_GAP;
    const height = Math.max(LOWEST_GRID, room);
    const y = top - height / 2;
    this.grid = windowedList(this.node, {
      x: -8,
      y,
      width: COLUMNS * COLUMN_STEP,
      height,
      columns: COLUMNS,
      rowHeight: ITEM_CARD_HEIGHT,
      gap: ROW_GAP,
      margin: ROW_GAP / 2,
      count: this.shown.length,
      drawCell: (cell, index) => this.drawCard(cell, this.shown[index]!),
      emptyText: () => describeEmptyWarehouse(this.filter),
    });
    scrollRail(this.node, this.grid, { x: this.innerWidth / 2 - 7, y, height: height - 8 });
  }

  private restartGrid(): void {
    this.shown = filterWarehouseEntries(this.entries, this.filter);
    this.cards.clear();
    this.grid.restart(this.shown.length);
  }

  private drawCard(cell: GameNode, entry: WarehouseEntry): void {
    const card = itemCardView(cell, entry);
    this.cards.set(entry, card);
    this.refreshCard(entry, card);
    onTap(card.node, () => this.tapCard(entry));
  }

  private refreshCard(entry: WarehouseEntry, card: ItemCard): void {
    const isForSale = this.forSale?.has(entry.id) ?? null;
    card.show({
      isChosen: isForSale ?? entry.id === this.selectedId,
      isLocked:
        InventoryRepository.canLock(entry.templateId) && InventoryRepository.isLocked(entry.templateId),
      isForSale,
    });
  }

  private refreshCards(): void {
    for (const [entry, card] of this.cards) {
      if (card.node.isValid) this.refreshCard(entry, card);
      else this.cards.delete(entry);
    }
  }

  private tapCard(entry: WarehouseEntry): void {
    if (this.forSale) {
      if (!this.forSale.delete(entry.id)) this.forSale.add(entry.id);
    } else if (entry.id === this.selectedId) return;
    this.selectedId = entry.id;
    this.markSeen(entry);
    this.refreshCards();
    this.refreshDetail();
  }

  private markSeen(entry: WarehouseEntry): void {
    if (!entry.isNew) return;
    entry.isNew = false;
    const { instanceIds = [], instanceSource } = entry;
    if (instanceSource === 'equipment') EquipmentInstanceRepository.markSeenMany(instanceIds);
    else if (instanceSource === 'array_plate') ArrayPlateInstanceRepository.markSeenMany(instanceIds);
    else InventoryRepository.markSeen(entry.id);
  }

  // The desk

  private get selected(): WarehouseEntry | null {
    return this.entries.find(entry => entry.id === this.selectedId) ?? null;
  }

  private refreshDetail(): void {
    const entry = this.selected;
    const { forSale } = this;
    const canLock = entry && InventoryRepository.canLock(entry.templateId);
    this.detail.show({
      entry,
      isLocked: canLock ? InventoryRepository.isLocked(entry.templateId) : null,
      visit: WanderingMerchantService.getVisit(),
      saleCount: forSale?.size ?? null,
      isAllForSale: this.shown.length > 0 && this.shown.every(({ id }) => forSale?.has(id)),
    });
  }

  private toggleLock(): void {
    const { templateId } = this.selected!;
    InventoryRepository.setLocked(templateId, !InventoryRepository.isLocked(templateId));
  }

  // Selling to the wandering merchant

  private refreshMerchant(): void {
    if (this.forSale && !WanderingMerchantService.getVisit()) this.setForSale(null);
    else this.refreshDetail();
  }

  private setForSale(forSale: Set<string> | null): void {
    this.forSale = forSale;
    this.refreshCards();
    this.refreshDetail();
  }

  private toggleBatchSale(): void {
    if (WanderingMerchantService.getVisit()) this.setForSale(this.forSale ? null : new Set());
    else this.refreshMerchant();
  }

  private toggleAllForSale(): void {
    const forSale = new Set(this.forSale);
    const isAll = this.shown.every(({ id }) => forSale.has(id));
    for (const { id } of this.shown) {
      if (isAll) forSale.delete(id);
      else forSale.add(id);
    }
    this.setForSale(forSale);
  }

  private sell(): void {
    if (!WanderingMerchantService.getVisit()) {
      ToastCenter.show('云游商人已辞别本宗');
      this.refreshMerchant();
      return;
    }
    const { forSale } = this;
    const goods = this.entries.filter(({ id }) => (forSale ? forSale.has(id) : id === this.selectedId));
    const unwanted = goods.find(
      ({ templateId }) => WanderingMerchantService.getUnitPrice(templateId) === null,
    );
    if (goods.length === 0) ToastCenter.show('请先选择要出售的物品');
    else if (unwanted) ToastCenter.show(`${unwanted.name}尚无收购定价，请先移出本次货单`);
    else {
      const { node, panelWidth, panelHeight } = this;
      WanderingMerchantPanelView.openSale(node, panelWidth, panelHeight, goods.map(toSaleEntry), () =>
        this.finishSale(),
      );
    }
  }

  private finishSale(): void {
    if (!this.isValid) return;
    this.setForSale(null);
    this.requestRefresh();
  }
}
