/*
 * Draws the map's small decorations in several seeded variants each. A draw function picks its
 * random traits and hands a callback to `make`, which runs it at once on an enlarged canvas and
 * then scales the picture down. Callbacks work in final pixels with the origin on the ground line,
 * so upward is negative y. Colours, sizes and strokes of a variant share one random sequence, so
 * adding or reordering random calls changes the look of existing variants.
 */
import { type Canvas, createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { brush, oval, trace } from '../ink/brush';
import { seeded } from '../ink/noise';
import { css, darker, ink, lighter, mix, type Rgb } from '../ink/palette';
import { bone, malachite, seaDeep } from './colors';

/** A small map decoration, anchored at the middle of its bottom edge. */
export interface Sprite {
  readonly canvas: Canvas;
  /**
   * The final size in pixels, after scaling down.
   */
  readonly width: number;
  readonly height: number;
}

/** Supersampled, because one-pixel strokes would be jagged. */
const SUPERSAMPLING = 4;

function make(width: number, height: number, draw: (ctx: SKRSContext2D) => void): Sprite {
  const large = createCanvas(width * SUPERSAMPLING, height * SUPERSAMPLING);
  const pen = large.getContext('2d');
  pen.scale(SUPERSAMPLING, SUPERSAMPLING);
  // Comes after the scaling, so it counts in sprite units: a sprite of 26 by 28 has its origin at
  // 52, 112 on the large canvas.
  pen.translate(width / 2, height);
  draw(pen);
  const canvas = createCanvas(width, height);
  const ctx = canvas.getContext('2d');
  ctx.imageSmoothingQuality = 'high';
  // Shrinks in two halvings, from 4 to 2 to 1, so that each step blends neighbouring pixels and
  // thin strokes survive. The factor 2 is tied to `SUPERSAMPLING` being 4.
  const half = createCanvas(width * 2, height * 2);
  const halfPen = half.getContext('2d');
  halfPen.imageSmoothingQuality = 'high';
  halfPen.drawImage(large, 0, 0, width * 2, height * 2);
  ctx.drawImage(half, 0, 0, width, height);
  return { canvas, width, height };
}

const several = (count: number, draw: (seed: number) => Sprite) =>
  Array.from({ length: count }, (_, i) => draw(i));

function blob(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  rx: number,
  ry: number,
  color: Rgb,
  random: () => number,
): void {
  // Each of the 11 points moves by up to 17.5 percent of the radius, which gives an uneven,
  // hand-drawn edge.
  const outline = oval(x, y, rx, ry, 11).map(
    ([px, py]) => [px + (random() - 0.5) * rx * 0.35, py + (random() - 0.5) * ry * 0.35] as const,
  );
  ctx.fillStyle = css(color);
  trace(ctx, outline);
  ctx.fill();
  // `fill` keeps the current path, so the outline follows exactly the same shape.
  ctx.strokeStyle = css(ink, 0.46);
  ctx.lineWidth = 0.75;
  ctx.stroke();
}

/** Round crowns, light on the upper left. */
function leafTree(seed: number): Sprite {
  const random = seeded(`leaf ${seed}`);
  const size = 0.8 + random() * 0.5;
  const color = mix(mix(malachite, [158, 172, 108], random() * 0.9), [78, 126, 108], random() * 0.5);
  return make(26, 28, ctx => {
    // Scales around the foot, so the tree stays on its anchor. At the largest size, 1.3, the crown
    // reaches about 24 of the 28 pixels; larger trees would need a taller canvas.
    ctx.scale(size, size);
    ctx.strokeStyle = css(ink, 0.85);
    ctx.lineWidth = 1.5;
    ctx.beginPath();
    ctx.moveTo(0, -0.5);
    ctx.lineTo((random() - 0.5) * 2, -7);
    ctx.stroke();
    // The top crown comes last and overlaps the two below.
    const crowns: [number, number, number][] = [
      [3.4, -8.6, 4.4],
      [-3.6, -9, 4.6],
      [0.4, -13, 5],
    ];
    for (const [x, y, r] of crowns) {
      blob(ctx, x, y, r, r * 0.85, darker(color, random() * 0.12), random);
      ctx.fillStyle = css(lighter(color, 0.36), 0.85);
      trace(ctx, oval(x - r * 0.28, y - r * 0.3, r * 0.5, r * 0.38, 8));
      ctx.fill();
    }
  });
}

/** A bent trunk with flat pads of needles. */
function pineTree(seed: number, snowy: boolean): Sprite {
  const random = seeded(`pine ${seed}`);
  const size = 0.8 + random() * 0.45;
  // A snowy pine draws no random number here, so it also differs in lean and pads from the green
  // pine of the same seed.
  const color: Rgb = snowy ? [112, 138, 138] : mix([54, 92, 80], [84, 116, 82], random());
  const lean = (random() - 0.5) * 5;
  return make(28, 30, ctx => {
    ctx.scale(size, size);
    ctx.strokeStyle = css(ink, 0.85);
    ctx.lineWidth = 1.5;
    ctx.beginPath();
    ctx.moveTo(0, -0.5);
    ctx.quadraticCurveTo(-lean * 0.7, -9, lean, -17);
    ctx.stroke();
    for (const [height, reach, side] of [
      [8, 5, 1],
      [11.4, 5.8, -1],
      [15, 5, 0.7],
      [18.4, 4, -0.2],
    ] as const) {
      // The first term shifts each pad along with the leaning trunk, the second sets it to
      // alternating sides; odd seeds are mirrored.
      const x = (lean * height) / 17 + side * (2 + random() * 1.8) * (seed % 2 ? 1 : -1);
      blob(ctx, x, -height, reach, 2.7, darker(color, random() * 0.15), random);
      ctx.fillStyle = css(snowy ? bone : lighter(color, 0.28), snowy ? 0.9 : 0.7);
      trace(ctx, oval(x - reach * 0.2, -height - 1.1, reach * 0.6, snowy ? 1 : 0.9, 8));
      ctx.fill();
    }
  });
}

function reeds(seed: number): Sprite {
  const random = seeded(`reeds ${seed}`);
  return make(22, 20, ctx => {
    for (let i = 0; i < 6; i++) {
      const x = (random() - 0.5) * 11;
      // Blades lean away from the middle in proportion to their distance from it, so the clump
      // fans out.
      const lean = x * 0.35 + (random() - 0.5) * 4;
      const high = 7 + random() * 8;
      ctx.strokeStyle = css(mix([86, 122, 92], ink, random() * 0.4), 0.8);
      ctx.lineWidth = 0.9;
      ctx.beginPath();
      ctx.moveTo(x, -0.5);
      // The control point lies straight above the root, so a blade rises upright before it bends.
      ctx.quadraticCurveTo(x, -high * 0.6, x + lean, -high);
      ctx.stroke();
    }
  });
}

function grass(seed: number): Sprite {
  const random = seeded(`grass ${seed}`);
  return make(16, 9, ctx => {
    ctx.strokeStyle = css([112, 118, 76], 0.75);
    ctx.lineWidth = 0.9;
    for (let i = -1; i <= 1; i++) {
      ctx.beginPath();
      // Feet are spaced 2.2 apart and tips 3.4, which spreads the three blades.
      ctx.moveTo(i * 2.2 + random() - 0.5, -0.5);
      ctx.lineTo(i * 3.4 + random() - 0.5, -4 - random() * 2.5);
      ctx.stroke();
    }
  });
}

function boulder(seed: number): Sprite {
  const random = seeded(`boulder ${seed}`);
  return make(16, 12, ctx =>
    blob(ctx, 0, -4, 4 + random() * 2, 2.6 + random() * 1.4, [186, 164, 134], random),
  );
}

/** A few horizontal ripples. */
function waves(seed: number): Sprite {
  const random = seeded(`waves ${seed}`);
  return make(96, 22, ctx => {
    for (const [x, y] of [
      [-12, -15],
      [14, -10],
      [-4, -5],
    ] as const) {
      const reach = 13 + random() * 16;
      const shift = (random() - 0.5) * 16;
      const phase = random() * 6;
      // The sine depends on distance in pixels, not on `t` alone, so long and short ripples share
      // a wavelength of about 39 pixels.
      const crest = [-1, -0.6, -0.2, 0.2, 0.6, 1].map(
        t => [x + shift + t * reach, y + 1.5 * Math.sin(phase + t * reach * 0.16)] as const,
      );
      brush(ctx, crest, { width: 1.5, color: bone, alpha: 0.42, taper: [0.5, 0.5], seed });
      // Uses only the four inner points, so the dark line is shorter than the crest above it.
      const trough = crest.slice(1, 5).map(([px, py]) => [px + 2, py + 1.8] as const);
      brush(ctx, trough, {
        width: 1.2,
        color: darker(seaDeep, 0.3),
        alpha: 0.4,
        taper: [0.5, 0.5],
        seed: seed + 1,
      });
    }
  });
}

/** A volcano's smoke, drifting with the wind. */
function smoke(seed: number): Sprite {
  return make(190, 200, ctx => {
    const random = seeded(`smoke ${seed}`);
    for (let i = 0; i < 46; i++) {
      const t = i / 45;
      // The sideways drift starts slowly and the rise starts fast, so the plume climbs first and
      // then bends over, ending around 70 to the right and 158 up.
      const x = 70 * t ** 1.5 + (random() - 0.5) * 34 * t;
      const y = -8 - 150 * t ** 0.8 + (random() - 0.5) * 16 * t;
      const size = 7 + 24 * t;
      // Opacity falls from 0.3 to 0 at the last puff, so the plume fades out without an edge.
      ctx.fillStyle = css(mix([120, 106, 98], bone, 0.35 + 0.5 * t + random() * 0.15), 0.3 * (1 - t) ** 0.7);
      trace(ctx, oval(x, y, size, size * 0.72, 14));
      ctx.fill();
    }
  });
}

/**
 * Each call draws all variants again with the same seeds, so keeping one result saves work.
 */
export const createSprites = () => ({
  smoke: several(2, smoke),
  leafTrees: several(14, leafTree),
  pines: several(10, seed => pineTree(seed, false)),
  snowyPines: several(6, seed => pineTree(seed, true)),
  reeds: several(8, reeds),
  grass: several(6, grass),
  boulders: several(6, boulder),
  waves: several(10, waves),
});

/**
 * Derived from the function, so a set added there appears in the type by itself.
 */
export type Sprites = ReturnType<typeof createSprites>;
