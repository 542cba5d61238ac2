import { mulberry32 } from '../../src/base/random';
import { type Part, type Played, playedNotes } from './hands';
import { pluck, type StringMake } from './plucked';
import type { Curve } from './signal';
import type { Body } from './Track';

const GUQIN: StringMake = { ring: 5.6, shine: 1, place: 0.11, finger: 0.0002, scrape: 0.7, tension: 9 };
const ZHENG: StringMake = { ring: 6, shine: 1.9, place: 0.12, finger: 0.00008, scrape: 1, tension: 6 };
const PIPA: StringMake = { ring: 2.1, shine: 0.8, place: 0.1, finger: 0.00008, scrape: 0.55, tension: 14 };

/** The long zither bodies have many low resonances; those of the pear-shaped pipa are higher and shorter. */
export const GUQIN_BODY: Body = {
  direct: 0.5,
  modes: [
    [92, 9, 0.8],
    [147, 11, 0.9],
    [212, 12, 0.8],
    [296, 13, 0.7],
    [388, 12, 0.75],
    [521, 12, 0.6],
    [688, 11, 0.55],
    [930, 10, 0.4],
    [1240, 9, 0.3],
    [1810, 8, 0.22],
  ],
};
export const ZHENG_BODY: Body = {
  direct: 0.62,
  modes: [
    [118, 9, 0.5],
    [196, 12, 0.6],
    [278, 13, 0.7],
    [371, 13, 0.65],
    [492, 12, 0.7],
    [655, 12, 0.6],
    [874, 11, 0.6],
    [1190, 10, 0.5],
    [1630, 9, 0.45],
    [2350, 7, 0.4],
  ],
};
export const PIPA_BODY: Body = {
  direct: 0.5,
  modes: [
    [176, 8, 0.4],
    [338, 10, 0.8],
    [455, 11, 0.9],
    [612, 11, 0.9],
    [801, 10, 0.8],
    [1105, 9, 0.75],
    [1520, 8, 0.7],
    [2210, 7, 0.6],
    [3150, 6, 0.45],
  ],
};

/** How far from its note a slide starts, in cents: one step of the pentatonic scale. */
const SLIDE = 200;
const RINGS_ON = 9;

/** Moves of the left hand for one pluck: slides into the note (`<` from below, `>` from above) and vibrato (`~`). */
function leftHand({ signs, seconds, seed }: Played, depth: number, onlyUp: boolean): [number, number][] {
  const random = mulberry32(seed);
  const moves: [number, number][] = [];
  if (signs.includes('<') || signs.includes('>')) {
    const reach = 0.13 + random() * 0.07;
    moves.push([0.035, signs.includes('<') ? -SLIDE : SLIDE], [0.035 + reach, 0]);
  } else moves.push([0, 0]);
  if (!signs.includes('~')) return moves;
  const speed = 4.3 + random() * 0.6;
  const start = moves[moves.length - 1][0] + 0.2;
  const end = Math.min(seconds, 1.9);
  for (let half = 0; start + half / speed / 2 < end; half++) {
    const at = start + half / speed / 2;
    const grown = Math.min(1, (half + 1) / 4) * (1 - Math.max(0, (at - 0.8) / 1.4));
    const away = half % 2 ? (onlyUp ? 0.15 : -0.7) : 1;
    moves.push([at + 0.02 * random(), away * depth * grown * (0.85 + random() * 0.3)]);
  }
  moves.push([end + 0.1, 0]);
  return moves;
}

/**
 * Plays the seven-string zither. `o` is a harmonic, and `=` slides to the note without plucking again. Each stopped
 * note damps the previous one; with `open` all strings ring on, for bass parts.
 */
export function playGuqin(part: Part, open = false): void {
  const notes = playedNotes(part, open ? 0.014 : 0.02);
  for (const [index, note] of notes.entries()) {
    if (note.signs.includes('=')) continue;
    const moves = leftHand(note, 26, false);
    let next = index + 1;
    for (; notes[next]?.signs.includes('='); next++) {
      const arrival = notes[next].at - note.at;
      const from = moves[moves.length - 1][1];
      while (moves.length > 1 && moves[moves.length - 1][0] > arrival - 0.1) moves.pop();
      const to = (notes[next].pitch - note.pitch) * 100;
      moves.push([arrival - 0.07, from], [arrival + 0.07, to]);
    }
    const touched = note.signs.includes('o');
    const end = notes[next] ? notes[next].at - note.at : RINGS_ON;
    // The string rings on if the next note comes much later.
    const until = open || touched || end > note.seconds + 0.5 ? RINGS_ON : end + 0.03;
    const sound = pluck(GUQIN, { ...note, until, bend: moves, touched });
    part.track.add(sound, note.at, touched ? 1.1 : open ? 0.75 : 1, touched ? 0.1 : -0.05);
  }
}

/** High strings are panned right and low strings left. */
const zhengPan = (pitch: number) => Math.max(-0.6, Math.min(0.6, (62 - pitch) * -0.025));
const TREMOLO_ON_ZHENG = 10.5;

/** Plays the 21-string zither. `/` is a glissando up to the note, `\` one down to it, and `*` a tremolo. */
export function playZheng(part: Part, scale: readonly number[]): void {
  const strokes: (Played & { bend: Curve })[] = [];
  for (const note of playedNotes(part, 0.014)) {
    const { signs, at, pitch, force, seed, seconds } = note;
    const random = mulberry32(seed + 5);
    const up = signs.includes('/');
    if (up || signs.includes('\\')) {
      const strings = scale
        .filter(other => (up ? other < pitch : other > pitch))
        .sort((a, b) => (up ? b - a : a - b))
        .slice(0, 7);
      let back = 0;
      for (const [step, other] of strings.entries()) {
        back += 0.062 + step * 0.009 + random() * 0.008;
        strokes.push({
          ...note,
          pitch: other,
          at: at - back,
          force: force * (0.62 - step * 0.055),
          seed: seed + 100 + step,
          bend: [[0, 0]],
        });
      }
    }
    if (signs.includes('*')) {
      let late = 0;
      for (let stroke = 0; late < seconds - 0.05; stroke++) {
        const swell = 0.42 + 0.38 * Math.sin((Math.PI * (late + 0.1)) / (seconds + 0.1));
        strokes.push({
          ...note,
          at: at + late,
          force: force * (stroke ? swell * (stroke % 2 ? 0.8 : 0.95) : 0.85) * (0.9 + random() * 0.2),
          seed: seed + 200 + stroke,
          bend: [[0, 0]],
        });
        late += (1 / TREMOLO_ON_ZHENG) * (0.94 + random() * 0.12);
      }
    } else strokes.push({ ...note, bend: leftHand(note, 34, true) });
  }
  strokes.sort((a, b) => a.at - b.at);
  for (const [index, stroke] of strokes.entries()) {
    const again = strokes.slice(index + 1).find(({ pitch }) => pitch === stroke.pitch);
    const until = again ? again.at - stroke.at : RINGS_ON;
    part.track.add(pluck(ZHENG, { ...stroke, until }), stroke.at, 1, zhengPan(stroke.pitch));
  }
}

/** Plucks per second in a five-finger roll. The first finger is accented. */
const ROLL = 12.5;
const FINGERS = [1, 0.74, 0.8, 0.72, 0.84];

/** Four strings, plucked with nails. `*` rolls over the string with five fingers, `#` sweeps the open strings first. */
export function playPipa(part: Part, openStrings: readonly number[]): void {
  const notes = playedNotes(part, 0.011);
  for (const [index, note] of notes.entries()) {
    const random = mulberry32(note.seed + 3);
    const { at, seconds, force, seed, signs } = note;
    const next = notes[index + 1];
    // A string is left to ring a little while the next one is plucked.
    const end = next ? next.at - at + (next.pitch === note.pitch ? 0 : 0.3) : seconds;
    const pan = (note.pitch - 64) * 0.004;
    if (signs.includes('#'))
      for (const [string, pitch] of openStrings.entries()) {
        const sound = pluck(PIPA, { pitch, force: force * 0.8, until: RINGS_ON, seed: seed + 50 + string });
        part.track.add(sound, at - (openStrings.length - string) * 0.017, 0.75, pan);
      }
    const rolls = signs.includes('*');
    let late = 0;
    for (let stroke = 0; stroke === 0 || (rolls && late < seconds - 0.07); stroke++) {
      const gap = (1 / ROLL) * (0.95 + random() * 0.1);
      const swell = rolls ? 0.6 + 0.25 * Math.sin((Math.PI * (late + 0.15)) / (seconds + 0.15)) : 1;
      const sound = pluck(PIPA, {
        ...note,
        force: force * (stroke ? swell * FINGERS[stroke % 5] * (0.92 + random() * 0.16) : rolls ? 0.9 : 1),
        until: rolls && late + gap < seconds - 0.07 ? gap : Math.min(end - late + 0.02, RINGS_ON),
        seed: seed + 100 + stroke,
        bend: stroke ? undefined : leftHand(note, 28, false),
      });
      part.track.add(sound, at + late, 1, pan);
      late += gap;
    }
  }
}
