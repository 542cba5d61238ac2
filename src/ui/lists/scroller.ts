import { GameNode, Mask } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece } from '../layout/Slot';
import { column, type Item, row, type StackStyle } from '../layout/stack';
import { carryOver } from '../rebuild';
import { LightBounceScrollView } from './LightBounceScrollView';
import { scrollRail } from './scrollRail';

/** The clip is this much wider on each side, for frames that reach beyond their cards. */
const BLEED = 5;
/** The rail hangs in the margin beside the content, so that the content lines up with what is above it. */
const RAIL_OFFSET = 12;

/** A side that isn't given is the parent's, so in a column a scroller belongs in `grow` or `fixed`. */
export interface ScrollerStyle extends Place {
  /** The scroll position survives a rebuild unless one of these values has changed: the tab, the filters. */
  resetOn?: readonly unknown[];
}

export interface Scroller {
  /** The clipping node, which emits the scroll events. */
  readonly node: GameNode;
  readonly view: LightBounceScrollView;
  /** Its origin is the middle of its top edge, so children have negative y. */
  readonly content: GameNode;
  /** The content is never lower than the viewport. */
  setContentHeight(height: number): void;
}

/** A vertical viewport with its rail: the base of `scrollColumn` and `windowedList`. */
export function scroller(parent: GameNode, style: ScrollerStyle): Scroller {
  const { width = parent.width, height = parent.height, resetOn = [] } = style;
  const area = addPiece(parent, 'ScrollArea', style, width, height);
  const node = addPiece(area, 'Scroller', {}, width + 2 * BLEED, height);
  node.addComponent(Mask);
  const content = node.addChild(new GameNode('Content')).setAnchor(0.5, 1);
  content.setPosition(0, height / 2).setSize(width, height);
  const view = node.addComponent(LightBounceScrollView);
  view.content = content;
  const fitRail = scrollRail(area, view, width / 2 + RAIL_OFFSET);

  const before = carryOver(node, 'scroll', () => ({ resetOn, motion: view.getMotion() }));
  let motion = resetOn.every((value, index) => value === before?.resetOn[index]) ? before?.motion : undefined;
  return {
    node,
    view,
    content,
    setContentHeight: contentHeight => {
      content.height = Math.max(contentHeight, height);
      if (motion) view.resume(motion);
      motion = undefined;
      fitRail();
    },
  };
}

/** A column that scrolls when its items are higher than the room it has. `justify: 'center'` centres a shorter one. */
export function scrollColumn(
  parent: GameNode,
  style: ScrollerStyle & StackStyle,
  items: readonly Item[],
): Scroller {
  const made = scroller(parent, style);
  const { content } = made;
  const stack = column(content, { ...style, x: 0, y: 0, width: content.width, height: 0 }, items);
  made.setContentHeight(stack.height);
  stack.y = -(style.justify === 'center' ? content.height : stack.height) / 2;
  return made;
}

/** A row that scrolls sideways when its items are wider than the room it has. */
export function scrollRow(
  parent: GameNode,
  style: StackStyle,
  items: readonly Item[],
): LightBounceScrollView {
  const { width = parent.width, height = parent.height } = style;
  const node = addPiece(parent, 'SidewaysScroller', style, width, height);
  node.addComponent(Mask);
  const content = node
    .addChild(new GameNode('Content'))
    .setAnchor(0, 0.5)
    .setPosition(-width / 2, 0);
  const stack = row(content, { ...style, x: 0, y: 0, width: 0, height }, items);
  stack.x = stack.width / 2;
  content.setSize(Math.max(width, stack.width), height);
  const view = node.addComponent(LightBounceScrollView);
  view.content = content;
  view.horizontal = true;
  view.vertical = false;
  const motion = carryOver(node, 'scroll', () => view.getMotion());
  if (motion) view.resume(motion);
  return view;
}
