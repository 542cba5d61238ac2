/*
 * Puts a row of tabs into a masked window that scrolls sideways. A tap on a tab slides it fully
 * into view, and an arrow turns the row by almost a window. Each scroll runs `showArrows`, which
 * derives from the offset alone which arrows are shown and how far the tabs at the edges fade.
 */
import { clamp } from '../../base/rounding';
import { GameNode, Mask } from '../../engine';
import { addPiece, slotWidth } from '../layout/Slot';
import { LightBounceScrollView } from '../lists/LightBounceScrollView';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { carryOver } from '../rebuild';
import { BUTTON_HEIGHT } from './button';
import { type TabItem, type Tabs, tabs } from './tabs';
import { onTap } from './tap';

const TAB_WIDTH = 150;
const GAP = 12;
/** Room for the plates' shadows. */
const SHADOW_ROOM = 12;
/** Room at each end for a scroll arrow. */
const ARROW_ROOM = 56;
const ARROW_RADIUS = 22;
const SLIDE_SECONDS = 0.2;
/** A partly hidden tab fades: it is invisible when the share `from` is in view, and opaque at `to`. */
const FADE = { from: 0.2, to: 0.75 };

/** Tabs that scroll sideways, with an arrow at each end that has more. */
export function tabStrip<Id extends string>(
  parent: GameNode,
  items: readonly TabItem<Id>[],
  chosen: Id,
  choose: (id: Id) => void,
): Tabs<Id> {
  const width = slotWidth(parent, 800);
  const rowWidth = items.length * (TAB_WIDTH + GAP) - GAP;
  const node = addPiece(parent, 'TabStrip', {}, width, BUTTON_HEIGHT);
  const windowHeight = BUTTON_HEIGHT + 2 * SHADOW_ROOM;
  const window = node.addChild(new GameNode('Window')).setSize(width, windowHeight);
  window.addComponent(Mask);
  const content = window.addChild(new GameNode('Content')).setAnchor(0, 0.5);
  // A row narrower than the window is centred: three tabs are 474 wide and start at -237. A wider
  // one starts at the window's left edge.
  content.setPosition(-Math.min(width, rowWidth) / 2, 0).setSize(rowWidth, windowHeight);
  const view = window.addComponent(LightBounceScrollView);
  view.content = content;
  view.horizontal = true;
  view.vertical = false;

  const showWhole = (id: Id, seconds: number) => {
    const left = items.findIndex(item => item.id === id) * (TAB_WIDTH + GAP);
    const offset = view.getOffset().x;
    // The smallest move that shows the tab clear of both arrows. In a window of 800, the tab at
    // index 6 starts at 972, so from offset 0 it moves to 972 + 150 + 56 - 800 = 378; a tab
    // already clear keeps the offset.
    const nearest = Math.max(left + TAB_WIDTH + ARROW_ROOM - width, Math.min(left - ARROW_ROOM, offset));
    if (nearest !== offset) view.scrollTo({ x: nearest }, seconds);
  };
  const row = tabs(
    content,
    items,
    chosen,
    id => {
      // The slide starts before `choose`, so if that rebuilds the screen, the motion handed over
      // already includes it.
      showWhole(id, SLIDE_SECONDS);
      choose(id);
    },
    { x: rowWidth / 2, width: rowWidth, height: BUTTON_HEIGHT, gap: GAP },
  );

  const turn = (side: number) => {
    view.scrollTo({ x: view.getOffset().x + side * (width - 2 * ARROW_ROOM) }, SLIDE_SECONDS);
  };
  const back = arrow(node, -1, width, turn);
  const on = arrow(node, 1, width, turn);
  const showArrows = () => {
    const { x } = view.getOffset();
    // The margin of 1 keeps an arrow from showing for a tiny remainder of the scroll.
    back.active = x > 1;
    on.active = x < view.getMaxOffset().x - 1;
    const left = x + (back.active ? ARROW_ROOM : 0);
    const right = x + width - (on.active ? ARROW_ROOM : 0);
    // Relies on the row's children being the tabs alone, in the order of `items`.
    for (const [index, tab] of row.node.children.entries()) {
      const start = index * (TAB_WIDTH + GAP);
      // The share of the tab that no arrow or edge hides; it is negative for a tab wholly outside.
      // A share of 0.5 gives (0.5 - 0.2) / 0.55, an opacity of about 139.
      const share = (Math.min(right, start + TAB_WIDTH) - Math.max(left, start)) / TAB_WIDTH;
      tab.opacity = 255 * clamp((share - FADE.from) / (FADE.to - FADE.from), 0, 1);
    }
  };
  const motion = carryOver(window, 'scroll', () => view.getMotion());
  // After a rebuild the scroll goes on where it was; only a first build jumps to the chosen tab.
  if (motion) view.resume(motion);
  else showWhole(chosen, 0);
  window.on('scrolling', showArrows);
  showArrows();
  return row;
}

function arrow(parent: GameNode, side: 1 | -1, width: number, turn: (side: number) => void): GameNode {
  const node = parent.addChild(new GameNode(side > 0 ? 'MoreTabs' : 'EarlierTabs'));
  node.setPosition((side * (width - ARROW_ROOM)) / 2 + side * 6, 0).setSize(ARROW_ROOM, BUTTON_HEIGHT);
  shape(node, drawing =>
    drawing
      .circle(0, 0, ARROW_RADIUS)
      .fill(palette.paper)
      .stroke(palette.gold, 3)
      .moveTo(-4 * side, 10)
      .lineTo(6 * side, 0)
      .lineTo(-4 * side, -10)
      .stroke(palette.accent, 4),
  );
  onTap(node, () => turn(side));
  return node;
}
