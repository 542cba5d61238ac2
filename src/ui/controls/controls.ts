/*
 * Builds tabs, a toggle, a slider, a progress bar and a checkbox, each as a node added to `parent`
 * plus functions that share its state through a closure. A tap or drag changes the state first,
 * then redraws, and only then calls the screen's callback. The returned `set` and `show` functions
 * redraw without that callback, so a screen can push a value in without hearing it back. Sizes
 * missing from `place` fall back to defaults that differ from control to control.
 */
import { GameNode, Graphics, type PointerInput } from '../../engine';
import type { Place } from '../layout/Place';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { type PlateName, plate, setPlate } from '../pieces/plate';
import { text } from '../text';
import { sinkWhilePressed } from './button';
import { FINGER_HEIGHT, onTap } from './tap';

export interface TabItem<Id extends string> {
  id: Id;
  label: string;
}

export interface Tabs<Id extends string> {
  readonly node: GameNode;
  /** Shows another tab as chosen without telling the screen. */
  show(id: Id): void;
}

/** Grounds of the chosen tab and of the others. */
const TAB_LOOKS = {
  ink: { chosen: 'dark', other: 'light' },
  paper: { chosen: 'light', other: 'dark' },
  jade: { chosen: 'action', other: 'dark' },
} as const satisfies Record<string, { chosen: PlateName; other: PlateName }>;

export type TabLook = keyof typeof TAB_LOOKS;

/** A row of tabs of equal width; tapping the chosen one does nothing. */
export function tabs<Id extends string>(
  parent: GameNode,
  items: readonly TabItem<Id>[],
  chosen: Id,
  choose: (id: Id) => void,
  place: Place & { gap?: number; size?: number; look?: TabLook } = {},
): Tabs<Id> {
  const { width = 800, height = 72, gap = 10, size = 30, look = 'ink' } = place;
  const node = parent.addChild(new GameNode('Tabs')).setPosition(place.x ?? 0, place.y ?? 0);
  node.setSize(width, height);
  // The gaps lie only between tabs, so there is one fewer than there are tabs. Three tabs in 800
  // with a gap of 10 are (800 - 20) / 3 = 260 wide, with their centres at -270, 0 and 270.
  const tabWidth = (width - gap * (items.length - 1)) / items.length;
  let current: Id = chosen;
  const cells = items.map((item, index) => {
    const cell = node.addChild(new GameNode(`Tab_${item.id}`));
    cell.setPosition(-width / 2 + tabWidth / 2 + index * (tabWidth + gap), 0);
    // The cell may be taller than its plate: a row 72 high still gets cells of `FINGER_HEIGHT` to
    // tap.
    cell.setSize(tabWidth, Math.max(height, FINGER_HEIGHT));
    const ground = plate(cell, 'light', tabWidth, height);
    const label = text(cell, item.label, { size, width: tabWidth - 20, bold: true });
    onTap(cell, () => {
      if (item.id === current) return;
      // The new tab is marked before the screen hears of it, so if `choose` calls `show` with
      // another id, that later call decides what stays marked.
      show(item.id);
      choose(item.id);
    });
    return { id: item.id, ground, label };
  });
  const show = (id: Id) => {
    current = id;
    for (const cell of cells) {
      const ground = TAB_LOOKS[look][cell.id === id ? 'chosen' : 'other'];
      setPlate(cell.ground, ground, tabWidth, height);
      // The label follows the plate, not the choice, because a chosen tab is light in one look and
      // dark in another.
      cell.label.color = ground === 'light' ? palette.ink : palette.parchment;
    }
  };
  // Needed for the first drawing: until now each plate is light and no label has its colour. It
  // doesn't call `choose`.
  show(chosen);
  return { node, show };
}

export interface Toggle {
  readonly node: GameNode;
  set(on: boolean): void;
}

export interface Switch extends Toggle {
  /** One that can't be used looks spent and keeps its state. */
  setEnabled(enabled: boolean): void;
}

/** A switch with its knob; tells the screen what it has become. */
export function toggle(
  parent: GameNode,
  on: boolean,
  change: (on: boolean) => void,
  place: Place = {},
): Switch {
  const { width = 108, height = 56 } = place;
  const node = parent.addChild(new GameNode('Toggle')).setPosition(place.x ?? 0, place.y ?? 0);
  node.setSize(width, Math.max(height, FINGER_HEIGHT));
  const drawing = shape(node, () => {});
  let state = on;
  let usable = true;
  const draw = () => {
    const radius = height / 2;
    // The old shapes are cleared first, or each redraw would add to them. At 108 by 56 the radius
    // is 28, so the knob sits at 26 on either side of the middle and its radius of 22 leaves a rim
    // of 6.
    drawing
      .clear()
      .roundRect(-width / 2, -radius, width, height, radius)
      .fill(state ? palette.jade : palette.inkFaint, state ? 1 : 0.55)
      .stroke(palette.gold, 2)
      .circle((state ? 1 : -1) * (width / 2 - radius), 0, radius - 6)
      .fill(palette.paper)
      .stroke(palette.bark, 1.5, 0.5);
  };
  draw();
  onTap(node, () => {
    // Only taps are refused while the switch is disabled; `set` still changes and redraws it.
    if (!usable) return;
    state = !state;
    draw();
    change(state);
  });
  return {
    node,
    set: value => {
      state = value;
      draw();
    },
    setEnabled: enabled => {
      usable = enabled;
      node.opacity = enabled ? 255 : 120;
    },
  };
}

export interface Slider {
  readonly node: GameNode;
  set(value: number): void;
}

/** A slider from 0 to 1; `change` hears every movement, `settled` the end of a drag. */
export function slider(
  parent: GameNode,
  value: number,
  handlers: { change: (value: number) => void; settled?: (value: number) => void },
  place: Place = {},
): Slider {
  const { width = 420, height = 14 } = place;
  const node = parent.addChild(new GameNode('Slider')).setPosition(place.x ?? 0, place.y ?? 0);
  // The node reaches 30 past each end of the bar, so the knob, with its radius of 20, stays inside
  // when the value is 0 or 1.
  node.setSize(width + 60, FINGER_HEIGHT);
  const drawing = shape(node, () => {});
  let current = value;
  const draw = () => {
    const knob = -width / 2 + width * current;
    drawing
      .clear()
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(palette.inkFaint, 0.5);
    // The filled part is never narrower than the bar is high, which keeps its ends round. At 420
    // by 14 a value of 0.01 would give 4.2 and is drawn 14 wide; near zero it is left out, or an
    // empty slider would show that stub.
    if (current > 0.001) {
      drawing
        .roundRect(-width / 2, -height / 2, Math.max(height, width * current), height, height / 2)
        .fill(palette.jade);
    }
    drawing.circle(knob, 0, 20).fill(palette.paper).stroke(palette.gold, 4);
  };
  const follow = (event: PointerInput) => {
    event.stop();
    const x = node.toLocal(event.x, event.y).x;
    // The bar is centred on the node, so half its width is added before dividing. With a width of
    // 420, x = 105 gives 315 / 420 = 0.75, and a finger beyond either end gives 0 or 1.
    current = Math.min(1, Math.max(0, (x + width / 2) / width));
    draw();
    handlers.change(current);
  };
  draw();
  node.on('pressStart', follow);
  node.on('pressMove', follow);
  node.on('pressEnd', () => handlers.settled?.(current));
  // A cancelled press keeps the value it reached and settles it like a normal release, since
  // `change` has already reported it.
  node.on('pressCancel', () => handlers.settled?.(current));
  return {
    node,
    set: next => {
      // Stored as given, without the clamping that a drag gets, so the caller must pass 0 to 1.
      current = next;
      draw();
    },
  };
}

export interface ProgressBar {
  readonly node: GameNode;
  set(fraction: number): void;
}

export function progressBar(
  parent: GameNode,
  fraction: number,
  place: Place & { color?: number } = {},
): ProgressBar {
  const { width = 400, height = 18, color = palette.jade } = place;
  const node = parent.addChild(new GameNode('ProgressBar')).setPosition(place.x ?? 0, place.y ?? 0);
  node.setSize(width, height);
  const drawing = node.addComponent(Graphics);
  // NaN equals nothing, not even itself, so the first `set` can't be skipped as unchanged.
  let shown = Number.NaN;
  const set = (value: number) => {
    const next = Math.min(1, Math.max(0, value));
    // Compared after clamping: going from 1 to 1.3 redraws nothing.
    if (next === shown) return;
    shown = next;
    drawing
      .clear()
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(palette.bark, 0.22);
    if (next > 0) {
      drawing
        .roundRect(-width / 2, -height / 2, Math.max(height, width * next), height, height / 2)
        .fill(color);
    }
    // The outline comes last so that the filled part doesn't cover it.
    drawing.roundRect(-width / 2, -height / 2, width, height, height / 2).stroke(palette.gold, 2, 0.8);
  };
  set(fraction);
  return { node, set };
}

/** A checkbox with its caption; the whole line takes the tap. */
export function checkbox(
  parent: GameNode,
  caption: string,
  on: boolean,
  change: (on: boolean) => void,
  place: Place & { size?: number } = {},
): Toggle {
  const { width = 220, height = 64, size = 28 } = place;
  const node = parent.addChild(new GameNode('Checkbox')).setPosition(place.x ?? 0, place.y ?? 0);
  node.setSize(width, Math.max(height, FINGER_HEIGHT));
  const side = 38;
  const box = size / 28;
  // The box is drawn 38 wide and scaled with the text size, so its offsets scale too. At the
  // defaults its centre is at -110 + 23 = -87, which leaves 4 free at the left, and the caption
  // starts at -54, 14 past the box.
  const left = -width / 2 + (side / 2 + 4) * box;
  const drawing = shape(node, () => {}, left);
  drawing.node.setScale(box);
  const textLeft = left + (side / 2 + 14) * box;
  text(node, caption, { x: textLeft, width: width / 2 - textLeft, align: 'left', size });
  let state = on;
  const draw = () => {
    drawing
      .clear()
      .roundRect(-side / 2, -side / 2, side, side, 6)
      .fill(palette.paper)
      .stroke(palette.gold, 3);
    if (state) drawing.moveTo(-11, 1).lineTo(-3, -9).lineTo(13, 12).stroke(palette.cinnabar, 6);
  };
  draw();
  onTap(node, () => {
    state = !state;
    draw();
    change(state);
  });
  sinkWhilePressed(node);
  return {
    node,
    set: value => {
      state = value;
      draw();
    },
  };
}
