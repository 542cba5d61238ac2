import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, creep, oval, type Point, spline, trace } from './brush';
import { clamp, createNoise, fbm, seeded, smooth } from './noise';
import { css, darker, lighter, mix, type Rgb } from './palette';
import { ruled } from './ruled';
import { eachPixel } from './texture';

// What old maps draw round the houses of a place: its ground, its walls and gates, its trees.

type Ctx = SKRSContext2D;

/** Colour to the very edge of a plane, so that its neighbour joins without a gap. */
function plane(ctx: Ctx, points: readonly Point[], color: Rgb): void {
  trace(ctx, points);
  ctx.fillStyle = ctx.strokeStyle = css(color);
  ctx.lineWidth = 1;
  ctx.fill();
  ctx.stroke();
}

export interface GroundStyle {
  x: number;
  y: number;
  rx: number;
  ry: number;
  color: Rgb;
  seed: string;
}

/** Trodden earth that runs out into the painted land without an edge. */
export function ground(ctx: Ctx, { x, y, rx, ry, color, seed }: GroundStyle): void {
  const noise = createNoise(`ground ${seed}`);
  const shade = darker(color, 0.45);
  const step = 2;
  const image = eachPixel(Math.ceil((rx * 2) / step), Math.ceil((ry * 2) / step), (px, py, out) => {
    const [u, v] = [(px * step) / rx - 1, (py * step) / ry - 1];
    const away = Math.hypot(u, v) + 0.26 * fbm(noise, px / 26, py / 11, 3);
    const tone = clamp(0.22 + 0.8 * fbm(noise, px / 18 + 9, py / 6, 3) + 0.2 * smooth(0.6, 0.9, away));
    for (let k = 0; k < 3; k++) out[k] = color[k] + (shade[k] - color[k]) * tone;
    out[3] = 255 * 0.9 * smooth(0.97, 0.66, away);
  });
  ctx.drawImage(image, x - rx, y - ry, rx * 2, ry * 2);
}

export interface WallStyle {
  /** Where its outer foot runs on the ground, clockwise as we see it. */
  plan: readonly Point[];
  height: number;
  /** What we see of its upper side. */
  thick: number;
  stone: Rgb;
  /** A coping of tiles; without it the wall carries battlements. */
  tiles?: Rgb;
}

/** A straight piece of a wall, from left to right, with the unit vector that leads out of the place. */
interface Piece {
  ends: readonly [Point, Point];
  nx: number;
  ny: number;
}

function piecesOf(plan: readonly Point[], isFront: boolean): Piece[] {
  return plan
    .map((from, i): Piece => {
      const to = plan[(i + 1) % plan.length];
      const length = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1;
      const [nx, ny] = [(to[1] - from[1]) / length, (from[0] - to[0]) / length];
      return { ends: from[0] <= to[0] ? [from, to] : [to, from], nx, ny };
    })
    .filter(({ ny }) => ny > 0 === isFront)
    .sort((a, b) => a.ends[0][0] - b.ends[0][0]);
}

/** The half of a wall that stands behind the houses, or the half before them. */
export function townWall(ctx: Ctx, style: WallStyle, half: 'back' | 'front'): void {
  const { plan, height, thick, stone, tiles } = style;
  const isFront = half === 'front';
  const pieces = piecesOf(plan, isFront);
  /** Both ends of a piece, moved into the place and up. */
  const edge = ({ ends, nx, ny }: Piece, inwards: number, up: number): [Point, Point] => {
    const move = ([x, y]: Point): Point => [x - nx * inwards, y - ny * inwards * 0.7 - up];
    return [move(ends[0]), move(ends[1])];
  };
  const between = (piece: Piece, [a, low]: [number, number], [b, high]: [number, number]): Point[] => [
    ...edge(piece, a, low),
    ...edge(piece, b, high).reverse(),
  ];
  const random = seeded(`wall ${plan[0]}`);
  // Of the far half we see the side towards the houses.
  const seen = isFront ? 0 : thick;
  for (const piece of pieces) {
    const turned = (isFront ? piece.nx : -piece.nx) * 0.5 + 0.5;
    const face = mix(lighter(stone, 0.34), darker(stone, 0.4), turned);
    plane(ctx, between(piece, [seen, 0], [seen, height]), face);
    // Damp earth has climbed into its foot.
    plane(ctx, between(piece, [seen, 0], [seen, height * 0.18]), darker(face, 0.16));
    if (!tiles)
      for (let up = 0.24; up < 0.95; up += 0.2)
        ruled(ctx, edge(piece, seen, height * up), 1.5, 0.1 + random() * 0.22);
    plane(ctx, between(piece, [0, height], [thick, height]), tiles ?? lighter(stone, 0.5));
  }
  const along = (inwards: number, up: number) => pieces.flatMap(piece => edge(piece, inwards, up));
  ruled(ctx, along(seen, 0), 2.6, isFront ? 0.85 : 0.4);
  if (isFront) {
    const [feet, tops] = [along(0, 0), along(0, height)];
    for (const end of [0, feet.length - 1]) ruled(ctx, [feet[end], tops[end]], 2.6);
  }
  if (tiles) for (const piece of pieces) coping(ctx, (a, b) => edge(piece, a, height + b), thick, tiles);
  else {
    ruled(ctx, along(thick, height), 1.6, 0.6);
    ruled(ctx, along(0, height), 1.8, 0.8);
    battlements(ctx, along(0, height), lighter(stone, isFront ? 0.24 : 0.1));
  }
}

/** A little roof along the top of a wall. */
function coping(
  ctx: Ctx,
  edge: (inwards: number, up: number) => [Point, Point],
  thick: number,
  tiles: Rgb,
): void {
  const ridge = edge(thick / 2, thick * 0.5);
  const [near, far] = [edge(-thick * 0.25, -1), edge(thick * 1.25, -1)];
  plane(ctx, [...far, ...ridge.toReversed()], darker(tiles, 0.25));
  plane(ctx, [...near, ...ridge.toReversed()], lighter(tiles, 0.08));
  const count = Math.max(2, Math.round(Math.hypot(near[1][0] - near[0][0], near[1][1] - near[0][1]) / 8));
  const on = ([a, b]: [Point, Point], t: number): Point => [
    a[0] + (b[0] - a[0]) * t,
    a[1] + (b[1] - a[1]) * t,
  ];
  for (const side of [far, near])
    for (let i = 0; i < count; i++)
      ruled(ctx, [on(ridge, (i + 0.5) / count), on(side, (i + 0.5) / count)], 1.8, 0.42);
  ruled(ctx, far, 1.8, 0.7);
  ruled(ctx, near, 2.2);
  ruled(ctx, ridge, 3.6, 1, darker(tiles, 0.6));
}

const MERLON = 20;

function battlements(ctx: Ctx, rim: readonly Point[], color: Rgb): void {
  let next = MERLON / 2;
  for (let i = 1; i < rim.length; i++) {
    const [[ax, ay], [bx, by]] = [rim[i - 1], rim[i]];
    const length = Math.hypot(bx - ax, by - ay);
    for (; next < length; next += MERLON) {
      const t = next / length;
      const [x, y] = [ax + (bx - ax) * t, ay + (by - ay) * t];
      const reach = MERLON * 0.3;
      const [dx, dy] = [((bx - ax) / length) * reach, ((by - ay) / length) * reach];
      const merlon: Point[] = [
        [x - dx, y - dy + 1],
        [x - dx, y - dy - 12],
        [x + dx, y + dy - 12],
        [x + dx, y + dy + 1],
      ];
      plane(ctx, merlon, color);
      ruled(ctx, merlon, 1.9, 0.85);
    }
    next -= length;
  }
}

export interface GateStyle {
  /** Middle of its front on the ground. */
  x: number;
  y: number;
  width: number;
  height: number;
  stone: Rgb;
  /** Towers at corners have no way through. */
  closed?: boolean;
}

/** The block of masonry that carries a tower: it leans back a little, and a vaulted way leads through it. */
export function gateBlock(ctx: Ctx, { x, y, width, height, stone, closed }: GateStyle): void {
  const half = width / 2;
  const top = half * 0.92;
  const front: Point[] = [
    [x - half, y],
    [x - top, y - height],
    [x + top, y - height],
    [x + half, y],
  ];
  trace(ctx, front);
  const light = ctx.createLinearGradient(x - half, 0, x + half, 0);
  light.addColorStop(0, css(lighter(stone, 0.36)));
  light.addColorStop(1, css(darker(stone, 0.26)));
  ctx.fillStyle = light;
  ctx.fill();
  const random = seeded(`gate ${x} ${y}`);
  for (let up = 0.14; up < 0.95; up += 0.16) {
    const inset = half * 0.08 * up;
    ruled(
      ctx,
      [
        [x - half + inset + random() * 14, y - height * up],
        [x + half - inset - random() * 14, y - height * up],
      ],
      1.5,
      0.14 + random() * 0.2,
    );
  }
  if (!closed) {
    const vault = (grow: number): Point[] => {
      const reach = Math.min(width * 0.17, height * 0.36) + grow;
      const arch = oval(x, y - height * 0.36, reach, reach, 24, Math.PI).slice(0, 13);
      return [[x - reach, y], ...arch, [x + reach, y]];
    };
    plane(ctx, vault(4), lighter(stone, 0.55));
    plane(ctx, vault(0), [46, 36, 30]);
    ruled(ctx, vault(4), 1.8);
  }
  ruled(ctx, [front[1], front[2]], 1.8);
  battlements(ctx, [front[1], front[2]], lighter(stone, 0.3));
  ruled(ctx, [front[0], front[1]], 2.4);
  ruled(ctx, [front[2], front[3]], 2.8);
  ruled(ctx, [front[0], front[3]], 2.6);
}

/** A leafy tree as the painted land has them: a few round clouds in thin lines. */
export function mapTree(ctx: Ctx, x: number, y: number, size: number, leaf: Rgb = [92, 130, 96]): void {
  const random = seeded(`map tree ${x} ${y}`);
  const trunk: Point[] = [
    [x, y],
    [x + size * 0.03, y - size * 0.3],
    [x - size * 0.02, y - size * 0.55],
  ];
  brush(ctx, trunk, { width: size * 0.1, color: [70, 54, 42], taper: [0, 0.4] });
  for (const [dx, dy, r] of [
    [0.2, 0.42, 0.24],
    [-0.22, 0.45, 0.25],
    [0.02, 0.7, 0.27],
  ]) {
    const [cx, cy, reach] = [x + dx * size, y - dy * size, r * size];
    const cloud = spline(creep(oval(cx, cy, reach, reach * 0.84, 9), random, 0.3, 1), 2, true);
    plane(ctx, cloud, darker(leaf, random() * 0.2));
    trace(ctx, oval(cx - reach * 0.26, cy - reach * 0.26, reach * 0.52, reach * 0.4, 12));
    ctx.fillStyle = css(lighter(leaf, 0.34), 0.8);
    ctx.fill();
    ruled(ctx, [...cloud, cloud[0]], Math.max(1.6, size * 0.028), 0.62);
  }
}
