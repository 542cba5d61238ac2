/*
 * Turns lists of half-spaces into painted stones. The builders for rocks, prisms, cubes and
 * explicit planes move their planes to the right place in the picture and hand them to `drawBody`,
 * which clips each plane into a facet, pairs up the edges of the facets that face the viewer, and
 * paints contour, facets, hidden edges and ridges in that order. Bodies are convex, being
 * intersections of half-spaces, and depth is simply dropped on projection. Random choices follow
 * from the seed, so the same seed and shape repeat the same stone.
 */
import type { Point } from './brush';
import { contour, type Form, fadeOut, line, type Pen, paint, shade, type Tones, tones, upon } from './gongbi';
import { clamp, createNoise, fbm, seeded, smooth } from './noise';
import { ink, mix, type Rgb } from './palette';

// Stones and crystals are modelled as 3D bodies bounded by planes, so that their facets fit together, then painted with
// brush lines.

type Vector = readonly [x: number, y: number, z: number];
/** A half-space: the body extends up to `reach` from the origin along `normal`. */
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

/** x points right, y down and z towards the viewer. The light comes from the upper left. */
const LIGHT = unit([-0.5, -0.66, 0.56]);

interface Facet {
  corners: Point[];
  normal: Vector;
}

const middleOf = (corners: readonly Point[]): Point => [
  corners.reduce((sum, [x]) => sum + x, 0) / corners.length,
  corners.reduce((sum, [, y]) => sum + y, 0) / corners.length,
];

/**
 * Starts each plane as an 800-pixel square and trims it by all the others; a plane that is cut
 * away entirely yields no facet. Normals must have unit length, or `middle` would not lie on its
 * plane. The square is centred on the point of the plane nearest the origin, so a body has to lie
 * within about 400 pixels of the origin to be covered.
 */
function facets(planes: readonly Plane[]): Facet[] {
  return planes.flatMap(([normal, reach], own) => {
    // The helper axis must not run parallel to the normal, or the cross product would vanish: [1,
    // 0, 0] is crossed with y instead of x.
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
        // Signed distances to the cutting plane; zero or less is kept. With da = -3 and db = 1 the
        // new corner lies at -3 / -4 = 0.75 of the way from a to b. The tolerance keeps a corner
        // that lies on the plane from being added twice.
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
  /** 0 for polished facets, 1 for broken rock. */
  rough?: number;
  /** Number of brush strokes on broken rock, or of growth lines on facets. */
  strokes?: number;
  /** Transparency: how strongly the hidden edges show through. */
  clear?: number;
  line?: number;
  seed?: number;
  /** Colour and amount of another mineral at a point of the stone. */
  vein?: (x: number, y: number) => readonly [Rgb, number] | undefined;
}

interface Edge {
  a: Point;
  b: Point;
  /**
   * One entry for an edge on the silhouette, two for a ridge between visible facets.
   */
  facets: Facet[];
}

/**
 * Neighbouring facets compute a shared corner separately, so points are matched by quarter pixel:
 * 10.01 and 9.98 both become 40.
 */
const key = ([x, y]: Point) => `${Math.round(x * 4)},${Math.round(y * 4)}`;

function edgesOf(seen: readonly Facet[]): Edge[] {
  const edges = new Map<string, Edge>();
  for (const facet of seen) {
    facet.corners.forEach((a, i) => {
      const b = facet.corners[(i + 1) % facet.corners.length];
      const name = [key(a), key(b)].sort().join(' ');
      const edge = edges.get(name) ?? { a, b, facets: [] };
      edge.facets.push(facet);
      edges.set(name, edge);
    });
  }
  return [...edges.values()];
}

const farFrom = (x: number, y: number, [ax, ay]: Point, [bx, by]: Point) => {
  const [dx, dy] = [bx - ax, by - ay];
  const t = clamp(((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1));
  return Math.hypot(x - ax - dx * t, y - ay - dy * t);
};

const litBy = ({ normal }: Facet) => smooth(-0.4, 1, dot(normal, LIGHT));

/** Paints a body and returns its silhouette, for adding details. */
function drawBody(pen: Pen, planes: readonly Plane[], style: StoneStyle): Form {
  const { colour, rough = 0, strokes = rough, clear = 0, seed = 1, vein } = style;
  const width = style.line ?? 1;
  const noise = createNoise(`stone ${seed}`);
  const random = seeded(`stone ${seed}`);
  // Depends on position alone, so facets that share an edge bend it identically and no gaps open
  // between them.
  const bend = ([x, y]: Point): Point =>
    rough
      ? [x + fbm(noise, x / 11, y / 11, 3) * 6 * rough, y + fbm(noise, x / 11 + 40, y / 11, 3) * 6 * rough]
      : [x, y];
  // Samples about every 2 pixels, both ends included: 10 pixels give 6 points. Callers that chain
  // edges drop the last point, which the next edge repeats.
  const bent = (a: Point, b: Point) => {
    const steps = Math.max(2, Math.round(Math.hypot(b[0] - a[0], b[1] - a[1]) / 2));
    return Array.from({ length: steps + 1 }, (_, i) =>
      bend([a[0] + ((b[0] - a[0]) * i) / steps, a[1] + ((b[1] - a[1]) * i) / steps]),
    );
  };
  const all = facets(planes);
  const seen = all.filter(({ normal }) => normal[2] > 1e-4);
  const edges = edgesOf(seen);
  const silhouette = loop(edges.filter(edge => edge.facets.length === 1)).flatMap((a, i, corners) =>
    bent(a, corners[(i + 1) % corners.length]).slice(0, -1),
  );
  const body = flat(silhouette, middleOf(silhouette));
  body.lines.push([...silhouette, ...silhouette.slice(0, 3)]);
  contour(pen, body, width * 2.3, { alpha: 1, press: () => 1 });
  for (const facet of seen) {
    const { corners, normal } = facet;
    const outline = corners.flatMap((a, i) => bent(a, corners[(i + 1) % corners.length]).slice(0, -1));
    const lit = litBy(facet);
    // Darkens a facet along each edge that borders a brighter one, fading with distance.
    const shades = edges
      .filter(edge => edge.facets.length > 1 && edge.facets.includes(facet))
      .map(({ a, b, facets: [one, two] }) => ({
        a: bend(a),
        b: bend(b),
        dark: litBy(one === facet ? two : one) - lit,
      }));
    const [x0, x1] = [Math.min(...corners.map(p => p[0])), Math.max(...corners.map(p => p[0]))];
    const [y0, y1] = [Math.min(...corners.map(p => p[1])), Math.max(...corners.map(p => p[1]))];
    // Distance over which the shade along an edge fades to about 37%: a facet of 50 by 20 pixels
    // gives 3 + 5.6 = 8.6.
    const reach = 3 + Math.min(x1 - x0, y1 - y0) * 0.28;
    const depthAt = (x: number, y: number) => {
      // Higher is darker: a fully lit facet starts at 0.06 and an unlit one at 0.8, with slightly
      // more towards the bottom.
      let depth = 0.8 - lit * 0.74 + (0.16 * (y - (y0 + y1) / 2)) / (y1 - y0 + 8);
      for (const { a, b, dark } of shades) {
        const near = Math.exp(-farFrom(x, y, a, b) / reach);
        // A neighbour brighter by 0.5 adds 0.4 right at the edge; one darker by 0.5 takes away
        // 0.125, which lightens the ridge.
        depth += near * (dark > 0 ? 0.1 + dark * 0.6 : dark * 0.25);
      }
      return depth + rough * 0.3 * fbm(noise, x / 8, y / 8 + 9, 3);
    };
    paint(
      pen,
      flat(outline, middleOf(corners)),
      (_u, _v, x, y) => {
        const depth = depthAt(x, y);
        const own = shade(colour, depth);
        const other = vein?.(x, y);
        return other ? mix(own, shade(tones(other[0]), depth), other[1]) : own;
      },
      0.5 + rough * 0.4,
    );
    if (strokes)
      upon(pen, outline, () => {
        if (rough) fallingStrokes(pen, outline, normal, 1 - lit);
        else growthLines(pen, corners, 1 - lit);
      });
  }
  function growthLines(on: Pen, corners: readonly Point[], dark: number): void {
    const sides = corners.map((a, i) => [a, corners[(i + 1) % corners.length]] as const);
    const [a, b] = sides.reduce((long, side) =>
      Math.hypot(side[1][0] - side[0][0], side[1][1] - side[0][1]) >
      Math.hypot(long[1][0] - long[0][0], long[1][1] - long[0][1])
        ? side
        : long,
    );
    const [mx, my] = middleOf(corners);
    const [dx, dy] = [mx - (a[0] + b[0]) / 2, my - (a[1] + b[1]) / 2];
    // One line per 2.4 pixels between the longest side and the middle, times `strokes`: 12 pixels
    // and 1 give 5.
    const count = Math.round((Math.hypot(dx, dy) / 2.4) * strokes);
    for (let i = 0; i < count; i++) {
      const off = random() ** 1.5 * 1.9;
      const [from, to] = [random() * 0.5, 0.5 + random() * 0.5].sort(() => random() - 0.5);
      const at = (t: number): Point => [
        a[0] + (b[0] - a[0]) * t + dx * off,
        a[1] + (b[1] - a[1]) * t + dy * off,
      ];
      line(on, [at(from), at((from + to) / 2), at(to)], 0.4 + random() * 0.4, {
        color: mix(ink, colour[2], 0.5),
        alpha: 0.2 + 0.4 * dark,
        press: fadeOut,
      });
    }
  }
  function fallingStrokes(on: Pen, outline: readonly Point[], normal: Vector, dark: number): void {
    // Straight down with its part along the normal removed, which leaves the steepest way down the
    // facet. A normal of [0.6, 0.6, 0.53] gives about -0.36 across and 0.64 down; the 0.25 added
    // next keeps strokes pointing down on nearly level facets.
    const fall = plus([0, 1, 0], normal, -normal[1]);
    const slope = unit([fall[0], Math.abs(fall[1]) + 0.25, 0]);
    const xs = outline.map(([x]) => x);
    const ys = outline.map(([, y]) => y);
    const [left, right, high] = [Math.min(...xs), Math.max(...xs), Math.max(...ys) - Math.min(...ys)];
    // Shaded facets get more strokes: at 26 pixels wide and `strokes` 0.6, a fully lit facet gets
    // 2 and a fully dark one 9.
    const count = Math.round(((right - left) / 2.6) * strokes * (0.35 + dark * 1.2));
    for (let i = 0; i < count; i++) {
      const x = left + random() * (right - left);
      // The outline near this x gives the upper edge to hang the stroke from, and squaring the
      // random number keeps starts close to it. Where no outline point is near, the stroke is
      // dropped.
      const over = outline.filter(([px]) => Math.abs(px - x) < 2.6).map(([, y]) => y);
      if (!over.length) continue;
      const y = Math.min(...over) + random() ** 2 * high * 0.6;
      const length = (0.16 + 0.34 * random()) * Math.min(high, 34);
      const sway = (random() - 0.5) * 2;
      line(
        on,
        [
          [x, y],
          [x + slope[0] * length * 0.5 + sway, y + slope[1] * length * 0.5],
          [x + slope[0] * length, y + slope[1] * length],
        ],
        0.5 + random() * 0.9,
        { color: mix(ink, colour[2], 0.45), alpha: 0.3 + 0.5 * dark, press: fadeOut },
      );
    }
  }
  if (clear) {
    for (const { corners, normal } of all) {
      if (normal[2] > -0.02) continue;
      corners.forEach((a, i) => {
        line(pen, [a, corners[(i + 1) % corners.length]], 0.5, { color: colour[2], alpha: clear * 0.5 });
      });
    }
  }
  // Ridges go on last, so that they lie over the paint of both facets. The random direction varies
  // which end tapers; border edges already have their contour.
  for (const { a, b, facets: sides } of edges) {
    if (sides.length < 2) continue;
    const [from, to] = random() < 0.5 ? [a, b] : [b, a];
    line(pen, bent(from, to), width * 0.85, { color: mix(ink, colour[2], 0.3), alpha: 0.85, press: fadeOut });
  }
  return body;
}

/** The silhouette's vertices, in order. */
function loop(border: readonly Edge[]): Point[] {
  // Chains edges end to end, turning round those stored the other way. The starting edge is
  // already taken out of `left`, so the search fails once the ring closes, and that ends the loop.
  const left = [...border];
  const corners: Point[] = [];
  let edge = left.pop();
  while (edge) {
    corners.push(edge.a);
    const end = key(edge.b);
    const next = left.findIndex(({ a, b }) => key(a) === end || key(b) === end);
    if (next < 0) break;
    const [{ a, b, facets: sides }] = left.splice(next, 1);
    edge = key(a) === end ? { a, b, facets: sides } : { a: b, b: a, facets: sides };
  }
  return corners;
}

/** The mesh of a straight-edged facet. */
function flat(outline: Point[], middle: Point): Form {
  // A fan: each row runs from the middle, v = 0, to an outline point, v = 1, while u goes round.
  // The extra last row repeats the first point with u = 1 to close it.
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

/**
 * Moving a plane changes only its reach: normal [1, 0, 0] with reach 10, moved by x = 50, gets 60.
 */
const placed = (planes: readonly Plane[], at: Vector): Plane[] =>
  planes.map(([normal, reach]) => [normal, reach + dot(normal, at)]);

/** A body centred on (x, y) and bounded by explicit planes, each a normal and a distance. */
export const hewn = (
  pen: Pen,
  x: number,
  y: number,
  planes: readonly (readonly [nx: number, ny: number, nz: number, reach: number])[],
  style: StoneStyle,
): Form =>
  drawBody(
    pen,
    placed(
      planes.map(([nx, ny, nz, reach]) => [unit([nx, ny, nz]), reach]),
      [x, y, 0],
    ),
    style,
  );

/** A lump of rock centred on (x, y), with `cuts` facets around it. */
export function rock(
  pen: Pen,
  x: number,
  y: number,
  [rx, ry]: readonly [number, number],
  style: StoneStyle & { cuts?: number; base?: number; split?: readonly Plane[] },
): Form {
  const { cuts = 16, seed = 1, base = 0.7, split = [] } = style;
  const random = seeded(`rock ${seed}`);
  const planes: Plane[] = Array.from({ length: cuts }, (_, i) => {
    // Heights step evenly from front to back: 16 cuts run from 0.9375 to -0.9375, and `ring` is
    // the matching radius on a unit sphere.
    const height = 1 - (2 * (i + 0.5)) / cuts;
    const turn = i * 2.39996 + random() * 0.9;
    const ring = Math.sqrt(1 - height * height);
    const normal = unit([
      Math.cos(turn) * ring + (random() - 0.5) * 0.4,
      Math.sin(turn) * ring + (random() - 0.5) * 0.4,
      height,
    ]);
    // Distance at which the plane would touch an ellipsoid with radii rx, ry and 0.8 rx. The
    // random factor moves it inwards: with rx = 40, a facet facing sideways stands 32 to 40 pixels
    // out.
    const reach = Math.hypot(rx * normal[0], ry * normal[1], rx * 0.8 * normal[2]);
    return [normal, reach * (0.8 + random() * 0.2)];
  });
  // Cuts the underside flat, 21 pixels below the centre for ry = 30 and base 0.7. `split` planes
  // are relative to the centre too and need unit normals, as they are used unchanged.
  planes.push([[0, 1, 0], ry * base], ...split);
  return drawBody(pen, placed(planes, [x, y, 0]), { rough: 0.6, ...style });
}

export interface CrystalStyle extends StoneStyle {
  length: number;
  width: number;
  /** Rotation in the picture plane; 0 is upright. */
  turn?: number;
  /** Tilt towards the viewer. */
  tilt?: number;
  roll?: number;
  sides?: number;
  /** Height of the point as a fraction of the width; 0 is cut flat. */
  point?: number;
}

/** A prism with its base at (x, y). */
export function crystal(pen: Pen, x: number, y: number, style: CrystalStyle): Form {
  const { length, width, turn = 0, tilt = 0.25, roll = 0.35, sides = 6, point = 0.9, seed = 1 } = style;
  const random = seeded(`crystal ${seed}`);
  // With turn and tilt 0 this is [0, -1, 0], straight up; a small positive turn leans it to the
  // right.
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
    // The slope falls from a tip on the axis to the side over `point` times the width: 0.9 and 20
    // pixels give a point about 18 pixels tall. Each slope aims at a slightly different tip
    // height.
    const slope = unit(plus(normal, axis, 1 / (point * 2)));
    planes.push([slope, dot(slope, plus([0, 0, 0], axis, length * (0.96 + random() * 0.06)))]);
  }
  return drawBody(pen, placed(planes, [x, y, 0]), style);
}

/** A cubic crystal, such as galena. */
export function cube(
  pen: Pen,
  x: number,
  y: number,
  size: number | readonly [number, number, number],
  style: StoneStyle & { turn?: number; tilt?: number; lean?: number },
): Form {
  const { turn = 0.6, tilt = 0.5, lean = 0 } = style;
  const [w, h, d] = typeof size === 'number' ? [size, size, size] : size;
  const spin = ([vx, vy, vz]: Vector): Vector => {
    // Turns about the vertical, then tilts the top towards the viewer, then leans clockwise in the
    // picture; another order would give another pose.
    const [ax, az] = [vx * Math.cos(turn) + vz * Math.sin(turn), vz * Math.cos(turn) - vx * Math.sin(turn)];
    const [by, bz] = [vy * Math.cos(tilt) + az * Math.sin(tilt), az * Math.cos(tilt) - vy * Math.sin(tilt)];
    return [ax * Math.cos(lean) - by * Math.sin(lean), ax * Math.sin(lean) + by * Math.cos(lean), bz];
  };
  // `size` holds full edge lengths, so each face stands at half of that from the centre. Planes
  // are rotated before they are placed, which makes the body spin about its own middle.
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
  return drawBody(pen, placed(planes, [x, y, 0]), style);
}
