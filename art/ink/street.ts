/*
 * Paints a guild banner, a loaded cart and a market stall straight onto the caller's canvas. Their
 * y is the ground line and grows downwards, so heights are subtracted from it. Work goes from back
 * to front, and later shapes hide the ends and joins of earlier ones, so the order of calls
 * matters. Solid bodies share one helper that shades and outlines them, while poles, ropes and
 * seams are plain strokes. Nothing is kept between calls, but the context's fillStyle stays
 * changed.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { oval, type Point, pts, trace } from './brush';
import { line } from './gongbi';
import { css, darker, ink, lighter, type Rgb } from './palette';
import { ruled } from './ruled';
import { write } from './words';

// What stands before the gates of guilds and markets.

type Ctx = SKRSContext2D;

/** A flat form in one colour that falls from light at its upper left to shade, with a line round it. */
function form(ctx: Ctx, outline: readonly Point[], color: Rgb, width = 2.4): void {
  // The bounds place the gradient: for x from 0 to 100 it ends at x = 60 on the bottom edge. An
  // empty outline would give infinite bounds.
  const [xs, ys] = [outline.map(([x]) => x), outline.map(([, y]) => y)];
  const light = ctx.createLinearGradient(
    Math.min(...xs),
    Math.min(...ys),
    Math.max(...xs) * 0.6 + Math.min(...xs) * 0.4,
    Math.max(...ys),
  );
  light.addColorStop(0, css(lighter(color, 0.4)));
  light.addColorStop(1, css(darker(color, 0.24)));
  trace(ctx, outline);
  ctx.fillStyle = light;
  ctx.fill();
  ruled(ctx, [...outline, outline[0]], width);
}

/**
 * Must come before the thing that stands on it, or it would darken its foot.
 */
function shadow(ctx: Ctx, x: number, y: number, reach: number): void {
  trace(ctx, oval(x, y, reach, reach * 0.13, 24));
  ctx.fillStyle = css(ink, 0.2);
  ctx.fill();
}

export interface BannerStyle {
  /**
   * Foot of the pole; the cloth hangs beside it, not centred on it.
   */
  x: number;
  y: number;
  height: number;
  cloth: Rgb;
  word: string;
  /** -1 hangs it to the left of its pole. */
  side?: 1 | -1;
}

/** A tall banner with a word, as guilds and inns set them up. */
export function banner(ctx: Ctx, { x, y, height, cloth, word, side = 1 }: BannerStyle): void {
  // At height 200 the cloth is 50 wide and 120 long, from y - 188 to y - 68.
  const wide = height * 0.25;
  const long = height * 0.6;
  const top = y - height + 12;
  const upright = (from: number, to: number): Point[] => [
    [x, from],
    [x, to],
  ];
  ruled(ctx, upright(y, y - height), 7, 1);
  // Narrower and 2 shorter at both ends, so the first stroke stays visible as a dark edge.
  ruled(ctx, upright(y - 2, y - height + 2), 3.4, 1, [164, 122, 80]);
  ruled(
    ctx,
    [
      [x - side * 8, top],
      [x + side * (wide + 10), top],
    ],
    5,
    1,
  );
  // The sway is multiplied by i: none at the crossbar, at most 6 pixels at the hem. `across`
  // shifts its phase, so the two sides are not parallel.
  const edge = (across: number): Point[] =>
    Array.from({ length: 13 }, (_, i) => [
      x + side * (6 + across * wide) + Math.sin(i * 0.55 + across) * i * 0.5,
      top + (long * i) / 12,
    ]);
  // Down one side and back up the other; without the reversal the outline would cross itself.
  const outline = [...edge(0), ...edge(1).reverse()];
  const folds = ctx.createLinearGradient(x, 0, x + side * (wide + 8), 0);
  const tones = [darker(cloth, 0.3), lighter(cloth, 0.16), cloth, lighter(cloth, 0.1), darker(cloth, 0.35)];
  for (const [i, tone] of tones.entries()) folds.addColorStop(i / 4, css(tone));
  trace(ctx, outline);
  ctx.fillStyle = folds;
  ctx.fill();
  ruled(ctx, [...outline, outline[0]], 2.6);
  const middle = x + side * (6 + wide / 2);
  write(ctx, word, middle, top + long * 0.46, { size: wide * 0.92, name: 'brush', color: [255, 244, 214] });
}

function wheel(ctx: Ctx, x: number, y: number, reach: number): void {
  const disc = (size: number, color: Rgb) => {
    trace(ctx, oval(x, y, reach * size, reach * size, 28));
    ctx.fillStyle = css(color);
    ctx.fill();
  };
  // Discs shrink from call to call, so what shows of the earlier ones is a ring.
  disc(1.08, ink);
  disc(0.98, [140, 96, 62]);
  disc(0.76, ink);
  disc(0.7, [206, 188, 146]);
  for (const [rx, ry] of oval(x, y, reach * 0.76, reach * 0.76, 8, 0.2))
    ruled(
      ctx,
      [
        [x, y],
        [rx, ry],
      ],
      3.4,
      1,
      [104, 68, 44],
    );
  // The hub comes after the spokes to cover the point where they meet.
  disc(0.22, ink);
  disc(0.14, [190, 146, 96]);
}

/** A cart with its shafts on the ground, its load tied down under a cloth. */
export function cart(ctx: Ctx, x: number, y: number, size: number): void {
  // Offsets are in cart units from the ground point: at size 2, '30,-26' lands at x + 60, y - 52.
  const on = (text: string) => pts(text).map(([px, py]): Point => [x + px * size, y + py * size]);
  shadow(ctx, x, y, 66 * size);
  line(ctx, on('30,-26 62,-24 92,-10'), 6 * size, { color: [92, 62, 42] });
  form(ctx, on('-44,-36 -38,-56 -22,-66 4,-70 26,-66 38,-54 42,-36'), [206, 184, 138]);
  for (const rope of ['-24,-66 -18,-50 -20,-36', '4,-70 8,-52 6,-36', '26,-66 30,-50 28,-36'])
    line(ctx, on(rope), 3 * size, { color: [120, 78, 50] });
  // Starts at -38, so it covers the rope ends at -36.
  form(ctx, on('-52,-38 50,-38 44,-20 -46,-20'), [156, 104, 66]);
  wheel(ctx, x - 6 * size, y - 16 * size, 18 * size);
}

/** A stall with three baskets under an awning. */
export function stall(ctx: Ctx, x: number, y: number, width: number, cloth: Rgb): void {
  const [half, high] = [width / 2, width * 0.66];
  shadow(ctx, x, y, half * 1.1);
  for (const post of [-0.86, 0.86])
    ruled(
      ctx,
      [
        [x + post * half, y],
        [x + post * half, y - high],
      ],
      5,
      1,
      [92, 62, 42],
    );
  const [left, right] = [x - half * 0.8, x + half * 0.8];
  const desk: Point[] = [
    [left, y - high * 0.38],
    [right, y - high * 0.38],
    [right, y - 4],
    [left, y - 4],
  ];
  form(ctx, desk, [168, 118, 76]);
  const goods: Rgb[] = [
    [206, 120, 76],
    [226, 196, 120],
    [128, 150, 106],
  ];
  goods.forEach((color, i) => {
    // Centres lie half of `half` apart and just above the desk's top edge, so the baskets overlap
    // the desk painted before them.
    form(ctx, oval(x + (i - 1) * half * 0.5, y - high * 0.4, half * 0.21, half * 0.13, 18), color, 1.8);
  });
  const [ridge, fringe] = [y - high * 1.46, y - high * 0.9];
  // Maps across (-1 to 1) and down (0 ridge, 1 fringe) to the awning. It widens from 0.78 to 1.14
  // of `half`, the sine makes it sag between ridge and fringe, and the cubic term lifts the
  // fringe's corners by 5 pixels.
  const at = (across: number, down: number): Point => [
    x + across * half * (0.78 + 0.36 * down),
    ridge + (fringe - ridge) * (down + 0.1 * Math.sin(Math.PI * down)) - 5 * Math.abs(across) ** 3 * down,
  ];
  const level = (down: number) => Array.from({ length: 13 }, (_, i) => at(i / 6 - 1, down));
  // Leaves out 0 and 1, because `level` already supplies the corners.
  const slope = (across: number) => [0.25, 0.5, 0.75].map(down => at(across, down));
  form(ctx, [...level(0), ...slope(1), ...level(1).reverse(), ...slope(-1).reverse()], cloth);
  for (const seam of [-0.6, -0.2, 0.2, 0.6])
    line(ctx, [at(seam, 0.04), ...slope(seam), at(seam, 0.98)], 2.4, {
      color: darker(cloth, 0.5),
      alpha: 0.6,
    });
  ruled(ctx, level(0.93), 3.4, 0.9, [246, 232, 196]);
}
