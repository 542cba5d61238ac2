import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, type Point, pts, spline, trace } from './brush';
import { cinnabar, css, darker, gold, goldLight, ink, jade, paper, type Rgb } from './palette';
import { type PartStyle, part } from './texture';

// Signs that stand on buttons, flags and badges. Each is painted round (0, 0) in a square of 100 units:
// move and scale the canvas first.

type Ctx = SKRSContext2D;

/** A filled shape with soft corners through the points, or with straight sides. */
export function shape(ctx: Ctx, color: Rgb, points: readonly Point[], straight = false): void {
  trace(ctx, straight ? points : spline(points, 2, true));
  ctx.fillStyle = css(color);
  ctx.fill();
}

export function disc(ctx: Ctx, color: Rgb, x: number, y: number, rx: number, ry = rx): void {
  ctx.beginPath();
  ctx.ellipse(x, y, rx, ry, 0, 0, 7);
  ctx.fillStyle = css(color);
  ctx.fill();
}

/** Paints at a place and in a size: 100 units of the emblem become `size` pixels. */
export function at(ctx: Ctx, x: number, y: number, size: number, paint: (ctx: Ctx) => void, turn = 0): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(turn);
  ctx.scale(size / 100, size / 100);
  paint(ctx);
  ctx.restore();
}

const solid: PartStyle = { depth: 9, rough: 0.12, strength: 0.8, outline: 2.2, grain: 0.3 };

export interface PersonStyle {
  robe?: Rgb;
  belt?: Rgb;
  hair?: Rgb;
  beard?: boolean;
  collar?: Rgb;
}

/** Head and shoulders of someone in a crossed robe, hair in a knot. */
export function person(
  ctx: Ctx,
  { robe = jade, belt = gold, hair = ink, beard = false, collar = paper }: PersonStyle = {},
): void {
  part(
    ctx,
    c => {
      shape(c, robe, pts('0,-8 20,-3 37,14 44,47 -44,47 -37,14 -20,-3'));
      c.strokeStyle = css(collar);
      c.lineWidth = 7;
      trace(c, pts('-15,-6 -2,20 3,46'), false);
      c.stroke();
      trace(
        c,
        [
          [15, -6],
          [-1, 20],
        ],
        false,
      );
      c.stroke();
      c.fillStyle = css(belt);
      c.fillRect(-28, 33, 56, 8);
    },
    solid,
  );
  part(
    ctx,
    c => {
      disc(c, hair, 0, -28, 17, 18);
      disc(c, hair, 0, -48, 7.5, 7);
      const skin: Rgb = [238, 204, 170];
      shape(c, darker(skin, 0.18), pts('-5,-14 5,-14 6,0 -6,0'), true);
      shape(c, skin, pts('-12,-31 -3,-35 0,-33 5,-36 12,-30 11,-18 4,-9.5 -4,-9.5 -11,-18'));
      c.fillStyle = css(ink);
      for (const x of [-6, 6]) {
        c.fillRect(x - 3, -27, 6, 1.8);
        disc(c, ink, x, -22.5, 1.9, 1.6);
      }
      c.fillStyle = css(cinnabar, 0.8);
      c.fillRect(-2.4, -14.5, 4.8, 1.5);
      c.fillStyle = css(goldLight);
      c.fillRect(-9, -45, 18, 3.6);
      if (beard) shape(c, [226, 224, 216], pts('-12,-19 0,-15 12,-19 8,0 0,15 -8,0'));
    },
    { ...solid, depth: 6 },
  );
}

/** Three peaks over a river. */
export function mountains(ctx: Ctx): void {
  for (const [x, y, w, h, color] of [
    [-18, 14, 26, 44, [104, 126, 122]],
    [20, 16, 28, 38, [84, 106, 100]],
    [0, 20, 26, 62, [54, 70, 66]],
  ] as const) {
    part(
      ctx,
      c =>
        shape(c, color, [
          [x - w, y],
          [x - w * 0.45, y - h * 0.55],
          [x - w * 0.2, y - h * 0.9],
          [x + w * 0.1, y - h],
          [x + w * 0.38, y - h * 0.6],
          [x + w, y],
        ]),
      { ...solid, rough: 0.4, depth: 8 },
    );
  }
  brush(ctx, pts('-44,24 -14,22 8,32 44,28'), { width: 9, color: [92, 150, 160], taper: [0.2, 0.3] });
  brush(ctx, pts('-34,36 0,38 30,42'), { width: 6, color: [128, 178, 182], taper: [0.3, 0.4] });
}

export function sword(ctx: Ctx, blade: Rgb = [206, 216, 218], grip: Rgb = [120, 44, 36]): void {
  part(
    ctx,
    c => {
      shape(c, blade, pts('0,-50 5,-41 4.4,18 -4.4,18 -5,-41'), true);
      c.fillStyle = css(darker(blade, 0.42));
      c.fillRect(-0.8, -42, 1.6, 60);
    },
    { ...solid, depth: 3 },
  );
  part(
    ctx,
    c => {
      shape(c, gold, pts('-14,17 0,21 14,17 12,25 0,26 -12,25'));
      c.fillStyle = css(grip);
      c.fillRect(-3.4, 25, 6.8, 18);
      disc(c, gold, 0, 46, 5);
    },
    { ...solid, depth: 4 },
  );
}

/** The eight trigrams round the two fishes of yin and yang. */
export function trigrams(ctx: Ctx, color: Rgb = goldLight, dark: Rgb = ink): void {
  const signs = [7, 3, 5, 1, 0, 4, 2, 6];
  ctx.fillStyle = css(color);
  signs.forEach((sign, i) => {
    ctx.save();
    ctx.rotate((i / 8) * Math.PI * 2);
    for (let row = 0; row < 3; row++) {
      const y = -46 + row * 6;
      if (sign & (1 << row)) ctx.fillRect(-10, y, 20, 4);
      else {
        ctx.fillRect(-10, y, 8.4, 4);
        ctx.fillRect(1.6, y, 8.4, 4);
      }
    }
    ctx.restore();
  });
  yinYang(ctx, 22, color, dark);
}

export function yinYang(ctx: Ctx, radius: number, light: Rgb, dark: Rgb): void {
  disc(ctx, light, 0, 0, radius);
  ctx.beginPath();
  ctx.arc(0, 0, radius * 0.94, -Math.PI / 2, Math.PI / 2);
  ctx.arc(0, radius * 0.47, radius * 0.47, Math.PI / 2, -Math.PI / 2, true);
  ctx.arc(0, -radius * 0.47, radius * 0.47, Math.PI / 2, -Math.PI / 2);
  ctx.fillStyle = css(dark);
  ctx.fill();
  disc(ctx, dark, 0, -radius * 0.47, radius * 0.14);
  disc(ctx, light, 0, radius * 0.47, radius * 0.14);
}
