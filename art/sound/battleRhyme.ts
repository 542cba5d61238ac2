/*
 * Composes an 84-second loop from notation and drum grids and returns it as named voices for
 * mixing. Melodic parts are read into notes relative to DOH, the grids go to `beat`, and PULSE
 * sets the time for them all. Notes are written to the tracks first; body resonance and filters
 * follow once a track is complete. The parts must fill the same 28 bars, or they no longer line
 * up.
 */
import { bow } from './bowed';
import type { Voice } from './mix';
import { beat, DAGU, TANGGU, WOODBLOCK } from './percussion';
import type { Room } from './room';
import { type Note, Pulse, readPart, score, silent } from './score';
import { type Curve, Filter } from './signal';
import { PIPA_BODY, playPipa } from './strings';
import { type Body, Track } from './Track';
import { playXiao } from './winds';

const SECONDS = 84;
/**
 * Seven sections of 16 beats, which average 0.75 seconds a beat.
 */
const BEATS = 112;
/** Scale degree 1 is C. The melody centres on degree 6, A, like the pipa's open strings. */
const DOH = 60;
const SCALE = [-2, -1, 0, 1, 2].flatMap(octave => [0, 2, 4, 7, 9].map(degree => DOH + octave * 12 + degree));
const OPEN_STRINGS = [45, 50, 52, 57];

export const BATTLE_PLAIN: Room = { low: 2.3, high: 0.9, distance: 0.026 };

/* Seven four-bar sections: drums, two of the theme, two of the flute's answer, drums, reprise. */

const PIPA = score(
  '#6, - - - | 0 - - 6,,_ 3,_ | #6, - - - | 0 - 3,_ 6,_ 1_ 2_',
  '!6, 6,_ 1_ 2 3 | 5_. 3__ 2_ 1_ *2 - | 3 3_ 5_ <6 5_ 3_ | 2_ 3_ 5_ 2_ *3 -',
  "!6. 5_ 6_ 1'_ ~6 | 5_ 6_ 5_ 3_ *2 - | 3_ 5_ 3_ 2_ 1 2_ 3_ | 2_ 1_ *6, - -",
  '?6,_ ?3_ ?6,_ ?1_ ?3_ ?6,_ ?1_ ?3_ | ?1_ ?5_ ?1_ ?3_ ?5_ ?1_ ?3_ ?5_ | ?2_ ?6_ ?2_ ?3_ ?6_ ?2_ ?3_ ?6_ | ?3_ ?5_ ?3_ ?2_ #3 -',
  '?6,_ ?3_ ?6,_ ?1_ ?3_ ?6,_ ?1_ ?3_ | ?1_ ?5_ ?1_ ?3_ ?5_ ?1_ ?3_ ?5_ | ?2_ ?6_ ?5_ ?2_ ?3_ ?5_ ?2_ ?3_ | 6,_ 3_ 2_ 1_ #6, -',
  '#!6, - - - | 0 - 6,,_ 3,_ 6, | #!5, - - - | *3 - - 2__ 3__ 5__ 6__',
  '!6, 6,_ 1_ 2 3 | 5_. 3__ 2_ 1_ *2 - | 3_ 5_ <6_ 5_ 3 2_ 1_ | 2_ 1_ *6, - -',
);

const XIAO = score(
  silent(4),
  silent(4),
  silent(4),
  "<3' - - 2'_ 3'_ | ^1' - v6 - | <2' - 1'_ 2'_ ^6 | +5 - - 0",
  "<6 - - 1'_ 2'_ | <3' - ^5' v3' | 2' +1'_ 2'_ ^6 5 | <6 - - 0",
  silent(4),
  "<6 - - 1' | 2' - v6 - | 5 6_ 5_ 3 2_ 1_ | >6, - - 0",
);

/** The driving ostinato: short strokes in groups of three, three and two eighths. */
const A = '!6,,. 6,,. 3,,';
/**
 * One bar, like A: 1.5 + 1.5 + 1 = 4 beats. A figure of another length would shift the strings
 * that follow it.
 */
const C = '!1,. 1,. 5,,';
const D = '!2,,. 2,,. 6,,';
/**
 * Degree 3 is paired with 6 because its fifth, B, is outside the scale; `playBass` makes the same
 * exception.
 */
const E = '!3,,. 3,,. 6,,';
const G = '!5,,. 5,,. 2,,';
const STRINGS = score(
  silent(2),
  A,
  A,
  score(A, D, A, E, A, D, C, A),
  score(A, C, D, G, A, C, D, A),
  silent(4),
  score(A, D, C, A),
);
/** Sustained bass notes throughout, fuller under the flute. */
const BASS = score(
  '6,, - - - | - - - - | - - - - | - - - -',
  '?6,, - - - | - - - - | - - - - | ?3,, - - -',
  '?6,, - - - | ?2, - - - | ?1, - - - | ?6,, - - -',
  '6,, - - - | 1, - - - | 2, - - - | 5,, - - -',
  '6,, - - - | 1, - - - | 2, - - - | 6,, - - -',
  '6,, - - - | - - - - | 5,, - - - | 3,, - - -',
  '?6,, - - - | ?2, - - - | ?1, - - - | ?6,, - - -',
);

/**
 * Eight marks fill a four-beat bar, half a beat each. The strokes of X..x..o. fall on eighths 1, 4
 * and 7, together with the strings' groups of three, three and two.
 */
const DAGU_BARS = `
  X..x..x.|X..x..o.|X..x..o.|X..o..XX|
  X..x..o.|X..x....|X..x..o.|X..x..oo|X..x..o.|X..x....|X..x..o.|X...o.X.|
  X.......|o..x....|X.......|o..x..o.|X..x....|o..x....|X..x..o.|X...o...|
  X..X..o.|..x.o.oX|X..X..o.|x.o.oXXX|
  X..x..o.|X..x..o.|X..x..o.|X.o.X...`;
/**
 * Sixteen marks to a bar here, a quarter of a beat each.
 */
const TANGGU_BARS = `
  ................|............x.x.|....x.......o...|....x.x.o.x.oxox|
  ....x.......o...|....x.....x.o.x.|....x.......o...|....x...x.x.o.xx|
  ....x.......o...|....x.....x.o.x.|....x.......o...|....o.x.o...x.xx|
  ............x...|............x.x.|............x...|........x.x.o...|
  ....x.......x...|....x.....x.x...|....x.......x.x.|....x...o.......|
  ..x.o.x...x.o.xx|o...x.xxo.x.o...|..x.o.x...x.o.xx|o.xxo.xxoxoxXxXx|
  ....x.......o...|....x.....x.o.x.|....x.......o.xx|....o...o.......`;
const WOODBLOCK_BARS = `
  ......x.|..x...x.|..x...x.|..x.x.x.|
  ..x...x.|..x...x.|..x...x.|..x.x.x.|..x...x.|..x...x.|..x...x.|..x.x...|
  ......x.|..x.....|......x.|..x...x.|..x...x.|..x.....|..x...x.|..x.....|
  ........|..x.x.x.|........|..x.x.x.|
  ..x...x.|..x...x.|..x...x.|..x.x...`;

/**
 * Starts and ends on 0.98, so that the pace does not jump where the loop returns.
 */
const PULSE = new Pulse(BEATS, SECONDS, [
  [0, 0.98],
  [16, 1],
  [44, 1.015],
  [48, 0.98],
  [76, 1.01],
  [80, 0.98],
  [94, 1.02],
  [108, 1],
  [112, 0.98],
]);

/** The body of a low fiddle. */
const FIDDLE: Body = {
  direct: 0.25,
  modes: [
    [104, 4, 0.25],
    [182, 8, 1],
    [236, 9, 0.7],
    [345, 8, 0.7],
    [480, 7, 0.55],
    [710, 6, 0.4],
    [1150, 5, 0.25],
    [2000, 4, 0.14],
  ],
};

function playStrings(track: Track, notes: Note[]): void {
  for (const [index, { beat: at, beats, pitch, signs }] of notes.entries()) {
    const start = PULSE.at(at);
    // Measured between two points of the pulse, so that the length follows the changes of tempo.
    const seconds = PULSE.at(at + beats) - start;
    const force = signs.includes('!') ? 0.8 : 0.64;
    // Just over half the written length is passed on, which detaches the strokes: a dotted quarter
    // of about 1.125 seconds becomes 0.62.
    const short = { pitch, seconds: seconds * 0.55, force, seed: 300 + index, attack: 0.06, release: 0.22 };
    track.add(bow(short), start - 0.02, 1, -0.3);
  }
}

/**
 * Each sustained note is doubled at the fifth, except E, whose fifth is not in the scale and which takes the fourth.
 */
function playBass(track: Track, notes: Note[]): void {
  for (const [index, { beat: at, beats, pitch, signs }] of notes.entries()) {
    const start = PULSE.at(at);
    const seconds = PULSE.at(at + beats) - start;
    const force = signs.includes('?') ? 0.2 : 0.36;
    // Seeds advance by two, since a note uses two of them: 400 and 401, then 402 and 403.
    const long = { seconds, seed: 400 + index * 2, attack: 0.8, release: 0.9 };
    // A at 45 gets E at 52, while E at 40 gets A at 45.
    const upper = pitch + (pitch % 12 === 4 ? 5 : 7);
    // The early start makes up for part of the slow attack. A note at time 0 begins at -0.15,
    // which `Track.add` wraps to 83.85 seconds, so it swells across the seam.
    track.add(bow({ ...long, pitch, force }), start - 0.15, 1, 0.05);
    track.add(bow({ ...long, pitch: upper, force: force * 0.7, seed: long.seed + 1 }), start - 0.1, 1, 0.45);
  }
}

export function battleRhymeVoices(): Record<string, Voice> {
  const track = () => new Track(SECONDS);
  const part = (target: Track, notes: string, seed: number, force: Curve) => ({
    track: target,
    pulse: PULSE,
    notes: readPart(notes, DOH),
    seed,
    force,
  });
  // The force drops between beats 46 and 50, around the flute's entry at 48, and climbs again from
  // 78 to 82, when the flute rests.
  const pipa = track();
  playPipa(
    part(pipa, PIPA, 21, [
      [0, 0.5],
      [16, 0.68],
      [46, 0.72],
      [50, 0.5],
      [78, 0.55],
      [82, 0.7],
      [108, 0.66],
    ]),
    OPEN_STRINGS,
  );
  const xiao = track();
  playXiao(
    part(xiao, XIAO, 22, [
      [48, 0.68],
      [70, 0.76],
      [80, 0.6],
      [96, 0.55],
    ]),
    SCALE,
    0.15,
  );
  // Ostinato and bass share a track, so one fiddle body and one filter colour both.
  const strings = track();
  playStrings(strings, readPart(STRINGS, DOH));
  playBass(strings, readPart(BASS, DOH));
  // Shared by the three percussion parts, so that they swell together. It begins and ends on 0.75
  // to join evenly at the seam.
  const force: Curve = [
    [0, 0.75],
    [16, 0.8],
    [46, 0.85],
    [50, 0.62],
    [78, 0.7],
    [82, 0.95],
    [96, 0.85],
    [112, 0.75],
  ];
  const drums = track();
  beat(DAGU, { track: drums, pulse: PULSE, force, seed: 31 }, DAGU_BARS);
  const small = track();
  beat(TANGGU, { track: small, pulse: PULSE, force, seed: 32 }, TANGGU_BARS);
  const wood = track();
  beat(WOODBLOCK, { track: wood, pulse: PULSE, force, seed: 33 }, WOODBLOCK_BARS);
  // `resonate` and `filter` rework the samples in place, so they come after the last note. A note
  // added later would miss the body's sound, and a second call would colour the track twice.
  return {
    pipa: { track: pipa.resonate(PIPA_BODY), level: 0, echo: 0.45 },
    xiao: {
      track: xiao.filter(() => [Filter.highPass(200), Filter.bell(900, 0.8, 2)]),
      level: -1,
      echo: 0.9,
    },
    strings: { track: strings.resonate(FIDDLE).filter(() => [Filter.lowPass(2600)]), level: -5, echo: 0.5 },
    dagu: { track: drums, level: -4, echo: 0.45 },
    tanggu: { track: small, level: -8, echo: 0.6 },
    woodblock: { track: wood, level: -15, echo: 0.7 },
  };
}
