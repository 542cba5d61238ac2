import { clamp } from '../../../base/rounding';
import type { Color, GameNode } from '../../../engine';
import {
  type Build,
  button,
  column,
  emptyNote,
  fixed,
  grow,
  type Item,
  type Painter,
  pager,
  palette,
  row,
  text,
} from '../../../ui';

const ROW_GAP = 12;

export interface PagedRows<Entry> {
  readonly entries: readonly Entry[];
  readonly perPage: number;
  /** From 0; clamped to the pages that exist. */
  readonly page: number;
  readonly emptyText?: string;
  /** Fills a slot of the row's size. */
  draw(slot: GameNode, entry: Entry): void;
  turnTo(page: number): void;
}

/** The ground of a row, tinted while the row is on, chosen or changed. */
export function rowGround(isLit: boolean): Painter {
  return (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 14)
      .fill(isLit ? palette.jade : palette.white, isLit ? 0.14 : 0.4)
      .stroke(isLit ? palette.jade : palette.gold, 2, 0.6);
}

/** A seal whose characters run downwards. */
export function seal(parent: GameNode, word: string, size: number, color: Color = palette.cinnabar): void {
  const background: Painter = (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 8)
      .fill(color)
      .roundRect(5 - width / 2, 5 - height / 2, width - 10, height - 10, 5)
      .stroke(palette.paper, 1.5, 0.7);
  const lettering = { size, lineHeight: size * 1.15, bold: true, color: palette.paper };
  column(
    parent,
    { name: 'Seal', width: size + 28, height: 0, padding: { y: 12 }, background },
    [...word].map(character => slot => text(slot, character, lettering)),
  );
}

export function hint(...lines: string[]): Build {
  return slot => text(slot, lines.join('\n'), { style: 'detail', color: palette.inkSoft, wrap: true });
}

/** Left-aligned lines that take the rest of a row. */
export function lines(...items: Item[]): Item {
  return grow(slot => column(slot, { height: 0, gap: 6, align: 'start' }, items));
}

/** The small button at the end of a row. */
export function rowButton(caption: string, name: string, action: () => void): Build {
  return slot => button(slot, caption, action, { name, width: 140, size: 30 });
}

/** The button at the foot of a popup that leads back. */
export function backButton(caption: string, action: () => void): Build {
  return slot => button(slot, caption, action, { name: 'Back', kind: 'plain', width: 360 });
}

/** Buttons of equal width that fill a line. */
export function actionRow(actions: readonly (readonly [caption: string, run: () => void])[]): Build {
  return parent =>
    row(
      parent,
      { gap: 16 },
      actions.map(([caption, run]) => grow(slot => button(slot, caption, run, { kind: 'plain', size: 32 }))),
    );
}

/** Rows that share the room of a `grow` slot, as high as if there were `places` of them. */
export function evenRows(parent: GameNode, places: number, rows: readonly Build[]): void {
  const rowHeight = (parent.height + ROW_GAP) / places - ROW_GAP;
  column(
    parent,
    { gap: ROW_GAP },
    rows.map(build => fixed(rowHeight, build)),
  );
}

/** One page of a list, and the buttons that turn it. */
export function pagedRows<Entry>(list: PagedRows<Entry>): Item[] {
  const { entries, perPage, emptyText = '' } = list;
  const pageCount = Math.max(1, Math.ceil(entries.length / perPage));
  const page = clamp(list.page, 0, pageCount - 1);
  const rows = entries
    .slice(page * perPage, (page + 1) * perPage)
    .map(entry => (slot: GameNode) => list.draw(slot, entry));
  return [
    grow(rows.length > 0 ? slot => evenRows(slot, perPage, rows) : slot => emptyNote(slot, emptyText)),
    slot => pager(slot, page, pageCount, list.turnTo),
  ];
}
