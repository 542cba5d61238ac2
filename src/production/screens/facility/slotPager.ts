import { clamp } from '../../../base/rounding';
import { Component, type GameNode, Input, Mask, tween } from '../../../engine';
import {
  addPiece,
  BUTTON_HEIGHT,
  carryOver,
  column,
  fixed,
  type Item,
  onTap,
  palette,
  row,
  text,
} from '../../../ui';

const CARDS_PER_PAGE = 3;
const CARD_GAP = 10;
/** The cards give way in a low panel. */
const CARD_HEIGHT = { least: 240, most: 340, belowPanel: 1283 };
const SLIDE_SECONDS = 0.24;
const SWIPE_DISTANCE = 30;
const DIMMED_OPACITY = 60;

export interface SlotPagerStyle {
  readonly panel: GameNode;
  readonly count: number;
  /** Fills an empty node of the card's size. */
  drawCard(card: GameNode, index: number): void;
  /** To the right of the arrows and dots. */
  readonly trailing?: readonly Item[];
  /** The pager opens on the page of this card. */
  readonly selectedIndex: number;
  /** Whether every rebuild turns back to the selected card, if that is beyond the first page. */
  readonly followsSelection?: boolean;
}

/** Notices that the panel was closed, after which it opens on the page of the selected card again. */
class ClosingWatch extends Component {
  wasClosed = false;

  protected override onDisable(): void {
    this.wasClosed = true;
  }
}

/** Turns a sideways drag that starts on the node or on one of its cards into a step of -1 or 1. */
function onSwipe(node: GameNode, turn: (step: number) => void): void {
  node.on(
    'pressMove',
    ({ id, x, y, startX, startY, taken }) => {
      const distance = Math.abs(x - startX);
      if (taken || distance < SWIPE_DISTANCE || distance <= Math.abs(y - startY)) return;
      Input.takeOver(id, node);
      turn(x < startX ? 1 : -1);
    },
    { capture: true },
  );
}

/** Pages of three cards, turned by arrows or by swiping. The page survives a rebuild while the panel is open. */
export function slotPager(parent: GameNode, style: SlotPagerStyle): GameNode {
  const { panel, count, drawCard, trailing = [], selectedIndex, followsSelection } = style;
  const { width } = parent;
  const pageCount = Math.ceil(count / CARDS_PER_PAGE);
  const cardWidth = (width + CARD_GAP) / CARDS_PER_PAGE - CARD_GAP;
  const cardHeight = clamp(panel.height - CARD_HEIGHT.belowPanel, CARD_HEIGHT.least, CARD_HEIGHT.most);
  const navigationUpdates: (() => void)[] = [];
  let viewport: GameNode;
  let pageIndex = 0;

  const addPage = (x: number) => {
    const page = addPiece(viewport, `SlotPage_${pageIndex + 1}`, { x }, width, cardHeight);
    const first = pageIndex * CARDS_PER_PAGE;
    const last = Math.min(count, first + CARDS_PER_PAGE) - 1;
    for (let index = first; index <= last; index++) {
      const x = (index - (first + last) / 2) * (cardWidth + CARD_GAP);
      drawCard(addPiece(page, `SlotCard_${index + 1}`, { x }, cardWidth, cardHeight), index);
    }
    return page;
  };
  const canTurn = (step: number) => pageIndex + step >= 0 && pageIndex + step < pageCount;
  const turn = (step: number) => {
    const [leaving, stillSliding] = viewport.children;
    if (stillSliding || !canTurn(step)) return;
    pageIndex += step;
    const distance = step * (width + CARD_GAP);
    tween(addPage(distance)).to(SLIDE_SECONDS, { x: 0 }, 'quadOut').start();
    tween(leaving)
      .to(SLIDE_SECONDS, { x: -distance }, 'quadOut')
      .call(() => leaving.destroy())
      .start();
    for (const update of navigationUpdates) update();
  };
  const keepCurrent = (update: () => void) => {
    navigationUpdates.push(update);
    update();
  };
  const arrow = (name: string, sign: string, step: number) =>
    fixed(56, slot => {
      const { node } = text(slot, sign, { name, style: 'heading', align: 'center', color: palette.accent });
      onTap(node, () => turn(step));
      keepCurrent(() => (node.opacity = canTurn(step) ? 255 : DIMMED_OPACITY));
    });
  const dots = (slot: GameNode) => {
    const label = text(slot, '', { style: 'caption', align: 'center', color: palette.accent });
    const getDot = (_: unknown, index: number) => (index === pageIndex ? '●' : '○');
    keepCurrent(() => (label.text = Array.from({ length: pageCount }, getDot).join('  ')));
  };

  return column(parent, { name: 'SlotPager', gap: 8 }, [
    slot => {
      viewport = addPiece(slot, 'SlotPageViewport', {}, width, cardHeight);
      viewport.addComponent(Mask);
      const watch = viewport.addComponent(ClosingWatch);
      const selectedPage = Math.floor(selectedIndex / CARDS_PER_PAGE);
      const previousPage = carryOver(viewport, 'page', () => (watch.wasClosed ? undefined : pageIndex));
      pageIndex = (followsSelection && selectedPage) || (previousPage ?? selectedPage);
      onSwipe(viewport, turn);
      addPage(0);
    },
    slot =>
      row(slot, { height: BUTTON_HEIGHT, gap: 10, justify: 'center' }, [
        arrow('PreviousSlots', '〈', -1),
        fixed(200, dots),
        arrow('NextSlots', '〉', 1),
        ...trailing,
      ]),
  ]);
}
