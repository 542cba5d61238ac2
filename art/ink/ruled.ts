/*
 * Turns a polyline into a filled outline of slightly varying width: the segments are subdivided,
 * widened by a factor between 0.68 and 1.32, then traced and filled.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { ribbon } from '../portraits/brush';
import { type Point, trace } from './brush';
import { css, ink, type Rgb } from './palette';

/** Straight segments from point to point, with the slight unevenness of a hand-ruled line. */
export function ruled(
  ctx: SKRSContext2D,
  points: readonly Point[],
  width: number,
  alpha = 0.9,
  color: Rgb = ink,
): void {
  const way: Point[] = [];
  points.slice(1).forEach(([bx, by], i) => {
    const [ax, ay] = points[i];
    // A segment 20 long gets 3 steps; coinciding points still get one, which avoids dividing by
    // zero.
    const count = Math.max(1, Math.round(Math.hypot(bx - ax, by - ay) / 7));
    for (let k = 0; k < count; k++) way.push([ax + ((bx - ax) * k) / count, ay + ((by - ay) * k) / count]);
  });
  // Each segment omits its own end, so the last point is added here.
  way.push(points[points.length - 1]);
  // Taken from the first point, so redrawing the same line repeats its unevenness.
  const phase = points[0][0] * 1.7 + points[0][1] * 2.3;
  trace(
    ctx,
    ribbon(way, width, t => 1 + 0.2 * Math.sin(t * 9 + phase) + 0.12 * Math.sin(t * 23 + phase)),
  );
  ctx.fillStyle = css(color, alpha);
  ctx.fill();
}
