/*
 * Builds the scenery of a mountain slope as a list of objects, each with a sort height and a paint
 * function. Nothing is drawn while the objects are built; the caller has to sort them by `y` and
 * then call `paint`, so that near things cover far ones. Larger pieces such as terraces return
 * several objects, whose heights are set slightly apart to keep their parts in order. Colours are
 * blended with the air of the shared kit according to height. Random shapes are seeded from
 * positions, so the same place gives the same picture.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { creep, oval, type Point, spline, trace } from '../ink/brush';
import { crag, type Stone } from '../ink/crag';
import { cragPine, tufts } from '../ink/growth';
import { clamp, createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, darker, ink, lighter, mix, type Rgb } from '../ink/palette';
import { eachPixel, glow } from '../ink/texture';
import { mistBank } from './vista';

// Scenery for the slopes of the sect, sorted by depth when painted.

type Ctx = SKRSContext2D;

/** An object at height `y` of the picture. Lower objects are nearer and are painted later. */
export interface Thing {
  /**
   * The sort key only. It often differs from where the object is drawn, because `paint` keeps its
   * own coordinates.
   */
  y: number;
  paint: (ctx: Ctx) => void;
}

/** Settings shared by all objects of one painting. */
export interface Kit {
  stone: Stone;
  paving: Rgb;
  /** Colour of the haze, and of the mist between the levels. */
  air: Rgb;
  /** Amount of haze at height `y`. The mountain's base is near and its summit far away. */
  veil: (y: number) => number;
}

/**
 * Fixes the haze for one height and returns a function from colour to CSS string. With a veil of
 * 0.5 and a share of 0.7, colours move 35% towards the air.
 */
const seenAt =
  ({ air, veil }: Kit, y: number, share = 0.7) =>
  (color: Rgb, alpha = 1) =>
    css(mix(color, air, veil(y) * share), alpha);

/**
 * For painters that apply haze themselves; they get the full veil at `y`, without the share used
 * above.
 */
const airAt = ({ air, veil }: Kit, y: number) => ({ air, veil: veil(y) });

/** Half-width of a path at height `y`, excluding its walls. */
export const wayWidth = (y: number) => 34 + 22 * smooth(600, 1800, y);

/** Half-width and half-depth of the level ground around a building. */
const [REACH, DEPTH] = [146, 48];

/** A bank of mist that separates two depth layers. */
export const bank = (kit: Kit, x: number, y: number, rx: number, ry: number, alpha: number): Thing => ({
  y,
  paint: ctx => mistBank(ctx, x, y, rx, ry, lighter(kit.air, 0.35), alpha),
});

/** Rocks and shrubs on the rim of level ground. */
const boulders = (kit: Kit, x: number, y: number, reach: number, gaps: readonly Point[]): Thing[] => {
  const { stone, air, veil } = kit;
  // Random values are drawn while the list is built, and both draws come before the gap test, so a
  // gap removes boulders without moving the others.
  const random = seeded(`boulders ${x} ${y}`);
  const depth = (reach * DEPTH) / REACH;
  const things: Thing[] = [];
  const count = Math.round(reach / 17);
  for (let i = 0; i < count; i++) {
    // Stays between 0.02 and 0.98 of half a turn. Canvas y grows downwards, so this is the front
    // half of the rim.
    const angle = (0.02 + (0.96 * (i + random() * 0.7)) / count) * Math.PI;
    const [px, py] = [x + Math.cos(angle) * reach * 1.04, y + 2 + Math.sin(angle) * depth * 1.1];
    // Boulders reach a half-width of up to 26 at the sides but stay near 8 in the middle of the
    // front, where the cosine is close to 0.
    const half = 8 + random() * 18 * Math.abs(Math.cos(angle));
    // Leaves 44 px free around an arriving path, plus the boulder's own half-width.
    if (gaps.some(([gx, gy]) => Math.hypot(px - gx, py - gy) < 44 + half)) continue;
    const rock = { x: px, top: py - half * 0.7, half, height: half * 1.7, flat: 0.7, foot: 1, grain: 11 };
    things.push({
      y: py + 4,
      paint: ctx => {
        // Every third place gets only grass.
        if (i % 3 !== 1) crag(ctx, { ...rock, stone, air, veil, seed: `boulder ${px}` });
        tufts(ctx, px - Math.cos(angle) * half, py + 7, half + 6, 4, airAt(kit, y), i, stone.moss);
      },
    });
  }
  return things;
};

/**
 * Angles count in half turns: 0 is right, 0.5 is the front, 1 is left. Both ends are included, and
 * `to` may be smaller than `from` to run backwards, which closes shapes made of two arcs.
 */
const ellipse = (x: number, y: number, rx: number, ry: number, from = 0, to = 2): Point[] =>
  Array.from({ length: 41 }, (_, i) => {
    const angle = (from + ((to - from) * i) / 40) * Math.PI;
    return [x + Math.cos(angle) * rx, y + Math.sin(angle) * ry];
  });

/** Grass and earth that hang over the edge of a bluff, with the shade below them. */
const rim = (ctx: Ctx, kit: Kit, x: number, y: number, reach: number): void => {
  const seen = seenAt(kit, y, 0.6);
  const random = seeded(`rim ${x} ${y}`);
  const depth = (reach * DEPTH) / REACH;
  const { moss } = kit.stone;
  const sheet = (size: number, drop: number, rough: number, color: string) => {
    trace(ctx, creep(ellipse(x, y + drop, reach * size, depth * size), random, rough, 2));
    ctx.fillStyle = color;
    ctx.fill();
  };
  // Six faint shadows, each smaller and 7 px lower than the one before, add up to a soft shade.
  // Where all of them overlap it covers about 35%, since 1 - 0.93 ** 6 = 0.35.
  for (let i = 0; i < 6; i++) sheet(1.02 - i * 0.035, 18 + i * 7, 0.3, seen(ink, 0.07));
  // The dark layer lies 7 px lower than the bright one painted over it, so a shaded lip stays
  // visible below the grass.
  sheet(1.1, 16, 0.5, seen(darker(moss, 0.45)));
  sheet(1.08, 9, 0.5, seen(moss));
};

/** The cliff under level ground, with its base in mist. */
const bluff = (kit: Kit, x: number, y: number, reach: number, behind: number): Thing[] =>
  [
    [0, -30, reach * 0.98, reach * 1.75, 1],
    [-reach * 0.72, 2, reach * 0.43, reach * 1.25, 0.9],
    [reach * 0.74, 8, reach * 0.4, reach * 1.32, 0.9],
  ].map(([dx, top, half, height, flat]) => ({
    y: behind,
    // The three crags share one sort key, so the side ones cover the main one only if the sort
    // keeps the order of equal heights. `top` is scaled here because, unlike the other sizes, it
    // is given for a reach of 146.
    paint: ctx =>
      crag(ctx, {
        x: x + dx,
        top: y + top * (reach / REACH),
        half,
        height,
        flat,
        foot: 0.4,
        stone: kit.stone,
        air: kit.air,
        veil: at => kit.veil(at) * 0.75,
        seed: `bluff ${x} ${dx}`,
      }),
  }));

const paveCourt = (ctx: Ctx, kit: Kit, x: number, y: number): void => {
  const seen = seenAt(kit, y, 0.6);
  const { paving } = kit;
  const wall = 11;
  // Goes along the front edge from right to left and back 11 px lower, which outlines the face of
  // the wall.
  trace(ctx, [...ellipse(x, y, REACH, DEPTH, 0, 1), ...ellipse(x, y + wall, REACH, DEPTH, 1, 0)]);
  ctx.fillStyle = seen(darker(paving, 0.34));
  ctx.fill();
  ctx.strokeStyle = seen(darker(paving, 0.7), 0.7);
  ctx.lineWidth = 1;
  for (const drop of [wall / 2, wall]) {
    trace(ctx, ellipse(x, y + drop, REACH, DEPTH, 0, 1), false);
    ctx.stroke();
  }
  // Odd joints sit half a wall lower than even ones, so the two courses of stone are offset.
  ellipse(x, y, REACH, DEPTH, 0, 1).forEach(([px, py], i) => {
    ctx.fillStyle = seen(darker(paving, 0.7), 0.6);
    ctx.fillRect(px, py + (i % 2) * (wall / 2), 1, wall / 2);
  });
  trace(ctx, ellipse(x, y, REACH, DEPTH));
  ctx.fillStyle = seen(lighter(paving, 0.2));
  ctx.fill();
  ctx.save();
  // Uses the outline of the top surface traced above, so light and joints cannot spill over the
  // wall.
  ctx.clip();
  glow(ctx, x - 40, y, REACH, [255, 250, 232], 0.5);
  ctx.strokeStyle = seen(darker(paving, 0.5), 0.28);
  // Rings of slabs, with joints reaching inwards from each ring. Their number shrinks with the
  // size, from 32 to 25 to 17, and the start angle shifts so that the joints do not line up.
  for (const size of [0.93, 0.74, 0.5]) {
    trace(ctx, ellipse(x, y, REACH * size, DEPTH * size));
    ctx.stroke();
    const count = Math.round(size * 34);
    for (let i = 0; i < count; i++) {
      const angle = ((i + size * 5) / count) * Math.PI * 2;
      const on = (part: number): Point => [
        x + Math.cos(angle) * REACH * part,
        y + Math.sin(angle) * DEPTH * part,
      ];
      trace(ctx, [on(size), on(size - 0.2)], false);
      ctx.stroke();
    }
  }
  ctx.restore();
};

/** A balustrade on the valley side, with gaps where paths arrive. */
const balustrade = (ctx: Ctx, kit: Kit, x: number, y: number, gaps: readonly Point[]): void => {
  const seen = seenAt(kit, y, 0.6);
  const { paving } = kit;
  const line = ellipse(x, y - 1, REACH * 0.97, DEPTH * 0.97, 0.01, 0.99);
  // The vertical distance counts 1.4 times, so an opening reaches 34 px to each side but only
  // about 24 px up and down.
  const isOpen = line.map(([px, py]) => gaps.some(([gx, gy]) => Math.hypot(px - gx, (py - gy) * 1.4) < 34));
  line.forEach(([px, py], i) => {
    if (isOpen[i]) return;
    const next = line[i + 1];
    // True at both ends of the balustrade and beside each opening, so that no rail ends without a
    // post.
    const ends = !next || isOpen[i + 1] || i === 0 || isOpen[i - 1];
    if (next && !isOpen[i + 1]) {
      // Painted in order: a dark, wide handrail, its lighter top, and a thin lower rail.
      for (const [lift, width, color] of [
        [9, 4.4, darker(paving, 0.62)],
        [9.6, 2.4, lighter(paving, 0.5)],
        [4, 1.6, darker(paving, 0.5)],
      ] as const) {
        ctx.strokeStyle = seen(color);
        ctx.lineWidth = width;
        trace(
          ctx,
          [
            [px, py - lift],
            [next[0], next[1] - lift],
          ],
          false,
        );
        ctx.stroke();
      }
    }
    // Otherwise a post stands at every fourth point.
    if (i % 4 && !ends) return;
    ctx.fillStyle = seen(darker(paving, 0.62));
    ctx.fillRect(px - 3, py - 15, 6, 16);
    ctx.fillStyle = seen(lighter(paving, 0.4));
    ctx.fillRect(px - 2.2, py - 14, 3.4, 14);
  });
};

/** A building's court on its own bluff, backlit so that the roof stands out. */
export const terrace = (kit: Kit, [x, y]: Point, gaps: readonly Point[]): Thing[] => [
  { y: y - 3, paint: ctx => glow(ctx, x, y - 130, 250, lighter(kit.air, 0.5), 0.75) },
  ...bluff(kit, x, y, REACH, y - 1),
  {
    y,
    // Sort heights run from the glow at y - 3 over the bluff at y - 1 to this court at y, and the
    // boulders follow in front. Inside, the rim has to come first, as the court covers its middle
    // and the balustrade stands on the court.
    paint: ctx => {
      const middle = y - 12;
      rim(ctx, kit, x, middle, REACH);
      paveCourt(ctx, kit, x, middle);
      balustrade(ctx, kit, x, middle, gaps);
    },
  },
  ...boulders(kit, x, y, REACH, gaps),
];

/** A rock topped by a meadow, which holds a peak's distinctive scenery. */
export const plateau = (kit: Kit, x: number, y: number, reach: number, ground?: Rgb): Thing[] => [
  ...bluff(kit, x, y + 8, reach, y - reach * 0.3 - 1),
  {
    // Sorted behind everything that stands on it.
    y: y - reach * 0.3,
    paint: ctx => {
      rim(ctx, kit, x, y, reach);
      const seen = seenAt(kit, y, 0.6);
      const depth = (reach * DEPTH) / REACH;
      const color = ground ?? lighter(kit.stone.moss, 0.28);
      // The same seed on every call gives the meadow the same ragged edge each time it is painted.
      trace(ctx, creep(ellipse(x, y, reach, depth), seeded(x), 0.3, 2));
      ctx.fillStyle = seen(color);
      ctx.fill();
      ctx.save();
      ctx.clip();
      glow(ctx, x - reach * 0.3, y - depth * 0.3, reach * 0.9, lighter(color, 0.6), 0.6);
      const random = seeded(`meadow ${x}`);
      for (let i = 0; i < 46; i++) {
        // Patches are spread over the whole rectangle around the meadow; the clip cuts off what
        // falls outside.
        const [px, py] = [x + (random() * 2 - 1) * reach, y + (random() * 2 - 1) * depth];
        trace(ctx, oval(px, py, 3 + random() * 12, 1 + random() * 2.4, 9));
        // Two of three patches are darker than the ground and the third is lighter.
        ctx.fillStyle = seen(i % 3 ? darker(color, 0.3) : lighter(color, 0.5), 0.22);
        ctx.fill();
      }
      ctx.restore();
    },
  },
  ...boulders(kit, x, y + 8, reach, []),
];

/** The rock ridge under a path up the mountain. */
export const ridge = (kit: Kit, way: readonly Point[]): Thing[] => {
  const { stone, air, veil } = kit;
  const random = seeded(`ridge ${way[0]}`);
  // One rock about every 30 px, without the last point. Each is 0.92 to 1.32 times the path's
  // width value at that height and is shifted by up to 11 px, so the ridge looks uneven.
  return spline(way, 30)
    .slice(0, -1)
    .map(([x, y]) => {
      const half = wayWidth(y) * (0.92 + random() * 0.4);
      const rock = {
        x: x + (random() - 0.5) * 22,
        top: y - 4,
        half,
        height: 170,
        flat: 1,
        foot: 0.35,
        grain: 24,
      };
      // Sorted behind the steps that lie on it.
      return { y: y - 16, paint: ctx => crag(ctx, { ...rock, stone, air, veil, seed: `ridge ${x}` }) };
    });
};

/** Rocks and small pines along a path. */
export const wayside = (kit: Kit, way: readonly Point[]): Thing[] => {
  const { stone, air, veil } = kit;
  const random = seeded(`wayside ${way[0]}`);
  return spline(way, 46)
    .slice(0, -3)
    .flatMap(([x, y], i) => {
      const side = i % 2 ? 1 : -1;
      const half = 13 + random() * 15;
      // Places the rock beside the path on alternating sides. At y = 1800 a rock with a half-width
      // of 20 sits 28 + 9 + 11 = 48 px from the centre line.
      const px = x + side * (wayWidth(y) / 2 + 9 + half * 0.55);
      const rock = {
        x: px,
        top: y - half * 0.9,
        half,
        height: half * 2.6 + 34,
        flat: 0.6,
        foot: 0.6,
        grain: 13,
      };
      const things: Thing[] = [
        { y: y + half * 0.6, paint: ctx => crag(ctx, { ...rock, stone, air, veil, seed: `wayside ${px}` }) },
      ];
      // Rocks 3, 8, 13 and so on carry a pine. The step of five is odd, so the pines also change
      // sides.
      if (i % 5 !== 3) return things;
      const tree = pine(kit, px + side * half * 0.3, rock.top + half * 0.3, 46 + random() * 26, side);
      // Only the sort key is replaced: the pine is still drawn with its foot on the rock, but one
      // step after it.
      return [...things, { ...tree, y: y + half * 0.6 + 1 }];
    });
};

/** A paved landing where a path turns or a bridge begins. */
export const landing = (kit: Kit, x: number, y: number): Thing => ({
  y: y + 26,
  paint: ctx => {
    const { paving } = kit;
    const seen = seenAt(kit, y);
    const [rx, ry] = [wayWidth(y) * 0.92, wayWidth(y) * 0.32];
    // Stacked from the bottom up: shadow, side, dark edge and bright top. The top is 3% smaller,
    // which leaves the edge visible as a thin line.
    for (const [drop, size, color] of [
      [9, 1.03, darker(paving, 0.6)],
      [7, 1, darker(paving, 0.3)],
      [0, 1, darker(paving, 0.5)],
      [0, 0.97, lighter(paving, 0.34)],
    ] as const) {
      trace(ctx, oval(x, y + drop, rx * size, ry * size, 36));
      ctx.fillStyle = seen(color);
      ctx.fill();
    }
    ctx.strokeStyle = seen(darker(paving, 0.3), 0.7);
    ctx.lineWidth = 1;
    for (const size of [0.8, 0.42]) {
      trace(ctx, oval(x, y, rx * size, ry * size, 28));
      ctx.stroke();
    }
  },
});

/** A plank bridge from the path to a terrace, with a rail on both sides. */
export const bridge = (kit: Kit, [ax, ay]: Point, [bx, by]: Point): Thing => ({
  y: Math.max(ay, by) + 27,
  // Sorted at 27 below the lower end, just past the 26 of a landing, so at equal height the bridge
  // covers the landing where it begins. The haze is taken from the first end for the whole bridge.
  paint: ctx => {
    const seen = seenAt(kit, ay);
    const timber: Rgb = [152, 84, 58];
    const length = Math.hypot(bx - ax, by - ay);
    const deep = 13;
    // A point along the bridge, where t runs from 0 to 1 and `lift` raises it in pixels. The sine
    // arches the deck by 12% of its length in the middle, so 150 px rise by 18, while both ends
    // stay in place.
    const on = (t: number, lift = 0): Point => [
      ax + (bx - ax) * t,
      ay + (by - ay) * t - Math.sin(t * Math.PI) * length * 0.12 - lift,
    ];
    const line = (lift: number) => Array.from({ length: 17 }, (_, i) => on(i / 16, lift));
    const rail = (lift: number) => {
      for (const [up, width, color] of [
        [14, 4.2, darker(timber, 0.6)],
        [14.6, 2, lighter(timber, 0.3)],
        [7, 2, darker(timber, 0.4)],
      ] as const) {
        trace(ctx, line(lift + up), false);
        ctx.strokeStyle = seen(color);
        ctx.lineWidth = width;
        ctx.stroke();
      }
      // One post about every 20 px. A length of 150 gives 8 spaces and therefore 9 posts, since
      // both ends get one.
      const posts = Math.max(3, Math.round(length / 20));
      for (let i = 0; i <= posts; i++) {
        const [px, py] = on(i / posts, lift);
        ctx.fillStyle = seen(darker(timber, 0.55));
        ctx.fillRect(px - 2.2, py - 18, 4.4, 20);
        ctx.fillStyle = seen(lighter(timber, 0.15));
        ctx.fillRect(px - 1.4, py - 17, 1.8, 18);
      }
    };
    // The far rail comes first, so that the deck covers its foot; the near rail comes last and
    // stands in front.
    rail(deep);
    // The far edge forwards and the near edge backwards enclose the deck.
    trace(ctx, [...line(deep), ...line(0).reverse()]);
    ctx.fillStyle = seen(lighter(timber, 0.4));
    ctx.fill();
    ctx.strokeStyle = seen(darker(timber, 0.3));
    ctx.lineWidth = 1;
    // Seams between the planks, 6 px apart and without one at either end.
    for (let i = 1; i < length / 6; i++) {
      trace(ctx, [on((i * 6) / length), on((i * 6) / length, deep)], false);
      ctx.stroke();
    }
    // A negative lift goes down, so this is the 6 px thick front of the deck.
    trace(ctx, [...line(0), ...line(-6).reverse()]);
    ctx.fillStyle = seen(darker(timber, 0.5));
    ctx.fill();
    rail(0);
  },
});

/** A lantern on a post, with the light that it throws on stone and mist. */
export const lantern = (kit: Kit, x: number, y: number, size = 1): Thing => ({
  y: y + 12,
  paint: ctx => {
    const seen = seenAt(kit, y, 0.6);
    glow(ctx, x, y - 30 * size, 42 * size, [255, 196, 110], 0.7);
    ctx.fillStyle = seen([70, 52, 42]);
    ctx.fillRect(x - 1.6 * size, y - 44 * size, 3.2 * size, 46 * size);
    ctx.fillRect(x - 8 * size, y - 44 * size, 16 * size, 2.6 * size);
    // The dark shape is 1.2 px larger on each side and shows as an outline around the red one.
    for (const [grow, color] of [
      [1.2, [92, 34, 26]],
      [0, [222, 92, 54]],
    ] as [number, Rgb][]) {
      trace(ctx, oval(x, y - 31 * size, 7.4 * size + grow, 9 * size + grow, 20));
      ctx.fillStyle = seen(color);
      ctx.fill();
    }
    trace(ctx, oval(x - size, y - 31 * size, 3.6 * size, 6 * size, 16));
    // Unlike the rest of the lantern, the flame gets no haze and so stays bright at a distance.
    ctx.fillStyle = css([255, 224, 150], 0.9);
    ctx.fill();
  },
});

/** Lanterns on the walls of a path, alternating left and right. */
export const lanterns = (kit: Kit, way: readonly Point[], apart = 170): Thing[] => {
  const line = spline(way, apart);
  // The first and last points of the path stay free. Sizes grow from 0.62 high on the mountain to
  // 0.92 near its base.
  return line.slice(1, -1).map(([x, y], i) => {
    const side = i % 2 ? 1 : -1;
    return lantern(kit, x + side * (wayWidth(y) / 2 + 7), y - 4, 0.62 + 0.3 * smooth(700, 1800, y));
  });
};

export interface FallStyle {
  /** Colours of the shaded and the bright streaks. */
  deep?: Rgb;
  /**
   * The brightness of each streak blends between `deep` and this colour.
   */
  bright?: Rgb;
  /**
   * Colour of the glow painted over the foot of the fall.
   */
  spray?: Rgb;
  /** Sideways swing, as a fraction of the width. */
  winding?: number;
}

/** A fall of water or lava that breaks into spray. */
export const fall = (
  kit: Kit,
  x: number,
  top: number,
  bottom: number,
  width: number,
  {
    deep = [132, 166, 174],
    bright = [250, 251, 248],
    spray = [250, 250, 246],
    winding = 0.12,
  }: FallStyle = {},
): Thing => ({
  y: bottom,
  paint: ctx => {
    // One haze value, taken at half height, serves the whole fall.
    const air = kit.veil((top + bottom) / 2) * 0.6;
    const noise = createNoise(`fall ${x}`);
    const high = bottom - top;
    // Wider than the fall, to leave room for its swing and its spreading foot. A width of 50 with
    // a winding of 0.12 gives 122 px.
    const w = Math.ceil(width * (2.2 + 2 * winding));
    const image = eachPixel(w, Math.ceil(high), (px, py, out) => {
      const t = py / high;
      // Depends only on the row, so a whole row shifts together and the stream winds without
      // tearing.
      const bend = (noise(py / 90, 3) + noise(py / 31, 8) * 0.5) * width * winding;
      const half = width * (0.32 + 0.24 * t + 0.08 * noise(py / 24, 7));
      // 0 in the middle of the stream and 1 or -1 at its edges.
      const u = (px - w / 2 - bend) / half;
      // Noise that changes quickly across and slowly downwards forms long vertical streaks.
      const thread = 0.5 + 0.9 * fbm(noise, px / 3.4, py / 60, 3);
      // Lighter in the last quarter, where the water breaks up, and darker towards the sides.
      const tone = clamp(0.3 + thread * 0.75 + 0.4 * smooth(0.75, 1, t) - 0.3 * smooth(0.5, 1, Math.abs(u)));
      for (let k = 0; k < 3; k++) {
        const water = deep[k] + (bright[k] - deep[k]) * tone;
        out[k] = water + (kit.air[k] - water) * air;
      }
      const body = smooth(1.05, 0.8, Math.abs(u)) * smooth(0, 0.03, t);
      // The lower end dissolves unevenly, and the spray painted afterwards covers the place.
      out[3] = 255 * body * smooth(1, 0.9, t + 0.05 * noise(px / 7, 1));
    });
    ctx.drawImage(image, x - w / 2, top);
    glow(ctx, x, bottom - 6, width * 1.7, spray, 0.9);
  },
});

/** Smoke or steam that bends with the wind and thins out. */
export const plume = (x: number, y: number, high: number, color: Rgb, alpha = 0.7): Thing => ({
  y,
  paint: ctx => {
    const noise = createNoise(`plume ${x} ${y}`);
    const w = Math.ceil(high * 0.9);
    // Computed at half resolution and enlarged when drawn, which saves three quarters of the
    // pixels and softens the smoke.
    const step = 2;
    const image = eachPixel(Math.ceil(w / step), Math.ceil(high / step), (px, py, out) => {
      // 0 at the foot and 1 at the top, against the direction of the rows.
      const t = 1 - (py * step) / high;
      // Starts a quarter of the way across and bends right as it rises. For a height of 200 the
      // image is 180 wide and the top drifts by about 76 px, apart from the noise.
      const middle = w * (0.25 + 0.42 * t * t + 0.1 * noise(t * 3, 5) * t);
      const half = high * (0.03 + 0.17 * t);
      const u = Math.abs(px * step - middle) / half;
      const cloud = 0.62 + 0.9 * fbm(noise, px / 9, py / 11 + 3, 3);
      for (let k = 0; k < 3; k++) out[k] = color[k];
      out[3] = 255 * clamp(alpha * smooth(1, 0.1, u) * cloud * (1 - t) ** 0.7 * 1.3 * smooth(0, 0.04, t));
    });
    // Shifts the image by the same quarter, so that the foot stands at `x`.
    ctx.drawImage(image, x - w * 0.25, y - high, w, high);
  },
});

export const pine = (kit: Kit, x: number, y: number, height: number, towards = 0): Thing => ({
  y,
  // The position serves as the seed, so pines in different places differ while each one stays the
  // same when repainted.
  paint: ctx => cragPine(ctx, x, y, height, airAt(kit, y), `${x} ${y}`, towards),
});

/** An object drawn with plain strokes and fills. `paint` receives helpers that apply the haze at its depth. */
export const made = (
  kit: Kit,
  y: number,
  paint: (ctx: Ctx, seen: (color: Rgb, alpha?: number) => string, color: (color: Rgb) => Rgb) => void,
): Thing => ({
  y,
  // Both helpers blend equally with the air: the first gives a CSS string, the second an Rgb that
  // can be mixed further.
  paint: ctx => paint(ctx, seenAt(kit, y), color => mix(color, kit.air, kit.veil(y) * 0.7)),
});
