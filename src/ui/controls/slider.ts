/*
 * Draws a bar with a knob and turns presses and moves on it into a value from 0 to 1. Both the
 * drag and `set` store the value in `current` and redraw from it, but only the drag calls the
 * handlers.
 */
import { clamp } from '../../base/rounding';
import type { GameNode, PointerInput } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { FINGER_HEIGHT } from './tap';

const KNOB_RADIUS = 20;

export interface Slider {
  readonly node: GameNode;
  set(value: number): void;
}

/** A slider from 0 to 1; `change` is called on every movement, `settled` at the end of a drag. */
export function slider(
  parent: GameNode,
  value: number,
  handlers: { change: (value: number) => void; settled?: (value: number) => void },
  place: Place = {},
): Slider {
  // A given `width` is that of the bar alone, and the node adds a knob's radius at each end.
  // Without it, the bar is shortened so that the whole fits the slot: 460 leaves a bar of 420.
  const { width = slotWidth(parent, 460) - 2 * KNOB_RADIUS, height = 14 } = place;
  const node = addPiece(parent, 'Slider', place, width + 2 * KNOB_RADIUS, 2 * KNOB_RADIUS);
  node.minTapWidth = width + FINGER_HEIGHT;
  node.minTapHeight = FINGER_HEIGHT;
  const drawing = shape(node, () => {});
  let current = value;
  const draw = () => {
    const knob = -width / 2 + width * current;
    drawing
      .clear()
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(palette.inkFaint, 0.5);
    if (current > 0.001) {
      drawing
        .roundRect(-width / 2, -height / 2, Math.max(height, width * current), height, height / 2)
        .fill(palette.jade);
    }
    drawing.circle(knob, 0, KNOB_RADIUS).fill(palette.paper).stroke(palette.gold, 4);
  };
  const follow = (event: PointerInput) => {
    event.stop();
    const x = node.toLocal(event.x, event.y).x;
    // With a bar of 420, x = -105 gives 105 / 420 = 0.25; a finger in the tap room beyond the ends
    // gives 0 or 1.
    current = clamp((x + width / 2) / width, 0, 1);
    draw();
    handlers.change(current);
  };
  draw();
  node.on('pressStart', follow);
  node.on('pressMove', follow);
  node.on('pressEnd', () => handlers.settled?.(current));
  node.on('pressCancel', () => handlers.settled?.(current));
  return {
    node,
    set: next => {
      current = next;
      draw();
    },
  };
}
