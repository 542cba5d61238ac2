/*
 * Lays steps along a curved centre line and hands back painters for short runs of them, so that
 * other scenery can be painted between the runs. Positions, risers and wear are worked out once,
 * when `stairway` is called; the painters only read them. The way has to run from bottom to top,
 * because the order of the steps decides which edge is left, how high the risers are and what
 * overlaps what.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { type Point, spline, trace } from './brush';
import { seeded } from './noise';
import { css, darker, ink, lighter, mix, type Rgb } from './palette';

/** Height on the picture per unit of depth. */
const TILT = 0.4;
/** Height on the picture per unit of depth along a flight of steps, including its rise. */
const CLIMB = 0.95;

export interface StairwayStyle {
  /** The centre line, from bottom to top. */
  way: readonly Point[];
  /** Width in pixels at height `y` of the picture. */
  width: (y: number) => number;
  stone: Rgb;
  air: Rgb;
  veil: (y: number) => number;
  seed: string;
}

/** A section of the stairway, to be depth-sorted with the rest of the scene. */
export interface Flight {
  y: number;
  paint: (ctx: SKRSContext2D) => void;
}

interface Step {
  left: Point;
  right: Point;
  /** Height of the riser under the front edge. */
  rise: number;
  scale: number;
}

function layOut({ way, width }: StairwayStyle): Step[] {
  const line = spline(way, 1.5);
  const steps: Step[] = [];
  // Infinity lets the first point pass the spacing test, so a step stands at the very foot.
  let since = Number.POSITIVE_INFINITY;
  for (let i = 0; i < line.length; i++) {
    const [x, y] = line[i];
    const [bx, by] = line[Math.max(0, i - 9)];
    const [ax, ay] = line[Math.min(line.length - 1, i + 9)];
    const scale = width(y) / 50;
    if (i) since += Math.hypot(x - line[i - 1][0], y - line[i - 1][1]);
    // Spacing grows with the width: at least 8.6 pixels at width 50, 17.2 at width 100.
    if (since < 8.6 * scale) continue;
    since = 0;
    // Dividing by CLIMB turns height on the picture back into depth on the ground, where the edge
    // can be set at right angles to the way; TILT then flattens it again.
    const across = (by - ay) / CLIMB;
    const aside = ax - bx;
    const length = Math.hypot(across, aside) || 1;
    const half = width(y) / 2;
    const nx = (across / length) * half;
    const ny = (aside / length) * half * TILT;
    steps.push({ left: [x - nx, y - ny], right: [x + nx, y + ny], rise: 0, scale });
  }
  steps.forEach((step, i) => {
    const next = steps[Math.min(steps.length - 1, i + 1)];
    // The last step is compared with itself and gets no riser. At width 50, a climb of 8 gives
    // 4.96, while 10 would give 6.2 and is capped at 5.6.
    const up = Math.max(0, (step.left[1] + step.right[1] - next.left[1] - next.right[1]) / 2);
    step.rise = Math.min(up * 0.62, 5.6 * step.scale);
  });
  return steps;
}

/** Worn stone steps between low walls, climbing away from the viewer. */
export function stairway(style: StairwayStyle): Flight[] {
  const { stone, air, veil, seed } = style;
  const steps = layOut(style);
  const random = seeded(`steps ${seed}`);
  // Drawn up front, so the wear stays the same in whatever order the flights are painted, and when
  // one is painted again.
  const wear = steps.map(() => random());
  const flights: Flight[] = [];
  const down = ([x, y]: Point, drop: number): Point => [x, y + drop];
  const paintStep = (ctx: SKRSContext2D, i: number): void => {
    const step = steps[i];
    const next = steps[i + 1] ?? step;
    const { left, right, rise, scale } = step;
    const seen = (color: Rgb) => css(mix(color, air, veil(left[1])));
    trace(ctx, [left, right, down(next.right, next.rise), down(next.left, next.rise)]);
    ctx.fillStyle = seen(lighter(stone, 0.2 + wear[i] * 0.3));
    ctx.fill();
    trace(ctx, [left, right, down(right, rise), down(left, rise)]);
    ctx.fillStyle = seen(darker(stone, 0.3 + wear[i] * 0.12));
    ctx.fill();
    // The walls: a light coping, and the visible side below it.
    const thick = 6.2 * scale;
    for (const [a, b, side] of [
      [left, next.left, -1],
      [right, next.right, 1],
    ] as const) {
      const lift = 7 * scale;
      const run = Math.sign(b[0] - a[0]);
      const outer = (p: Point): Point => [p[0] + side * thick, p[1] - lift];
      const inner = (p: Point): Point => [p[0], p[1] - lift];
      // A way leaning right shows the outer face of the left wall and the inner face of the right
      // one; a vertical run gives 0 and shows both inner faces.
      const faces = side * run < 0 ? outer : inner;
      trace(ctx, [faces(a), faces(b), down(faces(b), lift + 5 * scale), down(faces(a), lift + 5 * scale)]);
      ctx.fillStyle = seen(darker(stone, side > 0 ? 0.4 : 0.3));
      ctx.fill();
      trace(ctx, [inner(a), outer(a), outer(b), inner(b)]);
      ctx.fillStyle = seen(lighter(stone, 0.42));
      ctx.fill();
      ctx.strokeStyle = css(mix(ink, air, veil(a[1])), 0.55);
      ctx.lineWidth = 0.9 * scale;
      trace(ctx, [outer(a), outer(b)], false);
      ctx.stroke();
      trace(ctx, [inner(a), inner(b)], false);
      ctx.stroke();
      // Posts stand on steps 2, 8, 14 and so on, painted after the wall that carries them.
      if (i % 6 !== 2) continue;
      const [px, py] = [a[0] + (side * thick) / 2, a[1] - lift];
      const w = 4.4 * scale;
      ctx.fillStyle = seen(darker(stone, 0.5));
      ctx.fillRect(px - w - 0.8, py - 9 * scale, w * 2 + 1.6, 17 * scale);
      ctx.fillStyle = seen(lighter(stone, 0.2));
      ctx.fillRect(px - w, py - 8 * scale, w * 1.25, 15 * scale);
      ctx.fillStyle = seen(lighter(stone, 0.55));
      ctx.fillRect(px - w - 0.8, py - 10 * scale, w * 2 + 1.6, 3 * scale);
    }
  };
  const piece = 5;
  for (let from = 0; from < steps.length; from += piece) {
    const to = Math.min(steps.length, from + piece);
    flights.push({
      y: steps[from].left[1],
      paint: ctx => {
        // Far steps go first, so that nearer ones overlap them. Twelve steps make runs of 0 to 4,
        // 5 to 9 and 10 to 11.
        for (let i = to - 1; i >= from; i--) paintStep(ctx, i);
      },
    });
  }
  return flights;
}
