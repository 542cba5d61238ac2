/*
 * Runs the sheet on which the player adjusts quantities and confirms a sale to the merchant. Each
 * entry becomes a mutable line that starts at half the stock; rows edit these lines in place, and
 * the totals are summed from them. Changes in the repositories or the visit queue one refresh for
 * the next frame, which cuts quantities to the new stock and rebuilds the content. Confirming
 * hands the same lines to the merchant service, and a refusal leads back to a refresh.
 */
import { ArrayPlateInstanceRepository } from '../../../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { getCurrentSave } from '../../../core/save/currentSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { type GameNode, type Label, Time } from '../../../engine';
import {
  buttonRow,
  column,
  fixed,
  formatNumber,
  getPopupSizeFor,
  grow,
  LING_SHI_ICON,
  Popup,
  palette,
  picture,
  rebuildChildren,
  releaseWith,
  row,
  SinglePopup,
  summaryStrip,
  text,
  windowedList,
} from '../../../ui';
import type { WanderingMerchantSaleEntry } from '../merchantSale';
import { WanderingMerchantService as Merchant } from '../WanderingMerchantService';
import { SALE_ROW_HEIGHT, type SheetLine, saleRow } from './saleRow';

const NAME = 'WanderingMerchantSale';
const ROW_GAP = 14;
/** Everything but the list. */
const FRAME_HEIGHT = 430;
const MAX_SHOWN_ROWS = 5;

/**
 * Rounds down: a stock of 7 starts at 3, and a single piece starts at 0, so it is sold only if the
 * player raises it.
 */
const getDefaultQuantity = (stock: number) => Math.floor(stock / 2);

/** The sheet on which the player sets how much of each chosen good the visiting merchant gets. */
export class WanderingMerchantPanelView {
  /**
   * Shared by all uses of the class, which is how openSale can tell that a sheet is already open.
   */
  private static readonly shown = new SinglePopup();

  /**
   * Taken at opening and passed to the sale with the visit's serial, so a sale refers to the save
   * and visit the sheet was opened for, not to whichever is current on confirming.
   */
  private readonly save = getCurrentSave();
  private readonly popup: Popup;
  private readonly lines: SheetLine[];
  /**
   * Replaced by totalBand at each build, because the old labels go with the old content.
   */
  private totals!: { count: Label; price: Label };
  /**
   * Once set it stays set while the sheet lives, so later rebuilds keep showing the warning.
   */
  private wasCut = false;
  private isRefreshQueued = false;

  /** Opens nothing without a visit, or while a sheet is open. The sheet closes with `owner`. */
  static openSale(owner: GameNode, entries: readonly WanderingMerchantSaleEntry[], onSold: () => void): void {
    const visit = Merchant.getVisit();
    if (!visit || this.shown.current) return;
    this.shown.current = new this(owner, entries, visit.serial, onSold).popup;
  }

  private constructor(
    owner: GameNode,
    entries: readonly WanderingMerchantSaleEntry[],
    private readonly serial: number,
    private readonly onSold: () => void,
  ) {
    this.lines = entries.map(item => {
      const stock = Merchant.getStock(item);
      return {
        item,
        stock,
        quantity: getDefaultQuantity(stock),
        price: Merchant.getUnitPrice(item.templateId) ?? 0,
      };
    });
    // Two kinds need 2 × (216 + 14) = 460. From five kinds on the height stays at 1150 and the
    // list scrolls.
    const listHeight = Math.min(MAX_SHOWN_ROWS, entries.length) * (SALE_ROW_HEIGHT + ROW_GAP);
    this.popup = new Popup({
      ...getPopupSizeFor(FRAME_HEIGHT + listHeight),
      owner,
      title: '出售清单',
      cross: true,
      closesOutside: false,
      // Compares with the default for the stock as last read, so leaving the suggested halves
      // alone doesn't count as a choice.
      hasUnsavedChoices: () =>
        this.lines.some(({ stock, quantity }) => quantity !== getDefaultQuantity(stock)),
      pause: () => GameTimeService.acquirePause(NAME),
    }).open();
    this.popup.body.name = NAME;
    // The subscriptions are bound to the popup's root, so they end with it. The merchant is
    // watched too, since the status line depends on the visit.
    for (const source of [
      InventoryRepository,
      EquipmentInstanceRepository,
      ArrayPlateInstanceRepository,
      Merchant,
    ]) {
      releaseWith(
        this.popup.root,
        source.onChanged(() => this.requestRefresh()),
      );
    }
    this.build();
  }

  private build(): void {
    const { popup, lines } = this;
    const visit = Merchant.getVisit();
    const status =
      visit?.serial === this.serial
        ? `云游商人驻留中 · 剩余${visit.remainingMonths}个月`
        : '云游商人已辞别本宗';
    const hint = this.wasCut ? '库存有所变化，请确认各项出售数量' : '默认出售库存的一半，可逐项调整';
    // An edit in a row updates only the totals. A full build here would replace the field in which
    // the player is typing.
    const drawCell = (cell: GameNode, index: number) => saleRow(cell, lines[index], () => this.showTotals());
    rebuildChildren(popup.content, () =>
      column(popup.content, { gap: 16 }, [
        slot => summaryStrip(slot, [status]),
        slot => text(slot, '按物品基础价的五折收购', { style: 'detail', color: palette.inkSoft }),
        grow(slot =>
          windowedList(slot, { count: lines.length, rowHeight: SALE_ROW_HEIGHT, gap: ROW_GAP, drawCell }),
        ),
        slot =>
          text(slot, hint, { style: 'caption', color: this.wasCut ? palette.cinnabar : palette.inkSoft }),
        slot => this.totalBand(slot),
        slot =>
          buttonRow(slot, [
            { label: '返回库存', kind: 'plain', run: () => popup.close() },
            { label: '确认出售', run: () => this.confirm() },
          ]),
      ]),
    );
    // Must follow the rebuild, which creates the labels that this fills in.
    this.showTotals();
  }

  private totalBand(parent: GameNode): void {
    let count!: Label;
    let price!: Label;
    row(parent, { background: 'card', height: 112, padding: { x: 32 }, gap: 14 }, [
      grow(slot => (count = text(slot, '共', { style: 'label' }))),
      slot => text(slot, '可得灵石', { style: 'label' }),
      fixed(48, slot => picture(slot, LING_SHI_ICON, { width: 48, height: 48 })),
      grow(slot => (price = text(slot, '0', { style: 'title', color: palette.cinnabar }))),
    ]);
    this.totals = { count, price };
  }

  private showTotals(): void {
    // Goods set to 0 don't count as a kind, though they stay in the list.
    const sold = this.lines.filter(({ quantity }) => quantity > 0);
    const sum = (getValue: (line: SheetLine) => number) =>
      formatNumber(sold.reduce((total, line) => total + getValue(line), 0));
    this.totals.count.text = `共${sold.length}种 · ${sum(({ quantity }) => quantity)}件`;
    this.totals.price.text = sum(({ quantity, price }) => quantity * price);
  }

  private requestRefresh(): void {
    // Several notices in one frame, as when a sale removes different goods, lead to a single
    // rebuild.
    if (this.isRefreshQueued) return;
    this.isRefreshQueued = true;
    Time.nextFrame(() => {
      this.isRefreshQueued = false;
      // The sheet may have closed between the notice and this frame.
      if (!this.popup.isOpen) return;
      for (const line of this.lines) {
        line.stock = Merchant.getStock(line.item);
        // Has to come before the cut, after which no quantity exceeds its stock. With 7 chosen and
        // the stock down to 5, the flag is set and the quantity becomes 5.
        this.wasCut ||= line.quantity > line.stock;
        line.quantity = Math.min(line.quantity, line.stock);
      }
      this.build();
    });
  }

  private confirm(): void {
    const result = Merchant.sell(this.lines, this.serial, this.save);
    if (!result.ok) {
      ToastCenter.show(result.reason);
      // The refusal may come from stock that has changed, so the lines are read again before the
      // next try.
      this.requestRefresh();
      return;
    }
    this.popup.close();
    this.onSold();
    ToastCenter.show(`出售完成，获得${formatNumber(result.value)}灵石`);
  }
}
