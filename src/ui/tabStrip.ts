/*
 * Lays a row of tabs into a masked scroll view and covers its ends with fading veils. Choosing a
 * tab first slides the row until that tab is clear of both veils, then passes the choice to the
 * caller. The veils follow the scroll offset, which is read again at each scrolling event.
 */
import { GameNode, Mask } from '../engine';
import { type TabItem, type TabLook, type Tabs, tabs } from './controls';
import { LightBounceScrollView } from './LightBounceScrollView';
import { palette } from './palette';
import { shape } from './picture';

/** The plates' shadows reach that far beyond them. */
const SHADOW_ROOM = 12;
const VEIL_WIDTH = 64;
const VEIL_STEPS = 16;
const SLIDE_SECONDS = 0.2;
/** As the paper of a painted page comes out in its middle. */
const PAGE_COLOR = 0xf3ebd7;

export interface TabStripStyle {
  x?: number;
  y?: number;
  width: number;
  height?: number;
  tabWidth?: number;
  gap?: number;
  size?: number;
  look?: TabLook;
}

/** Tabs that need more room than there is: the row scrolls sideways, and its ends fade where it goes on. */
export function tabStrip<Id extends string>(
  parent: GameNode,
  items: readonly TabItem<Id>[],
  chosen: Id,
  choose: (id: Id) => void,
  style: TabStripStyle,
): Tabs<Id> {
  const { width, height = 68, tabWidth = 150, gap = 12, size, look } = style;
  const rowWidth = items.length * (tabWidth + gap) - gap;
  const node = parent.addChild(new GameNode('TabStrip')).setPosition(style.x ?? 0, style.y ?? 0);
  node.setSize(width, height + 2 * SHADOW_ROOM);
  const window = node.addChild(new GameNode('Window')).setSize(width, height + 2 * SHADOW_ROOM);
  window.addComponent(Mask);
  const content = window.addChild(new GameNode('Content')).setAnchor(0, 0.5);
  // A long row starts at the left end and a short one is centred: at width 600, a row of 1284
  // starts at -300, one of 312 at -156.
  content.setPosition(-Math.min(width, rowWidth) / 2, 0).setSize(rowWidth, height);
  const view = window.addComponent(LightBounceScrollView);
  view.content = content;
  view.horizontal = true;
  view.vertical = false;

  const showWhole = (id: Id) => {
    const left = items.findIndex(item => item.id === id) * (tabWidth + gap);
    const offset = view.getOffset().x;
    // Moves no further than needed. At width 600, the sixth tab of default size has `left` 810 and
    // allows offsets from 424 to 746, so from 0 the row slides to 424.
    const nearest = Math.max(left + tabWidth + VEIL_WIDTH - width, Math.min(left - VEIL_WIDTH, offset));
    if (nearest !== offset) view.scrollTo({ x: nearest }, SLIDE_SECONDS);
  };
  const row = tabs(
    content,
    items,
    chosen,
    id => {
      showWhole(id);
      choose(id);
    },
    { x: rowWidth / 2, width: rowWidth, height, gap, size, look },
  );

  // Children of `node` rather than of the window, so they neither scroll nor get masked.
  const left = drawVeil(node, -1, width, height);
  const right = drawVeil(node, 1, width, height);
  const showVeils = () => {
    const { x } = view.getOffset();
    left.active = x > 1;
    right.active = x < view.getMaxOffset().x - 1;
  };
  window.on('scrolling', showVeils);
  // Sets the veils before any scrolling event has come.
  showVeils();
  return row;
}

/** Paper that thickens towards the end of the strip, with an arrow on it; taps go through it. */
function drawVeil(parent: GameNode, side: 1 | -1, width: number, height: number): GameNode {
  const step = VEIL_WIDTH / VEIL_STEPS;
  const veil = shape(
    parent,
    drawing => {
      for (let index = 0; index < VEIL_STEPS; index++) {
        // The left edge of a strip 4 wide, hence the half step back: the first one starts at 0 on
        // the right side, at -4 on the left.
        const x = side * (index + 0.5) * step - step / 2;
        drawing
          .rect(x, -height / 2 - SHADOW_ROOM, step, height + 2 * SHADOW_ROOM)
          .fill(PAGE_COLOR, (index + 1) / VEIL_STEPS);
      }
      const tip = side * (VEIL_WIDTH - 8);
      drawing
        .moveTo(tip - side * 12, 14)
        .lineTo(tip, 0)
        .lineTo(tip - side * 12, -14)
        .stroke(palette.gold, 5);
    },
    side * (width / 2 - VEIL_WIDTH),
  );
  return veil.node;
}
