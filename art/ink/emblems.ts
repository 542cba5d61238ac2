import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, type Point, pts, spline, trace } from './brush';
import { cinnabar, css, darker, gold, goldLight, ink, jade, lighter, paper, type Rgb, wood } from './palette';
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
const flat: PartStyle = { lit: false, outline: 2, grain: 0.2 };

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

/** A thread-bound book, seen a little from the side. */
export function book(ctx: Ctx, cover: Rgb = [62, 84, 112]): void {
  part(
    ctx,
    c => {
      shape(c, darker(cover, 0.3), pts('-30,-36 32,-42 40,36 -24,44'), true);
      shape(c, paper, pts('-28,-34 32,-40 37,32 -24,39'), true);
    },
    flat,
  );
  part(
    ctx,
    c => {
      shape(c, cover, pts('-36,-40 24,-46 31,30 -30,38'), true);
      c.strokeStyle = css(paper);
      c.lineWidth = 2.4;
      trace(
        c,
        [
          [-28, -40],
          [-22, 37],
        ],
        false,
      );
      c.stroke();
      for (const t of [0.1, 0.35, 0.62, 0.88]) {
        trace(
          c,
          [
            [-36 + 6 * t, -40 + 78 * t],
            [-28 + 6 * t, -41 + 78 * t],
          ],
          false,
        );
        c.stroke();
      }
      shape(c, [240, 228, 194], pts('-2,-34 14,-36 18,8 2,10'), true);
      c.fillStyle = css(ink);
      for (const y of [-25, -14, -3]) c.fillRect(4 + (y + 25) * 0.08, y, 8, 5);
    },
    { ...solid, depth: 5 },
  );
}

/** An order on an open scroll, with a red seal. */
export function scroll(ctx: Ctx, seal: Rgb = cinnabar): void {
  part(
    ctx,
    c => {
      shape(c, [246, 234, 204], pts('-30,-30 30,-30 28,32 -28,32'), true);
      c.fillStyle = css(ink, 0.75);
      for (const x of [14, 3, -8]) c.fillRect(x, -20, 4, x === -8 ? 22 : 40);
      c.fillStyle = css(seal);
      c.fillRect(-20, 8, 14, 14);
    },
    flat,
  );
  for (const y of [-32, 34]) {
    part(
      ctx,
      c => {
        c.fillStyle = css(wood);
        c.beginPath();
        c.roundRect(-40, y - 7, 80, 14, 6);
        c.fill();
        c.fillStyle = css(goldLight);
        c.fillRect(-35, y - 7, 5, 14);
        c.fillRect(30, y - 7, 5, 14);
      },
      { ...solid, depth: 6 },
    );
  }
}

/** A banner over the crenels of a wall. */
export function bannerWall(ctx: Ctx, cloth: Rgb = cinnabar): void {
  part(
    ctx,
    c => {
      c.fillStyle = css([92, 70, 50]);
      c.fillRect(-6, -48, 5, 74);
      disc(c, goldLight, -3.5, -48, 5);
    },
    solid,
  );
  part(
    ctx,
    c => {
      shape(c, cloth, pts('0,-42 24,-38 42,-42 36,-24 42,-6 20,-3 0,-8'));
      disc(c, goldLight, 18, -23, 8);
      disc(c, cloth, 18, -23, 4.5);
    },
    solid,
  );
  part(
    ctx,
    c => {
      c.fillStyle = css([150, 142, 126]);
      c.fillRect(-42, 14, 84, 32);
      for (const x of [-42, -22, -2, 18]) c.fillRect(x + (x === 18 ? 8 : 0), 4, 14, 12);
      c.fillStyle = css(darker([150, 142, 126], 0.6));
      c.beginPath();
      c.arc(0, 34, 10, Math.PI, 0);
      c.fillRect(-10, 34, 20, 14);
      c.fill();
    },
    { ...solid, rough: 0.3 },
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

/** The gate of a sect: two posts, two beams, a small roof. */
export function gate(ctx: Ctx, timber: Rgb = [146, 58, 42], tiles: Rgb = [58, 78, 78]): void {
  part(
    ctx,
    c => {
      c.fillStyle = css(timber);
      for (const x of [-30, 22]) c.fillRect(x, -14, 8, 58);
      c.fillRect(-38, -8, 76, 7);
      c.fillRect(-30, 6, 60, 5);
      c.fillStyle = css([160, 152, 136]);
      for (const x of [-34, 18]) c.fillRect(x, 38, 16, 9);
    },
    solid,
  );
  part(
    ctx,
    c => {
      shape(
        c,
        tiles,
        pts('-50,-15 -34,-21 -22,-34 -16,-42 16,-42 22,-34 34,-21 50,-15 46,-9 20,-14 -20,-14 -46,-9'),
      );
    },
    solid,
  );
  part(
    ctx,
    c => {
      c.fillStyle = css([44, 62, 74]);
      c.fillRect(-11, -12, 22, 16);
      c.fillStyle = css(goldLight);
      c.fillRect(-6, -6, 12, 3);
      c.fillRect(-6, -1, 12, 2.4);
    },
    flat,
  );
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

/** A three-legged furnace with two ears. */
export function furnace(ctx: Ctx, bronze: Rgb = [164, 120, 62], fire: Rgb = [232, 120, 48]): void {
  part(
    ctx,
    c => {
      c.strokeStyle = css(bronze);
      c.lineWidth = 6;
      for (const side of [-1, 1]) {
        c.beginPath();
        c.ellipse(side * 34, -14, 8, 12, 0, 0, 7);
        c.stroke();
        shape(c, darker(bronze, 0.15), [
          [side * 24, 22],
          [side * 12, 26],
          [side * 20, 47],
          [side * 29, 46],
        ]);
      }
      shape(c, darker(bronze, 0.3), pts('-6,28 6,28 5,48 -5,48'));
    },
    solid,
  );
  part(
    ctx,
    c => {
      shape(c, bronze, pts('-32,-14 0,-17 32,-14 37,8 24,30 0,35 -24,30 -37,8'));
      shape(c, fire, pts('-11,8 0,0 11,8 9,22 -9,22'));
      shape(c, [255, 226, 140], pts('-5,14 0,7 5,14 4,21 -4,21'));
      c.fillStyle = css(darker(bronze, 0.45));
      c.fillRect(-35, -10, 70, 3);
    },
    { ...solid, depth: 14 },
  );
  part(
    ctx,
    c => {
      shape(c, lighter(bronze, 0.12), pts('-30,-16 -20,-30 0,-35 20,-30 30,-16 0,-13'));
      disc(c, goldLight, 0, -38, 6);
    },
    solid,
  );
}

export function hammer(ctx: Ctx, steel: Rgb = [150, 166, 180]): void {
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      c.fillRect(-4, -14, 8, 62);
    },
    solid,
  );
  part(
    ctx,
    c => {
      shape(c, steel, pts('-34,-40 20,-40 32,-32 32,-18 20,-12 -34,-12'), true);
      c.fillStyle = css(darker(steel, 0.4));
      c.fillRect(-24, -40, 4, 28);
      c.fillRect(10, -40, 4, 28);
    },
    { ...solid, depth: 10 },
  );
}

/** A talisman slip: yellow paper, script in cinnabar. */
export function talisman(ctx: Ctx, slip: Rgb = [238, 204, 112], script: Rgb = cinnabar): void {
  part(
    ctx,
    c => {
      shape(c, slip, pts('-21,-47 21,-47 21,47 -21,47'), true);
      const stroke = (points: Point[], width = 4.5) =>
        brush(c, points, { width, color: script, taper: [0.1, 0.3], rough: 0.15 });
      stroke(pts('-12,-36 0,-39 13,-35'));
      stroke(pts('0,-42 -1,-20 1,-10'));
      stroke(pts('-13,-25 0,-28 13,-24'));
      stroke(pts('-10,-10 10,-12 -9,2 11,2 -8,14 9,15'), 4);
      stroke(pts('0,16 -2,30 8,40 14,33'), 5);
    },
    { lit: false, outline: 2.2, grain: 0.6 },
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

/** A flame with a lighter heart. */
export function flame(
  ctx: Ctx,
  x: number,
  y: number,
  size: number,
  outer: Rgb = [226, 86, 40],
  inner: Rgb = [255, 214, 112],
): void {
  const tongue = (s: number): Point[] => [
    [x, y],
    [x - s * 0.36, y - s * 0.2],
    [x - s * 0.32, y - s * 0.55],
    [x - s * 0.06, y - s],
    [x + s * 0.1, y - s * 0.72],
    [x + s * 0.25, y - s * 0.84],
    [x + s * 0.36, y - s * 0.35],
    [x + s * 0.2, y - s * 0.04],
  ];
  shape(ctx, outer, tongue(size));
  shape(ctx, inner, tongue(size * 0.55));
}
