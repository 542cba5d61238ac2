import { bow } from './bowed';
import type { Voice } from './mix';
import { playBells } from './percussion';
import type { Room } from './room';
import { type Note, Pulse, readPart, score, silent } from './score';
import { Filter } from './signal';
import { GUQIN_BODY, playGuqin, playZheng, ZHENG_BODY } from './strings';
import { Track } from './Track';
import { playXiao } from './winds';

const SECONDS = 96;
const BEATS = 96;
/** Scale degree 1 is F. The melody centres on degree 6, D. */
const DOH = 65;
const SCALE = [-3, -2, -1, 0, 1, 2].flatMap(octave =>
  [0, 2, 4, 7, 9].map(degree => DOH + octave * 12 + degree),
);

export const MAIN_HALL: Room = { low: 3.1, high: 1.3, distance: 0.018 };

/*
 * Six times four bars: introduction, theme, answer, theme varied, the height of the answer, return.
 */

/** The guqin leads in the theme and in the reprise. */
const GUQIN = score(
  "0 - o3 o6 | o5 o3 - - | 0 - o2 o3 | 0 o6' - -",
  '<6, 1_ 2_ ~3. 5_ | 3_ =2_ 1_ ~2_ - - | <3 5_ 6_ ~5. 3_ | 2_ 3__ =2__ 1_ ~6,_ - -',
  silent(4),
  '0 - - - | 0 - 0_ 6,_ <1_ 2_ | 3 - 0 - | 0 - 0_ <3_ 2_ =1_',
  silent(4),
  "<6, 1_ 2_ ~3 - | 5_ =3_ 2_ 1_ ~2 - | <3 2_ =1_ ~6, - | o6 o3 o6' -",
);

/** The guqin's open strings are the bass of the whole piece. */
const BASS = score(
  '!6,, - - - | 0 - 3, - | 5,, - - - | 6,, - 3, -',
  '!6,, - - - | 2, - - 6,, | 1, - - - | 6,, - 3, -',
  '6,, - - - | 1, - - - | 2, - - - | 3, - - -',
  '!6,, - - - | 5,, - - - | 1, - - - | 3, - 6,, -',
  '!6,, - 6, - | 1, - - - | 2, - 5,, - | 6,, - - -',
  '!6,, - - - | 2, - - - | 5,, - 6,, - | 6,, - - -',
);

/** The zheng scatters single notes, accompanies the flute, and has the varied theme to itself. */
const ZHENG = score(
  "0 - - - | 0 - - 6_ 3'_ | 0 - - - | 0 - - \\?3_ ?6,_",
  '0 - - - | 0 - 0_ ?5,_ ?2_ ?5_ | 0 - - - | 0 - 0_ ?3,_ ?6,_ ?3_',
  '6,,_ 3,_ 6,_ 1_ 3 6,_ 3,_ | 1,_ 5,_ 1_ 3_ 5 3_ 1_ | 2,_ 6,_ 2_ 3_ 6 2_ 6,_ | 3,_ 6,_ 1_ 3_ /6 -',
  "/!6,_ 3,_ 1_ 2_ <3_. 5__ 6_ 5_ | 3_ 5__ 3__ 2_ 1_ ~2 - | <3_ 2__ 3__ 5_ 6_ ~1' 6_ 5_ | 3_ 5__ 3__ 2_ 1_ *6, -",
  "6,,_ 3,_ 6,_ 3_ /6 3_ 6,_ | 1,_ 5,_ 3_ 5_ 1' 5_ 3_ | 2,_ 6,_ 2_ 5_ 6 5_ 2_ | 3,_ 6,_ 2_ 3_ \\6, -",
  "0 - - - | 0 - 0_ ?2_ ?5_ ?6_ | 0 - - - | 0 - - ?3'",
);

/** The xiao calls once from afar, answers the theme, and rises higher the second time. */
const XIAO = score(
  '0 - - - | 0 - - - | 0 - - 3_ 5_ | <6 - 0 -',
  silent(4),
  "<6. 1'_ ^6_ 5_ v3 | 5 ^6_ 5_ +3 - | <2 3_ 5_ ^6 5_ 3_ | 2 +1_ 2_ <3 -",
  "0 - - - | 0 - 5 +6 | <1' - v^6 - | 5 - ^3 0",
  "1'_ 2'_ <3' ^2'_ 1'_ v6 | 5_ 6_ ^1'_ 6_ +5 v3 | <6. ^5_ 3_ 5_ v2 | 3_ 2_ +1_ 2_ >6, -",
  silent(2),
  '0 - 0 6_ 5_ | <3 - - 0',
);

const BELLS = score(
  "6 - - - | 0 - - - | 3' - - - | 0 - - - ",
  silent(3),
  "0 - 6' - ",
  silent(3),
  "0 - 3' - ",
  "6 - - - | 0 - - - | 0 - - - | 0 - 3' -",
  "6' - - - | 0 - - - | 0 - - - | 0 - 6 -",
  "0 - - - | 0 - 5' - | 0 - - - | 3' - - -",
);

/** The tempo slows at the ends of phrases and speeds up a little where they rise. */
const PULSE = new Pulse(BEATS, SECONDS, [
  [0, 0.9],
  [8, 0.95],
  [14, 0.9],
  [17, 1],
  [26, 1.05],
  [31, 0.92],
  [34, 1.03],
  [43, 1.08],
  [47, 0.95],
  [50, 1.04],
  [58, 1.1],
  [63, 0.95],
  [66, 1.05],
  [71, 1.1],
  [76, 1.02],
  [79, 0.9],
  [82, 0.98],
  [88, 0.95],
  [93, 0.86],
  [96, 0.9],
]);

/** A low fifth that swells and fades, with two long bow strokes always overlapping. */
function playDrone(track: Track): void {
  const strokes = [6, 3, 6, 6, 3, 6];
  for (const [index, degree] of strokes.entries()) {
    const at = PULSE.at(index * 16) - 2;
    const seconds = PULSE.at(index * 16 + 16) - at - 2;
    const long = { seconds, attack: 5, release: 6, seed: 40 + index };
    track.add(bow({ ...long, pitch: DOH - 27, force: 0.34 }), at, 1, -0.2);
    track.add(
      bow({ ...long, pitch: degree === 3 ? DOH - 20 : DOH - 15, force: 0.4, seed: 50 + index }),
      at,
      1,
      0.25,
    );
  }
  track.filter(() => [Filter.lowPass(420), Filter.lowPass(900), Filter.bell(150, 0.8, 3)]);
}

export function mainThemeVoices(): Record<string, Voice> {
  const track = () => new Track(SECONDS);
  const part = (target: Track, notes: Note[], seed: number, force: [number, number][]) => ({
    track: target,
    pulse: PULSE,
    notes,
    seed,
    force,
  });
  const guqin = track();
  playGuqin(
    part(guqin, readPart(GUQIN, DOH - 12), 1, [
      [0, 0.55],
      [18, 0.68],
      [28, 0.62],
      [80, 0.62],
      [92, 0.45],
    ]),
  );
  playGuqin(
    part(guqin, readPart(BASS, DOH - 12), 2, [
      [0, 0.5],
      [32, 0.42],
      [64, 0.55],
      [80, 0.5],
    ]),
    true,
  );
  const zheng = track();
  playZheng(
    part(zheng, readPart(ZHENG, DOH), 3, [
      [0, 0.35],
      [32, 0.4],
      [47, 0.47],
      [48, 0.82],
      [61, 0.74],
      [64, 0.52],
      [74, 0.58],
      [80, 0.38],
    ]),
    SCALE,
  );
  const xiao = track();
  playXiao(
    part(xiao, readPart(XIAO, DOH), 4, [
      [0, 0.45],
      [32, 0.6],
      [44, 0.68],
      [50, 0.45],
      [62, 0.5],
      [66, 0.8],
      [78, 0.6],
      [86, 0.42],
    ]),
    SCALE,
    0.22,
  );
  const bells = track();
  playBells(
    part(bells, readPart(BELLS, DOH), 5, [
      [0, 0.5],
      [64, 0.6],
      [90, 0.45],
    ]),
  );
  const drone = track();
  playDrone(drone);
  return {
    guqin: { track: guqin.resonate(GUQIN_BODY), level: -1.5, echo: 0.5 },
    zheng: { track: zheng.resonate(ZHENG_BODY), level: -3, echo: 0.6 },
    xiao: {
      track: xiao.filter(() => [Filter.highPass(180), Filter.bell(900, 0.8, 2)]),
      level: -1,
      echo: 0.85,
    },
    bells: { track: bells, level: -10, echo: 1 },
    drone: { track: drone, level: -10, echo: 0.3 },
  };
}
