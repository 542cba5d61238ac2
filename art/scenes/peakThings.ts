/*
 * Builds pieces of scenery as Things: a depth `y` for sorting and a `paint` function that draws
 * when called. Modelled pieces go through `raised`, which stands a solid on its ground point,
 * while chords, slips and glows are drawn straight on the canvas. Builders that return a list give
 * its parts different depths, so the caller must spread the list for each part to sort by itself.
 */
import { brush, oval, type Point, rows, trace } from '../ink/brush';
import { crag } from '../ink/crag';
import { bambooGrove, crownTree } from '../ink/growth';
import { seeded } from '../ink/noise';
import { cinnabar, css, lighter, type Rgb } from '../ink/palette';
import { glow } from '../ink/texture';
import { stand, TILT } from '../solid/paintSolid';
import { blade, herb, menhir, post, kiln as raiseKiln, standard, TIMBER } from '../solid/props';
import type { Solid } from '../solid/Solid';
import { type Kit, made, plume, type Thing } from './groundThings';

// Scenery that distinguishes the peaks, each according to its craft.

/** A 3D object, modelled in a 100-unit space that is `size` pixels wide. */
const raised = (
  kit: Kit,
  [x, y]: Point,
  size: number,
  raise: (solid: Solid) => void,
  shadow = 0.3,
): Thing => ({
  y: y + 1,
  // The added 1 in the depth puts the object after a Thing at exactly `y`. With a `size` of 100,
  // one model unit is one pixel, so such callers can give measures in pixels.
  paint: ctx => stand(ctx, { x, y, size, shadow, line: 1.1, veil: kit.veil(y) * 0.7, air: kit.air }, raise),
});

const EARTH: Rgb = [146, 104, 74];
const leaves = rows<[number, number, number]>('104,152,88 134,164,88 88,142,112');
const flowers = rows<[number, number, number]>('216,98,78 240,208,114 198,154,210');

/** Rows of herbs on a meadow, each bed behind a low wall of earth. */
export const herbBeds = (kit: Kit, x: number, y: number, reach: number): Thing =>
  raised(kit, [x, y], reach * 2, solid => {
    // Each entry is a bed's near edge and half its width, from back to front. `row` also picks the
    // colours, so a fourth bed needs a fourth entry in both colour tables.
    for (const [row, [low, half]] of rows('15,36 -9,42 -33,34').entries()) {
      solid.box(-half, low, 0, half * 2, 15, 2.4, TIMBER, EARTH);
      // A half-width of 36 lets `px` run from -31 to 32, ten herbs in each of the two lines.
      // Flowers follow from position alone: `px` 4 and `dy` 4 give 32, whose remainder 2 means a
      // bloom.
      for (let px = -half + 5; px < half - 3; px += 7)
        for (const dy of [4, 11])
          solid.at({ x: px, y: low + dy, z: 2.4 }, own =>
            herb(own, 7.6, leaves[row], (px * 7 + dy) % 3 > 1 ? flowers[row] : undefined, px + dy),
          );
    }
  });

/** A kiln of brick, its fire seen through the mouth. */
export const kiln = (kit: Kit, x: number, y: number, size: number): Thing[] => [
  raised(kit, [x, y], size * 2.6, raiseKiln),
  plume(x, y - size * 1.14, size * 3, [176, 158, 150], 0.8),
];

/** A smelting tower, with fire in its mouth and smoke above. */
export const furnaceTower = (kit: Kit, x: number, y: number, height: number): Thing[] => [
  plume(x, y - height * 0.98, height * 1.9, [112, 104, 104], 0.62),
  raised(kit, [x, y], height * 2.3, solid => raiseKiln(solid, [132, 122, 124])),
  {
    y: y + 2,
    // Depth `y + 2` comes after the tower's `y + 1`, so the light falls on the finished tower, at
    // its foot and just above its top.
    paint: ctx => {
      glow(ctx, x, y, height * 0.4, [255, 140, 56], 0.7);
      glow(ctx, x, y - height * 1.02, height * 0.3, [255, 146, 64], 0.8);
    },
  },
];

/** A tall banner on its pole, moved by the wind. */
export const banner = (kit: Kit, x: number, y: number, height: number, cloth: Rgb = cinnabar): Thing =>
  raised(kit, [x, y], 100, solid => standard(solid, height, cloth));

/** Posts of different heights for balance training. */
export const trainingPosts = (kit: Kit, x: number, y: number, reach: number): Thing =>
  raised(kit, [x, y], reach * 2, solid => {
    const random = seeded(`posts ${x}`);
    for (let i = 0; i < 12; i++) {
      // Steps of 2.4 radians, close to the golden angle, and the square root spread the posts
      // evenly over a disc. The first stands 9.4 units from the middle and the last 45, inside the
      // 50 available.
      const [angle, away] = [i * 2.4, 46 * Math.sqrt((i + 0.5) / 12)];
      const high = 12 + random() * 20;
      post(solid, Math.cos(angle) * away, Math.sin(angle) * away, high, 3.4, (_u, v) =>
        v > 0.52 ? lighter(TIMBER, 0.3) : TIMBER,
      );
    }
  });

/** A sword as tall as a house, stuck in the rock. */
export const greatSword = (kit: Kit, x: number, y: number, height: number, lean = 0.08): Thing => ({
  y: y + 2,
  paint: ctx => {
    const steel: Rgb = [166, 176, 174];
    // Adding half a turn hangs the blade upside down from 0.94 of its height, so a sword of 190
    // sinks 11.4 pixels into the ground. The sideways offset roughly cancels the shift caused by
    // the lean and keeps the point near `x`.
    raised(kit, [x, y], 100, solid =>
      // Its point is in the ground.
      solid.at({ z: height * 0.94, lean: Math.PI + lean, x: lean * height }, own =>
        blade(own, height, steel),
      ),
    ).paint(ctx);
    for (const [dx, half] of [
      [-0.07, 0.09],
      [0.08, 0.07],
      [0.01, 0.05],
    ] as const) {
      // Painted after the sword, the rocks hide where it enters the ground. At a height of 190 the
      // first rises 10.3 pixels above `y` and reaches 15.4 below it.
      const rock = {
        x: x + dx * height,
        half: half * height,
        top: y - half * height * 0.6,
        height: half * height * 1.5,
      };
      const { veil, air, stone } = kit;
      crag(ctx, { ...rock, flat: 0.7, foot: 1, grain: 10, veil, air, stone, seed: `${x}${dx}` });
    }
  },
});

/** A line with slips of paper that flutter in the wind. */
export const slipLine = (kit: Kit, [ax, ay]: Point, [bx, by]: Point): Thing =>
  made(kit, Math.max(ay, by) + 90, (ctx, seen, color) => {
    // The seed fixes the sequence, so a line looks the same at each painting. The depth lies 90
    // below the lower end because the line hangs in the air, in front of things that stand a
    // little lower.
    const random = seeded(`slips ${ax} ${ay}`);
    const length = Math.hypot(bx - ax, by - ay);
    const on = (t: number): Point => [
      ax + (bx - ax) * t,
      ay + (by - ay) * t + Math.sin(t * Math.PI) * length * 0.13,
    ];
    trace(
      ctx,
      Array.from({ length: 25 }, (_, i) => on(i / 24)),
      false,
    );
    ctx.strokeStyle = seen([112, 60, 44]);
    ctx.lineWidth = 1.8;
    ctx.stroke();
    // A length of 150 holds ten slips, at 12 to 138. If both ends coincide the loop does not run,
    // so nothing is divided by zero.
    for (let at = 12; at < length - 8; at += 14) {
      const [x, y] = on(at / length);
      ctx.save();
      ctx.translate(x, y);
      ctx.rotate((random() - 0.62) * 0.5);
      const isRed = random() < 0.22;
      const slip: Rgb = isRed ? [206, 78, 56] : [246, 224, 150];
      ctx.fillStyle = seen([96, 66, 44]);
      ctx.fillRect(-4.9, -0.8, 9.8, 25.6);
      ctx.fillStyle = seen(slip);
      ctx.fillRect(-4, 0, 8, 24);
      brush(
        ctx,
        [
          [0, 4],
          [-2, 8],
          [2, 12],
          [-1, 19],
        ],
        {
          width: 2,
          color: color(isRed ? [250, 226, 170] : cinnabar),
          taper: [0, 0.2],
        },
      );
      ctx.restore();
    }
  });

export const bamboo = (kit: Kit, x: number, y: number, height: number): Thing => ({
  y,
  paint: ctx => bambooGrove(ctx, x, y, height, { air: kit.air, veil: kit.veil(y) }, `${x} ${y}`),
});

export const tree = (kit: Kit, x: number, y: number, height: number, leaf: Rgb): Thing => ({
  y,
  paint: ctx => crownTree(ctx, x, y, height, leaf, { air: kit.air, veil: kit.veil(y) * 0.8 }, `${x} ${y}`),
});

const LIGHT: Rgb = [96, 190, 214];

/** Standing stones in a ring, joined by lines of light on the ground. */
export const stoneRing = (kit: Kit, x: number, y: number, reach: number, count = 8): Thing => ({
  y: y + 1,
  paint: ctx => {
    const at = (i: number): Point => {
      const angle = (i / count) * Math.PI * 2 - 1.2;
      return [Math.cos(angle) * reach, Math.sin(angle) * reach];
    };
    const stones = Array.from({ length: count }, (_, i) => at(i));
    glow(ctx, x, y, reach * 1.15, LIGHT, 0.42);
    for (const [width, color, alpha] of [
      [4.5, LIGHT, 0.32],
      [1.5, [236, 252, 255], 0.95],
    ] as [number, Rgb, number][]) {
      ctx.strokeStyle = css(color, alpha);
      ctx.lineWidth = width;
      trace(ctx, oval(x, y, reach * 0.56, reach * 0.56 * TILT, 40));
      ctx.stroke();
      stones.forEach(([sx, sy], i) => {
        // Joining every third stone draws one closed star for 7 or 8 stones. A count of 6 would
        // only join opposite stones, each pair twice.
        const [ex, ey] = stones[(i + 3) % count];
        const chord: Point[] = [
          [x + sx, y - sy * TILT],
          [x + ex, y - ey * TILT],
        ];
        trace(ctx, chord, false);
        ctx.stroke();
      });
    }
    // Painted last, so the stones cover the ends of the chords. A size of 100 keeps model units
    // equal to the pixels used for the chords.
    raised(kit, [x, y], 100, solid => {
      for (const [i, [sx, sy]] of stones.entries())
        solid.at({ x: sx, y: sy, turn: i }, own =>
          menhir(own, reach * (0.42 + 0.14 * (i % 3)), [164, 174, 186], [190, 240, 250]),
        );
    }).paint(ctx);
  },
});

/** The eight trigrams, starting in the south. A solid line is 1. */
const TRIGRAMS = ['111', '011', '010', '001', '000', '100', '101', '110'];

/** The great array that guards the mountain, seen as a faint wheel of light in the sky behind the summits. */
export const skyWheel = (x: number, y: number, reach: number): Thing => ({
  y: -200,
  // The depth of -200 sorts the wheel before the farthest mountains, which start at -100.
  paint: ctx => {
    const draw = (width: number, color: Rgb, alpha: number) => {
      ctx.strokeStyle = css(color, alpha);
      ctx.lineWidth = width;
      for (const size of [1, 0.96, 0.66, 0.63]) {
        trace(ctx, oval(x, y, reach * size, reach * size, 90));
        ctx.stroke();
      }
      TRIGRAMS.forEach((sign, i) => {
        ctx.save();
        ctx.translate(x, y);
        ctx.rotate((i / 8) * Math.PI * 2);
        [...sign].forEach((line, row) => {
          // The first character lies outermost, at 0.89 of the reach, and the third at 0.74,
          // between the two pairs of circles.
          const ly = -reach * (0.89 - row * 0.075);
          const half = reach * 0.13;
          // Both halves of a solid line start at 0 and meet. For a broken one at reach 225 each
          // starts 5.85 from the middle.
          const gap = line === '1' ? 0 : half * 0.2;
          for (const side of [-1, 1]) {
            trace(
              ctx,
              [
                [side * gap, ly],
                [side * half, ly],
              ],
              false,
            );
            ctx.stroke();
          }
        });
        ctx.restore();
      });
    };
    glow(ctx, x, y, reach * 1.3, [222, 244, 250], 0.9);
    draw(7, LIGHT, 0.12);
    draw(2.6, [104, 172, 198], 0.5);
  },
});
