import { Diffuser, decayPerSample, RATE } from './signal';
import { Track } from './Track';

export interface Room {
  /** Seconds until low and high tones have faded by 60 dB. */
  low: number;
  high: number;
  /** Seconds until the first reflection. */
  distance: number;
}

/** Delay lengths without a common factor, so that no frequency is emphasised. */
const LINES = [
  1151, 1279, 1433, 1549, 1693, 1823, 1951, 2087, 2203, 2341, 2459, 2591, 2713, 2843, 2969, 3109,
];
/** Early reflections: milliseconds and gain, left and right. */
const EARLY_REFLECTIONS = [
  [
    [11.3, 0.42],
    [19.7, -0.33],
    [31.1, 0.27],
    [43.9, 0.2],
  ],
  [
    [13.9, 0.4],
    [22.3, 0.34],
    [28.7, -0.26],
    [47.1, 0.19],
  ],
] as const;
const DIFFUSERS = [
  [142, 379, 107, 613],
  [151, 397, 113, 587],
] as const;
/** Chosen so that the reverb of an impulse has about a fifth of its energy. */
const STRENGTH = 0.14;

/** A feedback delay network of sixteen lines. The tail wraps around to the start of the loop. */
export function reverberate(dry: Track, { low, high, distance }: Room): Track {
  const wet = new Track(dry.seconds);
  const { length } = dry;
  const count = LINES.length;
  const lines = LINES.map(size => new Float32Array(size));
  const places = new Int32Array(count);
  const values = new Float64Array(count);
  const damped = new Float64Array(count);
  const keep = LINES.map(size => decayPerSample(low) ** size);
  // A one-pole filter in each line gives high frequencies their own decay time.
  const pole = LINES.map((size, i) => {
    const ratio = decayPerSample(high) ** size / keep[i];
    return (1 - ratio) / (1 + ratio);
  });
  const diffusers = DIFFUSERS.map(side => side.map(size => new Diffuser(size)));
  const delay = Math.round(distance * RATE);
  const scale = 1 / Math.sqrt(count);
  const read = (side: Float32Array, at: number) => side[at < 0 ? at + length : at];

  for (let i = -Math.min(length, Math.round(low * 1.5 * RATE)); i < length; i++) {
    const now = i < 0 ? i + length : i;
    const feed = [0, 0];
    for (let side = 0; side < 2; side++) {
      let x = read(dry.sides[side], now - delay);
      for (const diffuser of diffusers[side]) x = diffuser.run(x);
      feed[side] = x;
    }
    let left = 0;
    let right = 0;
    for (let n = 0; n < count; n++) {
      const out = lines[n][places[n]];
      damped[n] += (out - damped[n]) * (1 - pole[n]);
      values[n] = damped[n] * keep[n];
      if (n & 1) right += n & 2 ? values[n] : -values[n];
      else left += n & 2 ? values[n] : -values[n];
    }
    for (let half = 1; half < count; half *= 2)
      for (let group = 0; group < count; group += half * 2)
        for (let n = group; n < group + half; n++) {
          const a = values[n];
          const b = values[n + half];
          values[n] = a + b;
          values[n + half] = a - b;
        }
    for (let n = 0; n < count; n++) {
      lines[n][places[n]] = values[n] * scale + feed[n & 1] * STRENGTH;
      if (++places[n] === lines[n].length) places[n] = 0;
    }
    if (i < 0) continue;
    wet.sides[0][i] = left;
    wet.sides[1][i] = right;
  }
  for (const [side, walls] of EARLY_REFLECTIONS.entries())
    for (const [milliseconds, strength] of walls) {
      const back = Math.round((milliseconds / 1000) * RATE);
      const source = dry.sides[side];
      const target = wet.sides[side];
      for (let i = 0; i < length; i++) target[i] += read(source, i - back) * strength * 0.2;
    }
  return wet;
}
