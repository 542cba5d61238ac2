import { brush, oval, type Point, pts, spline } from './brush';
import {
  blob,
  contour,
  even,
  type Form,
  type Knot,
  line,
  type Pen,
  type Tones,
  tones,
  upon,
  wash,
} from './gongbi';
import { createNoise, fbm, smooth } from './noise';
import { cinnabar, css, ink, type Rgb } from './palette';
import { solid, turned } from './solids';
import { write } from './words';

// Thread-bound books, silk scrolls and bamboo strips, each in a 100-unit square centred on (0, 0).

const leafPaper: Tones = [
  [253, 247, 228],
  [238, 224, 190],
  [176, 146, 100],
];
export const talismanPaper: Tones = [
  [253, 234, 164],
  [240, 200, 100],
  [176, 122, 48],
];
const jadeRod: Tones = [
  [226, 240, 222],
  [134, 178, 150],
  [58, 100, 84],
];
const sandalwood: Tones = [
  [196, 132, 90],
  [122, 70, 46],
  [54, 30, 24],
];

type Corners = readonly [topLeft: Point, topRight: Point, lowRight: Point, lowLeft: Point];

/** A flat sheet: u runs from its upper edge to its lower one, v from -1 at the left to 1 at the right. */
export function sheet([a, b, c, d]: Corners): Form {
  const net = Array.from({ length: 9 }, (_, i): Knot[] => {
    const u = i / 8;
    const between = (p: Point, q: Point): Point => [p[0] + (q[0] - p[0]) * u, p[1] + (q[1] - p[1]) * u];
    return [
      [...between(a, d), u, -1],
      [...between(b, c), u, 1],
    ];
  });
  return {
    outline: [a, b, c, d],
    net,
    lines: [
      [a, b],
      [b, c],
      [c, d],
      [d, a],
    ],
  };
}

export const rectangle = (x: number, y: number, width: number, height: number): Form =>
  sheet([
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
  ]);

const worn = createNoise('worn');

/** Fills a form as aged paper or cloth: blotchy, and darker towards the edge. */
export function lay(pen: Pen, form: Form, colour: Tones, depth = 0.34): void {
  solid(pen, form, colour, (u, v, x, y) => {
    const edge = Math.max(smooth(0.7, 1, Math.abs(v)), smooth(0.36, 0.5, Math.abs(u - 0.5)));
    return depth + 0.16 * (u - 0.5) + 0.1 * v + 0.16 * edge + 0.3 * fbm(worn, x / 17, y / 17, 3);
  });
}

/** Four-petalled flowers woven into silk in its own paler thread. */
export function brocade(pen: Pen, { outline }: Form, [colour]: Tones): void {
  const [xs, ys] = [outline.map(([x]) => x), outline.map(([, y]) => y)];
  const gap = 3.6;
  upon(pen, outline, () => {
    pen.fillStyle = css(colour, 0.5);
    for (let row = 0, y = Math.min(...ys) + 2; y < Math.max(...ys); y += gap, row++)
      for (let x = Math.min(...xs) + (row % 2) * (gap / 2) + 1; x < Math.max(...xs); x += gap)
        for (const [dx, dy] of oval(0, 0, 0.62, 0.62, 4)) {
          pen.beginPath();
          pen.ellipse(x + dx, y + dy, 0.46, 0.46, 0, 0, 7);
          pen.fill();
        }
  });
}

const column = (pen: Pen, text: string, x: number, y: number, size: number, color: Rgb = ink, alpha = 1) =>
  write(pen, text, x, y, { size, name: 'brush', color, alpha, upright: 1 });

/** A slightly rotated thread-bound book, with the spine on the right and the title slip at the upper left. */
export function threadBook(pen: Pen, cover: Tones, title: string): void {
  pen.save();
  pen.rotate(-0.1);
  lay(pen, rectangle(-29, -37, 66, 84), cover, 0.8);
  for (const [dx, dy] of [
    [4.4, 4.8],
    [2.4, 2.8],
  ])
    lay(pen, rectangle(-34 + dx, -43 + dy, 65, 84), leafPaper, 0.4);
  const front = rectangle(-35, -44, 66, 84);
  lay(pen, front, cover, 0.5);
  upon(pen, front.outline, () => {
    for (let y = -44; y < 40; y += 1.3)
      line(pen, pts(`-35,${y} 31,${y}`), 0.5, { color: cover[0], alpha: 0.16 });
    const thread = { color: leafPaper[0], press: () => 1 };
    line(pen, pts('23,-46 23,42'), 1.5, thread);
    for (const y of [-35, -13, 9, 31]) line(pen, pts(`23,${y} 33,${y}`), 1.5, thread);
  });
  const slip = rectangle(-31, -40, 17, 46);
  lay(pen, slip, leafPaper, 0.18);
  column(pen, title, -22.5, -17, 15);
  pen.restore();
}

/** Paints a scroll's content, clipped to its paper. */
type Picture = (pen: Pen) => void;

/** A half-open hand scroll, still rolled up on the right, with a silk border before the paper. */
export function handScroll(pen: Pen, silk: Tones, picture: Picture): void {
  pen.save();
  pen.rotate(-0.16);
  const mount = rectangle(-38, -27, 72, 54);
  lay(pen, mount, silk, 0.45);
  brocade(pen, mount, silk);
  const leaf = rectangle(-31, -21.5, 53, 43);
  lay(pen, leaf, leafPaper, 0.22);
  upon(pen, leaf.outline, () => picture(pen));
  for (const [x, half, reach] of [
    [-40, 3.4, 30],
    [36, 7.6, 29],
  ]) {
    turned(pen, [x, -reach - 5], [x, reach + 5], half * 0.5 + 0.6, jadeRod);
    brocade(pen, turned(pen, [x, -reach], [x, reach], half, silk), silk);
  }
  pen.restore();
}

/** A hanging scroll on its cord, with a heavy rod at its foot. */
export function hangingScroll(pen: Pen, silk: Tones, picture: Picture, paper = leafPaper): void {
  line(pen, pts('-16,-42 0,-49 16,-42'), 1.6, { color: cinnabar, press: even });
  const mount = rectangle(-27, -41, 54, 80);
  lay(pen, mount, silk, 0.45);
  brocade(pen, mount, silk);
  const leaf = rectangle(-20, -27, 40, 53);
  lay(pen, leaf, paper, 0.3);
  upon(pen, leaf.outline, () => picture(pen));
  turned(pen, [-29, -41], [29, -41], 2.2, sandalwood);
  turned(pen, [-36, 40], [36, 40], 3.4, jadeRod);
  turned(pen, [-29, 40], [29, 40], 5, silk);
}

const bamboo: Tones = [
  [246, 226, 168],
  [214, 180, 110],
  [126, 88, 46],
];

/** Strips of bamboo, written from top to bottom and tied with red cord; the last ones are still rolled up. */
export function bambooBook(pen: Pen, columns: readonly string[]): void {
  const wide = 9.2;
  const left = -46;
  columns.forEach((text, i) => {
    const x = left + i * wide;
    const drop = Math.sin(i * 1.7) * 1.1;
    lay(pen, rectangle(x, -38 + drop, wide - 0.6, 76), bamboo, 0.3 + 0.14 * (i % 2));
    column(pen, text, x + wide / 2 - 0.3, drop, 7.4);
  });
  const end = left + columns.length * wide;
  const rolled = [5, 3.4, 1.6, 0].map((back, i) => {
    const x = end + 1 + i * 4.4;
    return turned(pen, [x, -38 - back * 0.4], [x, 38 - back * 0.4], 3.4, bamboo);
  });
  const last = rolled[rolled.length - 1].net[0][2][0];
  for (const y of [-26, -23.4, 23.4, 26]) {
    const cord = Array.from(
      { length: 13 },
      (_, i): Point => [
        left - 0.6 + ((Math.max(end + 12, last) - left) * i) / 12,
        y + Math.sin(i * 2.1) * 0.5,
      ],
    );
    line(pen, cord, 1.7, { color: cinnabar, alpha: 1, press: even });
  }
}

/** The print of a seal: white script in a cinnabar square. */
export function sealPrint(pen: Pen, x: number, y: number, size: number, word: string): void {
  const form = rectangle(x - size / 2, y - size / 2, size, size);
  wash(pen, form, tones(cinnabar, 0.2, 0.2), (_u, _v, px, py) => 0.5 + 0.6 * fbm(worn, px / 2, py / 2, 2));
  write(pen, word, x, y, { size: size * 0.86, name: 'brush', color: leafPaper[0] });
}

/** One sweep of a large brush that runs dry towards its end. */
export function swing(pen: Pen, way: readonly Point[], width: number, color: Rgb = ink): void {
  brush(pen, way, { width, color, alpha: 0.9, dry: 0.62, taper: [0.05, 0.4], rough: 0.5, seed: 3 });
  const wet = spline(way, 2);
  brush(pen, wet.slice(0, wet.length >> 1), {
    width: width * 0.86,
    color,
    alpha: 0.92,
    taper: [0.1, 0.9],
    rough: 0.5,
  });
}

const gilding: Tones = [
  [255, 232, 160],
  [222, 160, 66],
  [130, 74, 30],
];

/** A pill gourd with a red ribbon. */
export function gourd(pen: Pen, x: number, y: number, size = 1): void {
  const on = (text: string) => pts(text).map(([px, py]): Point => [x + px * size, y + py * size]);
  line(pen, on('0,-24 2,-30 8,-32'), 3.4 * size, { color: [96, 74, 40], press: even });
  const bulbs = [
    blob(on('0,-25 7,-20 8,-12 4,-5 -4,-5 -8,-12 -7,-20')),
    blob(on('0,-7 11,-3 16,8 12,19 0,23 -12,19 -16,8 -11,-3')),
  ];
  for (const form of bulbs) contour(pen, form, 2, { alpha: 1 });
  for (const form of bulbs)
    wash(
      pen,
      form,
      gilding,
      (_, v, px, py) => 0.2 + 0.5 * smooth(-14 * size, 18 * size, px - x + (py - y) * 0.5) * v + 0.1 * v ** 6,
    );
  line(pen, on('-6,-6 0,-4 6,-6'), 4 * size, { color: cinnabar, alpha: 1, press: even });
  for (const end of ['4,-5 13,0 12,8 18,12', '4,-5 9,4 7,12'])
    line(pen, on(end), 3 * size, { color: cinnabar, alpha: 1 });
}

/** An accordion-fold book, fully open between two silk covers. */
export function foldedBook(pen: Pen, silk: Tones, picture: Picture): void {
  const folds = 4;
  const wide = 84 / folds;
  const rise = 4;
  for (let i = 0; i < folds; i++) {
    const x = -42 + i * wide;
    const [from, to] = i % 2 ? [rise, 0] : [0, rise];
    const leaf = sheet([
      [x, -36 + from],
      [x + wide, -36 + to],
      [x + wide, 34 + to],
      [x, 34 + from],
    ]);
    lay(pen, leaf, leafPaper, i % 2 ? 0.42 : 0.16);
    upon(pen, leaf.outline, () => {
      pen.save();
      // Shears the picture to follow the fold.
      pen.transform(1, (to - from) / wide, 0, 1, 0, from - (x * (to - from)) / wide - 1);
      picture(pen);
      pen.restore();
    });
  }
  for (const x of [-46, 42]) lay(pen, rectangle(x, -38, 5, 74), silk, 0.5);
}
