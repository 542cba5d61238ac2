import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, type Point, pts, rows } from '../ink/brush';
import { at, crystal, disc, flame, shape } from '../ink/emblems';
import { seeded } from '../ink/noise';
import { css, darker, ink, lighter, type Rgb } from '../ink/palette';
import { glow, type PartStyle, part } from '../ink/texture';

// Ores are mostly seen 20 to 60 units wide: each has an outline and a colour that no other has.

type Ctx = SKRSContext2D;
const LINE = 5;
const rock: PartStyle = { depth: 16, rough: 0.6, scale: 17, outline: LINE, grain: 0.4 };
const smoothBody: PartStyle = { depth: 18, rough: 0.04, outline: LINE, grain: 0.2 };

const icon =
  (paint: (ctx: Ctx) => void): Draw =>
  (ctx, { width }) =>
    at(ctx, width / 2, width / 2, width * 0.9, paint);

const lump = (
  ctx: Ctx,
  color: Rgb,
  outline: readonly Point[],
  more?: (ctx: Ctx) => void,
  style: PartStyle = rock,
): void =>
  part(
    ctx,
    c => {
      shape(c, color, outline, true);
      c.globalCompositeOperation = 'source-atop';
      more?.(c);
    },
    style,
  );

const veins = (color: Rgb, width: number, lines: readonly (readonly Point[])[]) => (c: Ctx) => {
  for (const line of lines) brush(c, line, { width, color, taper: [0.1, 0.4], rough: 0.6 });
};

const broad: Point[] = pts('-46,16 -40,-14 -20,-32 6,-38 30,-27 45,-4 44,24 22,38 -24,38');
const tall: Point[] = pts('-32,40 -38,8 -24,-34 -4,-46 20,-40 36,-8 34,38');
const wedge: Point[] = pts('-48,32 -34,2 -12,-12 4,-44 26,-30 48,14 42,34');
const flatLobes: Point[] = pts('-49,22 -46,-4 -30,-16 -14,-8 0,-26 20,-24 28,-8 46,-6 49,22 26,34 -28,34');
const squareRock: Point[] = pts('-40,36 -42,-22 -26,-38 24,-40 42,-24 40,34 0,42');
const diamondRock: Point[] = pts('0,-48 26,-26 46,4 24,32 0,46 -26,30 -46,2 -24,-28');

/** A cube with its three seen faces. */
const cube = (ctx: Ctx, x: number, y: number, size: number, color: Rgb): void => {
  const w = size * 0.87;
  const h = size / 2;
  part(
    ctx,
    c => {
      shape(
        c,
        lighter(color, 0.45),
        [
          [x, y - size],
          [x + w, y - h],
          [x, y],
          [x - w, y - h],
        ],
        true,
      );
      shape(
        c,
        lighter(color, 0.08),
        [
          [x - w, y - h],
          [x, y],
          [x, y + size],
          [x - w, y + h],
        ],
        true,
      );
      shape(
        c,
        darker(color, 0.35),
        [
          [x + w, y - h],
          [x, y],
          [x, y + size],
          [x + w, y + h],
        ],
        true,
      );
    },
    { lit: false, outline: LINE * 0.8, grain: 0.5 },
  );
};

const cluster = (
  ctx: Ctx,
  color: Rgb,
  points: readonly (readonly [x: number, y: number, width: number, height: number, turn: number])[],
): void => {
  for (const [x, y, width, height, turn] of points) crystal(ctx, color, { x, y, width, height, turn });
};

/** A heap of sand with grains that catch the light. */
const heap = (ctx: Ctx, color: Rgb, grains: readonly Rgb[], size: number): void => {
  part(
    ctx,
    c => {
      shape(c, color, pts('-47,36 -32,14 -14,-10 0,-22 15,-8 34,16 47,36 0,42'));
      c.globalCompositeOperation = 'source-atop';
      const random = seeded(`sand ${color}`);
      for (let i = 0; i < 190; i++)
        disc(
          c,
          grains[i % grains.length],
          (random() - 0.5) * 92,
          -20 + random() * 62,
          size * (0.4 + random() * 0.7),
        );
    },
    { ...rock, rough: 0.3, scale: 8 },
  );
};

const star = (ctx: Ctx, x: number, y: number, size: number, color: Rgb = [255, 255, 248]): void => {
  shape(
    ctx,
    color,
    [
      [x, y - size],
      [x + size * 0.2, y - size * 0.2],
      [x + size, y],
      [x + size * 0.2, y + size * 0.2],
      [x, y + size],
      [x - size * 0.2, y + size * 0.2],
      [x - size, y],
      [x - size * 0.2, y - size * 0.2],
    ],
    true,
  );
};

const cloudCrystal = (ctx: Ctx) => {
  glow(ctx, 0, -8, 54, [170, 220, 255], 0.8);
  crystal(ctx, [64, 160, 232], { width: 40, height: 88, y: -5 });
  part(
    ctx,
    c => {
      for (const [x, y, r] of rows('-30,30,14 -8,34,15 16,32,16 35,34,11'))
        disc(c, [238, 248, 255], x, y, r, r * 0.78);
    },
    { ...smoothBody, depth: 8, outline: 4 },
  );
};

const geode = (ctx: Ctx) => {
  lump(ctx, [178, 132, 70], squareRock);
  part(
    ctx,
    c => {
      shape(c, [236, 156, 36], pts('-22,18 -24,-12 -4,-26 20,-16 24,14 2,26'));
      shape(c, [255, 218, 120], pts('-12,8 -10,-10 4,-14 10,4 0,14'));
    },
    { ...smoothBody, outline: 3 },
  );
  star(ctx, -9, -11, 8);
};

const cutJade = (ctx: Ctx) => {
  lump(ctx, [122, 80, 50], pts('-47,10 -38,-24 -8,-40 28,-34 47,-8 42,24 8,38 -30,34'));
  part(
    ctx,
    c => {
      shape(c, [238, 232, 196], pts('-34,8 -22,-22 14,-28 36,-6 26,22 -12,28'));
      shape(c, [46, 148, 92], pts('-29,7 -19,-18 13,-23 30,-5 22,17 -11,23'));
    },
    { ...smoothBody, depth: 9, outline: 2.5 },
  );
  brush(ctx, pts('-16,8 -2,-6 18,-10'), { width: 5, color: [166, 226, 176], taper: [0.4, 0.6] });
};

const earthSoul = (ctx: Ctx) => {
  glow(ctx, 0, -10, 50, [244, 190, 90], 0.8);
  part(ctx, c => disc(c, [226, 160, 52], 0, -13, 24), smoothBody);
  disc(ctx, [255, 232, 160], -8, -21, 6);
  for (const side of [-1, 1]) {
    lump(
      ctx,
      [128, 94, 62],
      [
        [side * 4, 42],
        [side * 34, 32],
        [side * 48, 2],
        [side * 40, -34],
        [side * 32, -2],
        [side * 12, 16],
      ],
    );
  }
  lump(ctx, [148, 112, 74], pts('-20,38 -9,10 0,3 9,10 20,38 0,45'));
};

const moonJade = (ctx: Ctx) => {
  glow(ctx, 0, 0, 56, [130, 186, 255], 1);
  part(
    ctx,
    c => {
      c.beginPath();
      c.arc(0, 0, 42, Math.PI * 0.32, Math.PI * 1.68);
      c.quadraticCurveTo(-22, -2, 22, 35);
      c.closePath();
      c.fillStyle = css([226, 238, 252]);
      c.fill();
    },
    { ...smoothBody, depth: 14 },
  );
  star(ctx, 18, -4, 8);
};

const chaosStone = (ctx: Ctx) => {
  glow(ctx, 0, 0, 54, [198, 170, 240], 0.7);
  part(
    ctx,
    c => {
      disc(c, [122, 108, 142], 0, 0, 41);
      c.globalCompositeOperation = 'source-atop';
      for (let i = 0; i < 3; i++) {
        const spiral = Array.from({ length: 12 }, (_, n): Point => {
          const a = (i / 3) * Math.PI * 2 + n * 0.34;
          return [Math.cos(a) * (44 - n * 3.6), Math.sin(a) * (44 - n * 3.6)];
        });
        brush(c, spiral, { width: 11, color: i ? [70, 58, 92] : [186, 172, 206], taper: [0, 0.7] });
      }
    },
    { ...rock, rough: 0.25 },
  );
  brush(ctx, pts('-12,-46 4,-16 -7,6 10,46'), {
    width: 9,
    color: [255, 252, 226],
    taper: [0.3, 0.3],
    rough: 0.5,
  });
};

const purest = (ctx: Ctx) => {
  const [top, low]: Point[] = [
    [0, -48],
    [0, 48],
  ];
  const rainbow: Rgb[] = rows('255,190,196 255,234,170 186,244,200 176,220,255 222,196,255');
  glow(ctx, 0, 0, 56, [255, 255, 255], 0.9);
  part(
    ctx,
    c => {
      const girdle = [-38, -18, 2, 20, 38];
      for (let i = 0; i < 4; i++) {
        shape(c, rainbow[i], [top, [girdle[i], -6], [girdle[i + 1], -6]], true);
        shape(
          c,
          lighter(rainbow[i + 1], i % 2 ? 0.75 : 0.35),
          [low, [girdle[i], -6], [girdle[i + 1], -6]],
          true,
        );
      }
      shape(c, [255, 255, 255], pts('-18,-6 2,-6 0,-48'), true);
    },
    { lit: false, outline: LINE * 0.8, grain: 0.2 },
  );
};

const goldDrop = (ctx: Ctx) => {
  glow(ctx, 0, 4, 50, [255, 216, 110], 0.8);
  const ring = (from: number, to: number) => {
    for (const [width, color] of [
      [9, ink],
      [5, [255, 232, 150]],
    ] as const) {
      ctx.strokeStyle = css(color);
      ctx.lineWidth = width;
      ctx.beginPath();
      ctx.ellipse(0, 10, 46, 15, -0.25, from, to);
      ctx.stroke();
    }
  };
  ring(Math.PI, Math.PI * 2);
  part(
    ctx,
    c => shape(c, [240, 176, 34], pts('0,-46 9,-22 25,2 23,26 0,37 -23,26 -25,2 -9,-22')),
    smoothBody,
  );
  disc(ctx, [255, 248, 204], -9, 4, 4.5, 9);
  ring(0, Math.PI);
};

export const draw: Record<string, Draw> = {
  AzureCelestialCrystal: icon(cloudCrystal),
  'Cinnabar Ore': icon(c => {
    lump(c, [214, 200, 178], pts('-47,38 -42,12 -14,2 16,4 44,14 46,38'));
    cluster(c, [216, 46, 32], rows('-20,-2,22,50,-0.4 22,0,22,46,0.42 0,-12,26,66,0'));
  }),
  'Copper Ore': icon(c =>
    lump(
      c,
      [196, 112, 58],
      broad,
      veins([92, 168, 138], 13, [
        pts('-30,-20 -14,-14 -10,2'),
        pts('12,10 30,6 40,18'),
        [
          [-24, 26],
          [-8, 30],
        ],
      ]),
    ),
  ),
  'Cuprite Ore': icon(c => {
    glow(c, 0, 0, 54, [255, 110, 70], 0.6);
    cluster(
      c,
      [150, 26, 30],
      rows('-28,12,20,52,-1.0 28,12,20,52,1.0 -15,-6,22,62,-0.45 15,-6,22,62,0.45 0,-2,24,78,0'),
    );
  }),
  'Dark Iron Ore': icon(c => {
    glow(c, 0, 0, 56, [150, 90, 230], 0.7);
    lump(
      c,
      [44, 40, 54],
      pts('-40,40 -47,4 -26,-18 -20,-46 8,-30 30,-42 47,-6 38,20 42,38'),
      veins([160, 112, 236], 5, [
        pts('-20,-44 -14,-14 -38,6'),
        pts('30,-40 18,-8 40,18'),
        [
          [18, -8],
          [-2, 22],
        ],
      ]),
      { ...rock, rough: 0.25, lightColor: [190, 160, 246] },
    );
  }),
  DivineFireSand: icon(c => {
    flame(c, -22, 18, 42);
    flame(c, 23, 18, 38);
    flame(c, 0, 0, 48);
    heap(c, [200, 62, 28], rows('255,204,84 240,120,40 150,30,22'), 3);
  }),
  'Earth Marrow Crystal': icon(geode),
  'Flame Crystal': icon(c => {
    glow(c, 0, 0, 54, [255, 160, 60], 0.7);
    cluster(c, [246, 128, 28], rows('-21,8,24,60,-0.35 22,10,24,56,0.4 0,-4,30,84,0'));
    flame(c, 0, 26, 40, [255, 196, 70], [255, 250, 200]);
  }),
  'Frost Crystal': icon(c => {
    glow(c, 0, 4, 56, [206, 236, 255], 1);
    cluster(
      c,
      [164, 212, 240],
      rows('-32,14,15,48,-1.05 32,14,15,48,1.05 -19,-4,15,66,-0.5 19,-4,15,66,0.5 0,-6,17,86,0'),
    );
  }),
  'Gold Ore': icon(c =>
    lump(
      c,
      [240, 236, 222],
      wedge,
      veins([236, 176, 30], 10, [
        pts('-40,26 -16,8 0,12 12,-20 6,-40'),
        pts('0,12 20,20 42,16'),
        [
          [-16, 8],
          [-10, 30],
        ],
      ]),
    ),
  ),
  'Iron Ore': icon(c =>
    lump(
      c,
      [92, 92, 98],
      tall,
      veins([168, 74, 46], 9, [
        pts('-30,-16 -8,-6 2,12 28,16'),
        [
          [-8, -6],
          [4, -36],
        ],
        [
          [-24, 28],
          [0, 32],
        ],
      ]),
    ),
  ),
  'Jade Ore': icon(cutJade),
  KunyuanEarthSoul: icon(earthSoul),
  'Lead Ore': icon(c => {
    for (const [x, y, s] of rows('-20,12,23 22,14,21 0,-16,22')) cube(c, x, y, s, [112, 126, 146]);
  }),
  'Mithril Ore': icon(c => {
    glow(c, 0, 0, 56, [200, 226, 255], 0.8);
    lump(
      c,
      [184, 206, 228],
      pts('-44,18 -34,-16 -10,-22 2,-42 26,-32 28,-10 46,4 36,32 0,38 -26,36'),
      undefined,
      { ...smoothBody, depth: 22, strength: 1.5, rough: 0.12 },
    );
    star(c, -14, -4, 17);
    star(c, 22, -18, 10);
  }),
  MoonSoulJade: icon(moonJade),
  Obsidian: icon(c => {
    lump(
      c,
      [38, 36, 44],
      pts('-30,42 -18,-8 10,-49 24,-16 34,30 8,46'),
      own => {
        shape(own, [98, 98, 116], pts('8,-46 -8,4 -22,36 -14,2'), true);
        for (const r of [14, 24, 34]) {
          own.strokeStyle = css([128, 130, 150], 0.8);
          own.lineWidth = 2.4;
          own.beginPath();
          own.arc(36, 34, r, Math.PI * 0.95, Math.PI * 1.5);
          own.stroke();
        }
      },
      { ...smoothBody, strength: 0.6 },
    );
    star(c, 0, -20, 8);
  }),
  'Orichalcum Ore': icon(c => {
    glow(c, 0, 0, 54, [255, 220, 110], 0.7);
    for (const [x, y, s] of rows('-26,-8,15 26,-10,14 -18,18,18 19,20,17 0,-14,21'))
      cube(c, x, y, s, [244, 184, 38]);
    star(c, -5, -24, 10);
  }),
  PrimordialChaosStone: icon(chaosStone),
  'Quartz Ore': icon(c =>
    cluster(c, [226, 230, 228], rows('-24,6,24,62,-0.25 25,12,22,50,0.28 0,-2,28,90,0.04')),
  ),
  'Silver Ore': icon(c => {
    lump(c, [126, 122, 120], pts('-46,38 -44,8 -22,-12 12,-14 40,4 47,36 0,44'));
    for (const line of [
      pts('-28,20 -34,-16 -14,-34 -22,-46'),
      pts('-4,26 2,-10 -8,-30 6,-48'),
      pts('24,22 16,-12 34,-28 26,-44'),
    ] as Point[][]) {
      brush(c, line, { width: 13, color: ink, taper: [0.1, 0.2] });
      brush(c, line, { width: 7.5, color: [232, 236, 240], taper: [0.1, 0.2] });
    }
  }),
  'Spirit Iron Ore': icon(c => {
    glow(c, 0, 0, 56, [90, 230, 240], 0.7);
    lump(
      c,
      [62, 70, 80],
      diamondRock,
      veins([110, 244, 250], 8, [
        pts('0,-44 -6,-16 8,4 -4,42'),
        [
          [-6, -16],
          [-38, -2],
        ],
        [
          [8, 4],
          [42, 2],
        ],
      ]),
    );
  }),
  'Spirit Jade': icon(c => {
    glow(c, 0, 0, 56, [170, 244, 196], 1);
    part(
      c,
      own => shape(own, [158, 216, 176], pts('-36,10 -28,-24 2,-36 32,-20 37,12 14,32 -20,31')),
      smoothBody,
    );
    brush(c, pts('-22,-8 -10,-22 8,-25'), { width: 7, color: [246, 255, 246], taper: [0.3, 0.5] });
  }),
  StarSand: icon(c => {
    heap(c, [40, 54, 116], rows('70,92,170 26,34,84'), 3);
    for (const [x, y, s] of rows('-18,12,9 12,2,11 26,24,7 -30,30,6 2,28,8 0,-34,9 -24,-22,7 26,-20,7'))
      star(c, x, y, s, [255, 246, 190]);
  }),
  TaisuImmortalCrystal: icon(purest),
  TaiyiGoldEssence: icon(goldDrop),
  'Tin Ore': icon(c => {
    for (const [x, y, w, h, turn] of rows('-22,10,26,58,-0.42 24,14,26,50,0.5 2,-2,30,80,0.1')) {
      at(
        c,
        x,
        y,
        100,
        block => {
          part(
            block,
            own => {
              for (const [left, wide, color] of [
                [-0.5, 0.36, [228, 226, 216]],
                [-0.14, 0.36, [196, 194, 184]],
                [0.22, 0.28, [156, 154, 146]],
              ] as [number, number, Rgb][]) {
                own.fillStyle = css(color);
                own.fillRect(left * w, -h / 2, wide * w, h);
              }
            },
            { lit: false, outline: LINE * 0.8, grain: 0.6 },
          );
        },
        turn,
      );
    }
  }),
  'Zinc Ore': icon(c =>
    lump(
      c,
      [86, 66, 54],
      flatLobes,
      veins([136, 180, 214], 6, [
        [
          [-38, 2],
          [-22, 4],
        ],
        [
          [0, -16],
          [16, -14],
        ],
        [
          [30, 4],
          [42, 6],
        ],
        [
          [-14, 18],
          [10, 22],
        ],
      ]),
    ),
  ),
};
