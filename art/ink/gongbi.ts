import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { even, fadeOut, type Pressure, ribbon, swell } from '../portraits/brush';
import { type Point, spline, trace } from './brush';
import { clamp, createNoise, fbm } from './noise';
import { css, ink, mix, type Rgb } from './palette';

// Gongbi painting, as in an old herbal: a fine brown outline around each form, filled with thin washes. Coordinates are
// in a 100-unit square centred on (0, 0).

export type Pen = SKRSContext2D;
export { even, fadeOut, type Pressure, swell };

/** Supersampling keeps veins and hairs fine. */
const SUPERSAMPLING = 2;

/**
 * Paints an icon `width` pixels wide, of which the 100-unit square takes up `fill`. A faint paper-coloured halo keeps
 * it legible on any background.
 */
export function plate(ctx: Pen, width: number, paint: (pen: Pen) => void, fill = 0.95): void {
  const size = Math.round(width * SUPERSAMPLING);
  const pen = createCanvas(size, size).getContext('2d');
  pen.translate(size / 2, size / 2);
  pen.scale((size * fill) / 100, (size * fill) / 100);
  pen.lineCap = pen.lineJoin = 'round';
  paint(pen);
  // A warm tint over all colours imitates old silk.
  pen.setTransform(1, 0, 0, 1, 0, 0);
  pen.globalCompositeOperation = 'source-atop';
  pen.fillStyle = css([206, 168, 108], 0.1);
  pen.fillRect(0, 0, size, size);
  ctx.save();
  ctx.imageSmoothingEnabled = true;
  ctx.imageSmoothingQuality = 'high';
  ctx.shadowColor = css([252, 246, 228]);
  ctx.shadowBlur = width * 0.026;
  // The image is drawn off the canvas so that only its shadow shows, and twice to make that dense enough.
  ctx.shadowOffsetX = width * 2;
  for (let i = 0; i < 2; i++) ctx.drawImage(pen.canvas, -width * 2, 0, width, width);
  ctx.shadowColor = 'transparent';
  ctx.drawImage(pen.canvas, 0, 0, width, width);
  ctx.restore();
}

/** A colour's highlight, base tone and shadow. */
export type Tones = readonly [light: Rgb, body: Rgb, deep: Rgb];

export const tones = (body: Rgb, light = 0.5, deep = 0.5): Tones => [
  mix(body, [252, 247, 230], light),
  body,
  mix(body, [40, 34, 34], deep),
];

/** Interpolates from the light tone (0) through the body (0.5) to the deep tone (1). */
export function shade([light, body, deep]: Tones, depth: number): Rgb {
  const t = clamp(depth) * 2;
  return t < 1 ? mix(light, body, t) : mix(body, deep, t - 1);
}

/** A mesh vertex with texture coordinates: `u` along the form and `v` across it. */
export type Knot = readonly [x: number, y: number, u: number, v: number];

export interface Form {
  outline: Point[];
  /** The mesh, in rows from base to tip. Colour is computed from the interpolated u and v. */
  net: Knot[][];
  /** The contour strokes, each starting at the form's base. */
  lines: Point[][];
}

/** `Wash` returns the colour depth at a point of the form; `Paint` returns the colour itself. */
export type Wash = (u: number, v: number, x: number, y: number) => number;
export type Paint = (u: number, v: number, x: number, y: number) => Rgb;

const GRAIN = 512;
let grainTile: Float32Array | undefined;

/** Every second tile is mirrored, so that no seam shows. */
const folded = (pixel: number) => {
  const place = (pixel % (GRAIN * 2)) | 0;
  return place < GRAIN ? place : GRAIN * 2 - 1 - place;
};

/** Noise around 0 that imitates pigment on silk: soft blotches and a fine grain. */
function pigmentGrain(): Float32Array {
  if (grainTile) return grainTile;
  const noise = createNoise('pigment');
  grainTile = new Float32Array(GRAIN * GRAIN);
  for (let y = 0, i = 0; y < GRAIN; y++)
    for (let x = 0; x < GRAIN; x++, i++)
      grainTile[i] = fbm(noise, x / 34, y / 34, 2) * 0.75 + fbm(noise, x / 3.1 + 60, y / 3.1, 2) * 0.5;
  return grainTile;
}

/** Fills a form by rasterising its mesh. */
export function paint(pen: Pen, { outline, net }: Form, colour: Paint, grain = 1): void {
  const m = pen.getTransform();
  const toPixels = ([x, y, u, v]: Knot) => [m.a * x + m.c * y + m.e, m.b * x + m.d * y + m.f, u, v, x, y];
  const knots = net.map(row => row.map(toPixels));
  const all = knots.flat();
  const { width, height } = pen.canvas;
  const left = Math.max(0, Math.floor(Math.min(...all.map(knot => knot[0]))) - 2);
  const top = Math.max(0, Math.floor(Math.min(...all.map(knot => knot[1]))) - 2);
  const w = Math.min(width, Math.ceil(Math.max(...all.map(knot => knot[0]))) + 3) - left;
  const h = Math.min(height, Math.ceil(Math.max(...all.map(knot => knot[1]))) + 3) - top;
  if (w <= 0 || h <= 0) return;
  const canvas = createCanvas(w, h);
  const own = canvas.getContext('2d');
  const image = own.createImageData(w, h);
  const { data } = image;
  const tile = pigmentGrain();
  const triangle = (a: number[], b: number[], c: number[]) => {
    const area = (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
    if (Math.abs(area) < 0.001) return;
    const y1 = Math.min(h - 1, Math.ceil(Math.max(a[1], b[1], c[1]) - top));
    const x1 = Math.min(w - 1, Math.ceil(Math.max(a[0], b[0], c[0]) - left));
    const x0 = Math.max(0, Math.floor(Math.min(a[0], b[0], c[0]) - left));
    for (let y = Math.max(0, Math.floor(Math.min(a[1], b[1], c[1]) - top)); y <= y1; y++) {
      for (let x = x0; x <= x1; x++) {
        const px = x + left + 0.5;
        const py = y + top + 0.5;
        const s = ((px - a[0]) * (c[1] - a[1]) - (py - a[1]) * (c[0] - a[0])) / area;
        const t = ((b[0] - a[0]) * (py - a[1]) - (b[1] - a[1]) * (px - a[0])) / area;
        if (s < -0.02 || t < -0.02 || s + t > 1.02) continue;
        const [kb, kc] = [Math.max(0, s), Math.max(0, t)];
        const ka = 1 - kb - kc;
        const rgb = colour(
          a[2] * ka + b[2] * kb + c[2] * kc,
          a[3] * ka + b[3] * kb + c[3] * kc,
          a[4] * ka + b[4] * kb + c[4] * kc,
          a[5] * ka + b[5] * kb + c[5] * kc,
        );
        const settled = tile[folded(py) * GRAIN + folded(px)] * 26 * grain;
        const i = (y * w + x) * 4;
        data[i] = rgb[0] - settled;
        data[i + 1] = rgb[1] - settled;
        data[i + 2] = rgb[2] - settled * 0.9;
        data[i + 3] = 255;
      }
    }
  };
  for (let i = 0; i + 1 < knots.length; i++) {
    for (let k = 0; k + 1 < knots[i].length; k++) {
      triangle(knots[i][k], knots[i][k + 1], knots[i + 1][k]);
      triangle(knots[i + 1][k], knots[i][k + 1], knots[i + 1][k + 1]);
    }
  }
  own.putImageData(image, 0, 0);
  pen.save();
  trace(pen, outline);
  pen.clip();
  pen.setTransform(1, 0, 0, 1, 0, 0);
  // Slightly offset copies go underneath, so that the fill reaches the antialiased edge of the outline.
  for (const [dx, dy] of [
    [-1.5, 0],
    [1.5, 0],
    [0, -1.5],
    [0, 1.5],
    [0, 0],
  ])
    pen.drawImage(canvas, left + dx, top + dy);
  pen.restore();
}

export const wash = (pen: Pen, form: Form, colour: Tones, depth: Wash, grain = 1): void =>
  paint(pen, form, (u, v, x, y) => shade(colour, depth(u, v, x, y)), grain);

export interface LineStyle {
  color?: Rgb;
  alpha?: number;
  press?: Pressure;
}

/** A fine brush line through the points, with randomly varying width. */
export function line(
  pen: Pen,
  points: readonly Point[],
  width: number,
  { color = ink, alpha = 0.92, press = swell }: LineStyle = {},
): void {
  if (points.length < 2) return;
  const way = spline(points, 0.9);
  const phase = points[0][0] * 1.7 + points[0][1] * 2.3;
  const breathing: Pressure = t =>
    press(t) * (1 + 0.18 * Math.sin(t * 7 + phase) + 0.1 * Math.sin(t * 19 + phase));
  trace(pen, ribbon(way, width, breathing));
  pen.fillStyle = css(color, alpha);
  pen.fill();
}

/** Outlines a form, more heavily on the side away from the light at the upper left. */
export function contour(pen: Pen, form: Form, width = 1.3, style: LineStyle = {}): void {
  const { press = swell } = style;
  const count = form.outline.length;
  const middleX = form.outline.reduce((sum, [x]) => sum + x, 0) / count;
  const middleY = form.outline.reduce((sum, [, y]) => sum + y, 0) / count;
  for (const points of form.lines) {
    const last = points.length - 1;
    const across = points.map(([x, y], i) => {
      const [ax, ay] = points[Math.max(0, i - 1)];
      const [bx, by] = points[Math.min(last, i + 1)];
      const length = Math.hypot(bx - ax, by - ay) || 1;
      const [nx, ny] = [(by - ay) / length, (ax - bx) / length];
      return { away: nx * 0.6 + ny * 0.8, out: nx * (x - middleX) + ny * (y - middleY) };
    });
    const outward = Math.sign(across.reduce((sum, { out }) => sum + out, 0)) || 1;
    const shaded: Pressure = t => 1 + 0.32 * outward * across[Math.round(clamp(t) * last)].away;
    line(pen, points, width, { ...style, press: t => press(t) * shaded(t) });
  }
}

/** A point on a path, with its normal. */
export interface Station {
  /** Position along the path, from 0 to 1. */
  u: number;
  x: number;
  y: number;
  /** Unit normal, pointing to the left of the path. */
  nx: number;
  ny: number;
}

/** Samples are denser towards both ends, where the tips are. */
const stepAt = (k: number, count: number) => {
  const t = k / count;
  return t * 0.45 + 0.55 * (0.5 - 0.5 * Math.cos(Math.PI * t));
};

export function stations(points: readonly Point[], count = 26): Station[] {
  const way = spline(points, 0.7);
  const lengths = [0];
  for (let i = 1; i < way.length; i++)
    lengths.push(lengths[i - 1] + Math.hypot(way[i][0] - way[i - 1][0], way[i][1] - way[i - 1][1]));
  const total = lengths[lengths.length - 1];
  let i = 0;
  const placed: Point[] = Array.from({ length: count + 1 }, (_, k) => {
    const goal = stepAt(k, count) * total;
    while (i < way.length - 2 && lengths[i + 1] < goal) i++;
    const share = clamp((goal - lengths[i]) / (lengths[i + 1] - lengths[i] || 1));
    return [way[i][0] + (way[i + 1][0] - way[i][0]) * share, way[i][1] + (way[i + 1][1] - way[i][1]) * share];
  });
  return placed.map(([x, y], k) => {
    const [ax, ay] = placed[Math.max(0, k - 1)];
    const [bx, by] = placed[Math.min(count, k + 1)];
    const length = Math.hypot(bx - ax, by - ay) || 1;
    return { u: stepAt(k, count), x, y, nx: (by - ay) / length, ny: -(bx - ax) / length };
  });
}

/** Half the width of a strip at `u`. */
export type Profile = (u: number) => number;

/**
 * A long form around a curved centre line, such as a leaf, petal, stem, root or blade. v is -1 at its left edge and 1
 * at its right.
 */
export function strip(way: readonly Point[], left: Profile, right: Profile = left, count = 26): Form {
  const middle = stations(way, count);
  const net = middle.map(({ u, x, y, nx, ny }): Knot[] => {
    const [l, r] = [left(u), right(u)];
    return [
      [x + nx * l, y + ny * l, u, -1],
      [x, y, u, 0],
      [x - nx * r, y - ny * r, u, 1],
    ];
  });
  const side = (k: number) => net.map((row): Point => [row[k][0], row[k][1]]);
  return { net, outline: [...side(0), ...side(2).reverse()], lines: [side(0), side(2)] };
}

/** A round form: u runs around it, v from its centre (0) to its edge (1). */
export function blob(edge: readonly Point[], middle?: Point): Form {
  const outline = spline(edge, 1.2, true);
  const count = outline.length;
  const [mx, my] = middle ?? [
    outline.reduce((sum, [x]) => sum + x, 0) / count,
    outline.reduce((sum, [, y]) => sum + y, 0) / count,
  ];
  const net = Array.from({ length: count + 1 }, (_, i): Knot[] => {
    const [x, y] = outline[i % count];
    return [
      [mx, my, i / count, 0],
      [x, y, i / count, 1],
    ];
  });
  return { outline, net, lines: [[...outline, outline[0]]] };
}

/** Paints several forms as one shape, with a single outline around their union. */
export function joined(pen: Pen, forms: readonly Form[], fill: (form: Form) => void, width = 0.95): void {
  for (const form of forms) contour(pen, form, width * 2, { alpha: 1 });
  for (const form of forms) fill(form);
}

/** Runs `paintIt` clipped to the outline. */
export function upon(pen: Pen, outline: readonly Point[], paintIt: () => void): void {
  pen.save();
  trace(pen, outline);
  pen.clip();
  paintIt();
  pen.restore();
}
