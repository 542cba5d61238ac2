import { GameNode, type Graphics } from '../../../engine';
import { drawChosenFrame, gradeColor, palette, picture, shape, text } from '../../../ui';
import { getItemDefinition } from '../../items/ItemCatalog';
import { gradeBadgeView } from '../gradeBadgeView';
import { itemIconView } from '../itemIconView';
import { dropNewDot, newDotView } from '../newDotView';
import type { WarehouseEntry } from './warehouseEntries';

export const ITEM_CARD_FRAME = 'textures/warehouse/warehouse_item_frame';
export const ITEM_CARD_WIDTH = 176;
export const ITEM_CARD_HEIGHT = 220;

const ICON_HEIGHT = 116;
const CORNER = 12;
/** Heights above the lower edge. */
const NAME_Y = 68;
const RULE_Y = 48;
const FOOT_Y = 28;
const TEXT_MARGIN = 16;

export interface ItemCardState {
  readonly isChosen: boolean;
  readonly isLocked: boolean;
  /** None while nothing is being chosen for sale. */
  readonly isForSale: boolean | null;
}

export interface ItemCard {
  readonly node: GameNode;
  show(state: ItemCardState): void;
}

/** "攻击 +2%" as the corner of a card has room for it. */
function shortenWash(wash: string): string {
  if (wash === '无') return '未洗炼';
  const short = wash
    .replace('攻击 +', '攻+')
    .replace('防御 +', '防+')
    .replace('生命 +', '命+')
    .replace('攻速 +', '速+');
  return `洗·${short}`;
}

function drawGradeFrame(drawing: Graphics, color: number): void {
  const right = ITEM_CARD_WIDTH / 2 - 5;
  const top = ITEM_CARD_HEIGHT / 2 - 5;
  drawing.roundRect(-right, -top, 2 * right, 2 * top, 8).stroke(color, 2, 0.55);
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

/** One kind of thing on its shelf. */
export function itemCardView(cell: GameNode, entry: WarehouseEntry): ItemCard {
  const node = cell.addChild(new GameNode('ItemCard')).setSize(ITEM_CARD_WIDTH, ITEM_CARD_HEIGHT);
  const color = gradeColor(entry.grade);
  const right = ITEM_CARD_WIDTH / 2;
  const bottom = -ITEM_CARD_HEIGHT / 2;
  shape(node, drawing =>
    drawing.roundRect(-right, bottom, ITEM_CARD_WIDTH, ITEM_CARD_HEIGHT, 10).fill(palette.paper),
  );
  picture(node, ITEM_CARD_FRAME, {
    width: ITEM_CARD_WIDTH,
    height: ITEM_CARD_HEIGHT,
    sliced: true,
    onMissing: () => console.warn('[WarehousePanelView] 库房物品背景框加载失败'),
  });
  const mark = shape(node, () => {}, 0, 0, 'Mark');
  itemIconView(node, getItemDefinition(entry.templateId)!, {
    y: 40,
    height: ICON_HEIGHT,
    onMissing: () => console.warn(`[WarehousePanelView] 物品图标加载失败：${entry.name}`),
  });
  gradeBadgeView(node, entry.grade, 28 - right, -bottom - 28);
  text(node, entry.name, { y: bottom + NAME_Y, width: ITEM_CARD_WIDTH - 20, size: 26, bold: true, color });
  shape(
    node,
    drawing => drawing.moveTo(-70, 0).lineTo(70, 0).stroke(palette.gold, 1.5, 0.6),
    0,
    bottom + RULE_Y,
  );
  text(node, `×${entry.quantity}`, {
    x: right - TEXT_MARGIN,
    y: bottom + FOOT_Y,
    width: entry.washEffect ? 48 : 140,
    size: 23,
    align: 'right',
  });
  if (entry.washEffect) {
    text(node, shortenWash(entry.washEffect), {
      x: TEXT_MARGIN - right,
      y: bottom + FOOT_Y,
      width: 94,
      size: 22,
      align: 'left',
      color: entry.washEffect === '无' ? palette.inkSoft : color,
    });
  }
  const lock = shape(node, drawLock, right - 26, -bottom - 62, 'Lock');
  const saleBox = shape(node, () => {}, right - 24, -bottom - 24, 'SaleBox');
  return {
    node,
    show: ({ isChosen, isLocked, isForSale }) => {
      mark.clear();
      if (isChosen) drawChosenFrame(mark, ITEM_CARD_WIDTH, ITEM_CARD_HEIGHT);
      else drawGradeFrame(mark, color);
      lock.node.active = isLocked;
      dropNewDot(node);
      if (entry.isNew && isForSale === null) newDotView(node, right - 20, -bottom - 20);
      saleBox.clear();
      if (isForSale !== null) drawSaleBox(saleBox, isForSale);
    },
  };
}
