/*
 * Draws trees, bamboo, grass and a flying crane straight onto a canvas context. The four plant
 * painters take a foot or centre point in pixels, build a generator from their own seed text, and
 * tint their colours towards the air colour before painting. They work from back to front, so
 * later strokes cover earlier ones and the order of the steps is part of the picture. Their random
 * draws come from one running sequence, so a draw added in the middle changes what follows it. The
 * crane uses neither haze nor chance: it is a set of fixed shapes in a 100-unit frame.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, creep, oval, type Point, pts, spline, trace } from './brush';
import { seeded } from './noise';
import { css, darker, lighter, mix, type Rgb } from './palette';

/** Atmospheric haze in front of an object: its colour and amount. */
export interface Air {
  air: Rgb;
  /**
   * Share of the air colour in the mix: 0 leaves an object's own colour, 1 turns it fully into
   * `air`.
   */
  veil: number;
}

/** The roots at the base of a trunk. */
function roots(ctx: SKRSContext2D, [x, y]: Point, height: number, color: Rgb): void {
  // Offsets of the root tips from the foot, as shares of the height. At height 100 the first root
  // ends 11 to the left and 1 below the foot.
  for (const [dx, dy] of pts('-0.11,0.01 0.12,0.014 -0.05,0.032 0.055,0.036')) {
    // Starts close to the trunk's axis, above the ground, so that the root seems to grow out of
    // the wood.
    const grip: Point[] = [
      [x + dx * height * 0.1, y - height * 0.11],
      [x + dx * height * 0.36, y - height * 0.03],
      [x + dx * height, y + dy * height],
    ];
    brush(ctx, grip, { width: height * 0.055, color, taper: [0, 0.85], seed: dx });
  }
}

/** A pine on a rock: a wind-bent trunk and flat pads of needles, lit from above. */
export function cragPine(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  height: number,
  { air, veil }: Air,
  seed: string | number,
  /** The side it leans to; 0 picks one at random. */
  towards = 0,
): void {
  const random = seeded(`crag pine ${seed}`);
  const seen = (color: Rgb) => mix(color, air, veil);
  // Drawn even when `towards` decides the side, so that the later random values stay the same
  // either way.
  const side = random() < 0.5 ? -1 : 1;
  // `towards` is a factor as well as a side: 1 or -1 gives a lean of 0.14 to 0.44 of the height,
  // and 2 would double that.
  const lean = (towards || side) * (0.14 + random() * 0.3);
  // The trunk's axis, from the foot (0) to the top (1). The sine pushes it out towards the lean
  // and then back: with height 100 and lean 0.3 it is about 23.6 off the foot at t = 0.5, but only
  // 21.3 at the top.
  const bow = (t: number): Point => [
    x + height * (lean * t + 0.1 * Math.sin(t * 4.2) * Math.sign(lean)),
    y - height * t,
  ];
  const bark: Rgb = [74, 54, 42];
  brush(ctx, [0, 0.25, 0.5, 0.75, 1].map(bow), {
    width: height * 0.085,
    color: seen(bark),
    taper: [0, 0.85],
    seed,
  });
  roots(ctx, [x, y], height, seen(bark));
  // The lit strip is shifted left whichever way the trunk leans, because the light does not turn
  // with the tree.
  const lit = [0.02, 0.25, 0.5, 0.72].map((t): Point => [bow(t)[0] - height * 0.017, bow(t)[1]]);
  brush(ctx, lit, {
    width: height * 0.022,
    color: seen(lighter(bark, 0.3)),
    alpha: 0.8,
    taper: [0.2, 0.7],
    dry: 0.4,
  });
  const tiers = 6;
  for (let i = 0; i < tiers; i++) {
    // Runs from 0.36 to 1.02. The last tier lies past the end of the trunk, hence the cap at 1
    // where `bow` is called.
    const t = 0.36 + (0.66 * i) / (tiers - 1);
    const last = i === tiers - 1;
    const branch = (i % 2 ? 1 : -1) * Math.sign(lean);
    // Higher branches are shorter: before the random factor, 0.36 of the height at the lowest tier
    // and about 0.23 at the top one.
    const reach = height * (0.36 - 0.2 * (t - 0.36)) * (0.75 + random() * 0.45);
    const [tx, ty] = bow(Math.min(1, t));
    // The top pad sits almost over the trunk to close the crown; the others hang out to their
    // side.
    const cx = tx + branch * reach * (last ? 0.1 : 0.72);
    const cy = ty - height * (0.02 + random() * 0.04);
    brush(
      ctx,
      [
        [tx, ty + height * 0.05],
        [(tx + cx) / 2, cy + height * 0.045],
        [cx, cy],
      ],
      { width: height * 0.03, color: seen(bark), taper: [0, 0.6], seed: i },
    );
    const pad = (rx: number, ry: number, dx: number, dy: number, color: Rgb) => {
      const outline = oval(cx + dx, cy + dy, rx, ry, 11);
      trace(ctx, creep(outline, random, 0.42, 2));
      ctx.fillStyle = css(seen(color));
      ctx.fill();
    };
    const high = height * (0.075 + random() * 0.02);
    // Dark, middle and light pads are stacked in this order. The lighter ones are smaller and move
    // up and to the left, but their tops stay level with the dark pad's, so they read as light
    // falling on it.
    pad(reach * 0.92, high, 0, 0, [38, 56, 46]);
    pad(reach * 0.78, high * 0.66, -reach * 0.06, -high * 0.34, [62, 90, 66]);
    pad(reach * 0.46, high * 0.36, -reach * 0.2, -high * 0.62, [108, 134, 86]);
    // Small trees skip the tufts and their random draws too, so with one seed the upper tiers
    // differ between heights 149 and 150.
    if (height < 150) continue;
    // Tufts of needles add close-up detail to the pads.
    for (let tuft = 0; tuft < 34; tuft++) {
      const u = random() * 2 - 1;
      const nx = cx + u * reach * 0.92;
      // Follows the domed pad: in the middle the tufts start up to 0.62 of `high` above its
      // centre, at the ends they start level with it.
      const ny = cy + high * (random() * 0.9 - 0.62 * (1 - u * u));
      const long = height * (0.03 + random() * 0.018);
      const tone: Rgb = tuft % 3 ? [46, 68, 52] : [118, 146, 96];
      ctx.strokeStyle = css(seen(tone), 0.9);
      ctx.lineWidth = Math.max(1, height * 0.005);
      for (let needle = 0; needle < 6; needle++) {
        // From 1.12π to 1.87π, which points upwards because y grows downwards.
        const turn = Math.PI * (1.12 + 0.15 * needle);
        trace(
          ctx,
          [
            [nx, ny],
            [nx + Math.cos(turn) * long, ny + Math.sin(turn) * long],
          ],
          false,
        );
        ctx.stroke();
      }
    }
  }
}

/** A tree in blossom or autumn colours, with a crown of loose clumps lit from the upper left. */
export function crownTree(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  height: number,
  leaf: Rgb,
  { air, veil }: Air,
  seed: string | number,
): void {
  const random = seeded(`crown ${seed}`);
  const seen = (color: Rgb) => mix(color, air, veil);
  const bark: Rgb = [70, 54, 46];
  const lean = (random() - 0.5) * 0.3;
  // The branches and the crown hang on this point, so moving it moves the whole tree top.
  const fork: Point = [x + height * lean * 0.5, y - height * 0.42];
  brush(ctx, [[x, y], [x + height * 0.04, y - height * 0.2], fork], {
    width: height * 0.08,
    color: seen(bark),
    taper: [0, 0.3],
  });
  roots(ctx, [x, y], height * 0.9, seen(bark));
  const clouds = Array.from({ length: 9 }, (_, i) => {
    // The clumps follow an arc over the fork from left to right. Even ones lie farther out than
    // odd ones, which fills the inside of the crown as well as its rim.
    const turn = Math.PI * (1.04 + (0.92 * i) / 8);
    const reach = height * (i % 2 ? 0.24 : 0.38) * (0.85 + random() * 0.3);
    return [
      fork[0] + Math.cos(turn) * reach * 1.15,
      fork[1] - height * 0.1 + Math.sin(turn) * reach * 0.92,
    ] as const;
  });
  for (const cloud of clouds)
    brush(ctx, [fork, cloud], { width: height * 0.03, color: seen(bark), taper: [0, 0.7] });
  // One tone is painted over all clumps before the next, so that the dark base of one clump cannot
  // cover the light top of its neighbour. A positive `lift` moves down.
  for (const [lift, size, color] of [
    [0.03, 0.17, darker(leaf, 0.42)],
    [0, 0.15, leaf],
    [-0.035, 0.1, lighter(leaf, 0.5)],
  ] as const) {
    for (const [cx, cy] of clouds) {
      trace(
        ctx,
        creep(
          oval(cx - height * 0.02, cy + height * lift, height * size, height * size * 0.72, 9),
          random,
          0.45,
          3,
        ),
      );
      ctx.fillStyle = css(seen(color), 0.86);
      ctx.fill();
    }
  }
  // Single leaves around the crown, some of them falling.
  for (let i = 0; i < 46; i++) {
    // Goes round the clumps in turn. The vertical scatter below is uneven, from 0.144 of the
    // height above a clump to 0.216 below it, so more leaves hang low.
    const [cx, cy] = clouds[i % clouds.length];
    ctx.fillStyle = css(seen(i % 3 ? leaf : lighter(leaf, 0.5)), 0.9);
    ctx.beginPath();
    ctx.ellipse(
      cx + (random() - 0.5) * height * 0.46,
      cy + (random() - 0.4) * height * 0.36,
      height * 0.014,
      height * 0.01,
      random() * 3,
      0,
      7,
    );
    ctx.fill();
  }
}

/** Bamboo in a loose group: jointed stems that bow a little, leaves in hanging fans all along them. */
export function bambooGrove(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  height: number,
  { air, veil }: Air,
  seed: string | number,
): void {
  const random = seeded(`bamboo ${seed}`);
  const seen = (color: Rgb) => mix(color, air, veil);
  const count = 13;
  for (let stem = 0; stem < count; stem++) {
    // Grows with the drawing order: later stems stand lower, are a stronger green and cover the
    // earlier, paler ones. The shift of the foot is in pixels and does not scale with the height.
    const near = stem / count;
    const sx = x + (random() - 0.5) * height * 0.95;
    const foot = y - 7 + near * 12;
    const high = height * (0.7 + random() * 0.42);
    const lean = (random() - 0.5) * height * 0.14;
    // Squaring t keeps the stem upright at the foot and puts most of the bend near the top.
    const at = (t: number): Point => [sx + lean * t * t, foot - high * t];
    const green: Rgb = mix([150, 168, 134], [94, 128, 74], near);
    brush(ctx, [0, 0.35, 0.7, 1].map(at), { width: height * 0.03, color: seen(green), taper: [0, 0.7] });
    for (let joint = 0.1; joint < 0.9; joint += 0.11) {
      const [jx, jy] = at(joint);
      ctx.fillStyle = css(seen(darker(green, 0.5)));
      ctx.fillRect(jx - height * 0.016, jy, height * 0.032, 1);
    }
    const leaf: Rgb = mix([142, 166, 128], [66, 102, 62], near);
    for (let fan = 0; fan < 7; fan++) {
      const [lx, ly] = at(0.3 + 0.11 * fan + random() * 0.05);
      const side = fan % 2 ? 1 : -1;
      for (let i = 0; i < 4; i++) {
        // From nearly level for the first leaf to about straight down for the fourth; a positive
        // sine points down here.
        const turn = Math.PI * (0.08 + 0.13 * i + random() * 0.08);
        const long = height * (0.085 + random() * 0.05);
        brush(
          ctx,
          [
            [lx, ly],
            [lx + side * Math.cos(turn) * long * 0.55, ly + Math.sin(turn) * long * 0.4],
            [lx + side * Math.cos(turn) * long, ly + Math.sin(turn) * long],
          ],
          {
            width: height * 0.026,
            color: seen(i % 3 ? leaf : lighter(leaf, 0.35)),
            taper: [0.4, 0.7],
            seed: i,
          },
        );
      }
    }
  }
}

/** Tufts of grass and small stones where rock meets ground. */
export function tufts(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  spread: number,
  count: number,
  { air, veil }: Air,
  seed: string | number,
  color: Rgb = [86, 114, 76],
): void {
  const random = seeded(`tuft ${seed}`);
  for (let i = 0; i < count; i++) {
    const tx = x + (random() - 0.5) * spread * 2;
    const ty = y + (random() - 0.5) * spread * 0.3;
    // Blade length in pixels, 5 to 12, whatever the `spread`.
    const high = 5 + random() * 7;
    // Blades leaning right are darker, as they turn from the light.
    for (const lean of [-0.6, -0.15, 0.3, 0.7])
      brush(
        ctx,
        [
          [tx, ty],
          [tx + lean * high, ty - high * (1 - Math.abs(lean) * 0.4)],
        ],
        { width: 2, color: mix(lean > 0 ? darker(color, 0.35) : color, air, veil), taper: [0, 0.8] },
      );
  }
}

/** A flying crane in side view, with both black-tipped wings raised. */
export function crane(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  size: number,
  turn = 0,
  mirrored = false,
): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(turn);
  // The points are mirrored before they are turned, so a positive `turn` is clockwise on the
  // canvas in both cases: it lowers the beak of a crane facing right and raises that of a mirrored
  // one. Line widths scale too.
  ctx.scale(mirrored ? -size / 100 : size / 100, size / 100);
  const form = (points: Point[], color: Rgb, alpha = 1) => {
    trace(ctx, spline(points, 3, true));
    ctx.fillStyle = css(color, alpha);
    ctx.fill();
    ctx.strokeStyle = css([92, 92, 90], 0.75);
    ctx.lineWidth = 1.6;
    ctx.stroke();
  };
  const white: Rgb = [253, 251, 245];
  const tip: Rgb = [58, 58, 60];
  const wing = (points: Point[], ends: Point[], shade: Rgb) => {
    form(points, shade);
    form(ends, tip);
  };
  ctx.strokeStyle = css(tip);
  ctx.lineWidth = 2;
  // The legs, the greyer far wing, the body and the near wing follow from back to front; swapping
  // them would put the far wing over the body.
  trace(ctx, pts('-26,6 -52,12 -70,13'), false);
  ctx.stroke();
  wing(
    pts('-10,-2 -30,-26 -54,-46 -66,-44 -48,-22 -24,2'),
    pts('-50,-45 -78,-56 -72,-46 -60,-36 -52,-32'),
    [226, 226, 222],
  );
  form(pts('-34,6 -16,-4 8,-5 26,-6 44,-14 60,-18 62,-15 46,-9 28,2 6,9 -16,10'), white);
  wing(
    pts('14,-2 10,-32 -8,-62 -22,-70 -24,-48 -22,-22 -14,2'),
    pts('-6,-60 -24,-92 -28,-80 -32,-66 -28,-54 -22,-58'),
    white,
  );
  ctx.fillStyle = css([60, 60, 62]);
  ctx.beginPath();
  // The end angle of 7 is more than a full turn, which canvas draws as a closed ellipse.
  ctx.ellipse(47, -11.5, 8, 1.8, -0.35, 0, 7);
  ctx.fill();
  ctx.fillStyle = css([190, 52, 40]);
  ctx.beginPath();
  ctx.ellipse(59, -18.5, 3, 1.8, 0, 0, 7);
  ctx.fill();
  ctx.strokeStyle = css([150, 122, 76]);
  trace(ctx, pts('62,-16.5 74,-16'), false);
  ctx.stroke();
  ctx.restore();
}
