import type { Land } from './Land';
import type { NoiseSheet } from './NoiseSheet';
import { Form, getVolcanoHeight } from './raiseRanges';
import { StrokeIndex } from './Strokes';
import type { WorldFields } from './WorldFields';

/** Maximum height of the relief, in picture pixels. */
export const MAX_HEIGHT = 200;
/** Heights are sampled at every second ground point. */
const GRAIN = 2;

/** Describes the mountain slope at one point. */
interface Slope {
  /** Height above the plain, in pixels of the picture. */
  height: number;
  /** 0 at the crest, 1 at the base. */
  fall: number;
  /** Distance from the crest and along it, in pixels. */
  distance: number;
  along: number;
  /** Direction away from the crest. */
  towardsX: number;
  towardsZ: number;
  /** Height of the crest here. */
  crest: number;
  form: Form;
}

/**
 * The world's height field in oblique view from the south: high ground is drawn farther up and hides what lies behind.
 */
export class Relief {
  private readonly ridges: StrokeIndex;
  private readonly rivers: StrokeIndex;
  readonly volcanoes: readonly { readonly x: number; readonly z: number }[];
  readonly slope: Slope = {
    height: 0,
    fall: 0,
    distance: 0,
    along: 0,
    towardsX: 0,
    towardsZ: 0,
    crest: 0,
    form: Form.Rock,
  };

  constructor(
    private readonly fields: WorldFields,
    private readonly wobble: NoiseSheet,
    private readonly swell: NoiseSheet,
  ) {
    const { ridges, rivers, width, height } = fields;
    this.ridges = new StrokeIndex(
      ridges,
      width,
      height,
      i => Math.max(ridges.values[i + 6]!, ridges.values[i + 7]!) + 12,
    );
    const starts = Array.from({ length: ridges.values.length / ridges.stride }, (_, i) => i * ridges.stride);
    this.volcanoes = starts
      .filter(i => ridges.values[i + 9] === Form.Volcano)
      .map(i => ({ x: ridges.values[i]!, z: ridges.values[i + 1]! }));
    this.rivers = new StrokeIndex(rivers, width, height, () => 64);
  }

  /** Distance to the nearest river bank in pixels: negative in the water, and 40 far from any river. */
  riverAt(x: number, z: number): number {
    const { values } = this.fields.rivers;
    const members = this.rivers.list(this.rivers.squareAt(x, z));
    if (!members.length) return 40;
    const px = x + 26 * this.swell.soft(x * 0.5 + 70, z * 0.5) + 3 * this.wobble.soft(x * 1.5, z * 1.5);
    const pz = z + 26 * this.swell.soft(x * 0.5, z * 0.5 + 150) + 3 * this.wobble.soft(x * 1.5 + 80, z * 1.5);
    let best = 40;
    for (const i of members) {
      const x1 = values[i]!;
      const z1 = values[i + 1]!;
      const dx = values[i + 2]! - x1;
      const dz = values[i + 3]! - z1;
      const t = Math.min(1, Math.max(0, ((px - x1) * dx + (pz - z1) * dz) / (dx * dx + dz * dz + 1e-6)));
      const ox = px - x1 - dx * t;
      const oz = pz - z1 - dz * t;
      const w = values[i + 4]! + (values[i + 5]! - values[i + 4]!) * t;
      const bank = Math.sqrt(ox * ox + oz * oz) - w / 2;
      if (bank < best) best = bank;
    }
    return best;
  }

  /** Distance and direction from the nearest volcano. */
  findVolcano(x: number, z: number): { distance: number; angle: number } {
    let distance = Number.POSITIVE_INFINITY;
    let angle = 0;
    for (const volcano of this.volcanoes) {
      const far = Math.hypot(x - volcano.x, z - volcano.z);
      if (far < distance) [distance, angle] = [far, Math.atan2(z - volcano.z, x - volcano.x)];
    }
    return { distance, angle };
  }

  /** Returns the height of the highest ridge at a point, and stores its details in `slope`. */
  climb(x: number, z: number): number {
    const { slope } = this;
    const { values } = this.fields.ridges;
    const members = this.ridges.list(this.ridges.squareAt(x, z));
    slope.height = 0;
    if (!members.length) return 0;
    const px = x + 9 * this.wobble.soft(x * 1.4, z * 1.4);
    const pz = z + 9 * this.wobble.soft(x * 1.4 + 210, z * 1.4 + 90);
    for (const i of members) {
      const x1 = values[i]!;
      const z1 = values[i + 1]!;
      const dx = values[i + 2]! - x1;
      const dz = values[i + 3]! - z1;
      const square = dx * dx + dz * dz;
      const t = Math.min(1, Math.max(0, ((px - x1) * dx + (pz - z1) * dz) / (square + 1e-6)));
      const ox = px - x1 - dx * t;
      const oz = pz - z1 - dz * t;
      const width = values[i + 6]! + (values[i + 7]! - values[i + 6]!) * t;
      const distance = Math.sqrt(ox * ox + oz * oz);
      if (distance >= width) continue;
      const crest = values[i + 4]! + (values[i + 5]! - values[i + 4]!) * t;
      if (crest <= slope.height) continue;
      const fall = distance / width;
      const form = values[i + 9] as Form;
      const height = form === Form.Volcano ? getVolcanoHeight(distance) : crest * profile(form, fall);
      // Two strokes are equally high where they meet. The first one wins, so that the choice is stable.
      if (height <= slope.height + 0.05) continue;
      slope.height = height;
      slope.fall = fall;
      slope.distance = distance;
      slope.towardsX = ox / (distance + 0.01);
      slope.towardsZ = oz / (distance + 0.01);
      slope.crest = crest;
      slope.form = form;
      // Around the ends of a ridge the strokes fan out.
      const length = Math.sqrt(square);
      slope.along = values[i + 8]! + t * length;
      if (t === 0 || t === 1) slope.along += Math.atan2(oz, ox) * Math.min(width * 0.5, 34);
    }
    return slope.height;
  }

  /** The ridge height, faded out towards shores and rivers. */
  heightAt(land: Land, x: number, z: number): number {
    const height = this.climb(x, z);
    if (height <= 0) return 0;
    const shore = land.shoreAt(x, z);
    if (shore <= 6) return 0;
    const river = this.riverAt(x, z);
    return height * Math.min(1, (shore - 6) / 40) * Math.max(0, Math.min(1, (river - 1) / 26));
  }

  /** Returns the ground z that each pixel shows, measured from the world's north edge. */
  project(land: Land, left: number, top: number, width: number, height: number): Float32Array {
    const columns = Math.ceil(width / GRAIN) + 1;
    const rows = Math.ceil((height + MAX_HEIGHT) / GRAIN) + 1;
    const heights = new Float32Array(columns * rows);
    let isFlat = true;
    for (let row = 0; row < rows; row++) {
      const z = top + row * GRAIN;
      for (let column = 0; column < columns; column++) {
        const x = left + column * GRAIN;
        const value = this.heightAt(land, x, z);
        if (value <= 0) continue;
        heights[row * columns + column] = value;
        isFlat = false;
      }
    }
    const ground = new Float32Array(width * height);
    for (let x = 0; x < width; x++) {
      if (isFlat) {
        for (let y = 0; y < height; y++) ground[y * width + x] = top + y;
        continue;
      }
      const column = (x / GRAIN) | 0;
      const fx = x / GRAIN - column;
      let free = height;
      let beforeY = Number.POSITIVE_INFINITY;
      let beforeZ = 0;
      for (let z = (rows - 2) * GRAIN; free > 0 && z >= 0; z--) {
        const row = (z / GRAIN) | 0;
        const fz = z / GRAIN - row;
        const at = row * columns + column;
        const a = heights[at]! + (heights[at + 1]! - heights[at]!) * fx;
        const b = heights[at + columns]! + (heights[at + columns + 1]! - heights[at + columns]!) * fx;
        const y = z - (a + (b - a) * fz);
        if (y < free) {
          // The surface is interpolated linearly from the previous sample.
          const slant = beforeY > y ? (beforeZ - z) / (beforeY - y) : 0;
          const first = Math.max(0, Math.ceil(y));
          for (let py = Math.min(height, Math.ceil(free)) - 1; py >= first; py--) {
            ground[py * width + x] = top + z + (py - y) * (beforeY === Number.POSITIVE_INFINITY ? 0 : slant);
          }
          free = first;
        }
        beforeY = y;
        beforeZ = z;
      }
    }
    return ground;
  }
}

/** Height of the flank as a fraction of the crest's height. */
function profile(form: Form, fall: number): number {
  switch (form) {
    case Form.Gorge:
      return (1 - fall) ** 0.9;
    case Form.Hill:
    case Form.Drift:
      return (1 - fall * fall) ** 1.5;
    case Form.Lava:
      return 1 - fall;
    default:
      return (1 - fall) ** 1.2;
  }
}
