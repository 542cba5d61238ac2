import { type Curve, decayPerSample, hertz, noiseFrom, RATE, valueAt } from './signal';

/** How one kind of string sounds when it is plucked. */
export interface StringMake {
  /** Seconds in which the ground tone of A3 falls by 60 dB; lower strings ring longer. */
  ring: number;
  /** The same for what lies round 4000 Hz. */
  shine: number;
  /** Where it is plucked: its part of the string, seen from the bridge. */
  place: number;
  /** Width in seconds of what plucks it: soft flesh is wide, a nail narrow. */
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
  /** After so many seconds a finger stops the string. */
  until: number;
  seed: number;
  /** What the left hand does: cents away from the pitch, by seconds. */
  bend?: Curve;
  /** The part of the string where a finger touches it lightly; only the overtones that rest there sound. */
  touched?: boolean;
}

const TAPS = 10;
const PHASES = 128;
/** The string is read again at this many samples before the first tap's place. */
const CENTRE = 4;

/**
 * For each part of a sample a set of taps that delays by just that part and takes away what a string loses in one
 * turn: `low` is what is left at the lowest, `high` at 4000 Hz.
 */
function loopTaps(low: number, high: number): Float64Array {
  const w = (2 * Math.PI * 4000) / RATE;
  const bend = Math.min(0.48, Math.max(0, (1 - high / low) / (1 - Math.cos(w))));
  const loss = [(low * bend) / 2, low * (1 - bend), (low * bend) / 2];
  const table = new Float64Array((PHASES + 1) * TAPS);
  const width = TAPS - 2;
  for (let phase = 0; phase <= PHASES; phase++) {
    const delay = width / 2 - 1 + phase / PHASES;
    const taps = Array.from({ length: width }, (_, i) => {
      const x = i - delay;
      const window = Math.cos((Math.PI * x) / (width + 1)) ** 2;
      return window * (Math.abs(x) < 1e-9 ? 1 : Math.sin(Math.PI * x) / (Math.PI * x));
    });
    const sum = taps.reduce((a, b) => a + b);
    for (let i = 0; i < width; i++)
      for (let j = 0; j < 3; j++) table[phase * TAPS + i + j] += (taps[i] / sum) * loss[j];
  }
  return table;
}

interface Plane {
  /** Share of the pluck that swings in this plane. */
  share: number;
  /** Its ring against the make's. */
  ring: number;
  cents: number;
}

/** A string swings across the top and along it: the one is loud and short, the other soft and long. */
const PLANES: Plane[] = [
  { share: 0.74, ring: 0.62, cents: 0 },
  { share: 0.26, ring: 1.5, cents: 0.7 },
];
/** A turn's delay is taken anew after so many samples. */
const STEP = 16;
const SILENCE = 2e-4;

/** What the bridge feels of a plucked string. */
export function pluck(make: StringMake, { pitch, force, until, seed, bend, touched }: Pluck): Float32Array {
  const frequency = hertz(pitch);
  const noise = noiseFrom(seed);
  const ring = make.ring * Math.min(2.2, (220 / frequency) ** 0.55) * (touched ? 1.15 : 1);
  const length = Math.ceil(Math.min(ring * 1.5 + 0.1, until + 0.6) * RATE);
  const sound = new Float32Array(length);
  const swing = new Float64Array(length);
  // Harder plucks come with less flesh and more nail.
  const finger = make.finger * (1.7 - force) * (touched ? 1.8 : 1);
  const place = make.place * (1 + noise() * 0.12);

  for (const plane of PLANES) {
    const period = RATE / (frequency * 2 ** (plane.cents / 1200));
    const turns = (seconds: number) => 10 ** (-3 / (seconds * frequency));
    const free = loopTaps(turns(ring * plane.ring), turns(Math.min(ring, make.shine) * plane.ring));
    const stopped = loopTaps(turns(0.35), turns(0.05));
    // A pluck may begin as a lower note, from which it slides.
    const start = Math.ceil(period * 1.2) + TAPS;
    strike(swing, start, period, place, finger);
    let taps = free;
    let base = 0;
    let row = 0;
    for (let i = start; i < length; i++) {
      if ((i - start) % STEP === 0) {
        const now = (i - start) / RATE;
        const cents = (bend ? valueAt(bend, now) : 0) + make.tension * force * force * Math.exp(-now / 0.09);
        const delay = period * 2 ** (-cents / 1200) - CENTRE;
        base = Math.floor(delay);
        row = Math.round((delay - base) * PHASES) * TAPS;
        taps = now < until ? free : stopped;
      }
      const from = i - base;
      let sum = 0;
      for (let tap = 0; tap < TAPS; tap++) sum += taps[row + tap] * swing[from - tap];
      swing[i] = sum;
    }
    for (let i = start; i < length; i++) sound[i - start] += swing[i] * plane.share;
    swing.fill(0);
  }

  addScrape(sound, make.scrape * (0.4 + force) * (touched ? 0.3 : 1), finger, noise);
  return finish(sound, force);
}

/** Draws the string aside and lets it go: one turn of the force that then runs to and fro. */
function strike(swing: Float64Array, start: number, period: number, place: number, finger: number): void {
  const slope = Math.max(1, finger * RATE);
  const edge = (x: number) => 0.5 + 0.5 * Math.tanh((2.5 * x) / slope);
  for (let i = 0; i < start; i++) {
    const x = (((start - i) / period) % 1) * period;
    const wide = place * period;
    // One upward and one downward edge a turn, rounded by the finger; the mean is zero.
    const up = edge(x - period * 0.25) - edge(x - period * 0.25 - wide);
    swing[i] = up - place;
  }
}

function addScrape(sound: Float32Array, level: number, finger: number, noise: () => number): void {
  const fade = decayPerSample(0.03);
  const soft = Math.exp(-1 / (finger * RATE));
  let strength = level;
  let last = 0;
  for (let i = 0; i < Math.min(sound.length, 0.05 * RATE); i++) {
    last = last * soft + noise() * (1 - soft);
    sound[i] += last * strength;
    strength *= fade;
  }
}

/** Ends where nothing is heard any more, without a step. */
function finish(sound: Float32Array, force: number): Float32Array {
  let end = sound.length;
  while (end > 0 && Math.abs(sound[end - 1]) < SILENCE) end--;
  const fade = Math.min(end, 0.04 * RATE);
  const level = 0.25 + force * 0.75;
  for (let i = 0; i < end; i++) sound[i] *= level * force * Math.min(1, (end - i) / fade);
  return sound.subarray(0, end);
}
