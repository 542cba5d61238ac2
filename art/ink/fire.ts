import type { SKRSContext2D } from '@napi-rs/canvas';
import { createNoise, fbm, seeded, smooth } from './noise';
import { mix, type Rgb } from './palette';
import { eachPixel } from './texture';

/** Flame colours from the core to the edge. */
type Heat = readonly [heart: Rgb, body: Rgb, edge: Rgb];
const EMBER: Heat = [
  [255, 246, 200],
  [250, 172, 74],
  [206, 74, 36],
];

export interface FireStyle {
  /** Centre of the base. */
  x: number;
  y: number;
  width: number;
  height: number;
  heat?: Heat;
  /** Position in the animation loop, from 0 to 1. */
  phase?: number;
  seed?: string;
}

/** A fire of several tongues, painted in three soft-edged washes. */
export function fire(ctx: SKRSContext2D, style: FireStyle): void {
  const { x, y, width, height, heat = EMBER, phase = 0, seed = 'fire' } = style;
  const noise = createNoise(seed);
  const random = seeded(seed);
  const around = phase * Math.PI * 2;
  // Centre, half-width and height of each tongue; the longest is in the middle.
  const tongues = Array.from({ length: 7 }, (_, i) => {
    const middle = (i - 3) / 3.4 + (random() - 0.5) * 0.14;
    const beat = Math.sin(around + i * 2.1) * 0.1;
    return {
      middle,
      half: 0.3 + random() * 0.12,
      high: (1 - 0.62 * Math.abs(middle) ** 1.2) * (0.84 + random() * 0.16) + beat,
    };
  });
  const [heart, body, edge] = heat;
  const [w, h] = [Math.ceil(width * 1.5), Math.ceil(height * 1.1)];
  const image = eachPixel(w, h, (px, py, out) => {
    const t = (h - py) / height;
    // The noise is sampled along a circle, so that the animation loops seamlessly.
    const lick = noise(t * 2.2 + Math.cos(around) * 0.7 + 4, Math.sin(around) * 0.7);
    const u = ((px - w / 2) / width) * 2 - lick * t * 0.46;
    let inside = -1;
    for (const { middle, half, high } of tongues) {
      const up = t / high;
      if (up >= 1) continue;
      const reach = half * (1 - up) ** 0.75 * Math.min(1, 0.7 + up * 2.4);
      const bent = u - middle * (1 - 0.35 * up) - 0.12 * Math.sin(up * 5 + middle * 7 + around) * up;
      inside = Math.max(inside, (reach - Math.abs(bent)) * (1 - 0.45 * up));
    }
    const depth = inside + 0.03 * fbm(noise, px / 9, py / 16, 2);
    const color =
      depth > 0.14 ? mix(body, heart, smooth(0.14, 0.24, depth)) : mix(edge, body, smooth(0.03, 0.1, depth));
    for (let k = 0; k < 3; k++) out[k] = color[k];
    // Rounds off the base.
    out[3] = 255 * smooth(0, 0.035, depth) * smooth(0, 0.05, t - 0.12 * u * u);
  });
  ctx.drawImage(image, x - w / 2, y - h);
}
