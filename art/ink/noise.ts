/*
 * Turns a seed into repeatable randomness and smooth noise, and supplies the range helpers used to
 * shape it. `createNoise` builds its tables once and returns a function that only reads them, so
 * one noise can be sampled in any order. `fbm` and `ridged` sum several scaled samples of such a
 * function.
 */
import { fnv1a32, mulberry32 } from '../../src/base/random';

/** Gradient noise in [-1, 1], with about one peak or trough per unit. */
export type Noise = (x: number, y?: number) => number;

export const seeded = (seed: string | number) => mulberry32(fnv1a32(String(seed)));

export function createNoise(seed: string | number): Noise {
  const random = seeded(seed);
  const order = Uint8Array.from({ length: 256 }, (_, i) => i);
  for (let i = 255; i > 0; i--) {
    const j = Math.floor(random() * (i + 1));
    [order[i], order[j]] = [order[j], order[i]];
  }
  // The order is stored twice so that `row0 + yi + 1`, at most 511, needs no wrapping. Masking
  // with 255 makes the pattern repeat every 256 units and also handles negative coordinates.
  const table = new Uint8Array(512);
  const gx = new Float32Array(256);
  const gy = new Float32Array(256);
  for (let i = 0; i < 512; i++) table[i] = order[i & 255];
  for (let i = 0; i < 256; i++) {
    const angle = random() * Math.PI * 2;
    gx[i] = Math.cos(angle) * 1.5;
    gy[i] = Math.sin(angle) * 1.5;
  }
  return (x, y = 0) => {
    const x0 = Math.floor(x);
    const y0 = Math.floor(y);
    const fx = x - x0;
    const fy = y - y0;
    // This fade curve has zero slope at 0 and 1, so neighbouring cells join without creases. At
    // whole-number coordinates the noise itself is 0.
    const u = fx * fx * fx * (fx * (fx * 6 - 15) + 10);
    const v = fy * fy * fy * (fy * (fy * 6 - 15) + 10);
    const row0 = table[x0 & 255];
    const row1 = table[(x0 + 1) & 255];
    const yi = y0 & 255;
    const a = table[row0 + yi];
    const b = table[row1 + yi];
    const c = table[row0 + yi + 1];
    const d = table[row1 + yi + 1];
    const top = gx[a] * fx + gy[a] * fy;
    const topRight = gx[b] * (fx - 1) + gy[b] * fy;
    const low = gx[c] * fx + gy[c] * (fy - 1);
    const lowRight = gx[d] * (fx - 1) + gy[d] * (fy - 1);
    const upper = top + (topRight - top) * u;
    return upper + (low + (lowRight - low) * u - upper) * v;
  };
}

/** Fractal noise in [-1, 1]; each octave has half the amplitude of the last. */
export function fbm(noise: Noise, x: number, y: number, octaves: number): number {
  let sum = 0;
  let weight = 0.5;
  for (let i = 0; i < octaves; i++) {
    sum += noise(x, y) * weight;
    // The uneven factor and the offset keep the zero points of the octaves from coinciding.
    x = x * 2.03 + 17.3;
    y = y * 2.03 + 5.1;
    weight *= 0.5;
  }
  return sum;
}

/** Ridged fractal noise in [0, 1], for rock and mountains. */
export function ridged(noise: Noise, x: number, y: number, octaves: number): number {
  let sum = 0;
  let weight = 0.5;
  let carry = 1;
  for (let i = 0; i < octaves; i++) {
    const crest = (1 - Math.abs(noise(x, y))) ** 2 * carry;
    sum += crest * weight;
    // Detail gathers on the crests: a noise value of 0.5 gives a crest of 0.25, which limits the
    // next octave to 0.4 of its weight.
    carry = Math.min(1, crest * 1.6);
    x = x * 2.07 + 11.9;
    y = y * 2.07 + 3.7;
    weight *= 0.5;
  }
  return sum;
}

export const clamp = (value: number, low = 0, high = 1) => Math.max(low, Math.min(high, value));

/** Smoothstep: 0 at `from`, 1 at `to`. The two may be in either order. */
export function smooth(from: number, to: number, value: number): number {
  // The ends must differ. Reversed ends work because both differences change sign: `smooth(1, 0,
  // 0.25)` has t = 0.75 and gives about 0.84.
  const t = clamp((value - from) / (to - from));
  return t * t * (3 - 2 * t);
}
