import { clamp } from '../../base/rounding';
import type { GameNode } from '../../engine';
import { Slot } from '../layout/Slot';
import { emptyNote } from '../pieces/emptyNote';
import { type Scroller, type ScrollerStyle, scroller } from './scroller';

export interface WindowedListStyle extends ScrollerStyle {
  /** One for all rows, or each row's own. */
  rowHeight: number | ((row: number, cellWidth: number) => number);
  /** Between rows and between columns. */
  gap?: number;
  /** Cells side by side in one row. */
  columns?: number;
  count: number;
  /** Fills an empty slot of the cell's size. */
  drawCell: (cell: Slot, index: number) => void;
  /** Called for a drawn cell when its row's height has changed. */
  resizeCell?: (cell: GameNode, index: number) => void;
  /** Called when a cell has scrolled out of view and is destroyed. */
  forgetCell?: (index: number) => void;
  /** Room above the first row and below the last, for frames that reach beyond their cells. */
  margin?: number;
  /** Shown when the list is empty. */
  emptyText?: string;
}

export interface WindowedList extends Scroller {
  /** Repositions the visible cells after row heights have changed. */
  settleRows(): void;
  /** Scrolls no further than it takes to have the whole row in view. */
  reveal(index: number): void;
}

/** Rows kept beyond each edge, so that a quick flick shows no gap. */
const SPARE_ROWS = 1;

/** A list that makes only the rows in view, however long it is. */
export function windowedList(parent: GameNode, style: WindowedListStyle): WindowedList {
  const { count, rowHeight, gap = 14, columns = 1, margin = 4 } = style;
  const made = scroller(parent, style);
  const { width, height } = made.content;
  const cellWidth = (width - gap * (columns - 1)) / columns;
  let cells: { index: number; cell: GameNode }[] = [];
  const heightOf = (row: number) => (typeof rowHeight === 'number' ? rowHeight : rowHeight(row, cellWidth));
  /** The top of each row, followed by the end of the last. */
  let tops = [margin];

  const measure = () => {
    tops = [margin];
    for (let row = 0; row < Math.ceil(count / columns); row++) tops.push(tops[row]! + heightOf(row) + gap);
    made.setContentHeight(tops.at(-1)! - gap + margin);
  };
  const place = (cell: GameNode, index: number) => {
    const row = Math.floor(index / columns);
    const cellHeight = heightOf(row);
    cell.setPosition(
      (cellWidth - width) / 2 + (index % columns) * (cellWidth + gap),
      -tops[row]! - cellHeight / 2,
    );
    cell.setSize(cellWidth, cellHeight);
  };
  const rowAt = (offset: number) => tops.findLastIndex(top => top <= offset);
  const showInView = () => {
    const offset = made.view.getOffset().y;
    const first = Math.max(0, rowAt(offset) - SPARE_ROWS) * columns;
    const end = Math.min(count, (rowAt(offset + height) + SPARE_ROWS + 1) * columns);
    for (const { index, cell } of cells) {
      if (index >= first && index < end) continue;
      cell.destroy();
      style.forgetCell?.(index);
    }
    cells = cells.filter(({ cell }) => cell.isValid);
    for (let index = first; index < end; index++) {
      if (cells.some(shown => shown.index === index)) continue;
      const cell = made.content.addChild(new Slot(`Cell_${index}`));
      place(cell, index);
      cells.push({ index, cell });
      style.drawCell(cell, index);
    }
  };
  measure();
  showInView();
  made.node.on('scrolling', showInView);
  if (count === 0 && style.emptyText) emptyNote(made.node, style.emptyText);
  return {
    ...made,
    settleRows: () => {
      measure();
      for (const { index, cell } of cells) {
        place(cell, index);
        style.resizeCell?.(cell, index);
      }
      showInView();
    },
    reveal: index => {
      const row = Math.floor(index / columns);
      const { y } = made.view.getOffset();
      const nearest = clamp(y, tops[row]! + heightOf(row) + gap - height, tops[row]!);
      if (nearest !== y) made.view.scrollTo({ y: nearest });
    },
  };
}
