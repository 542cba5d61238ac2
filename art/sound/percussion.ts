import { mulberry32 } from '../../src/base/random';
import type { Part } from './hands';
import type { Pulse } from './score';
import { type Curve, hertz, valueAt } from './signal';
import { type Blow, type Mode, strike } from './struck';
import type { Track } from './Track';

const modesOf = (ground: number, table: readonly (readonly [number, number, number])[]): Mode[] =>
  table.map(([ratio, level, seconds]) => ({ frequency: ground * ratio, level, seconds }));

/** A softly struck bronze bowl. Each partial is a close pair of modes that beat slowly. */
function bowl(pitch: number): Mode[] {
  const ground = hertz(pitch);
  const ring = 7.5 * (587 / ground) ** 0.5;
  return modesOf(ground, [
    [1, 0.84, ring],
    [1.0009, 0.16, ring * 0.9],
    [2.756, 0.25, ring * 0.42],
    [2.7595, 0.08, ring * 0.4],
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

/** The modes of a barrel drum: the ratios of an air-loaded round membrane, then a dense cluster of higher modes. */
function skin(ground: number, ring: number): Mode[] {
  const random = mulberry32(Math.round(ground));
  const crowd = Array.from({ length: 26 }, (_, i) => {
    const ratio = 4.2 + i * 0.55 + random() * 0.5;
    return [ratio, (0.75 + random() * 0.5) / ratio, (ring * 1.5) / ratio] as const;
  });
  return modesOf(ground, [
    [1, 1, ring],
    [1.52, 0.66, ring * 0.8],
    [1.98, 0.48, ring * 0.6],
    [2.27, 0.42, ring * 0.5],
    [2.44, 0.36, ring * 0.5],
    [2.9, 0.32, ring * 0.42],
    [3.41, 0.28, ring * 0.38],
    [3.98, 0.25, ring * 0.32],
    ...crowd,
  ]);
}

/** Both drums are tuned to D, with A as the second mode, so that they don't clash with the strings. */
export const DAGU: Drum = {
  blow: {
    modes: skin(hertz(38), 1.4),
    contact: 0.00065,
    rise: 0.09,
    noises: [
      [0.9, 330, 0.24],
      [0.5, 1500, 0.05],
    ],
  },
  pan: -0.08,
};
export const TANGGU: Drum = {
  blow: {
    modes: skin(hertz(50), 0.7),
    contact: 0.00035,
    rise: 0.07,
    noises: [
      [0.55, 650, 0.14],
      [0.45, 2300, 0.035],
    ],
  },
  pan: 0.28,
};
export const WOODBLOCK: Drum = {
  blow: {
    modes: modesOf(780, [
      [1, 1, 0.11],
      [1.19, 0.35, 0.06],
      [1.47, 0.5, 0.07],
      [2.08, 0.3, 0.05],
      [2.56, 0.35, 0.045],
      [3.3, 0.2, 0.03],
      [4.1, 0.18, 0.025],
    ]),
    contact: 0.0001,
    noises: [
      [0.5, 2600, 0.012],
      [0.35, 1100, 0.05],
    ],
  },
  pan: -0.42,
};

const FORCES: Record<string, number> = { x: 0.42, o: 0.62, X: 0.9 };

/**
 * Plays a drum pattern. Each bar is a row of equal steps: `X` strong, `o` medium, `x` soft, `.` rest. Bars are
 * separated by `|`.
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
      part.track.add(
        sound,
        part.pulse.at(at) + (random() - 0.5) * 0.012,
        1,
        drum.pan + (random() - 0.5) * 0.1,
      );
    }
  }
}
