import { Diffuser, type Filter, RATE } from './signal';

/** The resonances of an instrument's wooden body. */
export interface Body {
  /** Frequency, Q and gain of each resonance. */
  modes: readonly (readonly [frequency: number, q: number, gain: number])[];
  /** Gain of the unfiltered signal. */
  direct: number;
}

/** Samples of pre-roll that bring the filters to their steady state, so that the loop has no seam. */
const WARM_UP = RATE;
/** Delays in samples, since a body radiates from several places. */
const PATHS = [13, 29, 53, 97];

/** One instrument's looping stereo track. Sound that runs past the end wraps to the beginning. */
export class Track {
  readonly sides: readonly [Float32Array, Float32Array];

  constructor(readonly seconds: number) {
    const length = Math.round(seconds * RATE);
    this.sides = [new Float32Array(length), new Float32Array(length)];
  }

  get length(): number {
    return this.sides[0].length;
  }

  /** `pan` runs from -1, left, to 1, right. */
  add(sound: Float32Array, at: number, gain: number, pan: number): void {
    const { length } = this;
    const angle = ((pan + 1) * Math.PI) / 4;
    const start = (((Math.round(at * RATE) % length) + length) % length) as number;
    for (const [side, share] of [Math.cos(angle), Math.sin(angle)].entries()) {
      const target = this.sides[side];
      const level = gain * share * Math.SQRT2;
      for (let i = 0, place = start; i < sound.length; i++) {
        target[place] += sound[i] * level;
        if (++place === length) place = 0;
      }
    }
  }

  mix(other: Track, gain: number): void {
    for (const [side, target] of this.sides.entries()) {
      const source = other.sides[side];
      for (let i = 0; i < target.length; i++) target[i] += source[i] * gain;
    }
  }

  /** Applies a chain of filters. `make` is called once per channel. */
  filter(make: () => Filter[]): this {
    for (const side of this.sides) {
      for (const filter of make()) {
        filter.runAll(side.slice(-WARM_UP));
        filter.runAll(side);
      }
    }
    return this;
  }

  resonate({ modes, direct }: Body): this {
    const { length } = this;
    for (const side of this.sides) {
      const paths = PATHS.map(length => new Diffuser(length));
      const smear = (x: number) => paths[3].run(paths[2].run(paths[1].run(paths[0].run(x))));
      for (let i = length - WARM_UP; i < length; i++) smear(side[i]);
      const given = side.map(smear);
      for (let i = 0; i < length; i++) side[i] *= direct;
      for (const [frequency, q, gain] of modes) {
        const w = (2 * Math.PI * frequency) / RATE;
        const alpha = Math.sin(w) / (2 * q);
        const b = (alpha / (1 + alpha)) * gain;
        const a1 = (2 * Math.cos(w)) / (1 + alpha);
        const a2 = -(1 - alpha) / (1 + alpha);
        let y1 = 0;
        let y2 = 0;
        for (let i = -WARM_UP; i < length; i++) {
          const at = i < 0 ? i + length : i;
          const y = b * (given[at] - given[at < 2 ? at - 2 + length : at - 2]) + a1 * y1 + a2 * y2;
          y2 = y1;
          y1 = y;
          if (i >= 0) side[i] += y;
        }
      }
    }
    return this;
  }
}
