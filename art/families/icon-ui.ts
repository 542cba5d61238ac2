/*
 * Draws the interface icons with functions that paint around the origin and are listed by picture
 * name at the end. Shapes are layered from back to front, so the order of calls decides what
 * covers what. `roundel` is the shared ground of the gear and the return arrow, and `spiritStone`
 * stands alone or beside the arrow of `stoneFlow`. Entries reach the canvas through `fitted` or
 * through the local `icon`, which hands the drawing to `plate`.
 */
import type { Draw } from '../families';
import { cut, firm, gilt, OUTLINE, piece, red, rod, worn } from '../ink/boldForms';
import { shining } from '../ink/breath';
import { oval, type Point, pts, rows, trace } from '../ink/brush';
import { fitted } from '../ink/fitted';
import {
  blob,
  contour,
  even,
  fadeOut,
  joined,
  line,
  type Pen,
  paint,
  plate,
  strip,
  type Tones,
  tones,
  upon,
  wash,
} from '../ink/gongbi';
import { clamp, fbm, smooth } from '../ink/noise';
import { css, mix, type Rgb } from '../ink/palette';
import { crystal } from '../ink/stones';

// UI icons in ink and gold. They must be legible at the size of one character, on paper and on dark wood.

const icon =
  (draw: (pen: Pen) => void): Draw =>
  (ctx, { width }) =>
    plate(ctx, width, draw);

const balance = (pen: Pen): void => {
  const pan = (x: number, y: number) => {
    for (const side of [-1, 1])
      line(
        pen,
        [
          [x, y - 30],
          [x + side * 15, y],
        ],
        2.6,
        { alpha: 1, press: even },
      );
    piece(
      pen,
      blob([
        [x - 19, y - 1],
        [x, y + 1],
        [x + 19, y - 1],
        [x + 12, y + 11],
        [x, y + 14],
        [x - 12, y + 11],
      ]),
      tones([86, 158, 124], 0.6),
    );
  };
  rod(pen, [0, 40], [0, -36], 3.6, gilt);
  piece(pen, blob(pts('-24,47 -16,39 0,36 16,39 24,47 0,48')), gilt);
  pan(-30, 12);
  pan(30, 12);
  // The width function gives 3 at both ends of the beam and 5 in the middle.
  const beam = strip(pts('-38,-21 -24,-27 0,-30 24,-27 38,-21'), u => 3 + 2 * Math.sin(Math.PI * u));
  piece(pen, { ...beam, lines: [[...beam.outline, beam.outline[0]]] }, gilt);
  piece(pen, blob(oval(0, -39, 8, 8, 10)), red);
};

/** A painted map, half unrolled, with a flag on it. */
const mapWithFlag = (pen: Pen): void => {
  piece(pen, cut(pts('-38,-18 38,-18 38,40 -38,40')), tones([240, 224, 182], 0.5, 0.35));
  for (const [x, peak, colour] of [
    [-18, 6, [88, 142, 130]],
    [14, 12, [70, 116, 140]],
  ] as const) {
    const hill = blob([
      [x - 17, 34],
      [x - 7, peak + 8],
      [x, peak - 4],
      [x + 8, peak + 9],
      [x + 17, 34],
      [x, 35],
    ]);
    contour(pen, hill, 2.4, { alpha: 1 });
    // The blend runs from the peak down to y 36, so a hill has its full colour at the top and
    // dissolves into a pale map tone at its foot.
    paint(pen, hill, (_u, _v, _x, y) => mix(colour, [236, 226, 190], smooth(peak, 36, y)));
  }
  // The rollers come after the sheet, to cover its side edges at x -38 and 38.
  for (const x of [-40, 40]) rod(pen, [x, 46], [x, -24], 5, tones([132, 76, 46], 0.5));
  rod(pen, [4, 16], [4, -48], 2, gilt);
  piece(pen, blob(pts('7,-47 22,-44 39,-48 35,-35 38,-24 22,-21 7,-25')), red);
};

/** A banner of honour before the rising sun. */
const banner = (pen: Pen): void => {
  const sun = blob(oval(0, -9, 39, 38, 20), [0, -9]);
  contour(pen, sun, OUTLINE, firm);
  paint(pen, sun, (_, v, x, y) => {
    // Fourteen sine waves around the centre make fourteen rays, and the narrow `smooth` range
    // sharpens their edges. The factor must be whole, or a seam would show where atan2 jumps by a
    // full turn.
    const ray = smooth(-0.25, 0.25, Math.sin(Math.atan2(y + 9, x) * 14));
    return mix([255, 240, 190], [238, 158, 62], 0.8 * ray * smooth(0.3, 0.6, v));
  });
  const cloth = piece(pen, cut(pts('-22,-30 22,-30 22,47 0,34 -22,47')), [
    [250, 214, 124],
    [220, 152, 48],
    [140, 80, 30],
  ]);
  upon(pen, cloth.outline, () => {
    for (const y of [-19, 23])
      line(pen, pts(`-30,${y} 0,${y} 30,${y}`), 6.5, { color: red[1], alpha: 1, press: even });
  });
  piece(pen, blob(oval(0, 2, 11, 11, 12)), red, 3);
  rod(pen, [-33, -32], [33, -32], 4.4, tones([132, 66, 44], 0.5));
};

/** The fortune icon: a purple cloud with three coils and a long tail, under a star. */
const fortune = (pen: Pen): void => {
  const purple = tones([158, 98, 194], 0.6, 0.5);
  const heads = rows('-24,2,16,-1 24,2,16,1 0,-12,20,1');
  // The last circle fills the middle of the cloud. It is not in `heads`, so it gets no coil.
  const forms = [
    strip(pts('2,6 -4,24 8,36 30,37 48,30'), u => 11 * (1 - u) ** 0.8),
    ...[...heads, [0, 6, 14]].map(([x, y, r]) => blob(oval(x, y, r, r, 14))),
  ];
  joined(pen, forms, form => wash(pen, form, purple, (_u, _v, x, y) => 0.36 + x / 150 + y / 90, 0.5), 2.2);
  for (const [x, y, r, turn] of heads) {
    const coil = Array.from({ length: 22 }, (_, i): Point => {
      // The coil starts at the bottom of the head and winds inwards in 21 steps of 0.4 radians,
      // about 1.3 turns; the sign of `turn` sets the direction. For radius 16 the reach shrinks
      // from 11.8 to 1.8, and past i 24 it would become negative.
      const a = Math.PI * 0.5 - turn * i * 0.4;
      const reach = r * (0.74 - i * 0.03);
      return [x + Math.cos(a) * reach, y + Math.sin(a) * reach];
    });
    line(pen, coil, 3, { alpha: 1, press: fadeOut });
  }
  piece(pen, blob(oval(31, -33, 10, 10, 12)), gilt);
};

/** A disc of lacquer in a band of old bronze. */
const roundel = (pen: Pen, ground: Tones, band = 7): void => {
  const ring = (r: number) => blob(oval(0, 0, r, r, 20));
  piece(pen, ring(47), gilt, 3);
  for (let i = 0; i < 36; i++) {
    const a = (i / 36) * Math.PI * 2;
    // Dots sit in the middle of the bronze band: a band of 7 puts them at radius 43.5.
    const r = 47 - band / 2;
    pen.fillStyle = css(gilt[2], 0.8);
    pen.beginPath();
    // An end angle of 7 is more than a full turn, which gives a complete circle.
    pen.arc(Math.cos(a) * r, Math.sin(a) * r, 0.9, 0, 7);
    pen.fill();
  }
  const inner = ring(47 - band);
  contour(pen, inner, 2.4, firm);
  wash(pen, inner, ground, (_, v, x, y) => 0.44 + 0.2 * v ** 4 + 0.13 * fbm(worn, x / 20, y / 20, 3));
};
const lacquer: Tones = [
  [112, 88, 70],
  [58, 44, 36],
  [28, 20, 17],
];

/** A bronze gear with a square hole, like a coin's. */
const gear = (pen: Pen): void => {
  roundel(pen, lacquer);
  const teeth = 8;
  const wheel = cut(
    Array.from({ length: teeth * 4 }, (_, i): Point => {
      const a = ((i + 0.5) / (teeth * 4)) * Math.PI * 2;
      // Four points make one tooth, two at radius 30 and two at 23, spaced 11.25 degrees apart.
      const r = i % 4 < 2 ? 30 : 23;
      return [Math.cos(a) * r, Math.sin(a) * r];
    }),
  );
  piece(pen, wheel, gilt, 3);
  line(pen, [...oval(0, 0, 17.5, 17.5, 24), [17.5, 0]], 1.4, { color: gilt[2], press: even });
  const hole = cut(pts('-7,-7 7,-7 7,7 -7,7'));
  contour(pen, hole, 2.6, firm);
  // Using the ground's middle tone makes the hole look cut through the wheel.
  paint(pen, hole, () => lacquer[1]);
};

/** A return arrow along the rim; the middle stays empty for two characters. */
const recall = (pen: Pen): void => {
  roundel(pen, lacquer, 5.5);
  const way = Array.from({ length: 30 }, (_, i): Point => {
    // With y pointing down, the arc from 0.78 to 2.2 pi runs from the lower left over the top to
    // the lower right.
    const a = Math.PI * (0.78 + (i / 29) * 1.42);
    return [Math.cos(a) * 35.6, Math.sin(a) * 35.6];
  });
  line(pen, way, 3, { color: [150, 114, 66], press: t => 0.4 + 0.6 * (1 - t) });
  // The head sits on the first point, where the stroke is heaviest, so the arrow points back
  // anticlockwise.
  const [x, y] = way[0];
  trace(pen, [
    [x - 6.5, y - 4],
    [x + 5.5, y - 4.4],
    [x + 2.5, y + 7],
  ]);
  pen.fillStyle = css([150, 114, 66]);
  pen.fill();
};

/** A film strip with a play symbol. It is near white, because the game tints it gold. */
const film = (pen: Pen): void => {
  const white: Rgb = [250, 250, 247];
  const grey: Rgb = [88, 84, 78];
  const frame = cut(pts('-43,-34 43,-34 43,34 -43,34'));
  contour(pen, frame, 9, { color: white, alpha: 1, press: () => 1 });
  paint(pen, frame, () => grey, 0.3);
  pen.fillStyle = css(white);
  // The step of 16.4 gives five holes in a row, from x -37 to 28.6; the bound stops a sixth at 45.
  for (const y of [-28, 20]) for (let x = -37; x < 36; x += 16.4) pen.fillRect(x, y, 9, 8);
  paint(pen, cut(pts('-10,-14 -10,14 16,0')), () => white, 0);
};

/** A tied gift box, in the colours of the film strip that it replaces. */
const gift = (pen: Pen): void => {
  const white: Rgb = [250, 250, 247];
  const grey: Rgb = [88, 84, 78];
  for (const part of ['-34,-6 34,-6 34,40 -34,40', '-41,-22 41,-22 41,-5 -41,-5']) {
    const form = cut(pts(part));
    contour(pen, form, 8, { color: white, alpha: 1, press: () => 1 });
    paint(pen, form, () => grey, 0.3);
  }
  pen.fillStyle = css(white);
  // The ribbon runs over box and lid from y -20 to 38, just inside their edges at -22 and 40.
  pen.fillRect(-6, -20, 12, 58);
  for (const side of [-1, 1]) {
    const loop = blob(pts('0,-23 9,-42 25,-45 28,-33 18,-25').map(([x, y]): Point => [x * side, y]));
    contour(pen, loop, 7, { color: white, alpha: 1, press: () => 1 });
    paint(pen, loop, () => grey, 0.3);
  }
};

const crystalRice = (pen: Pen): void => {
  pen.translate(-3, 1);
  pen.scale(0.95, 0.95);
  const stalk = pts('-26,48 -18,18 -4,-10 14,-28 34,-30');
  const leaf = (way: string, half: number) => {
    // A leaf starts at about a quarter of its full width and tapers to a point. `clamp` keeps the
    // angle within pi, since a negative sine raised to 0.8 would be NaN.
    const form = strip(pts(way), u => half * Math.sin(Math.PI * clamp(u * 0.94 + 0.06)) ** 0.8);
    piece(pen, form, tones([112, 152, 84], 0.5), 3.4);
  };
  leaf('-24,40 -38,16 -44,-14 -38,-34', 4.5);
  leaf('-22,30 4,22 22,28 36,42', 4.5);
  line(pen, stalk, 5, { alpha: 1, press: even });
  line(pen, stalk, 2.6, { color: [140, 170, 96], alpha: 1, press: even });
  const grain: Tones = [
    [255, 255, 248],
    [176, 226, 216],
    [70, 140, 142],
  ];
  for (const [x, y, turn] of rows(
    '-14,-8,-0.5 4,2,1.9 -5,-21,-0.3 14,-9,1.9 6,-32,0 25,-15,2.1 19,-41,0.5 36,-18,2.5 33,-42,1 44,-29,1.8',
  )) {
    // u runs along the grain and v across it, and a turn of 0 points straight up: the grain
    // 6,-32,0 has its tip at 6,-41.
    const along = (u: number, v: number): Point => [
      x + Math.sin(turn) * u + Math.cos(turn) * v,
      y - Math.cos(turn) * u + Math.sin(turn) * v,
    ];
    piece(pen, blob([along(-9, 0), along(-2, -5.4), along(9, 0), along(-2, 5.4)]), grain, 2.8);
  }
};

const spiritStone = (pen: Pen): void =>
  shining(pen, [130, 226, 232], own =>
    crystal(own, 0, 44, {
      colour: tones([58, 178, 194], 0.65, 0.5),
      length: 85,
      width: 46,
      tilt: 0.2,
      roll: 0.26,
      point: 0.7,
      line: 2,
      clear: 0.5,
    }),
  );

/** A spirit stone beside an arrow that points up (-1) or down (1). */
const stoneFlow = (direction: number, colour: Tones): Draw =>
  fitted(pen => {
    pen.translate(-16, 0);
    spiritStone(pen);
    // Translations add up, so the arrow is centred on 28,14.
    pen.translate(44, 14);
    for (const part of ['-7,-28 7,-28 7,6 -7,6', '-19,4 19,4 0,28']) {
      // A direction of -1 moves the tip from 0,28 to 0,-28. The head follows the shaft and hides
      // its end, because the two overlap by 2.
      piece(pen, cut(pts(part).map(([x, y]): Point => [x, y * direction])), colour);
    }
  });

const hourglass = (pen: Pen): void => {
  for (const end of [-1, 1]) {
    // Negating y turns the lower bulb into the upper one, and both necks meet at y 0.
    const bulb = pts('-24,40 24,40 22,22 4,0 -4,0 -22,22').map(([x, y]): Point => [x, y * end]);
    piece(pen, cut(bulb), tones([214, 228, 220], 0.6, 0.3));
  }
  // The sand must fit inside the glass: at y -17 the bulb reaches about 18 to either side, the
  // sand 14.
  for (const sand of ['-14,-17 14,-17 0,0', '-21,39 0,18 21,39']) piece(pen, cut(pts(sand)), gilt, 0);
  for (const y of [-43, 43]) rod(pen, [-32, y], [32, y], 4.6, tones([132, 76, 46], 0.5));
};

export const draw: Record<string, Draw> = {
  daoyi: fitted(balance),
  hourglass: fitted(hourglass),
  jiangyu: fitted(mapWithFlag),
  lingshi: fitted(spiritStone),
  income: stoneFlow(-1, tones([74, 150, 100], 0.5)),
  expense: stoneFlow(1, red),
  qiyun: fitted(fortune),
  shengwang: fitted(banner),
  member_reminder_dot: icon(pen => {
    // The pale disc of radius 38 leaves a rim of 9 around the red one.
    paint(pen, blob(oval(0, 0, 38, 38, 16)), () => [255, 244, 222], 0.2);
    piece(pen, blob(oval(0, 0, 29, 29, 16)), red, 0);
  }),
  daily_gift: icon(gift),
  rewarded_ad: icon(film),
  settings_icon: icon(gear),
  jingsuidao: fitted(crystalRice),
  world_garrison_recall_button_v1: icon(recall),
};
