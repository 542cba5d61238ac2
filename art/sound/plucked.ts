import { type Curve, decayPerSample, hertz, noiseFrom, RATE, valueAt } from './signal';

/** How one kind of string sounds when it is plucked. */
export interface StringMake {
  /** Seconds in which the fundamental of A3 decays by 60 dB; lower strings ring longer. */
  ring: number;
  /** The same decay time at around 4000 Hz. */
  shine: number;
  /** Pluck position, as a fraction of the string's length from the bridge. */
  place: number;
  /** Width of the pluck impulse in seconds: wide for a fingertip, narrow for a nail. */
  finger: number;
  /** Noise of the nail against the string. */
  scrape: number;
  /** By how many cents a hard pluck is sharp at first. */
  tension: number;
}

export interface Pluck {
  pitch: number;
  /** 0 to 1. */
  force: number;
  /** Seconds until the string is damped. */
  until: number;
  seed: number;
  /** Left-hand pitch bend in cents, as a curve over seconds. */
  bend?: Curve;
  /** Plays a harmonic: only the overtones with a node at the touched point sound. */
  touched?: boolean;
}

/** An 8-tap fractional delay convolved with a 3-tap loss filter. */
const TAPS = 10;
const PHASES = 128;
/** The loop filter's own delay in samples, which is subtracted from the period. */
const CENTRE = 4;

/**
 * One set of taps for each fractional delay, including the string's loss per period. `low` is the gain at the lowest
 * frequencies and `high` the gain at 4000 Hz.
 */
function loopTaps(low: number, high: number): Float64Array {
  const w = (2 * Math.PI * 4000) / RATE;
  const bend = Math.min(0.48, Math.max(0, (1 - high / low) / (1 - Math.cos(w))));
  const loss = [(low * bend) / 2, low * (1 - bend), (low * bend) / 2];
  const table = new Float64Array((PHASES + 1) * TAPS);
  const width = TAPS - 2;
  for (let phase = 0; phase <= PHASES; phase++) {
    const delay = width / 2 - 1 + phase / PHASES;
    for (let i = 0; i < width; i++) {
      // Lagrange interpolation never amplifies here, so the feedback loop stays stable.
      let tap = 1;
      for (let k = 0; k < width; k++) if (k !== i) tap *= (delay - k) / (i - k);
      for (let j = 0; j < 3; j++) table[phase * TAPS + i + j] += tap * loss[j];
    }
  }
  return table;
}

interface Plane {
  /** Fraction of the pluck that vibrates in this plane. */
  share: number;
  /** Decay time relative to the string's `ring`. */
  ring: number;
  cents: number;
}

/**
 * A string vibrates in two planes: perpendicular to the soundboard (loud and short) and parallel to it (soft and long).
 */
const PLANES: Plane[] = [
  { share: 0.64, ring: 0.3, cents: 0 },
  { share: 0.36, ring: 1.25, cents: 0.7 },
];
/** Samples between updates of the loop delay. */
const STEP = 16;
const SILENCE = 2e-4;

/** Synthesises the force of a plucked string on the bridge. */
export function pluck(make: StringMake, { pitch, force, until, seed, bend, touched }: Pluck): Float32Array {
  const frequency = hertz(pitch);
  const noise = noiseFrom(seed);
  const ring = make.ring * Math.min(2.2, (220 / frequency) ** 0.55) * (touched ? 1.15 : 1);
  const length = Math.ceil(Math.min(ring * 1.5 + 0.1, until + 0.6) * RATE);
  const sound = new Float32Array(length);
  const swing = new Float64Array(length);
  // Harder plucks use a narrower, brighter impulse.
  const finger = make.finger * (1.7 - force) * (touched ? 1.8 : 1);
  const place = make.place * (1 + noise() * 0.12);

  for (const plane of PLANES) {
    const period = RATE / (frequency * 2 ** (plane.cents / 1200));
    const turns = (seconds: number) => 10 ** (-3 / (seconds * frequency));
    const free = loopTaps(turns(ring * plane.ring), turns(Math.min(ring, make.shine) * plane.ring));
    const stopped = loopTaps(turns(0.35), turns(0.05));
    // Leaves room for a longer period, since a pluck may slide up from a lower note.
    const start = Math.ceil(period * 1.2) + TAPS;
    strike(swing, start, period, place, finger);
    const end = Math.min(length, start + Math.ceil(ring * plane.ring * 1.15 * RATE));
    for (let block = start; block < end; block += STEP) {
      const now = (block - start) / RATE;
      const cents = (bend ? valueAt(bend, now) : 0) + make.tension * force * force * Math.exp(-now / 0.09);
      const delay = period * 2 ** (-cents / 1200) - CENTRE;
      const whole = Math.floor(delay);
      const row = Math.round((delay - whole) * PHASES) * TAPS;
      turn(swing, now < until ? free : stopped, row, block, Math.min(end, block + STEP), whole);
    }
    for (let i = start; i < end; i++) sound[i - start] += swing[i] * plane.share;
    swing.fill(0);
  }

  addScrape(sound, make.scrape * (0.15 + force * force) * (touched ? 0.4 : 1), finger, noise);
  return finish(sound, force);
}

/** The inner loop of all plucked strings. It is unrolled, since it runs some hundred million times. */
function turn(
  swing: Float64Array,
  taps: Float64Array,
  row: number,
  start: number,
  end: number,
  back: number,
): void {
  const t0 = taps[row];
  const t1 = taps[row + 1];
  const t2 = taps[row + 2];
  const t3 = taps[row + 3];
  const t4 = taps[row + 4];
  const t5 = taps[row + 5];
  const t6 = taps[row + 6];
  const t7 = taps[row + 7];
  const t8 = taps[row + 8];
  const t9 = taps[row + 9];
  for (let i = start, at = start - back; i < end; i++, at++)
    swing[i] =
      t0 * swing[at] +
      t1 * swing[at - 1] +
      t2 * swing[at - 2] +
      t3 * swing[at - 3] +
      t4 * swing[at - 4] +
      t5 * swing[at - 5] +
      t6 * swing[at - 6] +
      t7 * swing[at - 7] +
      t8 * swing[at - 8] +
      t9 * swing[at - 9];
}

/** Writes the excitation: the first period of the force on the bridge. */
function strike(swing: Float64Array, start: number, period: number, place: number, finger: number): void {
  const slope = Math.max(1, finger * RATE);
  const edge = (x: number) => 0.5 + 0.5 * Math.tanh((2.5 * x) / slope);
  for (let i = 0; i < start; i++) {
    const x = (((start - i) / period) % 1) * period;
    const wide = place * period;
    // One rising and one falling edge per period, smoothed by the finger's width; the mean is zero.
    const up = edge(x - period * 0.25) - edge(x - period * 0.25 - wide);
    swing[i] = up - place;
  }
}

/** Adds the attack transient: the nail's scrape and a knock on the body. */
function addScrape(sound: Float32Array, level: number, finger: number, noise: () => number): void {
  const scratch = decayPerSample(0.035);
  const knock = decayPerSample(0.09);
  const soft = Math.exp(-1 / (finger * RATE));
  let strength = level;
  let weight = level * 1.6;
  let last = 0;
  let low = 0;
  for (let i = 0; i < Math.min(sound.length, 0.1 * RATE); i++) {
    const white = noise();
    last = last * soft + white * (1 - soft);
    low += (white - low) * 0.09;
    sound[i] += last * strength + low * weight;
    strength *= scratch;
    weight *= knock;
  }
}

/** Trims the inaudible tail and fades out, to avoid a click. */
function finish(sound: Float32Array, force: number): Float32Array {
  let end = sound.length;
  while (end > 0 && Math.abs(sound[end - 1]) < SILENCE) end--;
  const fade = Math.min(end, 0.04 * RATE);
  const level = 0.25 + force * 0.75;
  for (let i = 0; i < end; i++) sound[i] *= level * force * Math.min(1, (end - i) / fade);
  return sound.subarray(0, end);
}
