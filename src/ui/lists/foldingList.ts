/*
 * Builds a windowed list whose rows grow to make room for a drawer under the card. The map
 * `heights` is the shared state: row heights and drawer masks are both read from it, and the
 * animation writes it on every step before the list settles its rows again. A tap changes `open`,
 * updates the marks and starts that animation. Heights are kept apart from the drawn rows, so they
 * survive when a cell is forgotten and drawn again.
 */
import { GameNode, type Graphics, Mask, stopTweens, tween } from '../../engine';
import { onTap } from '../controls/tap';
import { addPiece } from '../layout/Slot';
import { palette } from '../palette';
import { drawChosenFrame } from '../pieces/chosenFrame';
import { shape } from '../pieces/picture';
import { type WindowedListStyle, windowedList } from './list';

const FOLD_SECONDS = 0.25;
const ARROW_INSET = 30;

export interface FoldingListStyle
  extends Omit<WindowedListStyle, 'rowHeight' | 'columns' | 'drawCell' | 'resizeCell' | 'forgetCell'> {
  cardHeight: number;
  /** One for all drawers, or each drawer's own. */
  drawerHeight: number | ((index: number) => number);
  /** The card whose drawer is open from the beginning. */
  open?: number | null;
  drawCard: (card: GameNode, index: number) => void;
  /** Fills a node of the open drawer's size. */
  drawDrawer: (drawer: GameNode, index: number) => void;
  /** Called with the index of the opened drawer, or with null when it was closed. */
  onToggled?: (index: number | null, card: GameNode) => void;
}

interface Row {
  readonly card: GameNode;
  readonly mark: Graphics;
  readonly arrow: Graphics;
  drawer: GameNode | null;
}

/** Cards that unfold a drawer when they are tapped, one at a time, however many there are. */
export function foldingList(parent: GameNode, style: FoldingListStyle): void {
  const { width: cardWidth = parent.width, cardHeight, drawerHeight } = style;
  const getDrawerHeight = typeof drawerHeight === 'number' ? () => drawerHeight : drawerHeight;
  // Null for a card that has no cell at the moment, so code that may meet such a row has to check.
  const rows = new Array<Row | null>(style.count).fill(null);
  /** The current heights of the drawers that are not shut. */
  const heights = new Map<number, number>();
  let open = style.open ?? null;
  if (open !== null) heights.set(open, getDrawerHeight(open));

  const showState = (index: number) => {
    const row = rows[index];
    if (!row) return;
    const isOpen = index === open;
    row.mark.clear();
    if (isOpen) drawChosenFrame(row.mark, cardWidth, cardHeight);
    row.arrow.node.angle = isOpen ? 180 : 0;
  };
  // Runs when a cell is drawn and when it is resized. The card hangs from the cell's top edge, so
  // it stays put there while the cell grows downwards.
  const placeParts = (cell: GameNode, index: number) => {
    const row = rows[index]!;
    const top = cell.height / 2;
    row.card.setPosition(0, top - cardHeight / 2);
    const height = heights.get(index) ?? 0;
    // The drawer is built when it first has a height, so cards that stay shut never call
    // `drawDrawer`.
    if (height > 0 && !row.drawer) {
      row.drawer = cell.addChild(new GameNode('Drawer')).setAnchor(0.5, 1);
      row.drawer.addComponent(Mask);
      row.drawer.setSize(cardWidth, height);
      const fullHeight = getDrawerHeight(index);
      // The content has its full height from the start and hangs from the drawer's top edge; the
      // growing mask uncovers it without a new layout.
      const paper = addPiece(row.drawer, 'DrawerContent', { y: -fullHeight / 2 }, cardWidth, fullHeight);
      style.drawDrawer(paper, index);
    }
    if (!row.drawer) return;
    // A shut drawer is hidden and kept, so opening it again reuses its content.
    row.drawer.active = height > 0;
    row.drawer.setPosition(0, top - cardHeight).setSize(cardWidth, height);
  };
  const toggle = (index: number) => {
    const before = open;
    open = open === index ? null : index;
    // The card that was open may have scrolled out of the window; `showState` then does nothing.
    if (before !== null) showState(before);
    showState(index);
    style.onToggled?.(open, rows[index]!.card);
    fold();
  };
  const drawCell = (cell: GameNode, index: number) => {
    const card = cell.addChild(new GameNode('Card')).setSize(cardWidth, cardHeight);
    style.drawCard(card, index);
    const arrow = shape(
      card,
      drawing => drawing.polygon([-12, 7, 12, 7, 0, -9]).fill(palette.accent),
      cardWidth / 2 - ARROW_INSET,
    );
    const mark = shape(card, () => {}, 0, 0, 'OpenMark');
    rows[index] = { card, mark, arrow, drawer: null };
    showState(index);
    placeParts(cell, index);
    onTap(card, () => toggle(index));
  };

  const list = windowedList(parent, {
    ...style,
    rowHeight: index => cardHeight + (heights.get(index) ?? 0),
    drawCell,
    resizeCell: placeParts,
    forgetCell: index => {
      rows[index] = null;
    },
  });

  /** Animates from the current heights, so that a tap during the animation reverses it smoothly. */
  const fold = () => {
    stopTweens(movement);
    from = new Map(heights);
    // A newly opened drawer isn't in `heights` yet and would be left out of the animation without
    // a start of 0.
    if (open !== null && !from.has(open)) from.set(open, 0);
    movement.share = 0;
    tween(movement).to(FOLD_SECONDS, { share: 1 }).start();
  };
  let from = new Map<number, number>();
  let share = 0;
  const movement = {
    get isValid() {
      return list.node.isValid;
    },
    get share() {
      return share;
    },
    set share(next: number) {
      share = next;
      for (const [index, start] of from) {
        // A drawer caught at 120 while closing goes to 60 at half the share; one opening from 0 to
        // 300 is then at 150.
        const height = start + ((index === open ? getDrawerHeight(index) : 0) - start) * share;
        if (height > 0) heights.set(index, height);
        else heights.delete(index);
      }
      // The rows must take their new heights before the open one is scrolled into view.
      list.settleRows();
      if (open !== null) list.reveal(open);
    },
  };
}
