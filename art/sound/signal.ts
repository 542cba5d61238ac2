/*
 * Supplies the arithmetic of sound synthesis at one sample rate: unit conversions, repeatable
 * noise, keyframe curves and processors that work sample by sample. The random sources hold a
 * seeded generator in a closure, so one seed repeats one sequence. Filters and diffusers remember
 * past samples, so an instance serves one signal and must get its samples in order.
 */
import { mulberry32 } from '../../src/base/random';

/** The sample rate at which the game decodes sounds, so that nothing is resampled. */
export const RATE = 32_000;

export const hertz = (pitch: number): number => 440 * 2 ** ((pitch - 69) / 12);
export const decibel = (level: number): number => 10 ** (level / 20);

/** The per-sample gain that decays by 60 dB in `seconds`. */
export const decayPerSample = (seconds: number): number => 10 ** (-3 / (seconds * RATE));

/** White noise between -1 and 1. */
export function noiseFrom(seed: number): () => number {
  const random = mulberry32(seed);
  return () => random() * 2 - 1;
}

/** Smooth noise in about [-1, 1] that takes a new random value `rate` times a second. */
export function wandering(seed: number, rate: number): (seconds: number) => number {
  const random = mulberry32(seed);
  const stops: number[] = [];
  return seconds => {
    const place = Math.max(0, seconds * rate);
    const index = Math.floor(place);
    // Values are drawn in index order and kept, so the curve doesn't depend on the order of
    // queries. At rate 4, 0.6 s gives place 2.4, so stops 2 and 3 must exist, and the eased weight
    // is 0.352.
    while (stops.length < index + 2) stops.push(random() * 2 - 1);
    const part = place - index;
    const eased = part * part * (3 - 2 * part);
    return stops[index] + (stops[index + 1] - stops[index]) * eased;
  };
}

/** Keyframes with smooth interpolation. The first and last values hold outside their range. */
export type Curve = readonly (readonly [moment: number, value: number])[];

export function valueAt(curve: Curve, moment: number): number {
  // Keyframes must ascend, and there must be at least one. The strict comparison keeps `to` above
  // `from`, so two keyframes at one moment make a jump and no division by zero. Between [0.3, 0]
  // and [0.45, 500], moment 0.375 is half way and gives 250.
  const next = curve.findIndex(([at]) => at > moment);
  if (next === 0) return curve[0][1];
  if (next < 0) return curve[curve.length - 1][1];
  const [from, start] = curve[next - 1];
  const [to, end] = curve[next];
  const part = (moment - from) / (to - from);
  return start + (end - start) * part * part * (3 - 2 * part);
}

/** A biquad filter; `run` processes one sample. */
export class Filter {
  private x1 = 0;
  private x2 = 0;
  private y1 = 0;
  private y2 = 0;

  constructor(
    private readonly b0: number,
    private readonly b1: number,
    private readonly b2: number,
    private readonly a1: number,
    private readonly a2: number,
  ) {}

  run(x: number): number {
    const y = this.b0 * x + this.b1 * this.x1 + this.b2 * this.x2 - this.a1 * this.y1 - this.a2 * this.y2;
    this.x2 = this.x1;
    this.x1 = x;
    this.y2 = this.y1;
    this.y1 = y;
    return y;
  }

  /** Filters a buffer in place, many times faster than calling `run` for each sample. */
  runAll(samples: Float32Array | Float64Array, from = 0): void {
    const { b0, b1, b2, a1, a2 } = this;
    let { x1, x2, y1, y2 } = this;
    for (let i = from; i < samples.length; i++) {
      const x = samples[i];
      const y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
      x2 = x1;
      x1 = x;
      y2 = y1;
      y1 = y;
      samples[i] = y;
    }
    // Without this, the next call would start from outdated history and jump at the seam.
    Object.assign(this, { x1, x2, y1, y2 });
  }

  private static from(
    b0: number,
    b1: number,
    b2: number,
    a0: number,
    a1: number,
    a2: number,
    scale = 1,
  ): Filter {
    // Dividing by `a0` lets `run` do without it. `scale` touches only the feed-forward side, so it
    // changes the gain but not the resonance.
    return new Filter((b0 / a0) * scale, (b1 / a0) * scale, (b2 / a0) * scale, a1 / a0, a2 / a0);
  }

  static lowPass(frequency: number, q = Math.SQRT1_2): Filter {
    const w = (2 * Math.PI * frequency) / RATE;
    const alpha = Math.sin(w) / (2 * q);
    const c = Math.cos(w);
    return Filter.from((1 - c) / 2, 1 - c, (1 - c) / 2, 1 + alpha, -2 * c, 1 - alpha);
  }

  static highPass(frequency: number, q = Math.SQRT1_2): Filter {
    const w = (2 * Math.PI * frequency) / RATE;
    const alpha = Math.sin(w) / (2 * q);
    const c = Math.cos(w);
    return Filter.from((1 + c) / 2, -1 - c, (1 + c) / 2, 1 + alpha, -2 * c, 1 - alpha);
  }

  /** `gain` is the gain at the centre `frequency`. */
  static bandPass(frequency: number, q: number, gain = 1): Filter {
    const w = (2 * Math.PI * frequency) / RATE;
    const alpha = Math.sin(w) / (2 * q);
    return Filter.from(alpha, 0, -alpha, 1 + alpha, -2 * Math.cos(w), 1 - alpha, gain);
  }

  static bell(frequency: number, q: number, level: number): Filter {
    const w = (2 * Math.PI * frequency) / RATE;
    const alpha = Math.sin(w) / (2 * q);
    // `amount` multiplies above and divides below, so the peak gain is its square, hence 40 and
    // not 20: a level of 6 dB gives 1.41 and a peak of about 2.
    const amount = 10 ** (level / 40);
    const c = Math.cos(w);
    return Filter.from(
      1 + alpha * amount,
      -2 * c,
      1 - alpha * amount,
      1 + alpha / amount,
      -2 * c,
      1 - alpha / amount,
    );
  }

  static highShelf(frequency: number, level: number, q = Math.SQRT1_2): Filter {
    const w = (2 * Math.PI * frequency) / RATE;
    const amount = 10 ** (level / 40);
    const c = Math.cos(w);
    const s = (Math.sin(w) / q) * Math.sqrt(amount);
    return Filter.from(
      amount * (amount + 1 + (amount - 1) * c + s),
      -2 * amount * (amount - 1 + (amount + 1) * c),
      amount * (amount + 1 + (amount - 1) * c - s),
      amount + 1 - (amount - 1) * c + s,
      2 * (amount - 1 - (amount + 1) * c),
      amount + 1 - (amount - 1) * c - s,
    );
  }
}

/**
 * Must stay below 1 in size, or the signal circulating in the line would grow.
 */
const SPREAD = 0.62;

/** An all-pass filter: it smears a sound in time without changing its spectrum. */
export class Diffuser {
  private readonly line: Float32Array;
  private at = 0;
  constructor(length: number) {
    this.line = new Float32Array(length);
  }
  run(x: number): number {
    const old = this.line[this.at];
    // An impulse of 1 comes out as -0.62 at once, as 1 - 0.62² = 0.616 after one line length, and
    // 0.62 times as much after each further one.
    const y = old - SPREAD * x;
    this.line[this.at] = x + SPREAD * y;
    if (++this.at === this.line.length) this.at = 0;
    return y;
  }
}
