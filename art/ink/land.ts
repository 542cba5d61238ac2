/*
 * Paints scenery in ink onto a canvas context: a mountain pixel by pixel, pines and smoke from
 * strokes and washes. Each function seeds its own generator and nothing is kept between calls, so
 * a shape depends on its arguments alone. Whatever is painted later lies on top, so distant things
 * have to come first. Since y grows downwards, a mountain hangs below its given point, while a
 * pine and smoke rise from theirs.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, oval, type Point, wash } from './brush';
import { clamp, createNoise, fbm, ridged, seeded, smooth } from './noise';
import { css, ink, mix, paper, type Rgb } from './palette';
import { eachPixel } from './texture';

export interface PeakStyle {
  /** Where the summit stands. */
  x: number;
  y: number;
  /** Half the width at the foot, and the height from summit to the mist. */
  width: number;
  height: number;
  /** 0 stands right before us, 1 almost dissolves into the paper. */
  distance?: number;
  /** Below 1: a pillar with a round head; above 1: a pointed cone. */
  slope?: number;
  color?: Rgb;
  ground?: Rgb;
  seed?: string | number;
}

/** One mountain in ink: a broken contour, wrinkles that run down from the summit, its foot lost in mist. */
export function peak(ctx: SKRSContext2D, style: PeakStyle): void {
  const { x, y, width, height, distance = 0.3, slope = 0.62, color = ink, ground = paper } = style;
  const noise = createNoise(style.seed ?? `${x},${y}`);
  // The image is about three times `width` across, 300 pixels for a width of 100. The spare room
  // holds the ragged flanks and the sideways drift of the middle line.
  const pad = Math.ceil(width * 0.5);
  const w = Math.ceil(width * 2 + pad * 2);
  const h = Math.ceil(height);
  // Falls from 0.99 at distance 0 to 0.05 at distance 1; the default 0.3 gives about 0.65. Above 1
  // the base turns negative, and its fractional power is NaN.
  const strength = 0.94 * (1 - distance) ** 1.25 + 0.05;
  const middles = new Float32Array(h);
  const lefts = new Float32Array(h);
  const rights = new Float32Array(h);
  // The outline is worked out once per row, and the pixel callback looks it up. A quarter of the
  // way down a mountain of width 100, slope 0.62 opens it to 42 on each side, slope 1 only to 25.
  for (let d = 0; d < h; d++) {
    const t = d / h;
    const open = width * t ** slope;
    const shelf = (side: number) => 1 + 0.3 * fbm(noise, d / (height * 0.11) + side, side, 4);
    // The drift is scaled by t, so the summit stays at w / 2, the column that `drawImage` puts on
    // x.
    middles[d] = w / 2 + width * 0.22 * noise(t * 2.2, 9.1) * t;
    // The added 1 keeps the half-width above zero in the top row, where `open` is 0, because s is
    // divided by it.
    lefts[d] = open * shelf(31.7) + 1;
    rights[d] = open * shelf(77.3) + 1;
  }
  const shade = mix(color, [112, 130, 132], clamp(distance * 0.9));
  const image = eachPixel(w, h, (px, py, out) => {
    const offset = px - middles[py];
    const half = offset < 0 ? lefts[py] : rights[py];
    const s = offset / half;
    const inside = half - Math.abs(offset);
    // The last pixel outside the edge is kept, and its alpha falls from full to 0 there, which
    // softens the outline.
    if (inside < -1) {
      out[3] = 0;
      return;
    }
    const t = py / h;
    // Wrinkles keep their place between the two flanks, so they fan out from the summit.
    const bend = fbm(noise, px / 60, py / 45, 2) * 0.5;
    const wrinkle = ridged(noise, s * 2.6 + bend + 40, t * 2.4 + bend, 4);
    const fine = fbm(noise, s * 15 + bend * 5, t * 9 + 3, 2);
    const contour =
      smooth(2.6 + 1.6 * noise(py / 13, offset < 0 ? 2 : 8), 0, inside) * (0.62 + 0.5 * noise(py / 22, 5));
    const head = Math.exp(-t * 2.6);
    const dark =
      0.1 +
      0.3 * smooth(-0.5, 0.95, s + bend * 0.7) +
      0.95 * smooth(0.46, 0.8, wrinkle) * (0.35 + 0.65 * head) +
      0.28 * smooth(0.12, 0.42, fine) +
      0.2 * head;
    // Noise shifts the height at which the foot fades, so the mist has an uneven border. The
    // factor lowers both tone and alpha.
    const foot = 1 - smooth(0.42, 0.94, t + 0.2 * fbm(noise, px / 130, py / 46, 3));
    const tone = clamp((dark * 0.62 + contour * 0.75) * strength * (0.2 + 0.8 * foot));
    for (let k = 0; k < 3; k++) out[k] = ground[k] + (shade[k] - ground[k]) * tone;
    out[3] = 255 * foot * clamp(inside + 1);
  });
  ctx.drawImage(image, x - w / 2, y);
}

/** A pine of the high cliffs: bent trunk, level clouds of needles. */
export function pine(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  height: number,
  alpha = 1,
  seed: string | number = x + y,
): void {
  const random = seeded(`pine ${seed}`);
  const lean = (random() - 0.5) * 0.7;
  const trunk: Point[] = [0, 0.3, 0.6, 1].map(t => [
    x + height * (lean * t + 0.09 * Math.sin(t * 5 + random() * 2)),
    y - height * t,
  ]);
  brush(ctx, trunk, { width: Math.max(1, height * 0.075), alpha, taper: [0, 0.9], seed });
  const tiers = height > 40 ? 7 : 4;
  for (let i = 0; i < tiers; i++) {
    // Tiers run from 0.42 to 1.04 of the height, so the crown ends just above the trunk.
    const t = 0.42 + (0.62 * i) / (tiers - 1);
    const side = i % 2 ? 1 : -1;
    const reach = height * (0.4 - 0.3 * (t - 0.42)) * (0.7 + random() * 0.5);
    const [tx, ty] = [x + height * lean * t, y - height * t];
    const cx = tx + side * reach * (i === tiers - 1 ? 0.1 : 0.62);
    const cy = ty - height * 0.03;
    brush(
      ctx,
      [
        [tx, ty + height * 0.05],
        [cx, cy],
      ],
      { width: Math.max(0.7, height * 0.025), alpha, seed: `${seed}-${i}` },
    );
    const green: Rgb = [44, 56, 46];
    wash(ctx, oval(cx, cy, reach * 0.72, height * 0.065, 10), {
      color: green,
      alpha: alpha * 0.62,
      layers: 4,
      seed: `${seed}${i}`,
    });
    const needles = Math.round(Math.min(46, 8 + height * 0.4));
    ctx.lineWidth = Math.max(0.6, height * 0.011);
    ctx.strokeStyle = css(mix(ink, green, 0.4), alpha * 0.85);
    ctx.beginPath();
    for (let n = 0; n < needles; n++) {
      // These angles have a negative sine, so all needles point upwards.
      const angle = Math.PI * (1.08 + 0.84 * random());
      const nx = cx + (random() - 0.5) * reach * 1.3;
      const ny = cy + height * (0.03 - 0.03 * random());
      const length = height * (0.05 + 0.045 * random());
      ctx.moveTo(nx, ny);
      ctx.lineTo(nx + Math.cos(angle) * length, ny + Math.sin(angle) * length);
    }
    ctx.stroke();
  }
}

/** Smoke or steam that rises, widens and thins out. */
export function smoke(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  height: number,
  seed: number,
  color: Rgb = paper,
): void {
  const noise = createNoise(seed);
  for (let i = 0; i < 9; i++) {
    // At height 100, the puffs widen from a radius of 6 to 30 while alpha drops from 0.5 to 0.1.
    const t = i / 8;
    const sx = x + noise(t * 2.4) * height * 0.3 * t;
    const outline = oval(sx, y - height * t, height * (0.06 + 0.24 * t), height * (0.05 + 0.16 * t));
    wash(ctx, outline, { color, alpha: 0.5 * (1 - t * 0.8), layers: 5, seed: `${seed}${i}` });
  }
}
