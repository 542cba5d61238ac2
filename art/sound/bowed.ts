/*
 * Renders one bowed note by summing three slightly detuned sawtooth players into one buffer. Each
 * player takes its lateness, vibrato rate and starting phase from one seeded noise source, so
 * reordering those draws changes the sound. Pitch and target loudness are updated in coarse steps,
 * while phase and level advance with each sample.
 */
import { Filter, hertz, noiseFrom, RATE, wandering } from './signal';

export interface Stroke {
  pitch: number;
  seconds: number;
  force: number;
  seed: number;
  /** Attack time in seconds. */
  attack: number;
  release: number;
}

const PLAYERS = 3;
const STEP = 32;

/** Band-limits the sawtooth's discontinuity to avoid aliasing. */
function polyBlep(phase: number, turn: number): number {
  // The correction is -1 right after the wrap and nears 1 right before it, so `string` meets at 0
  // on both sides of the jump.
  if (phase < turn) {
    const t = phase / turn;
    return t + t - t * t - 1;
  }
  if (phase > 1 - turn) {
    const t = (phase - 1) / turn;
    return t * t + t + t + 1;
  }
  return 0;
}

/** A section of low bowed strings, each an independent sawtooth. */
export function bow({ pitch, seconds, force, seed, attack, release }: Stroke): Float32Array {
  const length = Math.ceil((seconds + release) * RATE);
  const sound = new Float32Array(length);
  for (let player = 0; player < PLAYERS; player++) {
    const noise = noiseFrom(seed * 7 + player);
    const drift = wandering(seed * 11 + player, 0.9);
    const weight = wandering(seed * 13 + player, 2.1);
    const late = Math.abs(noise()) * 0.02;
    const detune = (player - 1) * 0.055;
    const haste = 4.6 + noise() * 0.5;
    const hair = Filter.bandPass(1300, 0.6);
    let phase = Math.abs(noise());
    let level = 0;
    let turn = 0;
    let wanted = 0;
    for (let i = 0; i < length; i++) {
      if (i % STEP === 0) {
        const now = i / RATE - late;
        const vibrato =
          Math.sin(2 * Math.PI * haste * now + player) * 0.08 * Math.min(1, Math.max(0, now - 0.3) / 0.8);
        turn = hertz(pitch + detune + drift(now + 1) * 0.05 + vibrato) / RATE;
        const opening = Math.min(1, Math.max(0, now / attack));
        // Holds 1 until `seconds`, then falls to 0 at `seconds + release`; with 2 and 6 it is 0.5
        // at 5 s.
        const closing = Math.min(1, Math.max(0, (seconds + release - now) / release));
        wanted =
          force * opening * opening * (3 - 2 * opening) * closing * closing * (1 + weight(now + 1) * 0.12);
      }
      // Closes 1% of the gap per sample, which smooths the jumps between updates of `wanted`.
      level += (wanted - level) * 0.01;
      phase += turn;
      if (phase >= 1) phase -= 1;
      const string = 2 * phase - 1 - polyBlep(phase, turn);
      sound[i] += (string + hair.run(noise()) * 0.1) * level;
    }
  }
  return sound;
}
