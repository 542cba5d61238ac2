/*
 * Draws one row of the sale sheet, with icon, stock, price, a quantity field between two step
 * buttons, and a subtotal. The buttons and the field all go through one setter, which limits the
 * quantity, writes it into the shared line, refreshes the row and tells the sheet.
 */
import { clamp } from '../../../base/rounding';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import type { EditBox, GameNode, Label } from '../../../engine';
import {
  BUTTON_HEIGHT,
  button,
  column,
  fixed,
  formatNumber,
  grow,
  numberBox,
  palette,
  row,
  text,
} from '../../../ui';
import type { WanderingMerchantSaleEntry } from '../merchantSale';

export const SALE_ROW_HEIGHT = 216;

const ICON_SIZE = 116;
const FIELD_WIDTH = 150;
const FIELD = { name: 'QuantityInput', width: FIELD_WIDTH, height: BUTTON_HEIGHT, maxLength: 15 };

/**
 * The sheet owns these lines and sells from them, so what a row writes to quantity is what gets
 * sold.
 */
export interface SheetLine {
  readonly item: WanderingMerchantSaleEntry;
  readonly price: number;
  stock: number;
  quantity: number;
}

/** One kind of goods with its quantity, which it edits in place. */
export function saleRow(parent: GameNode, line: SheetLine, onChanged: () => void): void {
  // The stock is read once, so this row keeps its limit until it is drawn again; the sheet does
  // that after a stock change.
  const { item, price, stock } = line;
  const definition = getItemDefinition(item.templateId);
  let field!: EditBox;
  let subtotal!: Label;
  const show = (rewritesField: boolean) => {
    if (rewritesField) field.text = String(line.quantity);
    subtotal.text = `小计：${formatNumber(line.quantity * price)}灵石`;
  };
  // Typing passes false, so an emptied field isn't filled with 0 at once. An excess is corrected
  // even then: 12 typed against a stock of 7 turns into 7.
  const setQuantity = (wanted: number, rewritesField = true) => {
    line.quantity = clamp(wanted, 0, stock);
    show(rewritesField || wanted > stock);
    onChanged();
  };
  const stepButton = (caption: string, step: number) =>
    fixed(BUTTON_HEIGHT, slot =>
      button(slot, caption, () => setQuantity(line.quantity + step), {
        kind: 'plain',
        size: 34,
        gapMs: 0,
      }),
    );
  const goods = (slot: GameNode) =>
    column(slot, { align: 'start', justify: 'center', gap: 2 }, [
      slot => text(slot, item.name, { style: 'heading' }),
      slot => text(slot, `库存：${formatNumber(stock)}`, { style: 'detail' }),
      Boolean(item.detail) && (slot => text(slot, item.detail!, { style: 'caption' })),
      slot => text(slot, `收购单价：${formatNumber(price)}灵石`, { style: 'caption' }),
    ]);
  const amount = (slot: GameNode) =>
    column(slot, { justify: 'center', gap: 8 }, [
      slot => text(slot, '出售数量', { style: 'caption' }),
      slot =>
        row(slot, { gap: 8 }, [
          stepButton('−', -1),
          fixed(FIELD_WIDTH, slot => (field = numberBox(slot, FIELD))),
          stepButton('+', 1),
        ]),
      slot => (subtotal = text(slot, '小计：', { style: 'detail', color: palette.accent, bold: true })),
    ]);
  row(parent, { name: `Sale_${item.id}`, background: 'card', padding: { x: 24 }, gap: 16 }, [
    fixed(ICON_SIZE, slot => definition && itemIconView(slot, definition, ICON_SIZE)),
    grow(goods),
    fixed(FIELD_WIDTH + 2 * (BUTTON_HEIGHT + 8), amount),
  ]);
  field.placeholder = '0';
  // Fills in the starting quantity before the listeners below are attached.
  show(true);
  // Anything but plain digits, including an empty field, reads as 0.
  const readField = () => (/^\d+$/.test(field.text) ? Number(field.text) : 0);
  field.node.on('textChanged', () => setQuantity(readField(), false));
  // Leaving the field rewrites it in normal form, so 007 becomes 7 and an empty field becomes 0.
  field.node.on('editEnded', () => field.isValid && setQuantity(readField()));
}
