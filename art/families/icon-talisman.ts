/*
 * Draws the talisman slips in two stages. `writing` paints the flat script on a transparent
 * canvas; `slip` then bends a strip along a path and looks up, for the points it paints, which
 * spot of that canvas falls there. The entry in `looks` chooses the paths, the visible part and
 * extras such as fire or cord, and may use the same script for two slips.
 */
import { type Canvas, createCanvas } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { fire } from '../ink/breath';
import { brush, type Point, pts } from '../ink/brush';
import { at } from '../ink/emblems';
import { contour, even, type Form, type Knot, line, type Pen, paint, plate, stations } from '../ink/gongbi';
import { createNoise, fbm, seeded } from '../ink/noise';
import { cinnabar, css, mix, type Rgb } from '../ink/palette';
import { talismanSigns } from '../ink/signs';
import { write } from '../ink/words';

// Yellow paper slips with cinnabar script. The way a slip hangs, flies or burns shows its effect.

type Kind = keyof typeof talismanSigns;

/**
 * Both the canvas size and the pixel arithmetic in `slip` depend on these two, so the canvas
 * passed there must have exactly this size.
 */
const WIDTH = 230;
const HEIGHT = 430;
const paperYellow: Rgb = [252, 220, 126];
const settled = createNoise('talisman');

/** The script of a flat slip: the command at the top, then the talisman's symbol, then a coil. */
function writing(kind: Kind): Canvas {
  // The ground stays transparent because `slip` reads only the alpha of this canvas and mixes in
  // cinnabar by that amount; an opaque background would turn the whole slip red.
  const ctx = createCanvas(WIDTH, HEIGHT).getContext('2d');
  const stroke = (points: readonly Point[], width: number) =>
    brush(ctx, points, { width, color: cinnabar, taper: [0.05, 0.25] });
  ctx.lineJoin = 'round';
  ctx.strokeStyle = css(cinnabar, 0.85);
  ctx.lineWidth = 6;
  ctx.strokeRect(15, 15, WIDTH - 30, HEIGHT - 30);
  write(ctx, '敕令', WIDTH / 2, 60, { size: 58, name: 'brush', color: cinnabar });
  // One stroke on each side runs down from the command and turns in under the symbol.
  for (const side of [-1, 1])
    stroke(
      pts('30,90 76,98 86,180 82,262 86,330 76,382 48,392 38,374 50,366').map(
        ([x, y]): Point => [WIDTH / 2 + x * side, y],
      ),
      8,
    );
  at(ctx, WIDTH / 2, 192, 158, c => talismanSigns[kind](c, cinnabar));
  stroke(pts('70,292 160,288 78,316 152,312 88,340 142,336 100,360 124,366 114,404'), 8.5);
  return ctx.canvas;
}

interface SlipStyle {
  /** The visible range of the slip, from bottom (0) to top (1). */
  from?: number;
  to?: number;
  /** How deeply the bottom and top edges are torn. */
  torn?: readonly [foot: number, head: number];
  alpha?: number;
}

/** Paints the slip bent along a path, from bottom to top. */
function slip(pen: Pen, way: readonly Point[], text: Canvas, style: SlipStyle = {}): void {
  const { from = 0, to = 1, torn = [0.9, 0.9], alpha = 1 } = style;
  const half = 23.5;
  const middle = stations(way, 36);
  // Seeding from the first point and `from` repeats the same ragged edges whenever the icon is
  // redrawn, yet gives the two slips of one icon different seeds.
  const random = seeded(`${way[0]} ${from}`);
  // A knot holds x, y, u along the slip and v across it. v is taken from the trimmed width, down
  // to about 22.7 / 23.5 = 0.966, so the uneven edge cuts the script off instead of squeezing it.
  const net = middle.map(({ u, x, y, nx, ny }): Knot[] => {
    const [left, right] = [half - random() * 0.8, half - random() * 0.8];
    return [
      [x + nx * left, y + ny * left, u, -left / half],
      [x - nx * right, y - ny * right, u, right / half],
    ];
  });
  const tear = (place: number, torn: number): Point[] => {
    const { x, y, nx, ny } = middle[place];
    return Array.from({ length: 13 }, (_, i): Point => {
      const side = half * (1 - (i + 1) / 7);
      const deep = random() * torn;
      return [x + nx * side + ny * deep, y + ny * side - nx * deep];
    });
  };
  const side = (k: number) => net.map((row): Point => [row[k][0], row[k][1]]);
  // Up one side, across the head, down the other side and back across the foot; without both
  // reversals the loop would cross itself.
  const outline = [
    ...side(0),
    ...tear(middle.length - 1, torn[1]),
    ...side(1).reverse(),
    ...tear(0, -torn[0]).reverse(),
  ];
  const form: Form = { net, outline, lines: [[...outline, ...outline.slice(0, 2)]] };
  const { data } = text.getContext('2d').getImageData(0, 0, WIDTH, HEIGHT);
  pen.save();
  pen.globalAlpha = alpha;
  contour(pen, form, 1.9, { alpha: 1, press: even });
  paint(pen, form, (u, v, x, y) => {
    // u 0 of a whole slip is the last canvas row. For the broken slip, u 1 of the lower part and u
    // 0 of the upper both give 0.66 * 429, about row 283, so the script continues across the gap.
    const [px, py] = [((v + 1) / 2) * (WIDTH - 1), (1 - from - u * (to - from)) * (HEIGHT - 1)];
    const { nx, ny } = middle[Math.round(u * (middle.length - 1))];
    // The paper is shaded where it curves away, and browned at the edges.
    const shade =
      0.08 + 0.7 * Math.max(0, ny) + 0.3 * fbm(settled, x / 17, y / 17, 3) + 0.2 * v ** 6 - 0.1 * nx;
    const sheet = mix(paperYellow, [150, 88, 34], shade);
    // Alpha is the last of four bytes per pixel. Both coordinates are cut to whole numbers, since
    // a fractional index would yield undefined.
    const written = data[((py | 0) * WIDTH + (px | 0)) * 4 + 3] / 255;
    // This noise is measured on the canvas, unlike the paper's, so the dry streaks follow the bend
    // of the slip.
    const dry = 1 - 0.35 * Math.max(0, fbm(settled, px / 9, py / 30, 2));
    return mix(sheet, cinnabar, written * dry);
  });
  pen.restore();
}

const upright = pts('0,45 0,20 0,-20 0,-45');

const looks: Record<Kind, (pen: Pen, text: Canvas) => void> = {
  attack: (pen, text) => slip(pen, pts('-24,38 -8,12 8,-14 22,-40'), text),
  blink: (pen, text) => {
    // The faint copy comes first, so the solid slip lies over it.
    slip(pen, pts('-18,40 -16,16 -18,-16 -14,-42'), text, { alpha: 0.35 });
    slip(pen, pts('14,44 12,16 16,-14 12,-40'), text);
  },
  empower: (pen, text) => {
    fire(pen, 0, -20, 30);
    slip(pen, pts('0,47 0,24 0,0 0,-26'), text);
  },
  explore: (pen, text) => slip(pen, pts('-8,42 -1,22 -2,-18 8,-42'), text),
  formation_break: (pen, text) => {
    slip(pen, pts('5,46 3,34 1,15'), text, { to: 0.34, torn: [0.9, 7] });
    slip(pen, pts('-5,11 -3,-16 3,-45'), text, { from: 0.34, torn: [7, 0.9] });
  },
  guard: (pen, text) => slip(pen, upright, text),
  seal: (pen, text) => {
    slip(pen, upright, text);
    const cord =
      '-24,17 0,21 24,15|-24,23 0,19 24,24|0,20 -10,10 -17,16 -9,24 0,20|0,20 10,10 17,16 9,24 0,20';
    // Outline and colour are finished for one length of cord before the next, so later lengths
    // pass over earlier ones.
    for (const way of [...cord.split('|'), '0,20 -4,30 -11,37', '0,20 5,31 9,39']) {
      line(pen, pts(way), 4.2, { alpha: 1, press: even });
      line(pen, pts(way), 2.5, { color: [206, 52, 40], alpha: 1, press: even });
    }
  },
  speed: (pen, text) => slip(pen, pts('-37,20 -14,13 12,-3 37,-14'), text),
};

export const draw: Record<string, Draw> = Object.fromEntries(
  Object.entries(looks).map(([kind, hang]) => [
    `talisman_${kind}`,
    (ctx, { width }) => plate(ctx, width, pen => hang(pen, writing(kind as Kind))),
  ]),
);
