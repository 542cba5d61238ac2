import type { SKRSContext2D } from '@napi-rs/canvas';
import { clamp, smooth } from '../ink/noise';
import { mix, type Rgb } from '../ink/palette';

export { clamp, mix, type Rgb, smooth };

/** Faces and cloth are painted with smooth curves and lines of varying width. */
export type Pen = SKRSContext2D;
export type Point = readonly [number, number];

/** Converts a flat list (x, y, x, y) to points. */
export const points = (row: readonly number[]): Point[] =>
  Array.from({ length: row.length / 2 }, (_, i): Point => [row[i * 2], row[i * 2 + 1]]);

export const lerp = (a: number, b: number, t: number): number => a + (b - a) * t;

/** A smooth bump of height 1 at the origin. */
export const hill = (dx: number, dy: number, rx: number, ry: number): number =>
  Math.exp(-((dx * dx) / (rx * rx) + (dy * dy) / (ry * ry)) / 2);

export const scaled = (colour: Rgb, by: number): Rgb => [colour[0] * by, colour[1] * by, colour[2] * by];
export const css = (colour: Rgb, alpha = 1): string =>
  `rgba(${colour.map(part => Math.round(clamp(part, 0, 255))).join(',')},${alpha.toFixed(3)})`;

/** Catmull-Rom through all points, `steps` pieces between each two. */
export function curve(points: readonly Point[], steps = 8): Point[] {
  const out: Point[] = [];
  const last = points.length - 1;
  for (let i = 0; i < last; i++) {
    const p0 = points[Math.max(0, i - 1)];
    const p1 = points[i];
    const p2 = points[i + 1];
    const p3 = points[Math.min(last, i + 2)];
    for (let k = 0; k < steps; k++) {
      const t = k / steps;
      const along = (a: number, b: number, c: number, d: number): number =>
        0.5 *
        (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);
      out.push([along(p0[0], p1[0], p2[0], p3[0]), along(p0[1], p1[1], p2[1], p3[1])]);
    }
  }
  out.push(points[last]);
  return out;
}

/** The point at `t` (0 to 1) of a polyline, measured by vertex index and not by length. */
export function pointAt(line: readonly Point[], t: number): Point {
  const place = clamp(t) * (line.length - 1);
  const i = Math.min(line.length - 2, Math.floor(place));
  const rest = place - i;
  return [lerp(line[i][0], line[i + 1][0], rest), lerp(line[i][1], line[i + 1][1], rest)];
}

export function trace(pen: Pen, line: readonly Point[], close = false): void {
  pen.beginPath();
  line.forEach(([x, y], i) => {
    if (i === 0) pen.moveTo(x, y);
    else pen.lineTo(x, y);
  });
  if (close) pen.closePath();
}

export function fillShape(pen: Pen, line: readonly Point[], style: string): void {
  trace(pen, line, true);
  pen.fillStyle = style;
  pen.fill();
}

/** A line's width along its length, as a fraction of the full width. */
export type Pressure = (t: number) => number;
export const swell: Pressure = t => Math.sin(Math.PI * clamp(t, 0.02, 0.98)) ** 0.7;
export const fadeOut: Pressure = t => (1 - t) ** 0.8 * smooth(0, 0.08, t + 0.03);
export const fadeIn: Pressure = t => t ** 0.8 * smooth(0, 0.08, 1.03 - t);
export const even: Pressure = t => smooth(0, 0.06, t + 0.02) * smooth(0, 0.06, 1.02 - t);

/** The outline of a line drawn with changing pressure. */
export function ribbon(line: readonly Point[], width: number, pressure: Pressure): Point[] {
  const left: Point[] = [];
  const right: Point[] = [];
  const last = line.length - 1;
  for (let i = 0; i <= last; i++) {
    const a = line[Math.max(0, i - 1)];
    const b = line[Math.min(last, i + 1)];
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]) || 1;
    const half = (width * pressure(i / last)) / 2;
    const nx = (-(b[1] - a[1]) / length) * half;
    const ny = ((b[0] - a[0]) / length) * half;
    left.push([line[i][0] + nx, line[i][1] + ny]);
    right.push([line[i][0] - nx, line[i][1] - ny]);
  }
  return left.concat(right.reverse());
}

export function ink(
  pen: Pen,
  line: readonly Point[],
  width: number,
  style: string,
  pressure: Pressure = swell,
): void {
  fillShape(pen, ribbon(line, width, pressure), style);
}

/** Paints with soft edges: everything drawn inside is blurred by `radius` design units. */
export function soft(pen: Pen, radius: number, paint: () => void): void {
  pen.save();
  pen.filter = `blur(${(radius * pen.getTransform().a).toFixed(2)}px)`;
  paint();
  pen.restore();
}

export function within(pen: Pen, outline: readonly Point[], paint: () => void): void {
  pen.save();
  trace(pen, outline, true);
  pen.clip();
  paint();
  pen.restore();
}
