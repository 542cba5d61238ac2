import { brush, type Point, spline, trace } from './brush';
import { blob, type Form, fadeOut, line, type Pen, type Tones, upon, wash } from './gongbi';
import { createNoise, fbm, seeded, smooth } from './noise';
import { css, darker, ink, mix, type Rgb } from './palette';

// Stones and crystals are real bodies cut by planes, so that their facets agree; then they are drawn by hand.

type Vector = readonly [x: number, y: number, z: number];
/** All within `reach` of the origin in that direction belongs to the body. */
type Plane = readonly [normal: Vector, reach: number];

const dot = (a: Vector, b: Vector) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
const cross = (a: Vector, b: Vector): Vector => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
const unit = (v: Vector): Vector => {
  const length = Math.hypot(...v) || 1;
  return [v[0] / length, v[1] / length, v[2] / length];
};
const plus = (a: Vector, b: Vector, times = 1): Vector => [
  a[0] + b[0] * times,
  a[1] + b[1] * times,
  a[2] + b[2] * times,
];

/** x to the right, y down, z towards the eye: light comes from the upper left. */
const LIGHT = unit([-0.5, -0.66, 0.56]);

interface Facet {
  corners: Point[];
  normal: Vector;
}

const middleOf = (corners: readonly Point[]): Point => [
  corners.reduce((sum, [x]) => sum + x, 0) / corners.length,
  corners.reduce((sum, [, y]) => sum + y, 0) / corners.length,
];

function facets(planes: readonly Plane[]): Facet[] {
  return planes.flatMap(([normal, reach], own) => {
    const across = unit(cross(normal, Math.abs(normal[0]) < 0.8 ? [1, 0, 0] : [0, 1, 0]));
    const along = cross(normal, across);
    const middle = plus([0, 0, 0], normal, reach);
    let corners: Vector[] = [
      [1, 1],
      [-1, 1],
      [-1, -1],
      [1, -1],
    ].map(([a, b]) => plus(plus(middle, across, a * 400), along, b * 400));
    planes.forEach(([cut, limit], other) => {
      if (other === own) return;
      corners = corners.flatMap((a, i) => {
        const b = corners[(i + 1) % corners.length];
        const [da, db] = [dot(a, cut) - limit, dot(b, cut) - limit];
        const kept: Vector[] = da <= 1e-6 ? [a] : [];
        if (da * db < 0 && Math.abs(da) > 1e-6 && Math.abs(db) > 1e-6)
          kept.push(plus(a, plus(b, a, -1), da / (da - db)));
        return kept;
      });
    });
    return corners.length > 2 ? [{ corners: corners.map(([x, y]): Point => [x, y]), normal }] : [];
  });
}

export interface StoneStyle {
  colour: Tones;
  /** 0 for polished facets, 1 for broken rock with ink strokes on it. */
  rough?: number;
  /** Hidden edges shine through. */
  clear?: number;
  line?: number;
  seed?: number;
  /** Colour that lies in the stone, over its own: spots, veins, a core. */
  inside?: (x: number, y: number, depth: number) => Rgb | undefined;
}

/** Colours and draws a body; answers its outline, to paint more upon it. */
function drawBody(pen: Pen, planes: readonly Plane[], style: StoneStyle): Point[] {
  const { colour, rough = 0, clear = 0, seed = 1 } = style;
  const width = style.line ?? 1.1;
  const noise = createNoise(`stone ${seed}`);
  const random = seeded(`stone ${seed}`);
  const bend = ([x, y]: Point): Point =>
    rough
      ? [x + fbm(noise, x / 13, y / 13, 3) * 7 * rough, y + fbm(noise, x / 13 + 40, y / 13, 3) * 7 * rough]
      : [x, y];
  const edgeOf = (a: Point, b: Point) => {
    const steps = rough ? Math.max(2, Math.round(Math.hypot(b[0] - a[0], b[1] - a[1]) / 2.5)) : 1;
    return Array.from({ length: steps + 1 }, (_, i) =>
      bend([a[0] + ((b[0] - a[0]) * i) / steps, a[1] + ((b[1] - a[1]) * i) / steps]),
    );
  };
  const all = facets(planes);
  const seen = all.filter(({ normal }) => normal[2] > 1e-4);
  const edges = new Map<string, { a: Point; b: Point; facets: Facet[] }>();
  const key = (p: Point) => `${Math.round(p[0] * 4)},${Math.round(p[1] * 4)}`;
  for (const facet of seen) {
    facet.corners.forEach((a, i) => {
      const b = facet.corners[(i + 1) % facet.corners.length];
      const name = [key(a), key(b)].sort().join(' ');
      const edge = edges.get(name) ?? { a, b, facets: [] };
      edge.facets.push(facet);
      edges.set(name, edge);
    });
  }
  const border = [...edges.values()].filter(edge => edge.facets.length === 1);
  pen.strokeStyle = css(ink);
  for (const {
    a,
    b,
    facets: [facet],
  } of border) {
    // The line is heavier where the body turns from the light.
    const [ox, oy] = [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2];
    const [mx, my] = middleOf(facet.corners);
    const away = ((ox - mx) * 0.6 + (oy - my) * 0.8) / (Math.hypot(ox - mx, oy - my) || 1);
    pen.lineWidth = width * (1.75 + 0.6 * away);
    trace(pen, edgeOf(a, b), false);
    pen.stroke();
  }
  for (const { corners, normal } of seen) {
    const outline = corners.flatMap((a, i) => edgeOf(a, corners[(i + 1) % corners.length]).slice(0, -1));
    const lit = smooth(-0.35, 1, dot(normal, LIGHT));
    const [x0, x1] = [Math.min(...corners.map(p => p[0])), Math.max(...corners.map(p => p[0]))];
    const [y0, y1] = [Math.min(...corners.map(p => p[1])), Math.max(...corners.map(p => p[1]))];
    const [mx, my] = middleOf(corners);
    const form: Form = flat(outline, [mx, my]);
    wash(
      pen,
      form,
      colour,
      (_, v, x, y) =>
        0.94 -
        lit * 0.86 +
        (0.13 * (x - mx)) / (x1 - x0 + 8) +
        ((0.26 * (y - my)) / (y1 - y0 + 8)) * (clear ? -1 : 1) +
        0.07 * v ** 4 +
        rough * 0.34 * fbm(noise, x / 9, y / 7 + 9, 3),
      1 + rough,
    );
    if (!rough) continue;
    // Strokes of the side of the brush, as mountains are given their grain.
    upon(pen, outline, () => {
      const strokes = Math.round(((x1 - x0) * (y1 - y0)) / 26 + 3);
      const lean = Math.atan2(normal[1], normal[0]) + Math.PI / 2;
      for (let i = 0; i < strokes; i++) {
        const x = x0 + random() * (x1 - x0);
        const y = y0 + random() * (y1 - y0);
        const length = 4 + random() * 7;
        const turn = lean + (random() - 0.5) * 0.7;
        brush(
          pen,
          [
            [x, y],
            [x + Math.cos(turn) * length * 0.5 + random() - 0.5, y + Math.sin(turn) * length * 0.5],
            [x + Math.cos(turn) * length, y + Math.sin(turn) * length],
          ],
          {
            width: 0.6 + random() * 1.4,
            color: darker(colour[2], 0.6),
            alpha: (0.3 + 0.5 * (1 - lit)) * rough,
            taper: [0.1, 0.8],
          },
        );
      }
    });
  }
  if (clear) {
    for (const { corners, normal } of all) {
      if (normal[2] > -0.02) continue;
      corners.forEach((a, i) => {
        line(pen, [a, corners[(i + 1) % corners.length]], 0.5, { color: colour[2], alpha: clear * 0.5 });
      });
    }
  }
  for (const { a, b, facets: sides } of edges.values()) {
    if (sides.length < 2) continue;
    const [from, to] = random() < 0.5 ? [a, b] : [b, a];
    line(pen, edgeOf(from, to), width * 0.75, {
      color: mix(ink, colour[2], 0.35),
      alpha: 0.85,
      press: fadeOut,
    });
  }
  return border.flatMap(({ a }) => [a]);
}

/** Straight-edged: the net of a facet. */
function flat(outline: Point[], middle: Point): Form {
  const count = outline.length;
  return {
    outline,
    lines: [],
    net: Array.from({ length: count + 1 }, (_, i) => [
      [middle[0], middle[1], 0, 0] as const,
      [outline[i % count][0], outline[i % count][1], i / count, 1] as const,
    ]),
  };
}

const placed = (planes: readonly Plane[], at: Vector): Plane[] =>
  planes.map(([normal, reach]) => [normal, reach + dot(normal, at)]);

/** A lump of rock round (x, y); `cuts` facets go all round it. */
export function rock(
  pen: Pen,
  x: number,
  y: number,
  [rx, ry]: readonly [number, number],
  style: StoneStyle & { cuts?: number; base?: number },
): void {
  const { cuts = 16, seed = 1, base = 0.7 } = style;
  const random = seeded(`rock ${seed}`);
  const planes: Plane[] = Array.from({ length: cuts }, (_, i) => {
    const height = 1 - (2 * (i + 0.5)) / cuts;
    const turn = i * 2.39996 + random() * 0.9;
    const ring = Math.sqrt(1 - height * height);
    const normal = unit([
      Math.cos(turn) * ring + (random() - 0.5) * 0.4,
      Math.sin(turn) * ring + (random() - 0.5) * 0.4,
      height,
    ]);
    const reach = Math.hypot(rx * normal[0], ry * normal[1], rx * 0.8 * normal[2]);
    return [normal, reach * (0.8 + random() * 0.2)];
  });
  planes.push([[0, 1, 0], ry * base]);
  drawBody(pen, placed(planes, [x, y, 0]), { rough: 0.6, ...style });
}

export interface CrystalStyle extends StoneStyle {
  length: number;
  width: number;
  /** In the plane of the picture; 0 stands upright. */
  turn?: number;
  /** Towards the eye. */
  tilt?: number;
  roll?: number;
  sides?: number;
  /** Height of the point as a share of the width; 0 is cut flat. */
  point?: number;
}

/** A prism that grows from its foot at (x, y). */
export function crystal(pen: Pen, x: number, y: number, style: CrystalStyle): void {
  const { length, width, turn = 0, tilt = 0.25, roll = 0.35, sides = 6, point = 0.9, seed = 1 } = style;
  const random = seeded(`crystal ${seed}`);
  const axis = unit([Math.sin(turn) * Math.cos(tilt), -Math.cos(turn) * Math.cos(tilt), Math.sin(tilt)]);
  const across = unit(cross(axis, [Math.cos(turn), Math.sin(turn), 0.001]));
  const side = cross(axis, across);
  const planes: Plane[] = [[[-axis[0], -axis[1], -axis[2]], 0]];
  if (!point) planes.push([axis, length]);
  for (let i = 0; i < sides; i++) {
    const a = roll + (i / sides) * Math.PI * 2;
    const normal = plus(plus([0, 0, 0], across, Math.cos(a)), side, Math.sin(a));
    const reach = (width / 2) * (0.88 + random() * 0.2);
    planes.push([normal, reach]);
    if (!point) continue;
    const slope = unit(plus(normal, axis, 1 / (point * 2)));
    planes.push([slope, dot(slope, plus([0, 0, 0], axis, length * (0.96 + random() * 0.06)))]);
  }
  drawBody(pen, placed(planes, [x, y, 0]), style);
}

/** A box, as metals and lead glance grow. */
export function cube(
  pen: Pen,
  x: number,
  y: number,
  size: number | readonly [number, number, number],
  style: StoneStyle & { turn?: number; tilt?: number; lean?: number },
): void {
  const { turn = 0.6, tilt = 0.5, lean = 0 } = style;
  const [w, h, d] = typeof size === 'number' ? [size, size, size] : size;
  const spin = ([vx, vy, vz]: Vector): Vector => {
    const [ax, az] = [vx * Math.cos(turn) + vz * Math.sin(turn), vz * Math.cos(turn) - vx * Math.sin(turn)];
    const [by, bz] = [vy * Math.cos(tilt) + az * Math.sin(tilt), az * Math.cos(tilt) - vy * Math.sin(tilt)];
    return [ax * Math.cos(lean) - by * Math.sin(lean), ax * Math.sin(lean) + by * Math.cos(lean), bz];
  };
  const planes: Plane[] = (
    [
      [[1, 0, 0], w],
      [[-1, 0, 0], w],
      [[0, 1, 0], h],
      [[0, -1, 0], h],
      [[0, 0, 1], d],
      [[0, 0, -1], d],
    ] as [Vector, number][]
  ).map(([normal, reach]) => [spin(normal), reach / 2]);
  drawBody(pen, placed(planes, [x, y, 0]), style);
}

/** A pebble or polished piece without edges. */
export const pebble = (edge: readonly Point[]): Form => blob(spline(edge, 2, true));
