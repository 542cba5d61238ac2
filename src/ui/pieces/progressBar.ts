/*
 * Draws a rounded bar filled to a fraction of its width and returns a `set` that repaints it in
 * place.
 */
import { clamp } from '../../base/rounding';
import { type GameNode, Graphics } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';

export interface ProgressBar {
  readonly node: GameNode;
  set(fraction: number): void;
}

export function progressBar(
  parent: GameNode,
  fraction: number,
  place: Place & { color?: number } = {},
): ProgressBar {
  const { width = slotWidth(parent, 400), height = 18, color = palette.jade } = place;
  const node = addPiece(parent, 'ProgressBar', place, width, height);
  const drawing = node.addComponent(Graphics);
  // NaN equals nothing, so the first `set` paints even a fraction of 0.
  let shown = Number.NaN;
  const set = (value: number) => {
    const next = clamp(value, 0, 1);
    if (next === shown) return;
    shown = next;
    drawing
      .clear()
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(palette.bark, 0.22);
    // The fill is at least as wide as the bar is high, which keeps its ends round: at 200 by 18,
    // 0.05 gives 18, not 10.
    if (next > 0) {
      drawing
        .roundRect(-width / 2, -height / 2, Math.max(height, width * next), height, height / 2)
        .fill(color);
    }
    // Drawn last, so that the fill doesn't cover the outline.
    drawing.roundRect(-width / 2, -height / 2, width, height, height / 2).stroke(palette.gold, 2, 0.8);
  };
  set(fraction);
  return { node, set };
}
