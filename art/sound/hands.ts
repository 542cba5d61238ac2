import { mulberry32 } from '../../src/base/random';
import type { Note, Pulse } from './score';
import { type Curve, valueAt } from './signal';
import type { Track } from './Track';

/** One performer's part. */
export interface Part {
  track: Track;
  pulse: Pulse;
  notes: readonly Note[];
  /** Loudness from 0 to 1, as a curve over beats. */
  force: Curve;
  /** Different seeds give the same notes slightly different timing. */
  seed: number;
}

/** A humanised note, with slightly varied timing and force. */
export interface Played {
  at: number;
  seconds: number;
  force: number;
  pitch: number;
  signs: string;
  seed: number;
}

const MAX_FORCE = 0.97;

/** Every instrument supports `!` (accented) and `?` (soft). `loose` is the timing jitter in seconds. */
export function playedNotes({ pulse, notes, force, seed }: Part, loose: number): Played[] {
  const random = mulberry32(seed);
  const stray = () => random() + random() + random() - 1.5;
  return notes.map(({ beat, beats, pitch, signs }, index) => {
    const at = pulse.at(beat) + stray() * loose;
    const inBar = beat % 4;
    let weight = inBar === 0 ? 1.08 : inBar === 2 ? 1.02 : Number.isInteger(inBar) ? 0.96 : 0.87;
    if (signs.includes('!')) weight *= 1.2;
    if (signs.includes('?')) weight *= 0.7;
    // Rising lines get slightly louder.
    const before = notes[index - 1];
    if (before && before.beat + before.beats >= beat)
      weight *= 1 + Math.max(-4, Math.min(4, pitch - before.pitch)) * 0.012;
    return {
      at,
      seconds: pulse.at(beat + beats) - at,
      force: Math.min(MAX_FORCE, Math.max(0.05, valueAt(force, beat) * weight * (1 + stray() * 0.11))),
      pitch,
      signs,
      seed: seed * 1000 + index,
    };
  });
}
