/*
 * Sums octaves of gradient noise into one square table when constructed, so that later look-ups
 * only read the array. Both samplers wrap their coordinates, so the sheet repeats every 512 units
 * in each direction, also for negative input. The same seed and arguments give the same sheet.
 */
import { mulberry32 } from '../../src/base/random';

const SIZE = 512;
const MASK = SIZE - 1;

/** Precomputed tileable noise for fast look-ups, roughly in [-1, 1]. */
export class NoiseSheet {
  private readonly values = new Float32Array(SIZE * SIZE);

  /** `cells` is the number of lattice cells along a side in the coarsest octave. */
  constructor(seed: number, cells: number, octaves: number) {
    const random = mulberry32(seed);
    let weight = 1;
    let total = 0;
    for (let octave = 0; octave < octaves; octave++) {
      // The lattice doubles with each octave: 4 cells become 8, then 16. At 512 every sample would
      // fall on a lattice point, where the noise is 0.
      const count = cells << octave;
      const angles = Float32Array.from({ length: count * count }, () => random() * Math.PI * 2);
      const gx = angles.map(Math.cos);
      const gy = angles.map(Math.sin);
      const scale = count / SIZE;
      for (let y = 0; y < SIZE; y++) {
        const cy = Math.floor(y * scale);
        const fy = y * scale - cy;
        // This fade curve is flat at 0 and 1, which avoids creases along lattice lines.
        const v = fy * fy * fy * (fy * (fy * 6 - 15) + 10);
        const row0 = cy * count;
        // The last lattice row borrows the first one's gradients, so opposite edges join without a
        // seam.
        const row1 = ((cy + 1) % count) * count;
        for (let x = 0; x < SIZE; x++) {
          const cx = Math.floor(x * scale);
          const fx = x * scale - cx;
          const u = fx * fx * fx * (fx * (fx * 6 - 15) + 10);
          const next = (cx + 1) % count;
          const a = gx[row0 + cx]! * fx + gy[row0 + cx]! * fy;
          const b = gx[row0 + next]! * (fx - 1) + gy[row0 + next]! * fy;
          const c = gx[row1 + cx]! * fx + gy[row1 + cx]! * (fy - 1);
          const d = gx[row1 + next]! * (fx - 1) + gy[row1 + next]! * (fy - 1);
          const top = a + (b - a) * u;
          this.values[y * SIZE + x]! += weight * 1.5 * (top + (c + (d - c) * u - top) * v);
        }
      }
      total += weight;
      weight *= 0.55;
    }
    // Two octaves give a total of 1.55. With no octaves this is 0 / 0, and the sheet fills with
    // NaN.
    for (let i = 0; i < this.values.length; i++) this.values[i]! /= total * 0.75;
  }

  /** Nearest-neighbour sample. */
  at(x: number, y: number): number {
    // The shift by 9 multiplies by SIZE and must change with it. Fractions are cut towards zero.
    return this.values[((y & MASK) << 9) | (x & MASK)]!;
  }

  /** Bilinear sample, for fractional coordinates. */
  soft(x: number, y: number): number {
    // Rounding down keeps the fractions positive: x = -0.25 blends columns 511 and 0 with fx =
    // 0.75.
    const x0 = Math.floor(x);
    const y0 = Math.floor(y);
    const fx = x - x0;
    const row0 = (y0 & MASK) << 9;
    const row1 = ((y0 + 1) & MASK) << 9;
    const left = x0 & MASK;
    const right = (x0 + 1) & MASK;
    const { values } = this;
    const top = values[row0 | left]! + (values[row0 | right]! - values[row0 | left]!) * fx;
    const low = values[row1 | left]! + (values[row1 | right]! - values[row1 | left]!) * fx;
    return top + (low - top) * (y - y0);
  }
}
