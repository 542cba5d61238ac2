import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, pts } from '../ink/brush';
import { at, disc, shape, talisman, trigrams } from '../ink/emblems';
import { css, darker, gold, goldLight, lighter, type Rgb, wood } from '../ink/palette';
import { glow, part } from '../ink/texture';
import { weapons } from '../ink/weapons';

type Ctx = SKRSContext2D;
const body = { depth: 9, rough: 0.12, outline: 3.4, grain: 0.35 };

const icon =
  (paint: (ctx: Ctx) => void): Draw =>
  (ctx, { width }) =>
    at(ctx, width / 2, width / 2, width * 0.92, paint);

const censer = (ctx: Ctx) => {
  const bronze: Rgb = [168, 122, 64];
  for (const [width, alpha] of [
    [9, 0.5],
    [4, 0.9],
  ])
    brush(ctx, pts('0,-20 -8,-30 5,-39 -2,-49'), { width, color: [236, 232, 222], alpha, taper: [0.1, 0.6] });
  part(
    ctx,
    c => {
      for (const x of [-22, 0, 22])
        shape(
          c,
          darker(bronze, 0.2),
          [
            [x - 5, 28],
            [x + 5, 28],
            [x + 4, 48],
            [x - 4, 48],
          ],
          true,
        );
      shape(c, bronze, pts('-36,2 36,2 38,16 26,34 -26,34 -38,16'));
      c.fillStyle = css(darker(bronze, 0.5));
      c.fillRect(-36, 12, 72, 3);
    },
    body,
  );
  part(
    ctx,
    c => {
      shape(c, lighter(bronze, 0.12), pts('-32,2 -22,-12 -6,-18 6,-18 22,-12 32,2'));
      for (const x of [-14, 0, 14]) disc(c, darker(bronze, 0.7), x, -6, 3, 4);
      disc(c, goldLight, 0, -20, 5);
    },
    body,
  );
};

const anvil = (ctx: Ctx) => {
  part(
    ctx,
    c =>
      shape(
        c,
        [86, 90, 100],
        pts('-46,2 -30,-6 38,-6 44,8 18,14 14,28 28,44 -26,44 -12,28 -14,14 -36,12'),
        true,
      ),
    body,
  );
  glow(ctx, 0, -14, 42, [255, 150, 60], 0.8);
  at(ctx, 2, -16, 92, weapons.sword, 1.42);
  at(ctx, 2, -16, 92, c => shape(c, [255, 176, 84], pts('0,-48 5,-39 4.4,19 -4.4,19 -5,-39'), true), 1.42);
  for (const [x, y] of pts('-30,-34 -10,-42 18,-38 34,-30')) disc(ctx, [255, 214, 120], x, y, 2.6);
};

const crossed = (ctx: Ctx) => {
  at(ctx, 0, 0, 92, weapons.spear, -0.78);
  at(ctx, 0, 0, 96, weapons.sword, 0.78);
};

const arrayDisc = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      disc(c, gold, 0, 0, 46);
      disc(c, [70, 54, 96], 0, 0, 40);
    },
    body,
  );
  at(ctx, 0, 0, 78, c => trigrams(c, goldLight, [70, 54, 96]));
};

/** Head at the upper left, handle to the lower right: the game swings it round the middle. */
const gavel = (ctx: Ctx) =>
  at(
    ctx,
    0,
    0,
    100,
    c => {
      part(
        c,
        o => {
          o.fillStyle = css(wood);
          o.beginPath();
          o.roundRect(-4.5, -16, 9, 66, 4);
          o.fill();
          o.fillStyle = css(goldLight);
          o.fillRect(-5.5, 40, 11, 5);
        },
        body,
      );
      part(
        c,
        o => {
          o.fillStyle = css([134, 70, 46]);
          o.beginPath();
          o.roundRect(-30, -46, 60, 30, 6);
          o.fill();
          o.fillStyle = css(gold);
          for (const x of [-24, 17]) o.fillRect(x, -46, 7, 30);
        },
        body,
      );
    },
    -Math.PI / 4,
  );

export const draw: Record<string, Draw> = {
  kunlun_censer_v1: icon(censer),
  kunlun_theme_fu_v1: icon(c => at(c, 0, 0, 98, talisman, 0.14)),
  kunlun_theme_qi_v1: icon(anvil),
  kunlun_theme_wu_v1: icon(crossed),
  kunlun_theme_zhen_v1: icon(arrayDisc),
  auction_hammer_v1: icon(gavel),
};
