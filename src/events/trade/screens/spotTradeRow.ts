/*
 * Draws the heads of the spot-trade table and one row per quote, with the goods, three figures and
 * a quantity field. The draft holds the ordered quantities: typing in the field and tapping a
 * product both go through its setQuantity, and the row then shows what the draft accepted, which
 * may be less than was asked for. A row is built once; its parts hand back functions during the
 * build, and later changes go through those. After each change of quantity the row calls
 * onChanged.
 */
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode, Label } from '../../../engine';
import {
  type Build,
  column,
  fixed,
  formatNumber,
  formatShort,
  gradeColor,
  grow,
  numberBox,
  onTap,
  palette,
  pickerRowGround,
  pin,
  row,
  selectionMark,
  shape,
  text,
  wash,
} from '../../../ui';
import type { SpotTradeQuote } from '../MerchantSpotTradeService';
import { isMaterial } from '../tradeGoods';
import type { SpotOrderDraft } from './SpotOrderDraft';
import { describeGrade, getCompactEffect } from './spotTradeTexts';

/**
 * A product's row is 40 higher, because a line with its effect stands under the columns.
 */
export const ROW_HEIGHTS = { material: 112, product: 152 };

/** Of the columns after the goods: the sect's holding, the market, the price and the quantity. */
const COLUMN_WIDTHS = [104, 104, 176, 150];
/**
 * The heads and the figures share this style, so a change of gap or padding moves both and they
 * stay aligned.
 */
const COLUMNS_STYLE = { gap: 6, padding: { x: 14 } };
const ICON_SIZE = 84;
const FIELD_HEIGHT = 64;
/**
 * Nine digits keep a typed number at or below 999,999,999, which a Number holds exactly.
 */
const MOST_DIGITS = 9;

/**
 * The texts follow the order of the columns, with the goods first and then one for each of
 * COLUMN_WIDTHS.
 */
const HEADS = {
  product: ['成品', '持有', '库存', '售价（灵石）', '购置数量'],
  buy: ['材料', '我的库存', '商会库存', '商会售价', '本次购买数量'],
  sell: ['材料', '我的库存', '收购上限', '商会收购单价', '本次出售数量'],
};

/**
 * The first build takes the width that is left. The others get their width by position, so there
 * may be at most four; together they use 534 before gaps and padding.
 */
function columns(parent: GameNode, height: number, [goods, ...figures]: readonly Build[]): void {
  const centred = figures.map((build, index) =>
    fixed(COLUMN_WIDTHS[index], slot => {
      slot.align = 'center';
      build(slot);
    }),
  );
  row(parent, { ...COLUMNS_STYLE, height }, [grow(goods), ...centred]);
}

export function spotTradeHeads(parent: GameNode, table: keyof typeof HEADS): void {
  const heads = HEADS[table].map(
    (head): Build =>
      slot =>
        text(slot, head, { style: 'caption', align: 'center', color: palette.accent }),
  );
  column(parent, { background: wash(palette.gold) }, [slot => columns(slot, 52, heads)]);
}

/** Returns the function that shows a new quantity. `change` gets the typed number and returns the one that counts. */
function quantityField(
  parent: GameNode,
  name: string,
  change: (typed: number) => number,
): (quantity: number) => void {
  const box = numberBox(parent, {
    name,
    width: parent.width - 12,
    height: FIELD_HEIGHT,
    maxLength: MOST_DIGITS,
  });
  // The last number that counted. It is kept apart from the text, which can be empty or have
  // leading zeros during typing.
  let quantity = 0;
  const show = (value: number) => {
    quantity = value;
    box.text = String(value);
  };
  box.node.on('textChanged', () => {
    // Everything but digits is dropped, so -15 becomes 15. An empty text counts as 0.
    const digits = box.text.replace(/\D/g, '');
    // With 500 typed and 120 accepted, the field is rewritten as 120. A typed 007 is left alone
    // for now, because its value already equals the accepted 7.
    quantity = change(Number(digits));
    // An emptied field stays empty while the player is typing.
    if (digits !== box.text || quantity !== Number(digits)) show(quantity);
  });
  // The end of an edit writes the number that counts, so an empty field becomes 0 and 007 becomes
  // 7.
  box.node.on('editEnded', () => show(quantity));
  return show;
}

/** Takes as many of a product as possible, or gives them all back. */
function toggleProduct(draft: SpotOrderDraft, quote: SpotTradeQuote): void {
  if (draft.getQuantity(quote) > 0) {
    draft.setQuantity(quote, 0);
    return;
  }
  // The draft answers with what it took. With 20 on offer and 8 accepted, the second toast reports
  // 8.
  const taken = draft.setQuantity(quote, quote.maxQuantity);
  if (taken === 0) ToastCenter.show('剩余灵石不足，请先调整货单数量');
  else if (taken < quote.maxQuantity)
    ToastCenter.show(`剩余灵石不足以买满，已选购${quote.item.name}${taken}份`);
}

/** One quote. The row updates itself and is never rebuilt for a change of quantity, so that typing isn't interrupted. */
export function spotTradeRow(
  cell: GameNode,
  draft: SpotOrderDraft,
  quote: SpotTradeQuote,
  onChanged: () => void,
): void {
  const { item, unitPrice, playerQuantity, maxQuantity } = quote;
  const isProduct = !isMaterial(item);
  // Both grounds are drawn once, and mark switches between them instead of redrawing.
  const [plainGround, chosenGround] = [false, true].map(
    isChosen =>
      shape(cell, drawing => pickerRowGround(isChosen, false)(drawing, cell.width, cell.height)).node,
  );
  // Both are assigned while the column below is being built, so mark and toggle must not run
  // before that.
  let markGoods: (isChosen: boolean) => void;
  let showQuantity: (quantity: number) => void;

  const mark = () => {
    const isChosen = draft.getQuantity(quote) > 0;
    plainGround.active = !isChosen;
    chosenGround.active = isChosen;
    // A chosen material changes its ground but not its badge or name, since a tap on it explains
    // it and doesn't choose it.
    markGoods(isChosen && isProduct);
  };
  // The result goes back to the field, which corrects its own text. Calling showQuantity here
  // would put a 0 into a field the player has just emptied.
  const type = (typed: number) => {
    const quantity = draft.setQuantity(quote, typed);
    mark();
    onChanged();
    return quantity;
  };
  // This change comes from outside the field, so the field has to be told. Otherwise it would
  // write its old number back at the end of an edit.
  const toggle = () => {
    toggleProduct(draft, quote);
    showQuantity(draft.getQuantity(quote));
    mark();
    onChanged();
  };
  const explain = () => item.effect && ToastCenter.show(`${item.name}：${item.effect}`);
  const figure =
    (value: string): Build =>
    slot =>
      text(slot, value, { style: 'detail' });
  const price: Build = slot => {
    const amount = formatNumber(unitPrice);
    // A product shows a shortened price; a tap on it gives the full amount.
    const value = isProduct ? formatShort(unitPrice) : `${amount} 灵石/份`;
    const { node } = text(slot, value, {
      style: isProduct ? 'detail' : 'caption',
      color: palette.accent,
      bold: true,
    });
    onTap(node, () => ToastCenter.show(`${item.name}单价：${amount}灵石/份`));
  };

  column(cell, { justify: 'center' }, [
    slot =>
      columns(slot, ICON_SIZE + 12, [
        slot => (markGoods = goods(slot, quote, isProduct ? toggle : explain)),
        figure(formatShort(playerQuantity)),
        figure(draft.direction === 'buy' ? formatShort(maxQuantity) : '不限'),
        price,
        slot => (showQuantity = quantityField(slot, `Quantity_${item.id}`, type)),
      ]),
    isProduct &&
      (slot =>
        row(slot, COLUMNS_STYLE, [
          slot =>
            onTap(text(slot, getCompactEffect(item), { style: 'caption' }).node, explain, {
              isControl: false,
            }),
        ])),
  ]);
  // The first state comes from the draft, so a row built for goods already ordered opens with
  // their quantity and the chosen ground.
  showQuantity!(draft.getQuantity(quote));
  mark();
}

/** The icon, the name and the grade. Returns the function that shows whether the goods are chosen. */
function goods(parent: GameNode, { item }: SpotTradeQuote, tapped: () => void): (isChosen: boolean) => void {
  let badge: GameNode;
  let name: Label;
  const node = row(parent, { name: `Goods_${item.id}`, gap: 12 }, [
    slot => {
      badge = selectionMark(itemIconView(slot, item, ICON_SIZE), true);
      pin(badge, { top: 0, left: -4 });
    },
    grow(slot =>
      column(slot, { height: 0, align: 'start' }, [
        slot => (name = text(slot, item.name, { style: 'label' })),
        slot => text(slot, describeGrade(item), { style: 'caption', color: gradeColor(item.grade) }),
      ]),
    ),
  ]);
  onTap(node, tapped);
  // The row above has assigned badge and name by now. The caller sets the first state too, as
  // spotTradeRow does through mark.
  return isChosen => {
    badge.active = isChosen;
    name.color = isChosen ? palette.jade : palette.ink;
  };
}
