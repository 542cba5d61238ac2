import type { SKRSContext2D } from '@napi-rs/canvas';
import { clamp, createNoise, fbm, ridged, smooth } from '../ink/noise';
import { paper, type Rgb } from '../ink/palette';
import { paintLand, perches, shapeTerrain, standing } from '../ink/terrain';
import { eachPixel } from '../ink/texture';

export interface RangeStyle {
  seed: string;
  horizon: number;
  /** Height of our eyes, and where the land begins. */
  eye?: number;
  from?: number;
  /** Height of the towers of rock. */
  high?: number;
  /** Paper over the nearest land, and height up to which mist fills the valleys. */
  veil?: number;
  misty?: number;
  /** 0: a range right across; 1: only towards the sides. */
  aside?: number;
  ground?: Rgb;
  rock?: Rgb;
  green?: Rgb;
}

/** A range of cliffs and towers over valleys full of mist: the ground of most paintings. Answers its free summits. */
export function range(ctx: SKRSContext2D, style: RangeStyle): ReturnType<typeof perches> {
  const {
    seed,
    horizon,
    eye = 420,
    from = 400,
    high = 500,
    veil = 0.15,
    misty = 200,
    aside = 0,
    ground = paper,
  } = style;
  const noise = createNoise(seed);
  const wide = ctx.canvas.width * 3.9;
  const deep = 3400;
  const terrain = shapeTerrain(wide, deep, 4, (x, z) => {
    if (z < from) return 0;
    const warp = fbm(noise, x / 500, z / 500, 2) * 160;
    const crag = ridged(noise, (x + warp) / 520, (z + warp) / 520, 6);
    const tower = smooth(0.4, 0.66, crag + 0.16 * fbm(noise, x / 70, z / 70, 4));
    const open = 1 - aside * smooth(0.34, 0.06, Math.abs(x / wide - 0.5) + 0.03 * noise(z / 300, 1));
    return (
      smooth(from, from + 260, z) *
      open *
      (crag * high * 0.42 + tower * high * (0.7 + 0.8 * noise(x / 600, z / 600)))
    );
  });
  const view = standing(horizon, eye, 900);
  paintLand(ctx, {
    terrain,
    ground,
    seed,
    view,
    rock: style.rock,
    green: style.green,
    haze: (far, level) => veil + far * (1 - veil) * 0.95 + 0.85 * smooth(misty, misty * 0.25, level),
  });
  return perches(terrain, view, ctx.canvas.width);
}

/** Lets the edges of a painting run out into the paper it lies on. */
export function fadeEdges(ctx: SKRSContext2D, reach = 0.1): void {
  const { width, height } = ctx.canvas;
  const noise = createNoise('edges');
  const mask = eachPixel(Math.ceil(width / 2), Math.ceil(height / 2), (x, y, out) => {
    const side = Math.min(x, width / 2 - x) / (width / 2);
    const end = Math.min(y, height / 2 - y) / (height / 2);
    const near = Math.min(side, end * 0.9) + fbm(noise, x / 26, y / 26, 5) * reach * 0.5;
    out[3] = 255 * smooth(reach * 0.12, reach, clamp(near)) * smooth(0, 0.03, Math.min(side, end));
  });
  ctx.save();
  ctx.globalCompositeOperation = 'destination-in';
  ctx.drawImage(mask, 0, 0, width, height);
  ctx.restore();
}
