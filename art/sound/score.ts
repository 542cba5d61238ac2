import { type Curve, valueAt } from './signal';

/** A note as it is written, in beats. */
export interface Note {
  beat: number;
  beats: number;
  /** MIDI note number; 69 is 440 Hz. */
  pitch: number;
  /** Articulation marks. Each instrument documents the ones it supports. */
  signs: string;
}

const DEGREES = [0, 2, 4, 5, 7, 9, 11];
const NOTE = /^([^\d]*)([0-7])([,']*)(_*)(\.*)$/;

/**
 * Parses numbered notation: 1 to 7 are scale degrees above `doh` and 0 is a rest. `'` raises and `,` lowers by an
 * octave, each `_` halves a beat, `.` lengthens it by half, and a lone `-` holds for one more beat. Articulation marks
 * precede the number. Bars are separated by `|` and must be full.
 */
export function readPart(text: string, doh: number, beatsInBar = 4, from = 0): Note[] {
  const notes: Note[] = [];
  let beat = from;
  let open: Note | null = null;
  for (const [index, bar] of text.trim().split('|').entries()) {
    for (const word of bar.trim().split(/\s+/).filter(Boolean)) {
      if (word === '-') {
        if (open) open.beats++;
        beat++;
        continue;
      }
      const match = NOTE.exec(word);
      if (!match) throw new Error(`"${word}" is no note`);
      const [, signs, degree, octaves, halves, dots] = match;
      const beats = 0.5 ** halves.length * 1.5 ** dots.length;
      const octave = [...octaves].reduce((sum, mark) => sum + (mark === "'" ? 1 : -1), 0);
      open = degree === '0' ? null : { beat, beats, pitch: doh + DEGREES[+degree - 1] + octave * 12, signs };
      if (open) notes.push(open);
      beat += beats;
    }
    const full = from + (index + 1) * beatsInBar;
    if (Math.abs(beat - full) > 1e-9)
      throw new Error(`bar ${index + 1} has ${beat - full + beatsInBar} beats: ${bar}`);
  }
  return notes;
}

/** Joins the lines of a part. */
export const score = (...lines: string[]): string => lines.join('|');

/** Rests for `bars` bars of four beats. */
export const silent = (bars: number): string => score(...Array<string>(bars).fill(' 0 - - - '));

const PARTS = 16;

/** Maps beats to seconds under a varying tempo. The total is a whole number of seconds. */
export class Pulse {
  private readonly moments: Float64Array;

  /** `pace` is the tempo as a curve over beats; only its relative values matter. */
  constructor(
    readonly beats: number,
    readonly seconds: number,
    pace: Curve,
  ) {
    this.moments = new Float64Array(beats * PARTS + 1);
    for (let i = 0; i < beats * PARTS; i++)
      this.moments[i + 1] = this.moments[i] + 1 / valueAt(pace, (i + 0.5) / PARTS);
    const scale = seconds / this.moments[beats * PARTS];
    for (let i = 0; i < this.moments.length; i++) this.moments[i] *= scale;
  }

  at(beat: number): number {
    const rounds = Math.floor(beat / this.beats);
    const place = (beat - rounds * this.beats) * PARTS;
    const index = Math.min(Math.floor(place), this.beats * PARTS - 1);
    const from = this.moments[index];
    return rounds * this.seconds + from + (this.moments[index + 1] - from) * (place - index);
  }
}
