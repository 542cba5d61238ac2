import type { Canvas, SKRSContext2D } from '@napi-rs/canvas';
import { rows } from '../ink/brush';
import { crag, type Stone } from '../ink/crag';
import { cragPine, tufts } from '../ink/growth';
import { clamp, createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, darker, lighter, mix, type Rgb } from '../ink/palette';
import { eachPixel, glow, layer } from '../ink/texture';

/** Blue-green rock over warm earth, as in classical landscape painting. */
export const mineral: Stone = {
  light: [216, 196, 156],
  middle: [158, 142, 114],
  dark: [70, 74, 70],
  head: [122, 158, 146],
  moss: [92, 132, 88],
  mossy: 0.8,
};

export interface VistaStyle {
  sky: Rgb;
  /** Colour of mist and haze. */
  air: Rgb;
  /** Colour of the valley at the bottom of the picture. */
  low?: Rgb;
  stone?: Stone;
  sun?: readonly [x: number, y: number, radius: number, color: Rgb];
  /**
   * Back to front: x, top, half-width, height, flatness and haze. An optional seventh number adds a pine of that
   * height.
   */
  rocks: string;
  /** Mist banks: x, y, half-width, half-height, opacity, and the index of the first rock painted over the bank. */
  mists?: string;
}

/** Paints the sky, then rocks from back to front with mist between them. */
export function vista(ctx: SKRSContext2D, style: VistaStyle): void {
  const { sky, air, low = air, stone = mineral, sun, mists } = style;
  const { width, height } = ctx.canvas;
  const depth = ctx.createLinearGradient(0, 0, 0, height);
  depth.addColorStop(0, css(sky));
  depth.addColorStop(0.55, css(air));
  depth.addColorStop(1, css(low));
  ctx.fillStyle = depth;
  ctx.fillRect(0, 0, width, height);
  if (sun) glow(ctx, ...sun, 0.95);
  const banks = mists ? rows(mists) : [];
  const drift = (before: number) => {
    for (const [x, y, rx, ry, alpha, at] of banks)
      if (at === before) mistBank(ctx, x, y, rx, ry, lighter(air, 0.35), alpha);
  };
  const rocks = rows(style.rocks);
  rocks.forEach(([x, top, half, high, flat, veil, tree], i) => {
    drift(i);
    const foot = veil > 0.6 ? 0.35 : 0.5;
    const grain = veil > 0.6 ? half * 0.6 : undefined;
    crag(ctx, { x, top, half, height: high, flat, veil, air, stone, foot, grain, seed: `vista ${x} ${top}` });
    if (tree)
      cragPine(
        ctx,
        x + half * 0.1,
        top + half * 0.2,
        tree,
        { air, veil: veil * 0.8 },
        `${x}`,
        x < width / 2 ? 1 : -1,
      );
  });
  drift(rocks.length);
}

/** An irregular bank of mist, thickest in the middle. */
export function mistBank(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  rx: number,
  ry: number,
  color: Rgb,
  alpha: number,
): void {
  const noise = createNoise(`bank ${x} ${y}`);
  const step = 3;
  const [w, h] = [Math.ceil((rx * 2) / step), Math.ceil((ry * 2) / step)];
  const image = eachPixel(w, h, (px, py, out) => {
    const [u, v] = [(px / w) * 2 - 1, (py / h) * 2 - 1];
    const body = smooth(1, 0.1, Math.sqrt(u * u + v * v));
    const cloud = 0.6 + 1.1 * fbm(noise, px / 44 + fbm(noise, px / 30, py / 22, 2), py / 13, 4);
    for (let k = 0; k < 3; k++) out[k] = color[k];
    out[3] = 255 * clamp(alpha * body * cloud * 1.25);
  });
  ctx.drawImage(image, x - rx, y - ry, rx * 2, ry * 2);
}

export interface KnollStyle {
  /** Height of the ground at the left edge, in the middle and at the right edge. */
  line: readonly [left: number, middle: number, right: number];
  grass?: Rgb;
  earth?: Rgb;
  air?: Rgb;
  veil?: number;
  seed: string;
}

/** The foreground: grass lit along its top edge, and darker earth towards the viewer. */
export function knoll(ctx: SKRSContext2D, style: KnollStyle): void {
  const {
    line,
    grass = [128, 148, 98],
    earth = [112, 98, 74],
    seed,
    air = [240, 236, 222],
    veil = 0,
  } = style;
  const { width, height } = ctx.canvas;
  const noise = createNoise(seed);
  const [left, middle, right] = line;
  const levelAt = (x: number) => {
    const t = x / width;
    const bow = left * (1 - t) * (1 - 2 * t) + middle * 4 * t * (1 - t) + right * t * (2 * t - 1);
    return bow + fbm(noise, x / 90, 3, 4) * 22;
  };
  const top = Math.floor(Math.min(...line) - 30);
  const levels = Float32Array.from({ length: width }, (_, x) => levelAt(x));
  const ground = eachPixel(width, height - top, (px, py, out) => {
    const depth = py + top - levels[px];
    if (depth < -1) {
      out[3] = 0;
      return;
    }
    // Washes that follow the ground, and a few strokes of a dry brush in them.
    const patch = fbm(noise, px / 150, py / 46, 3);
    const stroke = smooth(0.34, 0.6, fbm(noise, px / 30 + 40, (py + top) / 5, 2)) * 0.16;
    const bare = smooth(0.12, 0.5, patch + depth / 900) * 0.7;
    const light = 0.62 - depth / 420 + patch * 0.5 - stroke + smooth(12, 0, depth) * 0.34;
    for (let k = 0; k < 3; k++) {
      const base = grass[k] + (earth[k] - grass[k]) * bare;
      const tone = base * (0.62 + 0.52 * clamp(light, 0, 1.1));
      out[k] = tone + (air[k] - tone) * veil;
    }
    out[3] = 255 * clamp(depth + 1);
  });
  ctx.drawImage(ground, 0, top);
  const random = seeded(`${seed} grass`);
  for (let i = 0; i < 60; i++) {
    const x = random() * width;
    const lift = random() ** 2 * (height - levelAt(x));
    tufts(ctx, x, levelAt(x) + lift + 4, 12, 2, { air, veil }, i, mix(grass, darker(grass, 0.4), random()));
  }
}

/** Rocks on both sides of an open middle, as faint as a watermark. Positions are fractions of width and height. */
export const watermark = (width: number, height: number, air: Rgb): Canvas =>
  layer(width, height, ctx => {
    for (const [x, top, half, high, veil] of rows(
      '0.138,0.29,0.117,0.79,0.74 0.266,0.48,0.074,0.6,0.8 0.85,0.21,0.117,0.86,0.74 0.733,0.5,0.074,0.57,0.8 0.064,0.55,0.074,0.6,0.6 0.935,0.6,0.074,0.55,0.6',
    )) {
      const rock = { x: x * width, top: top * height, half: half * width, height: high * height };
      crag(ctx, { ...rock, flat: 0.2, veil, air, stone: mineral, foot: 0.3, seed: `watermark ${x}` });
    }
  });
