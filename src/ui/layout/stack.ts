import type { GameNode } from '../../engine';
import { type Painter, shape } from '../pieces/picture';
import { type PlateName, plate } from '../pieces/plate';
import type { Place } from './Place';
import { type Align, addPiece, Slot } from './Slot';

/** Builds one thing on the screen into the slot that it is given. */
export type Build = (slot: Slot) => unknown;

/** An item with a say in its slot's size; made by `grow`, `fixed`, `spacer` and `divider`. */
export interface SizedItem {
  readonly build: Build;
  readonly grow?: number;
  readonly size?: number;
  /** Built last, when the stack knows its size across. Needs a `size`. */
  readonly stretches?: boolean;
}

/** False, null and undefined are skipped, so that `isOpen && (slot => ...)` can stand in the list. */
export type Item = Build | SizedItem | false | null | undefined;

/** One number for all sides, or by side; `x` and `y` set two sides at once. */
export type Padding = number | Partial<Record<'x' | 'y' | 'top' | 'right' | 'bottom' | 'left', number>>;

/** A side that isn't given is the parent's. Where that is 0, as in an open slot, it is the content's. */
export interface StackStyle extends Place {
  gap?: number;
  padding?: Padding;
  /** Across the stack, centred by default. Texts in a column follow it. */
  align?: Align;
  /** Along the stack, when no item grows. */
  justify?: Align | 'between';
  background?: PlateName | Painter;
  name?: string;
}

type Side = 'width' | 'height';

const SHARES: Readonly<Record<Align, number>> = { start: 0, center: 0.5, end: 1 };

/** Takes the room that the other items leave; several share it by weight. */
export function grow(build: Build, weight = 1): SizedItem {
  return { build, grow: weight };
}

/** An item with this height in a column, or this width in a row. */
export function fixed(size: number, build: Build): SizedItem {
  return { build, size };
}

/** Empty room of this size; without one, all the room that is left. */
export function spacer(size?: number): SizedItem {
  return size === undefined ? grow(() => {}) : fixed(size, () => {});
}

/** Items from top to bottom. Layout happens once: to show something else, build again. */
export function column(parent: GameNode, style: StackStyle, items: readonly Item[]): GameNode {
  return stack(parent, 'height', style, items);
}

/** Items from left to right. */
export function row(parent: GameNode, style: StackStyle, items: readonly Item[]): GameNode {
  return stack(parent, 'width', style, items);
}

function resolvePadding(padding: Padding = 0) {
  const sides = typeof padding === 'number' ? { x: padding, y: padding } : padding;
  const { x = 0, y = 0, top = y, bottom = y, left = x, right = x } = sides;
  return { top, left, width: left + right, height: top + bottom };
}

/** The box around the children that have a size, in the slot's space. Plain shapes have none. */
function measure(slot: Slot) {
  let [left, right, bottom, top] = [Infinity, -Infinity, Infinity, -Infinity];
  for (const child of slot.children) {
    const width = child.width * child.scaleX;
    const height = child.height * child.scaleY;
    if (width === 0 && height === 0) continue;
    left = Math.min(left, child.x - width * child.anchorX);
    right = Math.max(right, child.x + width * (1 - child.anchorX));
    bottom = Math.min(bottom, child.y - height * child.anchorY);
    top = Math.max(top, child.y + height * (1 - child.anchorY));
  }
  if (left > right) return { x: 0, y: 0, width: slot.width, height: slot.height };
  return { x: (left + right) / 2, y: (bottom + top) / 2, width: right - left, height: top - bottom };
}

/** Builds an item and shrinks its slot around it. A length that was set along the stack stays. */
function fill(slot: Slot, build: Build, along: Side): void {
  build(slot);
  const box = measure(slot);
  for (const child of slot.children) child.setPosition(child.x - box.x, child.y - box.y);
  const length = slot[along] || box[along];
  slot.setSize(box.width, box.height);
  slot[along] = length;
}

function stack(parent: GameNode, along: Side, style: StackStyle, items: readonly Item[]): GameNode {
  const isColumn = along === 'height';
  const across: Side = isColumn ? 'width' : 'height';
  const {
    gap = 0,
    align = 'center',
    justify = 'start',
    width = parent.width,
    height = parent.height,
  } = style;
  const node = addPiece(parent, style.name ?? (isColumn ? 'Column' : 'Row'), style, width, height);
  const padding = resolvePadding(style.padding);
  const inner = (side: Side) => Math.max(0, node[side] - padding[side]);

  // Slots are named by their place in the list, skipped items included, so that `carryOver` finds them again.
  const entries = items.flatMap((item, index) => {
    if (!item) return [];
    const sized: SizedItem = typeof item === 'function' ? { build: item } : item;
    const slot = node.addChild(new Slot(`Slot_${index}`));
    slot.align = isColumn ? align : 'start';
    slot[along] = sized.size ?? 0;
    return [{ ...sized, slot }];
  });
  const usedLength = () =>
    entries.reduce((sum, { slot }) => sum + slot[along] + gap, entries.length ? -gap : 0);
  const build = (entry: (typeof entries)[number]) => {
    entry.slot[across] = inner(across);
    fill(entry.slot, entry.build, along);
  };

  for (const entry of entries) if (!entry.grow && !entry.stretches) build(entry);
  const growing = entries.filter(entry => entry.grow);
  const weights = growing.reduce((sum, entry) => sum + entry.grow!, 0);
  const spare = Math.max(0, inner(along) - usedLength());
  for (const entry of growing) {
    entry.slot[along] = (spare * entry.grow!) / weights;
    build(entry);
  }
  node[along] ||= usedLength() + padding[along];
  node[across] ||= Math.max(0, ...entries.map(({ slot }) => slot[across])) + padding[across];
  for (const entry of entries) if (entry.stretches) build(entry);

  const free = Math.max(0, inner(along) - usedLength());
  const step = gap + (justify === 'between' ? free / Math.max(1, entries.length - 1) : 0);
  let start = justify === 'between' ? 0 : free * SHARES[justify];
  for (const { slot } of entries) {
    const inset = (inner(across) - slot[across]) * SHARES[align];
    const left = padding.left + (isColumn ? inset : start);
    const top = padding.top + (isColumn ? start : inset);
    slot.setPosition(left + (slot.width - node.width) / 2, (node.height - slot.height) / 2 - top);
    start += slot[along] + step;
  }
  if (style.background) addBackground(node, style.background);
  return node;
}

function addBackground(node: GameNode, background: PlateName | Painter): void {
  const { width, height } = node;
  const drawn =
    typeof background === 'string'
      ? plate(node, background, width, height)
      : shape(node, drawing => background(drawing, width, height));
  drawn.node.setSiblingIndex(0);
}
