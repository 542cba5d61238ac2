import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, type Point, pts, rows } from '../ink/brush';
import { at, disc, shape } from '../ink/emblems';
import { cinnabar, css, darker, gold, ink, type Rgb, wood } from '../ink/palette';
import { type Sign, talismanSigns } from '../ink/signs';
import { glow, part } from '../ink/texture';
import { weapons } from '../ink/weapons';

type Ctx = SKRSContext2D;
const pale: Rgb = [255, 249, 230];
const look = { depth: 6, rough: 0.08, outline: 3, grain: 0.3 };

const icon =
  (paint: (ctx: Ctx) => void, size = 0.92): Draw =>
  (ctx, { width }) =>
    at(ctx, width / 2, width / 2, width * size, paint);

/** Signs of the roots: pale strokes with a thin shade, since the game lays a disc of colour under them. */
const root = (sign: Sign): Draw =>
  icon(c => {
    at(c, 1.5, 2.5, 100, own => sign(own, [40, 30, 24]));
    sign(c, pale);
  }, 0.7);

const stroke = (
  c: Ctx,
  color: Rgb,
  points: readonly Point[],
  width = 8,
  taper: [number, number] = [0.12, 0.35],
) => brush(c, points, { width, color, taper, rough: 0.15 });
const arc = (x: number, y: number, r: number, from: number, to: number): Point[] =>
  Array.from({ length: 15 }, (_, i) => {
    const a = from + ((to - from) * i) / 14;
    return [x + Math.cos(a) * r, y + Math.sin(a) * r];
  });
const drop = (x: number, y: number, s: number): Point[] => [
  [x, y - s * 1.3],
  [x + s * 0.7, y - s * 0.1],
  [x + s * 0.55, y + s * 0.75],
  [x, y + s],
  [x - s * 0.55, y + s * 0.75],
  [x - s * 0.7, y - s * 0.1],
];

const roots: Record<string, Sign> = {
  an: (c, k) => {
    disc(c, k, 0, 0, 44);
    disc(c, [34, 30, 42], 7, -4, 38);
  },
  bing: (c, k) => {
    for (let i = 0; i < 6; i++) {
      c.save();
      c.rotate((i / 6) * Math.PI * 2);
      stroke(
        c,
        k,
        [
          [0, 0],
          [0, -46],
        ],
        7,
        [0, 0.2],
      );
      stroke(c, k, pts('-13,-38 0,-26 13,-38'), 6);
      c.restore();
    }
  },
  du: (c, k) => {
    shape(c, k, drop(0, 4, 36));
    for (const x of [-11, 11])
      shape(
        c,
        [60, 96, 44],
        [
          [x - 6, 6],
          [x + 6, 6],
          [x, 28],
        ],
        true,
      );
    for (const x of [-10, 10]) disc(c, [60, 96, 44], x, -6, 4.4);
  },
  feng: (c, k) => {
    stroke(c, k, [[-46, 2], [0, 0], ...arc(18, -18, 19, 1.4, -3.4)], 9);
    stroke(c, k, [[-34, 20], [0, 20], ...arc(14, 34, 13, -1.4, 2.8)], 8);
  },
  guang: (c, k) => {
    disc(c, k, 0, 0, 20);
    for (let i = 0; i < 10; i++) {
      const a = (i / 10) * Math.PI * 2;
      stroke(
        c,
        k,
        [
          [Math.cos(a) * 28, Math.sin(a) * 28],
          [Math.cos(a) * 47, Math.sin(a) * 47],
        ],
        8,
        [0.1, 0.7],
      );
    }
  },
  hun: (c, k) => {
    shape(c, k, pts('0,-44 24,-30 28,-4 18,18 26,42 2,30 -24,44 -18,18 -28,-4 -24,-30'));
    for (const x of [-10, 10]) disc(c, [74, 52, 108], x, -12, 5, 7);
    disc(c, [74, 52, 108], 0, 8, 5);
  },
  huo: (c, k) => talismanSigns.empower(c, k),
  jin: (c, k) => {
    for (const side of [-1, 1])
      stroke(
        c,
        k,
        [
          [side * 40, -36],
          [side * 6, -22],
          [side * -18, 8],
          [side * -26, 42],
        ],
        14,
        [0.5, 0.5],
      );
    disc(c, k, 0, -34, 6);
  },
  lei: (c, k) => {
    shape(c, k, pts('8,-48 -24,4 -4,2 -14,48 26,-10 6,-8 22,-48'), true);
    stroke(c, k, pts('20,2 40,14 34,34'), 6, [0, 0.7]);
  },
  meng: (c, k) => {
    for (const side of [-1, 1]) {
      shape(c, k, [
        [side * 3, -4],
        [side * 18, -40],
        [side * 44, -38],
        [side * 42, -8],
        [side * 16, 4],
      ]);
      shape(c, k, [
        [side * 3, 4],
        [side * 32, 8],
        [side * 34, 32],
        [side * 14, 36],
      ]);
      disc(c, [94, 76, 140], side * 28, -24, 6);
      stroke(
        c,
        k,
        [
          [side * 1, -14],
          [side * 10, -42],
        ],
        3.4,
      );
    }
    stroke(
      c,
      [60, 46, 96],
      [
        [0, -16],
        [0, 32],
      ],
      7,
    );
  },
  mu: (c, k) => {
    stroke(
      c,
      k,
      [
        [0, 46],
        [0, -8],
      ],
      11,
      [0.02, 0.2],
    );
    for (const [x, y] of pts('-34,-22 34,-22 0,-46'))
      shape(c, k, [
        [0, 0],
        [x * 0.3 - 9, y * 0.6],
        [x, y],
        [x * 0.5 + 10, y * 0.5 + 2],
      ]);
    stroke(c, k, pts('-30,46 0,40 30,46'), 7);
  },
  shui: (c, k) => {
    stroke(c, k, pts('-46,20 -30,-14 -4,-32 20,-22 24,-4 10,4 2,-6'), 12, [0.4, 0.3]);
    stroke(c, k, pts('-40,36 -10,22 14,32 46,22'), 9);
  },
  tong: (c, k) => {
    stroke(c, k, arc(0, 0, 36, -1.2, 4.7), 14, [0.1, 0.6]);
    disc(c, k, 0, 0, 8);
  },
  tu: (c, k) => {
    for (const [x, y, w] of rows('-26,6,20 26,6,20 0,-30,26'))
      shape(
        c,
        k,
        [
          [x - w, 36],
          [x, y - 6],
          [x + w, 36],
        ],
        true,
      );
    stroke(c, [112, 76, 40], pts('-11,2 0,-22 11,2'), 5);
  },
  xing: (c, k) => {
    const stars: Point[] = pts('-44,-26 -24,-34 -6,-22 8,-4 6,22 34,34 42,8');
    brush(c, stars, { width: 3.4, color: k, taper: [0, 0] });
    for (const [x, y] of stars)
      shape(
        c,
        k,
        [
          [x, y - 11],
          [x + 3, y - 3],
          [x + 11, y],
          [x + 3, y + 3],
          [x, y + 11],
          [x - 3, y + 3],
          [x - 11, y],
          [x - 3, y - 3],
        ],
        true,
      );
  },
  xue: (c, k) => {
    shape(c, k, pts('34,-48 40,-42 -20,32 -32,40 -28,26'), true);
    stroke(
      c,
      k,
      [
        [-34, 18],
        [-12, 40],
      ],
      7,
    );
    if (k === pale) shape(c, [232, 64, 58], drop(18, 18, 15));
  },
  yin: (c, k) => {
    shape(c, k, pts('-42,26 28,-26 38,-14 -32,40'), true);
    for (const s of [3, 9])
      stroke(
        c,
        [120, 56, 92],
        [
          [-34 + s, 30 + s * 0.1],
          [30 + s * 0.6, -18 + s * 0.6],
        ],
        2,
      );
    for (const r of [14, 26]) stroke(c, k, arc(-10, -10, r, 3.3, 5), 6);
  },
  ying: (c, k) => {
    disc(c, k, -12, -32, 10);
    shape(c, k, pts('-12,-22 2,-14 4,34 -28,34 -26,-14'));
    c.globalAlpha = 0.45;
    shape(c, k, pts('4,34 -28,34 14,48 46,44 38,30'));
    c.globalAlpha = 1;
  },
};

/** A weapon in its own sweep of light. */
const combatArt = (weapon: string): Draw =>
  icon(c => {
    for (const [width, color, alpha] of [
      [26, [255, 236, 176], 0.55],
      [13, [255, 252, 232], 0.95],
    ] as [number, Rgb, number][]) {
      brush(c, arc(-6, 10, 42, 2.6, 6.1), { width, color, alpha, taper: [0.6, 0.15] });
    }
    at(c, 2, 2, 78, weapons[weapon], 0.78);
  });

const paperWhite: Rgb = [250, 240, 212];

/** An open book with the weapon drawn across both pages. */
const weaponRecipe = (weapon: string): Draw =>
  icon(c => {
    part(
      c,
      own => {
        shape(own, [108, 62, 44], pts('-48,-28 0,-22 48,-28 48,36 0,42 -48,36'), true);
        for (const side of [-1, 1]) {
          shape(own, paperWhite, [
            [0, -22],
            [side * 22, -32],
            [side * 44, -30],
            [side * 44, 30],
            [side * 22, 28],
            [0, 36],
          ]);
          for (const y of [-18, -8, 12, 22])
            brush(
              own,
              [
                [side * 10, y],
                [side * 38, y - 3],
              ],
              { width: 1.8, color: ink, alpha: 0.4 },
            );
        }
        own.fillStyle = css(darker(paperWhite, 0.4));
        own.fillRect(-1, -22, 2, 58);
      },
      { lit: false, outline: 3.4, grain: 0.6 },
    );
    at(c, 0, 0, 74, weapons[weapon], 0.78);
  });

/** A scroll, half unrolled, with the sign of its talisman. */
const talismanRecipe = (sign: Sign): Draw =>
  icon(c => {
    part(
      c,
      own => {
        shape(own, [240, 208, 120], pts('-30,-34 32,-34 32,34 -30,34'), true);
        own.strokeStyle = css(cinnabar, 0.7);
        own.lineWidth = 1.6;
        own.strokeRect(-25, -28, 50, 55);
        at(own, 0, -1, 48, k => sign(k, cinnabar));
      },
      { lit: false, outline: 3.2, grain: 0.6 },
    );
    for (const [y, high] of [
      [-38, 11],
      [37, 18],
    ]) {
      part(
        c,
        own => {
          own.fillStyle = css(y < 0 ? wood : [222, 186, 104]);
          own.beginPath();
          own.roundRect(-38, y - high / 2, 76, high, high / 2);
          own.fill();
          own.fillStyle = css(gold);
          own.fillRect(-43, y - 4, 7, 8);
          own.fillRect(36, y - 4, 7, 8);
        },
        look,
      );
    }
  });

const pillRecipe: Draw = icon(c => {
  glow(c, 0, 0, 50, [255, 240, 200], 0.6);
  part(
    c,
    own => {
      for (let i = 0; i < 7; i++) {
        own.fillStyle = css(i % 2 ? [196, 164, 92] : [212, 182, 110]);
        own.fillRect(-43 + i * 12.4, -42 + (i % 2), 11.6, 84);
      }
      own.fillStyle = css(cinnabar);
      for (const y of [-30, 28]) own.fillRect(-44, y, 88, 3.4);
      own.fillStyle = css(ink, 0.6);
      for (let i = 0; i < 7; i += 6) for (let y = -22; y < 22; y += 8) own.fillRect(-40 + i * 12.4, y, 4, 5);
    },
    look,
  );
  part(c, own => disc(own, [196, 60, 44], 0, 4, 15), { ...look, depth: 12 });
  part(
    c,
    own => {
      for (const side of [-1, 1])
        shape(
          own,
          [78, 136, 74],
          [
            [0, -12],
            [side * 10, -26],
            [side * 26, -24],
            [side * 16, -12],
          ],
        );
    },
    look,
  );
});

const weaponFiles = { chui: 'hammer', dao: 'saber', gun: 'staff', jian: 'sword', qiang: 'spear' };

export const draw: Record<string, Draw> = {
  scripture_icon_danfang: pillRecipe,
  ...Object.fromEntries(Object.entries(roots).map(([name, sign]) => [`${name}_gongfa`, root(sign)])),
  ...Object.fromEntries(
    Object.entries(talismanSigns).map(([name, sign]) => [`fupu_${name}`, talismanRecipe(sign)]),
  ),
  ...Object.fromEntries(
    Object.entries(weaponFiles).flatMap(([file, weapon]) => [
      [`${file}_shentong`, combatArt(weapon)],
      [`${file}qipu`, weaponRecipe(weapon)],
    ]),
  ),
};
