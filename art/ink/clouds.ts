import { createNoise, fbm, seeded, smooth } from './noise';
import { mix, type Rgb } from './palette';

export interface CloudTones {
  /** Colours of the cloud tops, their shade and their outline. */
  light: Rgb;
  shade: Rgb;
  line: Rgb;
}

interface Row {
  /** Height of the cloud tops in each pixel column. */
  crest: Float32Array;
  /** The crest without its individual bumps, used to shade the row as a whole. */
  soft: Float32Array;
}

/** The outline of one row of cloud tops of mixed sizes. */
function rowOfClouds(width: number, y: number, size: number, seed: string): Row {
  const random = seeded(seed);
  const crest = new Float32Array(width).fill(y);
  const crown = (middle: number, half: number, high: number, foot: number) => {
    for (let x = Math.max(0, Math.ceil(middle - half)); x < Math.min(width, middle + half); x++) {
      const t = Math.sqrt(1 - ((x - middle) / half) ** 2);
      const top = foot - high * t;
      crest[x] = Math.min(crest[x], top);
    }
  };
  for (let x = -size * random(); x < width + size; x += size * (1 + random() * 0.7)) {
    // One heap: high in the middle, with small bumps towards both ends.
    const high = size * (0.1 + random() * 0.22);
    for (let i = -4; i <= 4; i++) {
      const half = size * (0.27 - 0.036 * Math.abs(i)) * (0.7 + random() * 0.6);
      crown(
        x + (i + random() * 0.5) * size * 0.21,
        half,
        half * 0.74,
        y - high * (1 - (Math.abs(i) / 4.4) ** 2),
      );
    }
  }
  const soft = new Float32Array(width);
  const reach = Math.round(size * 0.2);
  for (let x = 0; x < width; x++) {
    let sum = 0;
    for (let k = -8; k <= 8; k++)
      sum += crest[Math.min(width - 1, Math.max(0, x + Math.round((k * reach) / 8)))];
    soft[x] = sum / 17;
  }
  return { crest, soft };
}

/** A sea of clouds between the heights `from` and `to`. Returns a function that writes a pixel's colour to `out`. */
export function cloudSea(
  width: number,
  [from, to]: readonly [number, number],
  size: number,
  { light, shade, line }: CloudTones,
  seed: string,
): (x: number, y: number, out: Float64Array) => void {
  const rows: Row[] = [];
  for (let y = from; y < to + size * 1.5; y += size * 0.3)
    rows.push(rowOfClouds(width, y, size, `${seed} ${y}`));
  const noise = createNoise(seed);
  return (x, y, out) => {
    let at = rows.length - 1;
    while (at > 0 && rows[at].crest[x] > y) at--;
    const { crest, soft } = rows[at];
    const depth = y - crest[x];
    const deep = y - soft[x] + fbm(noise, x / 90, y / 40, 3) * size * 0.22;
    const color = mix(
      shade,
      light,
      0.7 * smooth(size * 0.46, -size * 0.1, deep) + 0.3 * smooth(size * 0.16, 0, depth),
    );
    const drawn = smooth(2.1, 0.6, Math.abs(depth - 0.8)) * (0.55 + 0.4 * noise(x / 30, at * 3));
    for (let k = 0; k < 3; k++) out[k] = color[k] + (line[k] - color[k]) * Math.max(0, drawn);
  };
}
