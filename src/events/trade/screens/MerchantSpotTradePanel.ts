/*
 * Shows a force's spot market, where the player fills an order, picks a leader and sends a
 * caravan. Quotes and quantities live in one draft per direction, and the panel points at the
 * draft on view. Changing tab rebuilds the whole content, while wallet changes and edits in a row
 * rebuild just the wallet or the order part. Departing opens a member picker, whose confirmation
 * hands the draft to the task service. Success closes the panel, and a refusal reads the quotes
 * again and leaves the order open.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import {
  formatUnavailableReason,
  getWaiwu,
  listEnvoyCandidates,
} from '../../../diplomacy/screens/dispatch/envoyCandidates';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { MemberPicker } from '../../../members/screens/MemberPicker';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import {
  type Build,
  button,
  buttonRow,
  column,
  fixed,
  formatNumber,
  grow,
  type Item,
  LING_SHI_ICON,
  Popup,
  palette,
  picture,
  rebuildChildren,
  row,
  tabStrip,
  tabs,
  text,
  wash,
  windowedList,
} from '../../../ui';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import { MerchantSpotTradeService, type SpotTradeQuote } from '../MerchantSpotTradeService';
import type { SpotTradeDirection } from '../SpotMarketState';
import type { SpotMarketKind } from '../spotMarketRules';
import { SpotOrderDraft } from './SpotOrderDraft';
import { ROW_HEIGHTS, spotTradeHeads, spotTradeRow } from './spotTradeRow';
import {
  ALL_CATEGORIES,
  describeOrder,
  describeRestock,
  getCategory,
  listCategoryTabs,
} from './spotTradeTexts';

const HEIGHT = 1760;
/**
 * Six categories still use the plain tabs, and a seventh switches to the tab strip.
 */
const MOST_FIXED_TABS = 6;
const WALLET_HEIGHT = 48;
const ORDER_HEIGHT = 362;

/** The popup in which the player fills in an order for one force's market and sends a caravan with it. */
export class MerchantSpotTradePanel {
  private readonly popup: Popup;
  /**
   * Such a market offers buying alone and has its own row layout and fill rule.
   */
  private readonly isProductMarket: boolean;
  /**
   * Both drafts live as long as the panel, so an order survives a look at the other direction.
   */
  private readonly drafts: Readonly<Record<SpotTradeDirection, SpotOrderDraft>>;
  /**
   * One of the two drafts above. The constructor sets it through switchDirection, before anything
   * is built from it.
   */
  private draft!: SpotOrderDraft;
  private category = ALL_CATEGORIES;
  private leader: DiscipleRecord | null = null;
  /** These two parts are rebuilt on their own, since the player may be typing in the list meanwhile. */
  private refreshWallet!: () => void;
  /**
   * Each full build replaces both functions, because they are bound to slots that the build has
   * just made. Call them through the fields and keep no copy.
   */
  private refreshOrder!: () => void;

  /** It closes with `owner`. Nothing opens for a force without a market. */
  static open(owner: GameNode, forceId: string): void {
    const force = getForceDefinition(forceId);
    const market = MerchantSpotTradeService.getMarketKind(forceId);
    if (force && market) new MerchantSpotTradePanel(owner, force, market).popup.open();
  }

  private constructor(
    owner: GameNode,
    private readonly force: ForceDefinition,
    private readonly market: SpotMarketKind,
  ) {
    this.isProductMarket = market !== 'material';
    this.drafts = { buy: new SpotOrderDraft(force.id, 'buy'), sell: new SpotOrderDraft(force.id, 'sell') };
    const title = this.isProductMarket
      ? `${MerchantSpotTradeService.getGoodsLabel(force.id)}成品购置`
      : '商会交易';
    // The arrow function looks the field up on each change, so it reaches the function of the
    // latest build. The subscription ends when the popup closes, or it would go on rebuilding a
    // closed panel.
    const stopWatching = EconomyRepository.onChanged(() => this.refreshWallet());
    this.popup = new Popup({
      owner,
      title,
      ground: 'page',
      height: HEIGHT,
      cross: true,
      closesOutside: false,
      // Looks at both drafts, since the direction out of view may hold an order too.
      hasUnsavedChoices: () => Object.values(this.drafts).some(({ lines }) => lines.length > 0),
      onClosed: stopWatching,
    });
    this.popup.body.name = 'MerchantSpotTradeModal';
    // Has to come after the popup exists, because it builds into the popup's content. A material
    // market opens on selling.
    this.switchDirection(this.isProductMarket ? 'buy' : 'sell');
  }

  /**
   * An item passes when the chosen category is its own or the one for everything.
   */
  private get visibleQuotes(): SpotTradeQuote[] {
    return this.draft.quotes.filter(({ item }) =>
      [ALL_CATEGORIES, getCategory(item)].includes(this.category),
    );
  }

  /**
   * True once a product market's order holds something. The fill button then tops up the chosen
   * goods, and until then it takes the goods on view.
   */
  private get fillsChosenOnly(): boolean {
    return this.isProductMarket && this.draft.lines.length > 0;
  }

  private switchDirection(direction: SpotTradeDirection): void {
    this.draft = this.drafts[direction];
    // Read on each switch, so stock and prices are current when the list is drawn. Quantities
    // already entered stay in the draft.
    this.draft.readQuotes();
    this.switchCategory(ALL_CATEGORIES);
  }

  private switchCategory(category: string): void {
    this.category = category;
    this.refresh();
  }

  /**
   * Replaces the list as well, so edits made inside a row must use refreshOrder instead.
   */
  private refresh(): void {
    rebuildChildren(this.popup.content, () => this.build());
  }

  private build(): void {
    const { force, market, category, isProductMarket } = this;
    const { direction } = this.draft;
    const directions = isProductMarket
      ? ([{ id: 'buy', label: `购买${MerchantSpotTradeService.getGoodsLabel(force.id)}` }] as const)
      : ([
          { id: 'buy', label: '购买' },
          { id: 'sell', label: '出售' },
        ] as const);
    const categories = listCategoryTabs(market);
    const categoryTabs = categories.length > MOST_FIXED_TABS ? tabStrip : tabs;
    column(this.popup.content, { gap: 12 }, [
      fixed(WALLET_HEIGHT, slot => (this.refreshWallet = rebuildable(slot, slot => this.buildWallet(slot)))),
      slot => text(slot, describeRestock(force), { style: 'caption' }),
      slot => tabs<SpotTradeDirection>(slot, directions, direction, id => this.switchDirection(id)),
      slot => categoryTabs(slot, categories, category, id => this.switchCategory(id)),
      slot => spotTradeHeads(slot, isProductMarket ? 'product' : direction),
      grow(slot => this.buildList(slot)),
      isProductMarket &&
        (slot =>
          row(slot, { justify: 'between', padding: { x: 14 } }, [
            slot => text(slot, '点图标/名称买满', { style: 'caption' }),
            slot => text(slot, '点数量修改，点效果查看详情', { style: 'caption' }),
          ])),
      fixed(ORDER_HEIGHT, slot => (this.refreshOrder = rebuildable(slot, slot => this.buildOrder(slot)))),
    ]);
  }

  private buildWallet(parent: GameNode): void {
    row(parent, { gap: 10 }, [
      grow(slot => text(slot, this.force.name, { style: 'heading' })),
      slot => picture(slot, LING_SHI_ICON, { width: 44, height: 44 }),
      slot => text(slot, `持有灵石  ${formatNumber(EconomyRepository.getLingShi())}`, { style: 'label' }),
    ]);
  }

  private buildList(parent: GameNode): void {
    const { draft, visibleQuotes: quotes } = this;
    windowedList(parent, {
      count: quotes.length,
      rowHeight: ROW_HEIGHTS[this.isProductMarket ? 'product' : 'material'],
      gap: 8,
      resetOn: [draft.direction, this.category],
      emptyText: draft.direction === 'buy' ? '本期暂无此类现货' : '库房中暂无可出售的此类材料',
      // The cells use the quotes captured when the list was built. After the draft reads its
      // quotes again, a full refresh is needed for the rows to show them.
      drawCell: (cell, index) => spotTradeRow(cell, draft, quotes[index], () => this.refreshOrder()),
    });
  }

  private buildOrder(parent: GameNode): void {
    const { direction, lines } = this.draft;
    const isBuying = direction === 'buy';
    // Counts pieces, while the number of lines counts kinds: 12 of one item and 1 of another show
    // as 2 kinds and 13 pieces.
    const pieces = lines.reduce((sum, { quantity }) => sum + quantity, 0);
    const fillLabel = this.fillsChosenOnly ? '所选买满' : isBuying ? '全部购买' : '全部出售';
    const small = { kind: 'plain' } as const;
    const between =
      (left: Build, right: Item): Build =>
      slot =>
        row(slot, { justify: 'between' }, [left, right]);
    column(parent, { justify: 'between' }, [
      slot =>
        row(slot, { gap: 16 }, [
          grow(slot => text(slot, '本次货单', { style: 'heading' })),
          slot => button(slot, '清空货单', () => this.clearOrder(), { ...small, name: 'Clear' }),
          slot => button(slot, fillLabel, () => this.fillOrder(), { ...small, name: 'Fill' }),
        ]),
      slot =>
        column(slot, { background: wash(palette.gold), padding: { x: 24, y: 22 }, gap: 12 }, [
          between(
            slot => text(slot, `已选 ${lines.length} 种，共 ${formatNumber(pieces)} 份`),
            grow(slot => this.buildTotal(slot, 'right')),
          ),
          between(
            slot => text(slot, `领队：${this.leader?.name ?? '尚未选择'}`, { style: 'detail' }),
            slot => text(slot, this.describeRoundTrip(this.leader), { style: 'detail' }),
          ),
        ]),
      slot =>
        buttonRow(slot, [
          { label: '查看货单', name: 'Detail', kind: 'plain', run: () => this.showOrderDetail() },
          {
            label: '选择领队并出发',
            name: 'Depart',
            enabled: lines.length > 0,
            run: () => this.openLeaderPicker(),
          },
        ]),
    ]);
  }

  private buildTotal(parent: GameNode, align?: 'right'): void {
    const isBuying = this.draft.direction === 'buy';
    text(parent, `${isBuying ? '应付' : '预计获得'} ${formatNumber(this.draft.total)} 灵石`, {
      style: 'heading',
      align,
      color: isBuying ? palette.cinnabar : palette.jade,
    });
  }

  /**
   * Adds both legs, so 2 months out and 3 back show as 5. Without a leader, a headquarters cell or
   * an estimate the placeholder appears.
   */
  private describeRoundTrip(leader: DiscipleRecord | null | undefined): string {
    const cellId = ForceTerritoryService.getForceHeadquartersLocation(this.force.id)?.cellId;
    const trip = leader && cellId && TaskDispatchService.estimateRoundTripMonths(cellId, [leader]);
    // A long dash would read as the numeral 一.
    return `往返约 ${trip ? trip.outboundMonths + trip.returnMonths : '--'} 个月`;
  }

  private clearOrder(): void {
    this.draft.clear();
    this.refresh();
  }

  /**
   * Filling replaces the whole order, including goods of categories out of view. For chosen goods
   * it is all or nothing: if they cost 500 and the wallet holds 300, the player is told that 200
   * are missing and the order stays as it was. In the other cases the draft buys in list order as
   * far as the money goes, and selling has no wallet limit.
   */
  private fillOrder(): void {
    const { draft, fillsChosenOnly } = this;
    // The chosen quotes must be collected before the draft is filled, because filling starts by
    // clearing the quantities they are found by.
    const quotes = fillsChosenOnly ? draft.chosenQuotes : this.visibleQuotes;
    const cost = quotes.reduce((sum, { unitPrice, maxQuantity }) => sum + unitPrice * maxQuantity, 0);
    const shortfall = cost - EconomyRepository.getLingShi();
    if (fillsChosenOnly && shortfall > 0) {
      ToastCenter.show(
        `所选买满需${formatNumber(cost)}灵石，还差${formatNumber(shortfall)}，请调整数量或取消部分商品`,
      );
      return;
    }
    draft.fill(quotes);
    this.refresh();
  }

  private showOrderDetail(): void {
    if (this.draft.lines.length === 0) ToastCenter.show('货单中还没有物品', true);
    else ToastCenter.show(describeOrder(this.draft));
  }

  private openLeaderPicker(): void {
    // The test taps the depart button with an empty order and expects this toast, so the button's
    // enabled flag does not replace the check.
    if (this.draft.lines.length === 0) {
      ToastCenter.show('请先选择要交易的物品与数量', true);
      return;
    }
    const hint = '请选择一名可出行成员担任领队';
    const picker: MemberPicker = MemberPicker.open({
      owner: this.popup.body,
      title: '选择商队领队',
      size: { height: HEIGHT },
      members: listEnvoyCandidates(),
      emptyText: '暂无可显示的在世成员',
      selection: { limit: 1, initial: this.leader ? [this.leader] : [] },
      closeLabel: '取消',
      // The order keeps the leader.
      hasUnsavedChoices: () => false,
      header: () => [hint],
      describe: member => {
        // Members who cannot go are still listed, with the reason next to them.
        const refusal = TaskDispatchService.checkAvailability(member);
        return {
          columns: [`外务 ${getWaiwu(member)}`],
          reason: refusal && formatUnavailableReason(refusal),
        };
      },
      footer: ({ chosen: [leader] }) => [slot => this.buildTotal(slot), this.describeRoundTrip(leader)],
      buttons: ({ chosen: [leader] }) => [
        {
          label: '确认出发',
          name: 'Confirm',
          enabled: !!leader,
          // The picker closes first, and its onClosed stores the leader in the panel. If the
          // departure is then refused, the player is back at the order with that leader still set.
          run: () => {
            if (!leader) return ToastCenter.show(hint);
            picker.close();
            this.dispatch(leader);
          },
        },
      ],
      onClosed: () => {
        // The picker belongs to the panel's body and may close along with it, and then there is no
        // order part left to rebuild.
        if (!this.popup.isOpen) return;
        // Runs on cancelling too, so the selection at that moment is kept, and an empty one clears
        // the leader.
        this.leader = picker.chosen[0] ?? null;
        this.refreshOrder();
      },
    });
  }

  private dispatch(leader: DiscipleRecord): void {
    const { force, draft } = this;
    // The draft itself is handed over, so the order sent is the one on view. The other direction's
    // draft is not part of the trip.
    const result = TaskDispatchService.dispatchWorldDiplomacy(force.id, leader.id, 'spot_trade', {
      spotTrade: draft,
    });
    if (succeededOrToast(result, { highlight: true })) {
      ToastCenter.show(`${leader.name}已率商队前往${force.name}，可在任务堂“进行中”查看行程`);
      this.popup.close();
    } else {
      // New quotes bring current prices and stock, while the quantities stay. Goods that are no
      // longer quoted drop out of the lines, and the full refresh shows the result.
      draft.readQuotes();
      this.refresh();
    }
  }
}

/** Builds a part of the popup and returns the function that builds it again. */
function rebuildable(slot: GameNode, build: (slot: GameNode) => void): () => void {
  // The first build runs at once. Later calls clear and refill the same slot, so the neighbouring
  // parts of the column stay untouched.
  build(slot);
  return () => rebuildChildren(slot, () => build(slot));
}
