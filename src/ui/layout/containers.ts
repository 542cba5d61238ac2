import type { GameNode } from '../../engine';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { text } from '../text';
import { column, fixed, grow, type Item, row, type SizedItem, type StackStyle, spacer } from './stack';

/** Clears the title band and the painted frame of a panel. */
const PAGE_PADDING = { top: 150, bottom: 40, x: 44 };

/** The column that fills a panel. */
export function page(parent: GameNode, style: StackStyle, items: readonly Item[]): GameNode {
  return column(parent, { name: 'Page', padding: PAGE_PADDING, gap: 20, ...style }, items);
}

/** A left-aligned column on a plate, with a heading if it has a title. */
export function card(
  parent: GameNode,
  style: StackStyle & { title?: string },
  items: readonly Item[],
): GameNode {
  const { title } = style;
  return column(
    parent,
    { name: 'Card', background: 'card', padding: 26, gap: 12, align: 'start', ...style },
    [
      title !== undefined && (slot => text(slot, title, { style: 'label', color: palette.accent })),
      title !== undefined && divider(),
      ...items,
    ],
  );
}

export interface GridStyle extends StackStyle {
  columns: number;
  /** By default a row is as high as its highest cell. */
  rowHeight?: number;
  /** Defaults to `gap`. */
  rowGap?: number;
}

/** Cells of equal width, row by row. For more than a screenful use `windowedList`. */
export function grid(
  parent: GameNode,
  style: GridStyle,
  cells: readonly Exclude<Item, SizedItem>[],
): GameNode {
  const { columns, rowHeight, gap = 0, rowGap = gap, align = 'center' } = style;
  const shown = cells.filter(cell => typeof cell === 'function');
  const rows = Array.from({ length: Math.ceil(shown.length / columns) }, (_, index) => {
    const line = Array.from({ length: columns }, (_, place) => {
      const cell = shown[index * columns + place];
      if (!cell) return spacer();
      return grow(slot => {
        slot.align = align;
        cell(slot);
      });
    });
    return fixed(rowHeight ?? 0, slot => row(slot, { gap, align: rowHeight ? 'center' : 'start' }, line));
  });
  return column(parent, { name: 'Grid', ...style, gap: rowGap }, rows);
}

const LINE_WIDTH = 2;

function drawLine(slot: GameNode, x: number, y: number) {
  return shape(slot, drawing => drawing.moveTo(-x, -y).lineTo(x, y).stroke(palette.gold, LINE_WIDTH, 0.5));
}

/** A thin line across a column or a row. */
export function divider(): SizedItem {
  return {
    size: LINE_WIDTH,
    stretches: true,
    build: slot => drawLine(slot, (slot.width - LINE_WIDTH) / 2, (slot.height - LINE_WIDTH) / 2),
  };
}

/** A line that fills the room between two items of a row. */
export function leader(): SizedItem {
  return grow(slot => drawLine(slot, slot.width / 2, 0));
}

/** Moves a badge or a mark to a corner of its parent, outside any stack. Distances are from the edges to its own. */
export function pin(
  node: GameNode,
  insets: Partial<Record<'top' | 'right' | 'bottom' | 'left', number>>,
): void {
  const { top, right, bottom, left } = insets;
  const reachX = (node.parent!.width - node.width) / 2;
  const reachY = (node.parent!.height - node.height) / 2;
  if (left !== undefined) node.x = left - reachX;
  if (right !== undefined) node.x = reachX - right;
  if (top !== undefined) node.y = reachY - top;
  if (bottom !== undefined) node.y = bottom - reachY;
}
