import { mulberry32 } from '../../src/core/random';
import type { Part } from './hands';
import type { Pulse } from './score';
import { type Curve, hertz, valueAt } from './signal';
import { type Blow, type Mode, strike } from './struck';
import type { Track } from './Track';

const modesOf = (ground: number, table: readonly (readonly [number, number, number])[]): Mode[] =>
  table.map(([ratio, level, seconds]) => ({ frequency: ground * ratio, level, seconds }));

/** A bronze bowl, struck softly: each tone is two that lie close together and beat slowly. */
function bowl(pitch: number): Mode[] {
  const ground = hertz(pitch);
  const ring = 7.5 * (587 / ground) ** 0.5;
  return modesOf(ground, [
    [1, 0.62, ring],
    [1.0011, 0.38, ring * 0.9],
    [2.756, 0.2, ring * 0.42],
    [2.7595, 0.13, ring * 0.4],
    [5.18, 0.07, ring * 0.2],
    [8.16, 0.025, ring * 0.1],
  ]);
}

export function playBells({ track, pulse, notes, force, seed }: Part): void {
  const random = mulberry32(seed);
  for (const [index, { beat, pitch }] of notes.entries()) {
    const blow = { modes: bowl(pitch), force: valueAt(force, beat), seed: seed + index, contact: 0.00035 };
    track.add(strike(blow), pulse.at(beat) + random() * 0.02, 1, index % 2 ? 0.5 : -0.45);
  }
}

export interface Drum {
  blow: Omit<Blow, 'force' | 'seed'>;
  pan: number;
}

/** A skin over a barrel. The ratios are those of a round skin that moves air. */
const skin = (ground: number, ring: number): Mode[] =>
  modesOf(ground, [
    [1, 1, ring],
    [1.52, 0.62, ring * 0.75],
    [1.98, 0.42, ring * 0.55],
    [2.27, 0.36, ring * 0.42],
    [2.44, 0.3, ring * 0.45],
    [2.9, 0.26, ring * 0.34],
    [3.41, 0.22, ring * 0.28],
    [3.98, 0.18, ring * 0.22],
    [4.7, 0.15, ring * 0.18],
    [5.6, 0.12, ring * 0.14],
    [7.1, 0.09, ring * 0.1],
  ]);

export const DAGU: Drum = {
  blow: { modes: skin(69, 1.25), contact: 0.0016, rise: 0.09, stick: [0.5, 420, 0.06] },
  pan: -0.08,
};
export const TANGGU: Drum = {
  blow: { modes: skin(148, 0.62), contact: 0.0007, rise: 0.07, stick: [0.45, 950, 0.035] },
  pan: 0.28,
};
export const WOODBLOCK: Drum = {
  blow: {
    modes: modesOf(820, [
      [1, 1, 0.09],
      [1.47, 0.5, 0.06],
      [2.56, 0.35, 0.035],
      [4.1, 0.15, 0.02],
    ]),
    contact: 0.00012,
    stick: [0.3, 2600, 0.008],
  },
  pan: -0.42,
};

const FORCES: Record<string, number> = { x: 0.42, o: 0.62, X: 0.9 };

/**
 * Beats a drum. Each bar is a row of equal steps: `X` strong, `o` middling, `x` soft, `.` nothing; bars are divided by
 * `|`.
 */
export function beat(
  drum: Drum,
  part: { track: Track; pulse: Pulse; force: Curve; seed: number },
  bars: string,
): void {
  const random = mulberry32(part.seed);
  for (const [bar, row] of bars.split('|').entries()) {
    const steps = row.replace(/\s/g, '');
    for (const [index, sign] of [...steps].entries()) {
      if (sign === '.') continue;
      if (!FORCES[sign]) throw new Error(`"${sign}" is no beat`);
      const at = bar * 4 + (index * 4) / steps.length;
      const force = Math.min(1, FORCES[sign] * valueAt(part.force, at) * (0.9 + random() * 0.2));
      const sound = strike({ ...drum.blow, force, seed: part.seed * 1000 + bar * 20 + index });
      part.track.add(sound, part.pulse.at(at) + (random() - 0.5) * 0.012, 1, drum.pan + (random() - 0.5) * 0.1);
    }
  }
}
