import type { SKRSContext2D } from '@napi-rs/canvas';
import { type SectGround, sectGrounds } from '../../src/ui/places/sectGrounds';
import type { Draw } from '../families';
import { brush, oval, type Point, spline, trace, wash } from '../ink/brush';
import { shape } from '../ink/emblems';
import { mist, pine, smoke } from '../ink/land';
import { clamp, createNoise, fbm, ridged, seeded, smooth } from '../ink/noise';
import { cinnabar, css, darker, lighter, type Rgb } from '../ink/palette';
import { heightAt, paintLand, shapeTerrain, slanted, type Terrain } from '../ink/terrain';
import { glow, grain, part, tooth } from '../ink/texture';

/** A step away from us climbs the picture by FLAT on level ground, and by CLIMB more on the slope of the mountain. */
const FLAT = 0.62;
const CLIMB = 0.3;
const BOTTOM = 2060;
/** Level ground round the middle of a building. */
const REACH = 150;

interface PeakLook {
  rock: Rgb;
  green: Rgb;
  trees: number;
  /** How wild the land is between the level places. */
  wild: number;
  snow?: boolean;
  pines: number;
  extras?: (ctx: SKRSContext2D, spots: Spot[]) => void;
}

/** A free place on the slope, with its size on the picture. */
type Spot = [x: number, y: number];

const zOf = (y: number) => (BOTTOM - y) / (FLAT + CLIMB);

function distanceToPath(x: number, z: number, path: readonly Point[]): number {
  let nearest = Number.POSITIVE_INFINITY;
  for (let i = 0; i < path.length - 1; i++) {
    const [ax, az] = path[i];
    const [bx, bz] = path[i + 1];
    const t = clamp(((x - ax) * (bx - ax) + (z - az) * (bz - az)) / ((bx - ax) ** 2 + (bz - az) ** 2 || 1));
    const square = (x - ax - (bx - ax) * t) ** 2 + (z - az - (bz - az) * t) ** 2;
    if (square < nearest) nearest = square;
  }
  return Math.sqrt(nearest);
}

const paintGround =
  (ground: SectGround, look: PeakLook): Draw =>
  (ctx, { width, height }) => {
    const seed = ground.picture;
    const noise = createNoise(seed);
    const places = Object.values(ground.buildings).map(([x, y]) => [x, zOf(y - 22)] as const);
    const paths = ground.stairs.map(([from, to]) => {
      const [ax, ay] = ground.buildings[from];
      const [bx, by] = ground.buildings[to];
      const bend = (bx - ax) * 0.18;
      return spline(
        [
          [ax, zOf(ay)],
          [ax + (bx - ax) * 0.4 - bend, zOf(ay + (by - ay) * 0.32)],
          [ax + (bx - ax) * 0.72 + bend, zOf(ay + (by - ay) * 0.7)],
          [bx, zOf(by)],
        ],
        80,
      );
    });
    // The gate's stair comes up from the foot of the mountain.
    const [firstX, firstZ] = places[0];
    paths.push([
      [firstX, firstZ],
      [firstX + 14, firstZ * 0.5],
      [firstX, -40],
    ]);

    const levelness = (x: number, z: number) => {
      let level = 0;
      for (const [px, pz] of places) {
        const away = Math.sqrt((x - px) ** 2 + ((z - pz) * 0.95) ** 2);
        if (away < REACH + 60)
          level = Math.max(level, smooth(REACH + 30, REACH - 14, away + noise(x / 40, z / 40) * 16));
      }
      return level;
    };
    const terrain = shapeTerrain(width, 3000, 3, (x, z) => {
      const slope = z * CLIMB;
      const side = Math.abs(x - width / 2) / (width / 2);
      const warp = fbm(noise, x / 260, z / 260, 2) * 90;
      const crag = ridged(noise, (x + warp) / 270, (z + warp) / 270, 6) - 0.42;
      // Beyond the uppermost place the summit rises and then ends in the clouds.
      const summit = smooth(1560, 1800, z) * 420 * (0.55 + crag) - smooth(1800, 1960, z) * 1500;
      const edge = smooth(0.6, 1.05, side) * -150 * (1 - smooth(1500, 1800, z));
      const wildness = slope + crag * look.wild + edge + summit;
      let best = levelness(x, z);
      let target = slope;
      for (const [px, pz] of places) {
        if (Math.hypot(x - px, z - pz) < REACH + 60) target = pz * CLIMB;
      }
      if (best < 1) {
        for (const path of paths) {
          const near = smooth(78, 26, distanceToPath(x, z, path));
          if (near > best) {
            best = near;
            target = slope;
          }
        }
      }
      return wildness + (target - wildness) * best;
    });
    const view = slanted(BOTTOM, FLAT);
    const clear: Rgb = look.snow ? [236, 240, 238] : [240, 234, 216];
    ctx.fillStyle = css(clear);
    ctx.fillRect(0, 0, width, height);
    paintLand(ctx, {
      terrain,
      view,
      seed,
      ground: clear,
      rock: look.rock,
      green: look.green,
      trees: look.trees,
      bare: (x, z) => levelness(x, z) * 0.85,
      bareColor: look.snow ? [226, 226, 216] : [218, 203, 170],
      haze: (far, level) =>
        0.02 + 0.9 * smooth(0.6, 0.8, far) + 0.5 * smooth(60, -130, level - far * 3000 * CLIMB),
    });
    const onPicture = (x: number, z: number): Point => [x, BOTTOM - z * FLAT - heightAt(terrain, x, z)];
    const stone: Rgb = look.snow ? [206, 208, 204] : [204, 190, 158];
    for (const path of paths) paintStairs(ctx, path, onPicture, (x, z) => levelness(x, z) < 0.99, stone);
    const ends = paths
      .flatMap(path => spline(path, 8))
      .filter(([x, z]) => Math.abs(levelness(x, z) - 0.7) < 0.25)
      .map(([x, z]) => onPicture(x, z));
    for (const [x, z] of [...places].sort((a, b) => b[1] - a[1]))
      paveTerrace(ctx, [x, BOTTOM - z * (FLAT + CLIMB)], ends, stone);
    const spots = freeSpots(
      terrain,
      onPicture,
      (x, z) => Math.max(levelness(x, z), ...paths.map(path => smooth(95, 60, distanceToPath(x, z, path)))),
      seed,
    );
    look.extras?.(ctx, spots.splice(0, 14));
    spots
      .splice(0, look.pines)
      .sort((a, b) => a[1] - b[1])
      .forEach(([x, y], i) => {
        pine(ctx, x, y, 62 + (i % 4) * 15, 0.92, `${seed}${i}`);
      });
    mist(ctx, 120, 330, 0.75, lighter(clear, 0.3), `${seed} summit`);
    mist(ctx, 1800, 330, 0.6, lighter(clear, 0.3), `${seed} foot`);
    grain(ctx, 0.4);
    tooth(ctx);
  };

/** A paved terrace on each level place: joints of the slabs, a wall towards us, a balustrade with gaps for the stairs. */
function paveTerrace(ctx: SKRSContext2D, [x, y]: Point, gaps: readonly Point[], stone: Rgb): void {
  const [rx, ry] = [REACH - 14, (REACH - 14) * FLAT];
  const edge = (from: number, to: number, drop = 0): Point[] =>
    Array.from({ length: 49 }, (_, i) => {
      const angle = (from + ((to - from) * i) / 48) * Math.PI;
      return [x + Math.cos(angle) * rx, y + Math.sin(angle) * ry + drop];
    });
  const wall = 24;
  part(
    ctx,
    c => {
      trace(c, [...edge(0.02, 0.98), ...edge(0.98, 0.02, wall)]);
      c.fillStyle = css(darker(stone, 0.22));
      c.fill();
      c.globalCompositeOperation = 'source-atop';
      c.strokeStyle = css(darker(stone, 0.75), 0.6);
      c.lineWidth = 1.2;
      for (const drop of [8, 16]) {
        trace(c, edge(0, 1, drop), false);
        c.stroke();
      }
      for (let i = 1; i < 48; i++) {
        const [bx, by] = edge(0, 1)[i];
        c.fillStyle = css(darker(stone, 0.75), 0.6);
        c.fillRect(bx + (i % 2) * 3, by + (i % 3) * 8, 1.2, 8);
      }
    },
    { depth: 4, rough: 0.4, scale: 9, outline: 1.2, outlineColor: [104, 92, 74] },
  );
  ctx.save();
  trace(ctx, edge(0, 2));
  ctx.clip();
  ctx.fillStyle = css(lighter(stone, 0.25), 0.72);
  ctx.fillRect(x - rx, y - ry, rx * 2, ry * 2);
  ctx.strokeStyle = css(darker(stone, 0.6), 0.2);
  ctx.lineWidth = 1;
  for (const ring of [0.34, 0.58, 0.8, 0.95]) {
    ctx.beginPath();
    ctx.ellipse(x, y, rx * ring, ry * ring, 0, 0, 7);
    ctx.stroke();
    const count = Math.round(ring * 30);
    for (let i = 0; i < count; i++) {
      const angle = (i / count) * Math.PI * 2 + ring * 9;
      ctx.beginPath();
      ctx.moveTo(x + Math.cos(angle) * rx * ring, y + Math.sin(angle) * ry * ring);
      ctx.lineTo(x + Math.cos(angle) * rx * (ring - 0.2), y + Math.sin(angle) * ry * (ring - 0.2));
      ctx.stroke();
    }
  }
  ctx.restore();
  part(
    ctx,
    c => {
      c.fillStyle = css(lighter(stone, 0.3));
      const posts = edge(-0.12, 1.12).filter(([px, py]) =>
        gaps.every(([gx, gy]) => Math.hypot(px - gx, (py - gy) * 1.5) > 34),
      );
      posts.forEach(([px, py], i) => {
        const next = posts[i + 1];
        if (next && Math.hypot(next[0] - px, next[1] - py) < 24)
          brush(
            c,
            [
              [px, py - 8],
              [next[0], next[1] - 8],
            ],
            { width: 3, color: lighter(stone, 0.15), taper: [0, 0] },
          );
        if (i % 2 === 0) c.fillRect(px - 2.2, py - 14, 4.4, 15);
      });
    },
    { depth: 3, rough: 0.1, outline: 1.1, outlineColor: [112, 98, 78] },
  );
}

/** Steps across the path, each a light slab over its own shade. */
function paintStairs(
  ctx: SKRSContext2D,
  path: readonly Point[],
  onPicture: (x: number, z: number) => Point,
  free: (x: number, z: number) => boolean,
  stone: Rgb,
): void {
  const line = spline(path, 6);
  for (let i = line.length - 2; i > 0; i--) {
    const [x, z] = line[i];
    if (!free(x, z)) continue;
    const [ax, az] = line[i - 1];
    const length = Math.hypot(x - ax, z - az) || 1;
    const [nx, nz] = [(-(z - az) / length) * 19, ((x - ax) / length) * 19];
    const slab = (drop: number): Point[] =>
      [
        [x - nx, z - nz],
        [x + nx, z + nz],
        [ax + nx, az + nz],
        [ax - nx, az - nz],
      ].map(([sx, sz]) => {
        const [px] = onPicture(sx, sz);
        return [px, BOTTOM - sz * (FLAT + CLIMB) + drop];
      });
    trace(ctx, slab(3.4));
    ctx.fillStyle = css(darker(stone, 0.62));
    ctx.fill();
    trace(ctx, slab(0));
    ctx.fillStyle = css(i % 2 ? lighter(stone, 0.42) : darker(stone, 0.12));
    ctx.fill();
  }
}

function freeSpots(
  terrain: Terrain,
  onPicture: (x: number, z: number) => Point,
  taken: (x: number, z: number) => number,
  seed: string,
): Spot[] {
  const random = seeded(`spots ${seed}`);
  const spots: Spot[] = [];
  for (let tries = 0; tries < 4000 && spots.length < 90; tries++) {
    const x = 20 + random() * (terrain.width - 40);
    const z = 120 + random() * 1500;
    if (taken(x, z) > 0.02) continue;
    const here = heightAt(terrain, x, z);
    // Only where the ground is seen: no crag in front, no cliff underfoot.
    if ([20, 50, 90, 140].some(step => heightAt(terrain, x, z - step) - here > step * FLAT * 0.8)) continue;
    if (Math.abs(heightAt(terrain, x + 8, z) - here) > 9) continue;
    const [px, py] = onPicture(x, z);
    if (spots.every(([sx, sy]) => Math.hypot(sx - px, (sy - py) * 1.6) > 58)) spots.push([px, py]);
  }
  return spots;
}

const terraces = (ctx: SKRSContext2D, spots: Spot[]) => {
  spots.forEach(([x, y], i) => {
    if (i % 2) {
      part(
        ctx,
        c =>
          shape(
            c,
            [112, 66, 50],
            [
              [x - 13, y],
              [x - 7, y - 9],
              [x + 7, y - 9],
              [x + 13, y],
              [x, y + 5],
            ],
          ),
        { outline: 1.6, depth: 5 },
      );
      smoke(ctx, x, y - 8, 92, i);
      return;
    }
    for (let row = 0; row < 3; row++) {
      brush(
        ctx,
        [
          [x - 36 + row * 5, y - row * 11],
          [x, y + 5 - row * 11],
          [x + 36 - row * 5, y - row * 11],
        ],
        { width: 7, color: [122, 92, 64], taper: [0.1, 0.1] },
      );
      for (let n = -3; n <= 3; n++)
        shape(ctx, n % 2 ? [96, 140, 88] : [126, 158, 84], [
          [x + n * 8 - 4, y - row * 11],
          [x + n * 8, y - 10 - row * 11],
          [x + n * 8 + 4, y - row * 11],
        ]);
    }
  });
};

const bamboo = (ctx: SKRSContext2D, spots: Spot[]) => {
  spots
    .sort((a, b) => a[1] - b[1])
    .forEach(([x, y], i) => {
      const random = seeded(`bamboo ${i}`);
      if (i % 5 === 4) {
        wash(ctx, oval(x, y, 40, 15), { color: [38, 44, 48], alpha: 0.85, seed: i });
        brush(
          ctx,
          [
            [x - 20, y - 3],
            [x + 14, y - 6],
          ],
          { width: 2.5, color: [170, 182, 184] },
        );
        return;
      }
      for (let stem = 0; stem < 7; stem++) {
        const sx = x + (random() - 0.5) * 56;
        const high = 70 + random() * 52;
        const lean = (random() - 0.5) * 20;
        brush(
          ctx,
          [
            [sx, y],
            [sx + lean * 0.4, y - high * 0.6],
            [sx + lean, y - high],
          ],
          { width: 3.6, color: [88, 120, 82], taper: [0, 0.5] },
        );
        for (let leaf = 0; leaf < 12; leaf++) {
          const t = 0.45 + random() * 0.55;
          const [lx, ly] = [sx + lean * t, y - high * t];
          const side = random() < 0.5 ? -1 : 1;
          brush(
            ctx,
            [
              [lx, ly],
              [lx + side * 9, ly + 3 + random() * 4],
              [lx + side * 17, ly + 10 + random() * 7],
            ],
            { width: 4, color: [58 + random() * 30, 92 + random() * 30, 64], taper: [0.4, 0.7] },
          );
        }
      }
      if (i % 3 === 0) {
        for (const side of [-1, 1])
          brush(
            ctx,
            [
              [x + side * 12, y - 84],
              [x + side * 15, y - 60],
              [x + side * 11, y - 38],
            ],
            { width: 7, color: side < 0 ? [240, 222, 160] : cinnabar, taper: [0.05, 0.1] },
          );
      }
    });
};

const lava = (ctx: SKRSContext2D, spots: Spot[]) => {
  spots.forEach(([x, y], i) => {
    if (i % 2) {
      part(
        ctx,
        c =>
          shape(
            c,
            [58, 52, 52],
            [
              [x - 15, y + 4],
              [x - 9, y - 44],
              [x + 9, y - 44],
              [x + 15, y + 4],
            ],
            true,
          ),
        { outline: 1.8, rough: 0.5, depth: 6 },
      );
      glow(ctx, x, y - 44, 34, [255, 130, 50], 0.8);
      smoke(ctx, x, y - 50, 96, i, [120, 112, 108]);
      return;
    }
    // A stream that finds its way down between the crags, and a side arm that has nearly cooled.
    const random = seeded(`lava ${i}`);
    const run = Array.from(
      { length: 7 },
      (_, n): Point => [x + (random() - 0.5) * 26 + n * 3, y - 44 + n * 21],
    );
    glow(ctx, x, y + 10, 96, [255, 110, 40], 0.42);
    for (const [width, color, end] of [
      [19, [92, 30, 24], 0.25],
      [11, [226, 88, 34], 0.45],
      [4.5, [255, 212, 110], 0.75],
    ] as const) {
      brush(ctx, run, { width, color, taper: [0.5, end], rough: 0.5 });
      brush(ctx, [run[2], [x - 26, y + 12], [x - 34, y + 40]], {
        width: width * 0.55,
        color,
        taper: [0.1, end + 0.2],
        rough: 0.5,
      });
    }
  });
};

const banners = (ctx: SKRSContext2D, spots: Spot[]) => {
  spots.forEach(([x, y], i) => {
    if (i % 4 === 3) {
      part(
        ctx,
        c =>
          shape(
            c,
            [150, 142, 130],
            [
              [x - 20, y + 5],
              [x - 16, y - 40],
              [x + 2, y - 54],
              [x + 18, y - 36],
              [x + 21, y + 5],
            ],
          ),
        { outline: 2, rough: 0.6, depth: 9 },
      );
      for (const cut of [-7, 3])
        brush(
          ctx,
          [
            [x + cut - 6, y - 34],
            [x + cut + 9, y - 10],
          ],
          { width: 2.4 },
        );
      return;
    }
    brush(
      ctx,
      [
        [x, y + 3],
        [x, y - 78],
      ],
      { width: 4, taper: [0, 0] },
    );
    part(
      ctx,
      c =>
        shape(c, i % 2 ? cinnabar : [84, 72, 66], [
          [x + 2, y - 76],
          [x + 34, y - 71],
          [x + 26, y - 58],
          [x + 36, y - 44],
          [x + 2, y - 40],
        ]),
      { outline: 1.5, depth: 5 },
    );
  });
};

const stones = (ctx: SKRSContext2D, spots: Spot[]) => {
  for (const [x, y] of spots.slice(0, 7)) {
    const count = 8;
    glow(ctx, x, y, 62, [140, 206, 224], 0.5);
    for (let i = 0; i < count; i++) {
      const angle = (i / count) * Math.PI * 2 - 1.4;
      const [sx, sy] = [x + Math.cos(angle) * 42, y + Math.sin(angle) * 19];
      part(
        ctx,
        c =>
          shape(
            c,
            [132, 140, 150],
            [
              [sx - 5, sy],
              [sx - 4, sy - 24],
              [sx + 3, sy - 27],
              [sx + 6, sy],
            ],
            true,
          ),
        { outline: 1.4, rough: 0.4, depth: 4 },
      );
    }
  }
};

export const grounds: Record<string, Draw> = {
  sect_base_map: paintGround(sectGrounds.main, {
    rock: [70, 64, 56],
    green: [78, 108, 84],
    trees: 0.6,
    wild: 240,
    pines: 34,
  }),
  dan_peak_map: paintGround(sectGrounds.dan, {
    rock: [128, 66, 48],
    green: [132, 112, 72],
    trees: 0.4,
    wild: 260,
    pines: 14,
    extras: terraces,
  }),
  fu_peak_map: paintGround(sectGrounds.fu, {
    rock: [66, 70, 62],
    green: [88, 124, 82],
    trees: 0.55,
    wild: 220,
    pines: 0,
    extras: bamboo,
  }),
  qi_peak_map: paintGround(sectGrounds.qi, {
    rock: [44, 42, 46],
    green: [96, 84, 78],
    trees: 0.25,
    wild: 300,
    pines: 6,
    extras: lava,
  }),
  wu_peak_map: paintGround(sectGrounds.wu, {
    rock: [92, 76, 60],
    green: [138, 124, 94],
    trees: 0.2,
    wild: 330,
    pines: 12,
    extras: banners,
  }),
  zhen_peak_map: paintGround(sectGrounds.zhen, {
    rock: [74, 84, 98],
    green: [172, 186, 192],
    trees: 0.25,
    wild: 260,
    pines: 18,
    snow: true,
    extras: stones,
  }),
};
