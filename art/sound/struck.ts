import { decayPerSample, Filter, noiseFrom, RATE } from './signal';

/** One vibration mode of a struck object. */
export interface Mode {
  frequency: number;
  level: number;
  /** Time to decay by 60 dB. */
  seconds: number;
}

export interface Blow {
  modes: readonly Mode[];
  force: number;
  seed: number;
  /** The stick's contact time in seconds; longer sounds darker. */
  contact: number;
  /** How much sharper a tight skin sounds in the first moments. */
  rise?: number;
  /** Noise bursts from the stick, the skin or the wood. */
  noises?: readonly (readonly [level: number, frequency: number, seconds: number])[];
}

const STEP = 32;

export function strike({ modes, force, seed, contact, rise = 0, noises = [] }: Blow): Float32Array {
  const noise = noiseFrom(seed);
  const longest = Math.max(...modes.map(({ seconds }) => seconds));
  const sound = new Float32Array(Math.ceil(longest * 1.1 * RATE));
  const touch = contact * (1.5 - force * 0.8);
  for (const { frequency, level, seconds } of modes) {
    // The stick's contact time acts as a low-pass filter.
    const passed = 1 / (1 + (frequency * touch * 2.2) ** 2);
    const strength = level * passed * (1 + noise() * 0.15);
    if (strength < 1e-5 || frequency > RATE * 0.45) continue;
    const fade = decayPerSample(seconds);
    let re = 0;
    let im = strength;
    let c = 1;
    let s = 0;
    const end = Math.min(sound.length, Math.ceil(seconds * 1.1 * RATE));
    for (let i = 0; i < end; i++) {
      if (i % STEP === 0) {
        const sharp = 1 + rise * force * Math.exp(-i / RATE / 0.045);
        const w = (2 * Math.PI * frequency * sharp) / RATE;
        c = Math.cos(w) * fade;
        s = Math.sin(w) * fade;
      }
      const next = re * c + im * s;
      im = im * c - re * s;
      re = next;
      sound[i] += re;
    }
  }
  for (const [level, frequency, seconds] of noises) {
    const tone = Filter.bandPass(frequency, 0.7);
    const fade = decayPerSample(seconds);
    let strength = level * force;
    for (let i = 0; i < Math.min(sound.length, seconds * 1.5 * RATE); i++) {
      sound[i] += tone.run(noise()) * strength * Math.min(1, i / 12);
      strength *= fade;
    }
  }
  const fade = Math.min(sound.length, 0.03 * RATE);
  for (let i = 0; i < sound.length; i++) sound[i] *= force * Math.min(1, (sound.length - i) / fade);
  return sound;
}
