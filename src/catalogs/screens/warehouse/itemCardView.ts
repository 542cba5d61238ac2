/*
 * Draws one warehouse entry as a card that fills its grid cell. The background and a frame go
 * straight into the cell, then a column with icon, name and quantity, and last the badges pinned
 * to that column. The card keeps no state: the caller works out whether it is chosen, locked or
 * ticked and attaches the tap to the returned node. Shapes are drawn around the centre of their
 * node, so coordinates run from minus half to plus half of its size.
 */
import type { GameNode, Graphics } from '../../../engine';
import {
  column,
  divider,
  drawChosenFrame,
  formatShort,
  gradeColor,
  grow,
  palette,
  picture,
  pin,
  row,
  shape,
  text,
} from '../../../ui';
import { getItemDefinition } from '../../items/ItemCatalog';
import { gradeBadgeView } from '../gradeBadgeView';
import { itemIconView } from '../itemIconView';
import { newDotView } from '../newDotView';
import type { WarehouseEntry } from './warehouseEntries';

export const ITEM_CARD_FRAME = 'textures/warehouse/warehouse_item_frame';
/**
 * Used by the panel as the row height of the grid. The card itself takes its size from the cell.
 */
export const ITEM_CARD_HEIGHT = 220;

const ICON_SIZE = 116;
const CORNER = 12;

/**
 * `isForSale` has three states: null draws no box, false an empty box and true a ticked one.
 */
export interface ItemCardState {
  readonly isChosen: boolean;
  readonly isLocked: boolean;
  /** Null outside a batch sale. */
  readonly isForSale: boolean | null;
}

/** "攻击 +2%" shortened to fit the corner of a card. */
function shortenWash(wash: string): string {
  // "无" stands for a weapon without a wash and gets its own wording, without the prefix.
  if (wash === '无') return '未洗炼';
  // "攻击 +2%" becomes "攻+2%" and then "洗·攻+2%". A text that matches none of the patterns, such as
  // "待取舍", only gets the prefix.
  const short = wash
    .replace('攻击 +', '攻+')
    .replace('防御 +', '防+')
    .replace('生命 +', '命+')
    .replace('攻速 +', '速+');
  return `洗·${short}`;
}

function drawGradeFrame(drawing: Graphics, width: number, height: number, color: number): void {
  // The frame lies 5 units inside the card: a width of 200 gives edges at -95 and 95.
  const right = width / 2 - 5;
  const top = height / 2 - 5;
  drawing.roundRect(-right, -top, 2 * right, 2 * top, 8).stroke(color, 2, 0.55);
  // Adds a bracket at each corner, with arms that point towards the centre. For the corner (95,
  // 105) the line runs from (95, 93) over the corner to (83, 105).
  for (const x of [-right, right]) {
    for (const y of [-top, top]) {
      drawing
        .moveTo(x, y - Math.sign(y) * CORNER)
        .lineTo(x, y)
        .lineTo(x - Math.sign(x) * CORNER, y);
    }
  }
  drawing.stroke(color, 4);
}

function drawLock(drawing: Graphics): void {
  // The order matters, as later shapes cover earlier ones: first the disc, then the shackle, then
  // the body, which hides the ends of the shackle.
  drawing
    .circle(0, 0, 17)
    .fill(palette.paper)
    .stroke(palette.cinnabar, 2)
    .arc(0, 2, 6, 0, Math.PI)
    .stroke(palette.cinnabar, 3)
    .roundRect(-8, -9, 16, 12, 2)
    .fill(palette.cinnabar);
}

function drawSaleBox(drawing: Graphics, isForSale: boolean): void {
  drawing
    .roundRect(-17, -17, 34, 34, 7)
    .fill(isForSale ? palette.jadeDeep : palette.paper)
    .stroke(palette.gold, 3);
  if (isForSale) drawing.moveTo(-9, 0).lineTo(-2, -8).lineTo(10, 9).stroke(palette.parchment, 5);
}

/** One entry of the warehouse; it fills its cell. */
export function itemCardView(cell: GameNode, entry: WarehouseEntry, state: ItemCardState): GameNode {
  const { width, height } = cell;
  const { washEffect } = entry;
  const { isChosen, isLocked, isForSale } = state;
  const color = gradeColor(entry.grade);
  const washColor = washEffect === '无' ? palette.inkSoft : color;
  // Returns a callback, so that the warning is logged only when a picture is really missing.
  const warn = (message: string) => () => console.warn(`[WarehousePanelView] ${message}`);

  // Lies under the frame picture, so that the card has a background even if that picture fails to
  // load.
  shape(cell, drawing => drawing.roundRect(-width / 2, -height / 2, width, height, 10).fill(palette.paper));
  picture(cell, ITEM_CARD_FRAME, { width, height, sliced: true, onMissing: warn('库房物品背景框加载失败') });
  shape(cell, drawing =>
    isChosen ? drawChosenFrame(drawing, width, height) : drawGradeFrame(drawing, width, height, color),
  );
  // The definition can be asserted because `listWarehouseEntries` leaves out items that have none.
  // Entries without a wash text show only their quantity.
  const card = column(cell, { name: 'ItemCard', padding: { x: 14, top: 14 }, gap: 2 }, [
    slot =>
      itemIconView(
        slot,
        getItemDefinition(entry.templateId)!,
        ICON_SIZE,
        warn(`物品图标加载失败：${entry.name}`),
      ),
    slot => text(slot, entry.name, { style: 'detail', bold: true, color }),
    divider(),
    slot =>
      row(slot, { justify: 'end', padding: { x: 2 }, gap: 4 }, [
        !!washEffect &&
          grow(slot => text(slot, shortenWash(washEffect), { style: 'caption', color: washColor })),
        slot => text(slot, `×${formatShort(entry.quantity)}`, { style: 'caption', color: palette.ink }),
      ]),
  ]);

  pin(gradeBadgeView(card, entry.grade), { top: 5, left: 5 });
  if (isLocked) pin(shape(card, drawLock, 0, 0, 'Lock').node, { top: 62, right: 26 });
  // Compared with null because false still needs an empty box. During a batch sale the box takes
  // the place of the dot for new entries.
  if (isForSale !== null)
    pin(shape(card, drawing => drawSaleBox(drawing, isForSale)).node, { top: 24, right: 24 });
  else if (entry.isNew) newDotView(card);
  return card;
}
