import type { SKRSContext2D } from '@napi-rs/canvas';
import { clamp, createNoise, fbm, seeded, smooth } from './noise';
import { css, ink, type Rgb } from './palette';

export type Point = readonly [x: number, y: number];

/** Parses a table of numbers, with spaces between rows: `rows('0,-48,12 26,-26,9')`. */
export function rows<Row extends readonly number[] = number[]>(text: string): Row[] {
  return text.split(' ').map(row => row.split(',').map(Number)) as unknown as Row[];
}

/** Parses a list of points: `pts('0,-48 26,-26 46,4')`. */
export const pts = (text: string) => rows<Point>(text);

/** A smooth line through the points, in steps of about `step` pixels. */
export function spline(points: readonly Point[], step = 3, closed = false): Point[] {
  const at = (i: number) =>
    closed ? points[(i + points.length) % points.length] : points[clamp(i, 0, points.length - 1)];
  const line: Point[] = [];
  for (let i = 0; i < points.length - (closed ? 0 : 1); i++) {
    const [a, b, c, d] = [at(i - 1), at(i), at(i + 1), at(i + 2)];
    const count = Math.max(1, Math.round(Math.hypot(c[0] - b[0], c[1] - b[1]) / step));
    for (let s = 0; s < count; s++) {
      const t = s / count;
      const curve = (k: 0 | 1) =>
        0.5 *
        (2 * b[k] +
          (c[k] - a[k]) * t +
          (2 * a[k] - 5 * b[k] + 4 * c[k] - d[k]) * t * t +
          (3 * b[k] - a[k] - 3 * c[k] + d[k]) * t * t * t);
      line.push([curve(0), curve(1)]);
    }
  }
  if (!closed) line.push(points[points.length - 1]);
  return line;
}

export function trace(ctx: SKRSContext2D, points: readonly Point[], closed = true): void {
  ctx.beginPath();
  for (const [x, y] of points) ctx.lineTo(x, y);
  if (closed) ctx.closePath();
}

export interface BrushStyle {
  /** Full width in pixels where the brush is pressed most. */
  width?: number;
  color?: Rgb;
  alpha?: number;
  /** Fractions of the length over which the stroke tapers at each end. */
  taper?: readonly [start: number, end: number];
  /** Edge roughness, as a fraction of the width. */
  rough?: number;
  /** 0 is a wet brush; towards 1 the hairs part and paper shows through. */
  dry?: number;
  seed?: string | number;
}

/** A brush stroke through the points, with varying width, tapered ends and a rough edge. */
export function brush(ctx: SKRSContext2D, points: readonly Point[], style: BrushStyle = {}): void {
  const { width = 4, color = ink, alpha = 1, taper = [0.25, 0.6], rough = 0.25, dry = 0 } = style;
  const seed = style.seed ?? points[0][0] * 31 + points[0][1];
  const line = spline(points, Math.max(1.2, Math.min(4, width / 2)));
  if (line.length < 2) return;
  const noise = createNoise(seed);
  const left: Point[] = [];
  const right: Point[] = [];
  const normals: Point[] = [];
  const halves: number[] = [];
  line.forEach(([x, y], i) => {
    const before = line[Math.max(0, i - 1)];
    const after = line[Math.min(line.length - 1, i + 1)];
    const length = Math.hypot(after[0] - before[0], after[1] - before[1]) || 1;
    const nx = -(after[1] - before[1]) / length;
    const ny = (after[0] - before[0]) / length;
    const t = i / (line.length - 1);
    const press =
      (taper[0] ? smooth(-0.12, taper[0], t) : 1) * (taper[1] ? smooth(1.03, 1 - taper[1], t) : 1);
    const half = (width / 2) * press;
    const wander = (side: number) => half * (1 + rough * 1.6 * fbm(noise, i * 0.16, side, 2));
    left.push([x + nx * wander(0.3), y + ny * wander(0.3)]);
    right.push([x - nx * wander(7.7), y - ny * wander(7.7)]);
    normals.push([nx, ny]);
    halves.push(half);
  });
  if (!dry) {
    ctx.fillStyle = css(color, alpha);
    trace(ctx, [...left, ...right.reverse()]);
    ctx.fill();
    return;
  }
  const hairs = Math.max(3, Math.round(width / 1.5));
  ctx.lineWidth = (width / hairs) * 1.5;
  ctx.lineCap = 'round';
  for (let hair = 0; hair < hairs; hair++) {
    const offset = (hair + 0.5) / hairs - 0.5;
    for (let i = 0; i < line.length - 1; i += 2) {
      const t = i / line.length;
      const load = 1 - dry * (0.55 + 0.7 * t) + noise(offset * hairs * 0.55, i * 0.035) * 0.75 * dry;
      if (load <= 0.05) continue;
      const end = Math.min(line.length - 1, i + 2);
      const shift = (k: number) => halves[k] * 2 * offset * (1 + rough * noise(k * 0.1, offset * 9));
      ctx.strokeStyle = css(color, alpha * clamp(load * 1.3));
      ctx.beginPath();
      ctx.moveTo(line[i][0] + normals[i][0] * shift(i), line[i][1] + normals[i][1] * shift(i));
      ctx.lineTo(line[end][0] + normals[end][0] * shift(end), line[end][1] + normals[end][1] * shift(end));
      ctx.stroke();
    }
  }
}

/** Roughens an outline by repeated subdivision, to imitate wet colour bleeding into paper. */
export function creep(
  points: readonly Point[],
  random: () => number,
  amount: number,
  rounds: number,
): Point[] {
  let line = [...points];
  for (let round = 0; round < rounds; round++) {
    const next: Point[] = [];
    for (let i = 0; i < line.length; i++) {
      const a = line[i];
      const b = line[(i + 1) % line.length];
      const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
      const reach = length * amount * (random() + random() - 1);
      const along = 0.5 + (random() - 0.5) * 0.4;
      next.push(a);
      if (length > 1.5) {
        next.push([
          a[0] + (b[0] - a[0]) * along - ((b[1] - a[1]) / length) * reach,
          a[1] + (b[1] - a[1]) * along + ((b[0] - a[0]) / length) * reach,
        ]);
      }
    }
    line = next;
  }
  return line;
}

export interface WashStyle {
  color?: Rgb;
  /** Opacity where all layers overlap. */
  alpha?: number;
  layers?: number;
  /** How far the edges bleed, as a fraction of a side's length. */
  spread?: number;
  seed?: string | number;
}

/** Fills the outline with many translucent layers: saturated in the middle, uneven and soft at the edge. */
export function wash(ctx: SKRSContext2D, outline: readonly Point[], style: WashStyle = {}): void {
  const { color = ink, alpha = 0.5, layers = 10, spread = 0.35, seed = 1 } = style;
  const random = seeded(seed);
  const base = creep(outline, random, spread, 2);
  const layerAlpha = 1 - (1 - Math.min(alpha, 0.995)) ** (1 / (layers * 0.75));
  ctx.fillStyle = css(color, layerAlpha);
  for (let layer = 0; layer < layers; layer++) {
    trace(ctx, creep(base, random, spread * 1.2, 3));
    ctx.fill();
  }
}

/** Points on an ellipse, for washes and blobs. */
export function oval(x: number, y: number, rx: number, ry = rx, count = 12, turn = 0): Point[] {
  return Array.from({ length: count }, (_, i) => {
    const angle = turn + (i / count) * Math.PI * 2;
    return [x + Math.cos(angle) * rx, y + Math.sin(angle) * ry] as const;
  });
}
