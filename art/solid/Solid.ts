import type { Point } from '../ink/brush';
import type { Rgb } from '../ink/palette';

/** x points right, y away from the viewer and z up. */
export type Vec = readonly [x: number, y: number, z: number];

/** A position with texture coordinates. */
export type Spot = readonly [...Vec, u: number, v: number];

/** A surface colour: constant, or a function of texture coordinates and position. */
export type Coat = Rgb | ((u: number, v: number, x: number, y: number, z: number) => Rgb);

export interface Look {
  coat: Coat;
  /** An emissive surface is not shaded. */
  shines?: boolean;
  /** Flat shading, for broken or hewn stone. */
  faceted?: boolean;
}

/** A transform relative to the parent. `turn` rotates to the right, in radians. */
export interface Place {
  x?: number;
  y?: number;
  z?: number;
  turn?: number;
  size?: number;
  /** Tilt away from the viewer, in radians; applied before `turn`. */
  tilt?: number;
  /** Lean to the right, in radians; applied before `tilt`. */
  lean?: number;
}

/** Numbers per vertex: position, normal, and texture coordinates u and v. */
export const VERTEX_STRIDE = 8;

const cross = (a: Vec, b: Vec): Vec => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
const minus = (a: Vec, b: Vec): Vec => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
const unit = (a: Vec): Vec => {
  const length = Math.hypot(...a) || 1;
  return [a[0] / length, a[1] / length, a[2] / length];
};

/** A 3D triangle mesh built from curved sheets. Its parts are outlined in ink when painted. */
export class Solid {
  /** Triangle vertices, three per triangle and `VERTEX_STRIDE` numbers each. */
  readonly corners: number[] = [];
  /** For each triangle, the part that it belongs to. */
  readonly parts: number[] = [];
  readonly looks: Look[] = [];
  private place: (at: Vec) => Vec = at => at;

  /** Applies a transform to everything that `build` adds. */
  at(
    { x = 0, y = 0, z = 0, turn = 0, size = 1, tilt = 0, lean = 0 }: Place,
    build: (solid: this) => void,
  ): this {
    const outer = this.place;
    const [c, s, ct, st, cl, sl] = [
      Math.cos(turn),
      Math.sin(turn),
      Math.cos(tilt),
      Math.sin(tilt),
      Math.cos(lean),
      Math.sin(lean),
    ];
    this.place = ([px, py, pz]) => {
      const [ax, az] = [px * cl + pz * sl, pz * cl - px * sl];
      const [by, bz] = [py * ct + az * st, az * ct - py * st];
      return outer([x + (ax * c - by * s) * size, y + (ax * s + by * c) * size, z + bz * size]);
    };
    build(this);
    this.place = outer;
    return this;
  }

  /**
   * Adds a parametric surface: `at` gives the position for u and v in [0, 1], and optionally other texture coordinates
   * for the coat. Several sheets may share one part.
   */
  sheet(
    at: (u: number, v: number) => Vec | Spot,
    across: number,
    along: number,
    look: Look | Coat,
    part?: number,
  ): number {
    const own = part ?? this.looks.length;
    if (part === undefined)
      this.looks.push(typeof look === 'object' && 'coat' in look ? look : { coat: look });
    const net: Vec[][] = [];
    const measures: (readonly [u: number, v: number])[][] = [];
    for (let j = 0; j <= along; j++) {
      const row = Array.from({ length: across + 1 }, (_, i) => at(i / across, j / along));
      net.push(row.map(([x, y, z]) => this.place([x, y, z])));
      measures.push(row.map(([, , , u, v], i) => [u ?? i / across, v ?? j / along]));
    }
    const isClosed = (a: Vec, b: Vec) => Math.hypot(...minus(a, b)) < 1e-6;
    const roundU = net.every(row => isClosed(row[0], row[across]));
    const normal = (i: number, j: number): Vec => {
      const row = net[j];
      const left = i > 0 ? row[i - 1] : roundU ? row[across - 1] : row[0];
      const right = i < across ? row[i + 1] : roundU ? row[1] : row[across];
      let du = minus(right, left);
      const dv = minus(net[Math.min(along, j + 1)][i], net[Math.max(0, j - 1)][i]);
      // Where a sheet collapses to a point, the tangent is taken from the neighbouring row.
      if (Math.hypot(...du) < 1e-6) {
        const near = net[j ? j - 1 : 1];
        du = minus(near[i < across ? i + 1 : 1], near[i > 0 ? i - 1 : across - 1]);
      }
      return unit(cross(du, dv));
    };
    const normals = net.map((row, j) => row.map((_, i) => normal(i, j)));
    const { faceted } = this.looks[own];
    for (let j = 0; j < along; j++) {
      for (let i = 0; i < across; i++) {
        const face =
          faceted && unit(cross(minus(net[j + 1][i + 1], net[j][i]), minus(net[j + 1][i], net[j][i + 1])));
        const push = (k: number, l: number) =>
          this.corners.push(...net[l][k], ...(face || normals[l][k]), ...measures[l][k]);
        for (const [a, b] of [
          [0, 0],
          [1, 0],
          [0, 1],
          [1, 0],
          [1, 1],
          [0, 1],
        ])
          push(i + a, j + b);
        this.parts.push(own, own);
      }
    }
    return own;
  }

  /** A flat quad. */
  flat(a: Vec, b: Vec, c: Vec, d: Vec, look: Look | Coat, part?: number): number {
    return this.sheet(
      (u, v) => {
        const k = (n: 0 | 1 | 2) => (a[n] * (1 - u) + b[n] * u) * (1 - v) + (d[n] * (1 - u) + c[n] * u) * v;
        return [k(0), k(1), k(2)];
      },
      1,
      1,
      look,
      part,
    );
  }

  /** A box from its left, near, lower corner. The bottom face is never visible and is left out. */
  box(x: number, y: number, z: number, w: number, d: number, h: number, look: Look | Coat, top?: Coat): void {
    const [X, Y, Z] = [x + w, y + d, z + h];
    const side = this.flat([x, y, Z], [X, y, Z], [X, y, z], [x, y, z], look);
    this.flat([X, y, Z], [X, Y, Z], [X, Y, z], [X, y, z], look, side);
    this.flat([x, Y, Z], [x, y, Z], [x, y, z], [x, Y, z], look, side);
    this.flat([X, Y, Z], [x, Y, Z], [x, Y, z], [X, Y, z], look, side);
    this.flat([x, Y, Z], [X, Y, Z], [X, y, Z], [x, y, Z], top ?? look, top ? undefined : side);
  }

  /** Extrudes an outline from `low` to `high`. The top's texture coordinates start at its upper left corner. */
  slab(outline: readonly Point[], low: number, high: number, side: Look | Coat, top: Look | Coat): void {
    const count = outline.length;
    const at = (u: number) => outline[Math.round(u * count) % count];
    const [mx, my] = [0, 1].map(k => outline.reduce((sum, point) => sum + point[k], 0) / count);
    this.sheet((u, v) => [...at(u), low + (high - low) * v], count, 1, side);
    const [left, right] = [Math.min(...outline.map(([x]) => x)), Math.max(...outline.map(([x]) => x))];
    const [near, far] = [Math.min(...outline.map(([, y]) => y)), Math.max(...outline.map(([, y]) => y))];
    const inside = (u: number, v: number): Spot => {
      const [x, y] = [mx + (at(u)[0] - mx) * v, my + (at(u)[1] - my) * v];
      return [x, y, high, (x - left) / (right - left), (far - y) / (far - near)];
    };
    this.sheet(inside, count, 1, top);
  }

  /** A surface of revolution. `outline` lists radius and height from the bottom up. */
  turned(outline: readonly Point[], look: Look | Coat, around = 40, part?: number): number {
    const last = outline.length - 1;
    return this.sheet(
      (u, v) => {
        const at = v * last;
        const i = Math.min(last - 1, Math.floor(at));
        const t = at - i;
        const r = outline[i][0] + (outline[i + 1][0] - outline[i][0]) * t;
        const z = outline[i][1] + (outline[i + 1][1] - outline[i][1]) * t;
        const angle = u * Math.PI * 2 - Math.PI;
        return [Math.sin(angle) * r, -Math.cos(angle) * r, z];
      },
      around,
      last,
      look,
      part,
    );
  }

  ball(x: number, y: number, z: number, radius: number, look: Look | Coat, high = radius): void {
    this.at({ x, y, z }, () =>
      this.turned(
        Array.from({ length: 13 }, (_, i): Point => {
          const a = (i / 12 - 0.5) * Math.PI;
          return [Math.cos(a) * radius, Math.sin(a) * high];
        }),
        look,
        24,
      ),
    );
  }

  /** A tube along a path, for rods, horns and limbs. The radius may vary, and a path with few points is smoothed. */
  rod(path: readonly Vec[], radius: number | ((t: number) => number), look: Look | Coat, around = 10): void {
    const way = path.length > 2 && path.length < 9 ? softened(path) : path;
    const thick = typeof radius === 'number' ? () => radius : radius;
    const last = way.length - 1;
    // Each ring twists as little as possible relative to the previous one.
    let side: Vec = [0, 0, 0];
    const rings = way.map((at, i) => {
      const along = unit(minus(way[Math.min(last, i + 1)], way[Math.max(0, i - 1)]));
      const from: Vec = i ? side : Math.abs(along[2]) > 0.9 ? [1, 0, 0] : [0, 0, 1];
      const share = from[0] * along[0] + from[1] * along[1] + from[2] * along[2];
      side = unit([from[0] - along[0] * share, from[1] - along[1] * share, from[2] - along[2] * share]);
      return { at, side, up: cross(side, along) };
    });
    // Closed by a point at both ends.
    this.sheet(
      (u, v) => {
        const i = Math.round(v * (last + 2)) - 1;
        const ring = rings[Math.min(last, Math.max(0, i))];
        const r = i < 0 || i > last ? 0 : thick(i / last);
        const [c, s] = [Math.cos(u * Math.PI * 2) * r, Math.sin(u * Math.PI * 2) * r];
        const on = (k: 0 | 1 | 2) => ring.at[k] + ring.side[k] * c + ring.up[k] * s;
        return [on(0), on(1), on(2)];
      },
      around,
      last + 2,
      look,
    );
  }
}

/** Smooths a path, with four steps per segment. */
function softened(way: readonly Vec[]): Vec[] {
  const at = (i: number) => way[Math.min(way.length - 1, Math.max(0, i))];
  return Array.from({ length: (way.length - 1) * 4 + 1 }, (_, step): Vec => {
    const i = Math.min(way.length - 2, Math.floor(step / 4));
    const t = step / 4 - i;
    const [a, b, c, d] = [at(i - 1), at(i), at(i + 1), at(i + 2)];
    const on = (k: 0 | 1 | 2) =>
      0.5 *
      (2 * b[k] +
        (c[k] - a[k]) * t +
        (2 * a[k] - 5 * b[k] + 4 * c[k] - d[k]) * t * t +
        (3 * b[k] - a[k] - 3 * c[k] + d[k]) * t * t * t);
    return [on(0), on(1), on(2)];
  });
}
