/*
 * Draws a pill-shaped switch and keeps its state in a closure. A tap flips the state, redraws and
 * then reports the new value through `change`; drawing reads the state, so the state must be set
 * first.
 */
import type { GameNode } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece } from '../layout/Slot';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { onTap } from './tap';

export interface Toggle {
  readonly node: GameNode;
  set(on: boolean): void;
}

export interface Switch extends Toggle {
  /** A disabled switch is dimmed and ignores taps. */
  setEnabled(enabled: boolean): void;
}

/** An on/off switch. */
export function toggle(
  parent: GameNode,
  on: boolean,
  change: (on: boolean) => void,
  place: Place = {},
): Switch {
  const { width = 108, height = 56 } = place;
  const node = addPiece(parent, 'Toggle', place, width, height);
  const drawing = shape(node, () => {});
  let state = on;
  let usable = true;
  const draw = () => {
    // At 108 by 56 the radius is 28, so the knob has a radius of 22 and its centre sits at 26 or
    // -26.
    const radius = height / 2;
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
    if (!usable) return;
    state = !state;
    draw();
    change(state);
  });
  return {
    node,
    // Doesn't call `change`, and works on a disabled switch too, since `usable` only holds back
    // taps.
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
