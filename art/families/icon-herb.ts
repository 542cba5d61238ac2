/*
 * Draws herb icons as short sequences of brush calls on a pen set up by plate, and exports them in
 * a record keyed by plant name. Coordinates are centred on the origin, y grows downwards, and the
 * typed positions stay within 50 units of it on either axis. Calls run from back to front, so
 * moving one changes what covers what. The named tones and ring lists above the record can serve
 * several plants, so editing one alters each plant that uses it. Positions and angles are mostly
 * written as compact strings of comma-separated numbers, which pts and rows turn into points and
 * number groups.
 */
import type { Draw } from '../families';
import { oval, type Point, pts, rows } from '../ink/brush';
import { bell, corolla, head, lotus, orchid, petal } from '../ink/flowers';
import {
  blob,
  contour,
  even,
  fadeOut,
  line,
  type Pen,
  paint,
  plate,
  shade,
  tones,
  wash,
} from '../ink/gongbi';
import { seeded, smooth } from '../ink/noise';
import { mix, type Rgb } from '../ink/palette';
import {
  berry,
  blade,
  cap,
  crozier,
  dew,
  hand,
  leaf,
  lotusLeaf,
  root,
  shoot,
  spray,
  stem,
  stemOf,
  whorl,
} from '../ink/plants';
import { crystal, rock } from '../ink/stones';
import { points } from '../portraits/brush';

// Plants in the style of an old herbal. They are mostly shown 20 to 60 units wide, so each has a distinct outline and
// colour.

const icon =
  (draw: (pen: Pen) => void): Draw =>
  (ctx, { width }) =>
    plate(ctx, width, draw);

const malachite = tones([84, 142, 104], 0.5, 0.55);
const olive = tones([132, 142, 74], 0.5, 0.5);
const seaGreen = tones([66, 132, 128], 0.55, 0.5);
const frost = tones([150, 172, 176], 0.7, 0.5);
const azurite = tones([52, 98, 168], 0.72, 0.5);
const cinnabar = tones([198, 62, 38], 0.5, 0.5);
const lac = tones([176, 40, 62], 0.82, 0.45);
const wisteria = tones([138, 112, 172], 0.85, 0.5);
const gamboge = tones([228, 172, 48], 0.6, 0.5);
const shell = tones([224, 214, 190], 0.75, 0.35);
const ochre = tones([206, 164, 100], 0.55, 0.55);
const bark = tones([122, 92, 66], 0.4, 0.5);
const plum = tones([108, 66, 98], 0.5, 0.6);
const rind = tones([122, 62, 42], 0.45, 0.55);

const sunRings: readonly Rgb[] = [
  [252, 238, 176],
  [236, 184, 62],
  [214, 138, 36],
  [240, 190, 70],
  [188, 106, 34],
  [250, 226, 148],
];

const violetRings: readonly Rgb[] = [
  [206, 172, 178],
  [146, 92, 128],
  [96, 54, 88],
  [120, 72, 106],
  [230, 206, 160],
];
const rustRings: readonly Rgb[] = [
  [236, 196, 124],
  [186, 92, 50],
  [146, 52, 36],
  [118, 38, 32],
  [170, 70, 40],
  [238, 208, 146],
];

/** The outline of a lingzhi cap, notched at the stalk, with its free edge to the right. */
const kidney = pts('-0.9,0.1 -0.6,-0.42 0.1,-0.62 0.8,-0.46 1.08,-0.02 0.84,0.36 0.2,0.48 -0.3,0.36');

/** A water clover: four leaflets in a cross. */
const clover = (pen: Pen, x: number, y: number, size: number, spin: number): void => {
  // The leaflets stand a quarter turn apart starting from `spin`: with 0.5 they point at about
  // 0.5, 2.07, 3.64 and 5.21 radians. Each is wider than it is long, so four of them fill out the
  // cross.
  for (let i = 0; i < 4; i++) {
    const way = shoot(x, y, size, spin + (i * Math.PI) / 2, 0.04);
    leaf(pen, way, { width: size * 1.15, peak: 0.7, blunt: 1.1, colour: seaGreen, lean: 0.3 });
  }
};

/** Rings on still water. */
const ripples = (pen: Pen, x: number, y: number, reach: number): void => {
  // Each row is an arc: its share of the reach, then its start and end as fractions of a full
  // turn. The outer ring breaks off around 0 and 0.5, its right and left ends, so it reads as
  // moving water and not as a drawn ellipse.
  for (const [share, from, to] of [
    [1, 0.06, 0.44],
    [1, 0.58, 0.9],
    [0.72, 0.02, 0.3],
    [0.72, 0.4, 0.52],
  ]) {
    // Nine points make eight steps, so the last one lands exactly on `to`. The factor 0.2 flattens
    // the ring: with a reach of 46 it extends only 9.2 units above and below its centre.
    const ring = Array.from({ length: 9 }, (_, i): Point => {
      const angle = (from + ((to - from) * i) / 8) * Math.PI * 2;
      return [x + Math.cos(angle) * reach * share, y + Math.sin(angle) * reach * share * 0.2];
    });
    line(pen, ring, 1.3, { color: [60, 116, 138], alpha: 0.85 });
  }
};

export const draw: Record<string, Draw> = {
  AzureCelestialMoss: icon(pen => {
    // The rock goes down first so that the moss grows over it.
    rock(pen, 2, 32, [40, 14], { colour: tones([120, 122, 118]), seed: 4 });
    const random = seeded('moss');
    // Each tuft is a star of tiny leaves; lower tufts are nearer.
    for (let row = 0; row < 6; row++) {
      // Row 4 is the widest, reaching 40 to each side, and rows narrow away from it: row 1 reaches
      // about 17 and row 0 about 3. With a step of 10, row 0 holds a single tuft and row 4 nine,
      // which builds a mound. Odd rows are shifted by 5 so that tufts don't line up in columns.
      const wide = 40 - Math.abs(row - 4) ** 1.6 * 4;
      for (let x = -wide + (row % 2) * 5; x <= wide; x += 10) {
        // The squared term bends each row down at its ends, by about 10.7 at x = 40, to follow the
        // mound. Each tuft takes two random draws, one here and one for its colour, so adding or
        // removing a tuft changes all the tufts after it.
        const y = -6 + row * 7 + (x / 44) ** 2 * 13 + random() * 3;
        const colour = tones(mix([112, 178, 204], [34, 82, 154], row / 6 + random() * 0.3), 0.7, 0.45);
        // The outer leaves come first and the upright one last, so it lies on top of the star. It
        // is also the longest, at 13 against 9.4 for the outermost pair. The x / 70 term leans
        // tufts outwards from the middle.
        for (const turn of [-1.2, 1.2, -0.6, 0.6, 0])
          leaf(pen, shoot(x, y, 13 - Math.abs(turn) * 3, turn + x / 70), {
            width: 5.4,
            colour,
            veins: 0,
            line: 0.6,
          });
      }
      // The stalks are drawn once, right after the top row, so that the five nearer rows can cover
      // their feet. Their starting height follows nearly the same curve as the tufts.
      if (row !== 0) continue;
      for (const [x, length, turn] of rows('-26,30,-0.5 -14,36,-0.16 2,32,0.04 14,38,0.2 28,28,0.5')) {
        const way = shoot(x, 2 + (x / 44) ** 2 * 12, length, turn, turn * 0.3);
        line(pen, way, 1.3, { color: [142, 88, 44], press: even });
        // The fourth point of the stalk's path serves as its tip, and the yellow capsule starts
        // there with a sharper turn than the stalk.
        leaf(pen, shoot(way[3][0], way[3][1], 8, turn * 2 + 1.4, 0.3), {
          width: 4.4,
          colour: gamboge,
          veins: 0,
        });
      }
    }
  }),

  BitterColdGrass: icon(pen => {
    for (const [x, y, turn] of rows('-25,0,-0.4 24,-8,0.4 0,-16,0')) {
      stem(pen, points([0, 46, x * 0.6, 26, x, y + 6]), { width: 3.4, colour: seaGreen });
      // The bell is drawn after its stem and hides the end of it. Adding half a turn makes it face
      // the opposite way from the bells of TranquilFlower, which use angles near 0.
      bell(pen, x, y + 12, 36, Math.PI + turn, azurite);
    }
    for (const [turn, length, bow] of rows('-1.25,40,-0.1 1.25,40,0.1 -0.7,34,-0.1 0.7,34,0.1'))
      leaf(pen, shoot(0, 46, length, turn, bow), {
        width: 11,
        colour: seaGreen,
        veins: 0,
        tip: [226, 236, 236],
      });
  }),

  CrimsonFlameFlower: icon(pen => {
    stem(pen, pts('-6,48 -3,38 0,24'), { width: 3.6 });
    for (const side of [-1, 1]) leaf(pen, shoot(-4, 46, 36, side * 1.15, side * -0.1), { width: 11 });
    const flame = {
      colour: gamboge,
      tip: [204, 38, 30] as Rgb,
      from: 0.2,
      to: 0.6,
      peak: 0.36,
      wave: 0.14,
      width: 17,
    };
    // All seven petals start at the same point, 0,26, and share one set of options. The two short
    // ones are last, so they stand in front of the tall ones and hide where those meet.
    for (const way of [
      '0,26 -26,14 -30,-8 -46,-20',
      '0,26 26,14 30,-8 46,-20',
      '0,26 -18,6 -14,-20 -28,-42',
      '0,26 18,6 14,-20 29,-42',
      '0,26 -5,4 5,-22 -2,-50',
      '0,26 -10,14 -6,0 -14,-16',
      '0,26 10,14 6,0 14,-16',
    ])
      petal(pen, pts(way), flame);
  }),

  DetoxGrass: icon(pen => {
    stem(pen, pts('2,49 1,30 0,12'), { width: 3.8, colour: olive });
    whorl(pen, 0, 14, { size: 51, count: 7, spin: 0.5, open: 0.5, slim: 0.4, colour: malachite });
    // This upper stem is drawn after the lower whorl, so it rises in front of those leaves and
    // carries the second, smaller tier.
    stem(pen, pts('0,14 1,-6 0,-24'), { width: 3.4, colour: olive });
    whorl(pen, 0, -24, {
      size: 29,
      count: 5,
      spin: 0.2,
      open: 0.62,
      colour: tones([186, 186, 84], 0.5, 0.5),
      veins: 0,
      slim: 0.42,
    });
    // A step of 0.785 is about an eighth of a turn, so the eight threads go once around. The berry
    // drawn next covers the point where they meet.
    for (let i = 0; i < 8; i++) line(pen, shoot(0, -26, 17, i * 0.785 + 0.2), 1.1, { color: [150, 108, 40] });
    berry(pen, 0, -28, { colour: cinnabar, size: 7.5 });
  }),

  DragonBloodVine: icon(pen => {
    const way = pts('-41,37 -14,38 12,31 16,16 -2,5 -20,-6 -18,-23 4,-29 24,-27 36,-37 28,-47 18,-40');
    for (const [x, y, turn, size] of rows(
      '12,30,1.7,32 -8,4,-1.9,30 -18,-12,-1.1,30 6,-28,0.3,20 20,-28,2.1,30 8,12,1.1,30',
    ))
      leaf(pen, shoot(x, y, size, turn, turn * 0.08), {
        width: size * 0.5,
        colour: olive,
        tip: [166, 62, 46],
      });
    // A line takes a single colour, so one entry is picked out of the cinnabar set.
    line(pen, crozier(14, 22, 44, 1.9, -1.3), 1.5, { color: cinnabar[2], press: even });
    const vine = stemOf(way, { width: 20, end: 0.1 });
    // The outline goes down before the bark here, so the bark is painted over its inner side.
    contour(pen, vine, 2, { alpha: 1, press: even });
    // Scaly bark.
    paint(pen, vine, (u, v) => {
      // With v from -1 to 1, `across` runs from 0 to 4 and splits the vine into four rows of
      // scales. Alternate rows are shifted by half a scale, and `bow` is 0 in the middle of a row
      // and 0.5 in size at its borders, which curves each scale. At u = 0.1 and v = 0 the sum is
      // 2.4 + 1 + 0.5 = 3.9, its remainder is 0.9, and the shade is 0.12 + 0.45 = 0.57.
      const across = (v + 1) * 2;
      const bow = (across % 1) - 0.5;
      return shade(
        cinnabar,
        0.12 + 0.5 * ((u * 24 + Math.floor(across) * 0.5 + bow * bow * 2) % 1) + 0.32 * v * v,
      );
    });
    // The sawn end sits exactly where the vine's path begins and is painted over it. The squared
    // sine swings the shade between 0.3 and 0.8, peaking four times from centre to edge, which
    // gives growth rings.
    const cut = blob(oval(-41, 37, 4, 9.5, 12, 0.05));
    wash(pen, cut, shell, (_, v) => 0.3 + 0.5 * Math.sin(v * 12) ** 2);
    contour(pen, cut, 1);
  }),

  EarthVeinGinseng: icon(pen => {
    for (const [turn, size] of rows('-1.1,30 1.1,30 0,34'))
      hand(pen, turn * 5, -16, { size, turn, spread: 2 });
    const limbs = [
      '-8,0 -24,2 -36,14 -46,16',
      '8,0 25,4 36,12 46,13',
      '-8,6 -22,18 -28,32 -42,42',
      '8,6 22,18 32,30 43,42',
      '-3,8 -8,26 -6,34 -15,44',
      '4,8 8,24 16,32 14,44',
    ].map(pts);
    const body = { way: pts('0,-18 0,2 0,26'), width: 34, peak: 0.45 };
    // The body is listed after the limbs, and it is the widest part, where they all come together.
    root(pen, [...limbs.map(way => ({ way, width: 14 })), body], tones([176, 126, 74], 0.5, 0.6), 3, 2);
    // Only the first three points of each limb are used, so the glowing vein fades out before the
    // limb ends. For the first limb it runs from -9.6,-10 through -16,1 to -36,14.
    for (const [[ax, ay], [bx, by], [cx, cy]] of limbs)
      line(pen, points([bx * 0.4, -10, (ax + bx) / 2, (ay + by) / 2, cx, cy]), 1.7, {
        color: [255, 214, 104],
        press: fadeOut,
      });
  }),

  EnlightenmentTea: icon(pen => {
    const way = pts('-20,49 -10,20 -2,-4 4,-20');
    stem(pen, way, { width: 4.4, colour: bark });
    for (const [x, y, length, turn, width] of rows(
      '-13,28,36,-1.4,18 -8,14,50,1.25,21 -4,3,46,-1.05,20 1,-10,42,0.95,18',
    ))
      leaf(pen, shoot(x, y, length, turn, turn * 0.1), {
        width,
        teeth: 10,
        colour: malachite,
        turn: turn * 0.2,
      });
    for (const [turn, width] of rows('-0.5,12 0.6,11 0.05,7'))
      leaf(pen, shoot(4, -18, 32, turn, -turn * 0.3), { width, colour: olive, veins: 3 });
    corolla(pen, 4, 20, { size: 25, petals: 6, slim: 0.95, colour: shell, stamens: 0.5, from: 0.5, to: 0 });
  }),

  EssenceCondensingGrass: icon(pen => {
    for (const [way, width, turn] of [
      ['0,45 -26,41 -40,26 -46,6', 16, -0.2],
      ['0,45 24,39 38,30 46,18', 15, 0.3],
      ['0,45 -24,17 -30,-13 -12,-43', 23, -0.35],
      ['0,45 22,20 32,-5 26,-31', 22, 0.35],
    ] as const)
      leaf(pen, pts(way), { width, turn, colour: malachite });
    dew(pen, 1, 0, 17, tones([112, 178, 196], 0.9, 0.4), 1.15);
    // This leaf follows the dew drop, so where they meet the leaf is in front and the drop seems
    // held between the leaves.
    leaf(pen, pts('0,46 -8,35 -6,13'), { width: 17, colour: malachite });
  }),

  FirePhoenixFruit: icon(pen => {
    const scale = {
      colour: tones([226, 66, 40]),
      tip: [250, 196, 70] as Rgb,
      from: 0.7,
      to: 0.4,
      peak: 0.3,
      streaks: 3,
    };
    for (const way of ['-4,-8 -12,-26 -6,-38 -18,-49', '4,-8 12,-26 8,-38 22,-48', '0,-8 -3,-24 4,-36 2,-50'])
      petal(pen, pts(way), { ...scale, width: 13 });
    // The body covers the lower ends of the three crest feathers, which start inside it.
    const body = blob(pts('0,-14 18,-8 29,10 24,32 0,47 -24,32 -29,10 -18,-8'), [-8, 8]);
    wash(pen, body, lac, (_, v) => 0.42 + 0.4 * v ** 2);
    contour(pen, body, 1.3);
    // The rows are ordered by y, from 0 down to 40, so each lower row of feathers overlaps the one
    // above it.
    for (const [x, y, turn, length] of rows(
      '-14,0,-0.5,26 14,0,0.5,26 0,4,0,26 -26,14,-1,24 26,14,1,24 -13,24,-0.5,25 13,24,0.5,25 -22,34,-1,20 22,34,1,20 0,40,0,24',
    ))
      petal(pen, shoot(x, y, length, turn, turn * 0.4), { ...scale, width: 14 });
  }),

  FireVelvetFlower: icon(pen => {
    stem(pen, pts('-6,49 -2,38 0,8'), { width: 4.6, colour: frost });
    for (const [turn, length] of rows('-1.3,36 1.2,38'))
      leaf(pen, shoot(-4, 47, length, turn, turn * 0.12), { width: 11, colour: frost });
    const ember = { colour: shell, tip: [222, 84, 40] as Rgb, from: 0.5, to: 0.4, peak: 0.4, stamens: 0 };
    corolla(pen, 0, -9, { ...ember, size: 48, petals: 9, slim: 0.36, open: 0.84 });
    // The inner ring has fewer, shorter petals and its own spin, so its petals don't line up with
    // the outer ones.
    corolla(pen, 0, -10, { ...ember, size: 33, petals: 8, slim: 0.42, spin: 0.3, open: 0.86 });
    for (const [x, y] of pts('0,-18 -10,-14 10,-14 -6,-5 6,-5 0,-11'))
      head(pen, x, y, [5.4, 5], gamboge, 1.4);
  }),

  GoldenSunReishi: icon(pen => {
    stem(pen, pts('-6,49 -7,36 2,24 2,8'), { width: 10, end: 1, colour: rind });
    stem(pen, pts('-4,44 12,40 24,34'), { width: 6, end: 1, colour: rind });
    // Dropping the first two colours gives the small cap a shorter set of rings. It is drawn
    // first, so the large cap overlaps it.
    cap(pen, [24, 32], oval(24, 31, 15, 9, 12), sunRings.slice(2), 3);
    cap(pen, [0, -8], oval(0, -12, 43, 33, 24), sunRings);
    // These are two inner ovals, at 45% and 62% of the cap's radii. Each ray joins rim point i to
    // point i of one of them in turn, so long and short rays alternate. All three ovals need the
    // same point count and the same last argument, or the rays would slant or miss their partner.
    const ends = [0.45, 0.62].map(share => oval(0, -10, 43 * share, 33 * share, 24, 0.1));
    oval(0, -12, 40, 30.7, 24, 0.1).forEach((from, i) => {
      line(pen, [from, ends[i % 2][i]], 1, { color: [255, 236, 160], press: fadeOut });
    });
  }),

  HeartClearingGrass: icon(pen => {
    for (const [x, y, arch, width] of rows(
      '-47,10,0.5,7 45,-14,0.5,8 -34,-30,0.3,8 46,26,0.7,6 -16,-46,0.1,6',
    ))
      blade(pen, [0, 47], [x, y], { width, arch });
    stem(pen, pts('0,46 8,26 10,2'), { width: 2.6, colour: olive });
    orchid(pen, 10, -14, 33, 0.12, tones([204, 208, 112], 0.7, 0.45));
    // One blade is kept for last so that it crosses in front of the flower stem and the tuft has
    // depth.
    blade(pen, [0, 47], [24, 14], { width: 6, arch: 0.3 });
  }),

  HemostasisGrass: icon(pen => {
    for (const [turn, length] of rows('-1.3,42 1.3,42 -0.75,38 0.8,36'))
      leaf(pen, shoot(0, 46, length, turn, turn * 0.12), { width: 15, teeth: 8 });
    for (const [x, y, size] of rows('-25,-14,9 24,-6,8.5 2,-31,10')) {
      stem(pen, points([0, 46, x * 0.4, 18, x, y]), { width: 2.6, colour: bark });
      head(pen, x, y, [size, size * 1.45], lac);
    }
  }),

  IceHeartLotus: icon(pen =>
    lotus(pen, 0, 34, {
      colour: tones([126, 172, 198], 0.95, 0.45),
      size: 51,
      heart: tones([176, 214, 226], 0.9, 0.5),
    }),
  ),

  ImmortalPeach: icon(pen => {
    stem(pen, pts('-46,-19 -16,-31 8,-35 42,-44'), { width: 6, end: 0.5, colour: bark });
    leaf(pen, shoot(8, -34, 42, 2.2, 0.2), { width: 13, turn: 0.3 });
    const flesh = blob(
      pts('-2,-31 16,-32 32,-20 37,0 28,22 12,37 2,48 -10,38 -28,24 -38,2 -33,-20 -18,-32'),
      [-6, -4],
    );
    // The inner mix goes from cream to pink towards the lower right, since x counts for about a
    // third of y. The outer mix adds deep red in the lower part, and the sixth power of v keeps
    // its other share close to the edge: at v = 0.5 it adds only about 0.003. The two shares
    // together reach at most 0.92.
    paint(pen, flesh, (_, v, x, y) =>
      mix(
        mix([250, 234, 190], [230, 104, 92], smooth(-18, 40, y + x * 0.35)),
        [176, 44, 58],
        0.7 * smooth(20, 52, y) + 0.22 * v ** 6,
      ),
    );
    contour(pen, flesh, 1.3);
    line(pen, pts('-2,-31 14,-12 16,14 2,47'), 1.3, { color: [140, 44, 48] });
    // These two leaves lie over the fruit, while the one drawn before it stays behind.
    leaf(pen, shoot(0, -34, 50, -1.95, -0.26), { width: 16, turn: -0.3 });
    leaf(pen, shoot(2, -35, 34, 1.5, 0.3), { width: 12 });
  }),

  MoonOsmanthus: icon(pen => {
    const moon = blob(oval(4, -4, 42, 42, 24), [-8, -16]);
    paint(
      pen,
      moon,
      (_, v, x, y) =>
        mix([254, 250, 232], [198, 210, 214], 0.7 * v ** 2 + 0.25 * Math.sin(x / 9 + Math.sin(y / 8) * 2)),
      1.4,
    );
    contour(pen, moon, 1);
    const way = pts('-46,40 -22,20 4,6 34,-28');
    stem(pen, way, { width: 4.6, colour: bark });
    spray(pen, way, { size: 34, count: 8, slim: 0.36, from: 0.15, colour: malachite });
    // Each flower's x doubles as its spin in radians, which turns them all differently without a
    // random source.
    for (const [x, y] of pts('-22,12 -14,20 -15,11 4,-4 12,6 3,4 11,-2 22,-20 26,-10 18,-12'))
      corolla(pen, x, y, {
        size: 7.5,
        petals: 4,
        slim: 0.8,
        colour: gamboge,
        stamens: 0,
        streaks: 0,
        spin: x,
      });
  }),

  MoonlightGrass: icon(pen => {
    const silver = tones([132, 160, 196], 0.92, 0.5);
    for (const [way, width] of [
      ['20,48 -26,36 -42,-2 -20,-36 14,-47', 17],
      ['20,48 -12,34 -25,2 -8,-22 22,-30', 13],
      ['20,48 2,32 -8,10 4,-6 28,-12', 10],
    ] as const) {
      // Each blade needs five points, because the drop hangs just below the fifth, the blade's
      // tip. The widest blade is first, so the smaller ones lie in front.
      const middle = pts(way);
      petal(pen, middle, { width, colour: silver, from: 0.8, to: 0, fade: 0.8, peak: 0.45, blunt: 0.6 });
      dew(pen, middle[4][0] + 1, middle[4][1] + 8, 5.5, silver, 1.5);
    }
  }),

  MountainGinseng: icon(pen => {
    stem(pen, pts('-4,0 -4,-12 0,-26'), { width: 3 });
    for (const side of [-1, 1]) hand(pen, side * 3, -17, { size: 33, turn: side * 1.2, slim: 0.38 });
    for (const [x, y] of pts('-7,-36 7,-37 0,-43 -3,-31 5,-30'))
      berry(pen, x, y, { colour: cinnabar, size: 5 });
    root(
      pen,
      [
        { way: pts('-5,-6 -4,0 -1,6'), width: 8, peak: 0.5 },
        { way: pts('-8,6 -18,12 -24,24 -36,32'), width: 6 },
        { way: pts('8,4 20,10 25,22 38,28'), width: 6 },
        { way: pts('4,8 8,20 15,32 17,45'), width: 17 },
        { way: pts('0,-2 1,12 -7,28 -15,45'), width: 25, peak: 0.25 },
      ],
      ochre,
      5,
    );
  }),

  NineLeafReishi: icon(pen => {
    stem(pen, pts('-3,49 4,24 -4,0 2,-32'), { width: 8, end: 0.6, colour: rind });
    for (const [x, y, size] of rows(
      '-26,27,21 26,22,21 -24,9,19 23,4,18 -20,-7,16 19,-12,15 -14,-22,13 13,-27,12 0,-39,14',
    )) {
      // Caps on the left are mirrored. At x = 0 the sign is 0, which would squash the outline into
      // a vertical line, so the top cap falls back to 1. For x = -26 and size 21, the outline's
      // furthest point lands at -26 - 1.08 * 21, about -48.7.
      const side = Math.sign(x) || 1;
      stem(pen, points([0, y + 12, x * 0.4, y + 9, x * 0.7, y]), { width: 4, colour: rind });
      cap(
        pen,
        [x - side * size * 0.35, y + size * 0.2],
        kidney.map(([kx, ky]): Point => [x + side * kx * size, y + ky * size]),
        violetRings,
        2.6,
      );
    }
  }),

  NineTurnSoulHerb: icon(pen => {
    root(pen, [{ way: pts('0,32 1,38 0,45'), width: 13, peak: 0.4 }], ochre, 4, 8);
    const scales = {
      size: 12,
      last: 0.35,
      slim: 0.46,
      count: 15,
      paired: true,
      from: 0.14,
      to: 0.98,
      spread: 0.85,
      veins: 0,
      line: 0.55,
      tip: [222, 184, 88] as Rgb,
    };
    // In each row the curl has the opposite sign to the turn, so a frond that leans out rolls back
    // on itself. The three shorter than 70 are coloured olive and drawn last, in front of the long
    // green ones.
    for (const [length, turn, curl] of rows(
      '76,-1.45,0.66 76,1.45,-0.66 96,-0.78,0.74 96,0.78,-0.74 60,-1.9,0.6 60,1.9,-0.6 66,-0.1,0.8',
    )) {
      const way = crozier(0, 35, length, turn, curl);
      stem(pen, way, { width: 3, colour: olive });
      spray(pen, way, { ...scales, colour: length < 70 ? olive : malachite });
    }
  }),

  PoisonHeartVine: icon(pen => {
    const poison = tones([104, 70, 110], 0.5, 0.55);
    stem(pen, pts('-18,49 6,38 9,24 -10,11 -8,-4 12,-13 8,-29 -8,-34'), { width: 4.4, colour: plum });
    for (const [x, y, turn] of rows('9,28,1.8 -9,10,-2 10,-12,1.9 -4,-33,-2.1'))
      leaf(pen, shoot(x, y, 35, turn, turn * 0.08), {
        width: 36,
        lobe: 8,
        peak: 0.26,
        colour: poison,
        back: olive,
        veins: 5,
        tip: [82, 116, 66],
      });
    for (const [x, y] of pts('-14,34 -21,39 -12,43'))
      berry(pen, x, y, { colour: tones([48, 40, 60]), size: 4 });
  }),

  ProfoundIceLotus: icon(pen => {
    for (const [x, turn, length] of rows('-4,-0.62,60 6,0.66,57 -8,-1.05,47 8,1.1,48'))
      crystal(pen, x, 42, {
        colour: tones([136, 172, 194], 0.85, 0.5),
        length,
        width: 15,
        turn,
        clear: 0.6,
        sides: 5,
      });
    // The flower follows the crystals and covers their lower ends, so they seem to rise from
    // behind it.
    lotus(pen, 0, 47, { colour: tones([52, 66, 122], 0.75, 0.55), size: 66, open: 0.5 });
  }),

  RedSage: icon(pen => {
    stem(pen, pts('0,6 -1,-14 2,-46'), { width: 3 });
    for (const side of [-1, 1])
      hand(pen, 0, 2, { size: 34, turn: side * 1.15, count: 3, spread: 1.7, teeth: 7, slim: 0.5 });
    // Six pairs of petals climb the stem in steps of 5.2, from y = -11 to -37. Over that climb the
    // length shrinks from 15 to 7 and the width from 8 to 5, which tapers the spike.
    for (let i = 0; i < 6; i++)
      for (const side of [-1, 1])
        petal(pen, shoot(0, -11 - i * 5.2, 15 - i * 1.6, side * 1.1, side * -0.3), {
          width: 8 - i * 0.6,
          colour: wisteria,
          streaks: 0,
        });
    root(
      pen,
      [
        { way: pts('-5,4 -18,14 -24,30 -36,44'), width: 11 },
        { way: pts('5,4 18,14 26,28 37,40'), width: 11 },
        { way: pts('-3,4 -8,22 -10,32 -15,45'), width: 12 },
        { way: pts('3,4 8,20 10,32 16,45'), width: 13 },
      ],
      tones([186, 62, 44], 0.45, 0.5),
      2,
    );
  }),

  RedSunGinseng: icon(pen => {
    const ray = { width: 11, colour: gamboge, tip: [216, 70, 36] as Rgb, veins: 4 };
    // Eleven leaves fan out evenly from -1.95 to 1.95 radians. Even ones are 42 long and odd ones
    // 35, so both ends of the fan are long and the middle leaf is short.
    for (let i = 0; i < 11; i++) leaf(pen, shoot(0, -8, i % 2 ? 35 : 42, (i / 10 - 0.5) * 3.9), ray);
    for (const [x, y] of pts('-7,-16 7,-16 0,-21 -4,-11 5,-11'))
      berry(pen, x, y, { colour: cinnabar, size: 4.8 });
    root(
      pen,
      [
        { way: pts('-7,14 -19,20 -24,32 -36,38'), width: 8 },
        { way: pts('6,20 16,26 20,38 32,44'), width: 9 },
        { way: pts('8,6 21,9 29,19 42,20'), width: 6 },
        { way: pts('0,-10 2,10 -4,28 -8,45'), width: 31, peak: 0.22 },
      ],
      tones([200, 82, 48], 0.5, 0.5),
      7,
    );
  }),

  ReishiMushroom: icon(pen => {
    stem(pen, pts('-4,49 -14,34 -8,18 2,2'), { width: 10, end: 1, colour: rind });
    stem(pen, pts('-11,36 6,34 18,26'), { width: 6, end: 1, colour: rind });
    cap(pen, [16, 24], pts('4,22 14,14 30,14 41,22 36,32 22,31 10,30'), rustRings, 3);
    cap(pen, [0, 2], pts('-46,0 -38,-24 -10,-38 24,-34 44,-14 42,4 24,12 4,4 -10,10 -30,14'), rustRings);
  }),

  SeabuckthornGrass: icon(pen => {
    const way = pts('-32,49 -14,22 2,-8 10,-34');
    stem(pen, way, { width: 5, colour: bark });
    const twig = pts('-16,24 6,18 32,2');
    stem(pen, twig, { width: 3.6, colour: bark });
    const silver = { slim: 0.17, colour: frost, veins: 0 };
    spray(pen, way, { ...silver, size: 34, count: 10, from: 0.3, last: 0.45 });
    spray(pen, twig, { ...silver, size: 26, count: 5, from: 0.4, last: 0.5 });
    // The berries come after both sprays, so the narrow leaves never cover them.
    for (const [x, y] of pts('-24,26 -12,30 -2,14 -18,14 6,24 -6,4 14,18 4,-4 -8,-8 20,8 0,-18 12,-15 4,-28'))
      berry(pen, x, y, { colour: gamboge, size: 6.6, eye: 0.9 });
  }),

  SolomonSeal: icon(pen => {
    const way = pts('-30,30 -36,4 -19,-20 10,-27 34,-14');
    const greenish = tones([206, 212, 172], 0.9, 0.4);
    // The bells are drawn before the stem, so their tops are hidden where they hang from it.
    for (const [x, y] of pts('-27,-8 -12,-20 4,-24 20,-21')) bell(pen, x, y, 25, 0.05, greenish, 0.62);
    stem(pen, way, { width: 3.4 });
    for (const [x, y, turn] of rows(
      '-35,4,-1.1 -29,-11,-0.9 -16,-22,-0.5 0,-27,0 14,-27,0.5 27,-20,0.9 34,-14,2.5',
    ))
      leaf(pen, shoot(x, y, 21, turn, 0.14), { width: 9.5, veins: 3 });
    // One knot for each year of growth.
    const years = [
      '44,36 34,36 24,33',
      '26,38 15,37 4,33',
      '8,33 -3,37 -14,38',
      '-10,39 -20,37 -30,34',
      '-24,33 -34,36 -44,38',
    ];
    // Each knot is thicker than the one before, from 15 to 20.2, going from right to left.
    // Neighbours overlap by 2 to 6 units in x so that the root has no gaps.
    const knots = years.map((year, i) => ({ way: pts(year), width: 15 + i * 1.3, peak: 0.6 }));
    root(pen, knots, tones([216, 170, 88], 0.55, 0.55), 2, 1);
  }),

  SoulNourishingFlower: icon(pen => {
    leaf(pen, pts('-36,47 -42,20 -34,-8 -38,-38'), { width: 16, peak: 0.5, colour: seaGreen });
    stem(pen, pts('-36,40 -26,45 -12,36 -2,20'), { width: 5, end: 1.5, colour: olive });
    // From here on, coordinates are relative to the end of the stem and tilted by 0.55 radians.
    // The move has to come before the rotation, or the offset would be swung round too. The leaf
    // and stem above use the plain coordinates, so they must stay ahead of it.
    pen.translate(-2, 16);
    pen.rotate(0.55);
    for (const [turn, length] of rows('-1.9,34 1.9,34 -1.5,42 1.5,42 -1.1,46 1.1,46'))
      petal(pen, shoot(0, 0, length, turn, turn * 0.14), { width: 6.5, colour: plum, from: 0.7, to: 0.2 });
    lotus(pen, 0, 2, { colour: tones([150, 124, 184], 0.95, 0.4), size: 39, from: 0.55, to: 0 });
  }),

  TranquilFlower: icon(pen => {
    leaf(pen, pts('-20,47 -36,30 -45,4'), { width: 13 });
    stem(pen, pts('-18,48 -26,10 -13,-23 9,-33 31,-23'), { width: 3.4 });
    for (const [x, y, size, turn] of rows('-17,-18,34,0.12 7,-32,36,0 31,-23,34,-0.1'))
      bell(pen, x, y, size, turn, wisteria);
    leaf(pen, pts('-19,47 0,38 22,14'), { width: 13, turn: 0.3 });
  }),

  UndyingCelestialHerb: icon(pen => {
    const leaves: [way: string, width: number, hue: Rgb][] = [
      ['0,32 -22,28 -38,18 -48,0', 17, [188, 70, 54]],
      ['0,32 22,28 38,18 48,0', 17, [60, 96, 146]],
      ['0,32 -14,12 -29,-8 -30,-34', 19, [224, 172, 66]],
      ['0,32 14,12 29,-8 30,-34', 19, [74, 136, 112]],
      ['0,32 -2,4 3,-22 0,-50', 20, [226, 220, 200]],
    ];
    // Each leaf gets its gold midrib straight away, from the same path, so the next leaf covers
    // the finished one together with its rib. The pale upright leaf is last in the list and stands
    // in front.
    for (const [way, width, hue] of leaves) {
      leaf(pen, pts(way), { width, peak: 0.5, colour: tones(hue, 0.8, 0.4), veins: 8 });
      line(pen, pts(way), 1.6, { color: [236, 192, 96], press: fadeOut });
    }
    // The rock is drawn last to sit over the foot of the leaves, which all start at 0,32.
    rock(pen, 0, 40, [27, 13], { colour: tones([134, 142, 138], 0.6, 0.5), seed: 7 });
  }),

  WaterHeartGrass: icon(pen => {
    ripples(pen, 0, 40, 46);
    // The stems start within about 3 units of the middle and spread out as they rise. The largest
    // clover is last and overlaps the others, and the drop then rests close to its centre.
    for (const [x, y, size, spin] of rows('-30,2,17,0.5 31,8,15,1.1 1,-18,29,0.8')) {
      stem(pen, points([x * 0.1, 43, x * 0.5, 26, x, y]), { width: 3, colour: seaGreen });
      clover(pen, x, y, size, spin);
    }
    dew(pen, 1, -19, 6, frost, 1.1);
  }),

  WaterSpiritLotus: icon(pen => {
    ripples(pen, 0, 40, 46);
    stem(pen, pts('10,42 20,20 22,-10'), { width: 4, colour: seaGreen });
    // The pad and its stem are drawn before the lotus, so the flower stands in front of them.
    lotusLeaf(pen, 20, -18, [28, 17], seaGreen);
    lotus(pen, -8, 38, { colour: tones([206, 70, 104], 0.92, 0.4), size: 42 });
  }),
};
