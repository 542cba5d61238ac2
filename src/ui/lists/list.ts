import { GameNode, Mask } from '../../engine';
import { palette } from '../palette';
import { text } from '../text';
import { LightBounceScrollView } from './LightBounceScrollView';

export interface Scroller {
  readonly node: GameNode;
  readonly view: LightBounceScrollView;
  /** Children stand below its top edge: y runs from 0 downwards into the negative. */
  readonly content: GameNode;
  /** Tells how high the content is; it is never lower than the window on it. */
  setContentHeight(height: number): void;
}

interface Place {
  x?: number;
  y?: number;
  width: number;
  height: number;
}

/** A clipped window on a content that scrolls up and down. */
export function scroller(parent: GameNode, place: Place): Scroller {
  const node = parent.addChild(new GameNode('Scroller')).setPosition(place.x ?? 0, place.y ?? 0);
  node.setSize(place.width, place.height);
  node.addComponent(Mask);
  const content = node.addChild(new GameNode('Content')).setAnchor(0.5, 1);
  content.setPosition(0, place.height / 2).setSize(place.width, place.height);
  const view = node.addComponent(LightBounceScrollView);
  view.content = content;
  view.horizontal = false;
  view.vertical = true;
  view.inertia = true;
  view.brake = 0.78;
  view.bounceDuration = 0.25;
  return {
    node,
    view,
    content,
    setContentHeight: height => {
      content.setSize(place.width, Math.max(height, place.height));
      node.emit('contentResized');
    },
  };
}

export interface WindowedListStyle extends Place {
  /** One for all rows, or each row's own. */
  rowHeight: number | ((row: number) => number);
  gap?: number;
  /** Cells side by side in one row. */
  columns?: number;
  count: number;
  /** Fills an empty cell node, whose middle is its origin. */
  drawCell: (cell: GameNode, index: number) => void;
  /** Hears of a drawn cell whose row got another height. */
  resizeCell?: (cell: GameNode, index: number) => void;
  /** Room above the first row and below the last, for frames that reach beyond their cells. */
  margin?: number;
  /** The sentence that stands where nothing is to be listed. */
  emptyText?: string | (() => string);
}

export interface WindowedList extends Scroller {
  /** Draws the cells in view anew, keeping the place in the list. */
  refresh(count?: number): void;
  /** Draws another list from its top. */
  restart(count: number): void;
  /** Moves the cells in view to where they belong now that rows have got other heights. */
  settleRows(): void;
  scrollToIndex(index: number): void;
  /** Scrolls no further than it takes to have the whole row in view. */
  reveal(index: number): void;
}

/** Rows kept beyond each edge, so that a quick flick shows no gap. */
const SPARE_ROWS = 1;

/** A list that makes only the rows in view, however long it is. */
export function windowedList(parent: GameNode, style: WindowedListStyle): WindowedList {
  const { width, height, rowHeight, gap = 14, columns = 1, margin = 0 } = style;
  const made = scroller(parent, style);
  const cells = new Map<number, GameNode>();
  const heightOf = typeof rowHeight === 'number' ? () => rowHeight : rowHeight;
  /** Where each row begins, and at last where one more would. */
  let tops = [margin];
  let count = style.count;
  let emptyHint: GameNode | null = null;

  const measure = () => {
    tops = [margin];
    for (let row = 0; row < Math.ceil(count / columns); row++) tops.push(tops[row]! + heightOf(row) + gap);
    made.setContentHeight(tops.at(-1)! - gap + margin);
  };
  const place = (cell: GameNode, index: number) => {
    const row = Math.floor(index / columns);
    const cellHeight = heightOf(row);
    cell.setPosition((((index % columns) + 0.5) / columns - 0.5) * width, -tops[row]! - cellHeight / 2);
    cell.setSize(width / columns, cellHeight);
  };
  const rowAt = (offset: number) => tops.findLastIndex(top => top <= offset);
  const drop = (index: number) => {
    cells.get(index)?.destroy();
    cells.delete(index);
  };
  const showInView = () => {
    const offset = made.view.getOffset().y;
    const first = Math.max(0, rowAt(offset) - SPARE_ROWS);
    const last = Math.min(tops.length - 2, rowAt(offset + height) + SPARE_ROWS);
    for (const index of [...cells.keys()]) {
      const row = Math.floor(index / columns);
      if (row < first || row > last || index >= count) drop(index);
    }
    for (let index = first * columns; index < Math.min(count, (last + 1) * columns); index++) {
      if (cells.has(index)) continue;
      const cell = made.content.addChild(new GameNode(`Cell_${index}`));
      place(cell, index);
      cells.set(index, cell);
      style.drawCell(cell, index);
    }
  };
  const draw = (nextCount: number, offset: number) => {
    count = nextCount;
    for (const index of [...cells.keys()]) drop(index);
    measure();
    made.view.scrollTo({ y: offset });
    emptyHint?.destroy();
    emptyHint = null;
    if (count === 0 && style.emptyText) {
      const { emptyText } = style;
      emptyHint = text(made.node, typeof emptyText === 'string' ? emptyText : emptyText(), {
        color: palette.inkSoft,
        size: 30,
        width: width - 80,
        wrap: true,
      }).node;
    }
    showInView();
  };
  made.node.on('scrolling', showInView);
  draw(count, 0);
  return {
    ...made,
    refresh: (nextCount = count) => draw(nextCount, made.view.getOffset().y),
    restart: nextCount => draw(nextCount, 0),
    settleRows: () => {
      measure();
      for (const [index, cell] of cells) {
        place(cell, index);
        style.resizeCell?.(cell, index);
      }
      showInView();
    },
    scrollToIndex: index => {
      made.view.scrollTo({ y: tops[Math.floor(index / columns)] });
      showInView();
    },
    reveal: index => {
      const row = Math.floor(index / columns);
      const { y } = made.view.getOffset();
      const nearest = Math.min(tops[row]!, Math.max(y, tops[row]! + heightOf(row) + gap - height));
      if (nearest !== y) made.view.scrollTo({ y: nearest });
    },
  };
}
