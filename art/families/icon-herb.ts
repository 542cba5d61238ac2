import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, type Point, pts, rows } from '../ink/brush';
import { at, disc, flame, shape } from '../ink/emblems';
import { css, darker, ink, lighter, type Rgb } from '../ink/palette';
import { glow, type PartStyle, part } from '../ink/texture';

// Herbs are mostly seen 20 to 60 units wide: each has an outline and a colour that no other has.

type Ctx = SKRSContext2D;
const body: PartStyle = { depth: 9, rough: 0.12, outline: 4.4, grain: 0.3 };

const icon =
  (paint: (ctx: Ctx) => void): Draw =>
  (ctx, { width }) =>
    at(ctx, width / 2, width / 2, width * 0.9, paint);

/** A leaf from its foot to its tip, with a vein; `bulge` is its half width. */
const leaf = (c: Ctx, [ax, ay]: Point, [bx, by]: Point, bulge: number, color: Rgb, bend = 0): void => {
  const length = Math.hypot(bx - ax, by - ay);
  const [nx, ny] = [-(by - ay) / length, (bx - ax) / length];
  const along = (t: number, side: number): Point => [
    ax + (bx - ax) * t + nx * (side + bend * Math.sin(t * Math.PI)),
    ay + (by - ay) * t + ny * (side + bend * Math.sin(t * Math.PI)),
  ];
  shape(c, color, [
    along(0, 0),
    along(0.28, bulge * 0.85),
    along(0.55, bulge),
    along(0.82, bulge * 0.5),
    along(1, 0),
    along(0.82, -bulge * 0.5),
    along(0.55, -bulge),
    along(0.28, -bulge * 0.85),
  ]);
  brush(c, [along(0.05, 0), along(0.5, 0), along(0.9, 0)], {
    width: Math.max(1.6, bulge * 0.22),
    color: lighter(color, 0.5),
    taper: [0.1, 0.6],
  });
};

const stalk = (c: Ctx, line: readonly Point[], width: number, color: Rgb): void =>
  brush(c, line, { width, color, taper: [0, 0.25], rough: 0.15 });

/** Blades of grass that fan out from one foot. */
const blades = (ctx: Ctx, color: Rgb, tips: readonly Point[], width: number, bow = 8): void =>
  part(
    ctx,
    c => {
      for (const [x, y] of tips) {
        const side = Math.sign(x) || 1;
        stalk(
          c,
          [
            [x * 0.1, 44],
            [x * 0.42 - side * bow * 0.3, (44 + y) / 2],
            [x, y],
          ],
          width,
          color,
        );
      }
      c.globalCompositeOperation = 'source-atop';
      for (const [x, y] of tips)
        brush(
          c,
          [
            [x * 0.1, 40],
            [x * 0.4, (44 + y) / 2],
            [x * 0.95, y + 4],
          ],
          { width: width * 0.25, color: lighter(color, 0.55), taper: [0.2, 0.6] },
        );
    },
    body,
  );

/** A lotus: outer petals first, the heart last. */
const lotus = (ctx: Ctx, color: Rgb, heart: Rgb, y = 8, size = 1): void => {
  const petals: [Point, number][] = [
    [[-47, -4], 10],
    [[47, -4], 10],
    [[-33, -28], 12],
    [[33, -28], 12],
    [[-15, -40], 12],
    [[15, -40], 12],
    [[0, -44], 13],
  ];
  for (const [[x, py], bulge] of petals)
    part(
      ctx,
      c =>
        leaf(
          c,
          [x * 0.1, y + 20 * size],
          [x * size, y + py * size + 4],
          bulge * size,
          lighter(color, Math.abs(x) < 20 ? 0.3 : 0),
        ),
      { ...body, outline: 3 },
    );
  part(ctx, c => disc(c, heart, 0, y + 8 * size, 10 * size, 7 * size), { ...body, outline: 2.6 });
};

/** A forked root like a little man, leaves or berries on its head. */
const ginseng = (ctx: Ctx, color: Rgb, head: (c: Ctx) => void): void => {
  part(
    ctx,
    c => {
      const limb = (line: Point[], width: number) =>
        brush(c, line, { width, color, taper: [0, 0.75], rough: 0.3 });
      limb(pts('0,-14 -4,10 -12,28 -16,49'), 22);
      limb(pts('2,-14 6,10 14,28 20,48'), 21);
      limb(pts('-3,-8 -20,0 -34,14'), 13);
      limb(pts('3,-8 20,-3 37,6'), 13);
      disc(c, color, 0, -15, 13, 11);
      c.globalCompositeOperation = 'source-atop';
      for (let y = -18; y < 34; y += 8)
        brush(
          c,
          [
            [-12, y],
            [0, y + 2],
            [10, y],
          ],
          { width: 1.6, color: darker(color, 0.5), taper: [0.3, 0.5] },
        );
    },
    body,
  );
  part(ctx, head, { ...body, depth: 6, outline: 3.4 });
};

/** The kidney-shaped cap of a reishi, with its rings. */
const cap = (ctx: Ctx, x: number, y: number, size: number, color: Rgb, rim: Rgb): void =>
  part(
    ctx,
    c => {
      shape(c, rim, [
        [x - size, y],
        [x - size * 0.72, y - size * 0.52],
        [x, y - size * 0.7],
        [x + size * 0.72, y - size * 0.52],
        [x + size, y],
        [x + size * 0.5, y + size * 0.3],
        [x, y + size * 0.16],
        [x - size * 0.5, y + size * 0.3],
      ]);
      shape(c, color, [
        [x - size * 0.78, y - size * 0.06],
        [x - size * 0.55, y - size * 0.4],
        [x, y - size * 0.55],
        [x + size * 0.55, y - size * 0.4],
        [x + size * 0.78, y - size * 0.06],
        [x, y + size * 0.06],
      ]);
      brush(
        c,
        [
          [x - size * 0.5, y - size * 0.14],
          [x, y - size * 0.32],
          [x + size * 0.5, y - size * 0.14],
        ],
        { width: size * 0.1, color: lighter(color, 0.4), taper: [0.3, 0.3] },
      );
    },
    { ...body, outline: 3.6 },
  );

const flower = (
  ctx: Ctx,
  x: number,
  y: number,
  size: number,
  petals: number,
  color: Rgb,
  heart: Rgb,
): void => {
  part(
    ctx,
    c => {
      for (let i = 0; i < petals; i++) {
        const a = (i / petals) * Math.PI * 2 - Math.PI / 2;
        leaf(c, [x, y], [x + Math.cos(a) * size, y + Math.sin(a) * size], size * 0.34, color);
      }
    },
    { ...body, outline: 3.4 },
  );
  part(ctx, c => disc(c, heart, x, y, size * 0.24), { ...body, outline: 1.8, depth: 4 });
};

const berries = (c: Ctx, color: Rgb, at: readonly Point[], size: number): void => {
  for (const [x, y] of at) {
    disc(c, color, x, y, size);
    disc(c, lighter(color, 0.7), x - size * 0.3, y - size * 0.35, size * 0.28);
  }
};

const green: Rgb = [84, 142, 72];

const moss = (ctx: Ctx) => {
  glow(ctx, 0, 0, 54, [120, 200, 250], 0.6);
  part(ctx, c => shape(c, [128, 124, 128], pts('-44,4 40,2 30,20 12,30 2,47 -12,28 -32,22'), true), {
    ...body,
    rough: 0.6,
    depth: 14,
  });
  part(
    ctx,
    c => {
      for (const [x, y, r] of rows('-34,0,13 -16,-10,16 6,-14,18 28,-4,15 42,4,8 -22,8,10 14,6,12'))
        disc(c, [38, 142, 208], x, y, r);
    },
    { ...body, rough: 0.9, scale: 7 },
  );
};

const scaledVine = (ctx: Ctx) => {
  const vine: Point[] = pts('-26,48 -34,22 -6,12 24,2 22,-20 -8,-22 -20,-36 0,-48');
  part(
    ctx,
    c => {
      brush(c, vine, { width: 19, color: [172, 34, 32], taper: [0, 0.5] });
      c.globalCompositeOperation = 'source-atop';
      for (let i = 0; i < 60; i++) {
        c.strokeStyle = css([98, 16, 20]);
        c.lineWidth = 1.8;
        c.beginPath();
        c.arc(-40 + (i % 10) * 8.6, -44 + Math.floor(i / 10) * 17 + (i % 2) * 8, 5.4, 0.2, 2.9);
        c.stroke();
      }
    },
    body,
  );
  part(
    ctx,
    c => {
      leaf(c, [20, -6], [46, -20], 8, [86, 108, 58]);
      leaf(c, [-30, 26], [-49, 6], 8, [86, 108, 58]);
      shape(c, [216, 36, 32], pts('30,16 37,30 30,39 23,30'));
    },
    { ...body, outline: 3.4 },
  );
};

const coiled = (ctx: Ctx) => {
  glow(ctx, 0, 0, 56, [196, 240, 232], 0.9);
  part(
    ctx,
    c => {
      // Nine half turns inwards, as a young fern is rolled up.
      const coil = Array.from({ length: 46 }, (_, i): Point => {
        const a = Math.PI * 0.5 + (i / 45) * Math.PI * 6.4;
        const r = 37 - i * 0.74;
        return [Math.cos(a) * r, -8 + Math.sin(a) * r];
      });
      brush(c, [[26, 49], [14, 38], ...coil], {
        width: 9,
        color: [222, 236, 214],
        taper: [0, 0.3],
        rough: 0.1,
      });
      leaf(c, [20, 46], [46, 34], 6, [150, 206, 182]);
    },
    { ...body, outline: 3 },
  );
};

const teaStrokes = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      stalk(c, pts('-4,48 2,16 -4,-18'), 7, [112, 86, 56]);
      for (const [ax, ay, bx, by] of rows('0,26,-40,14 1,16,38,2 -1,0,-34,-18 -3,-10,24,-30 -4,-16,-8,-49'))
        leaf(c, [ax, ay], [bx, by], 10, [44, 104, 62]);
    },
    body,
  );
  for (const line of [
    pts('20,30 36,20 46,32'),
    pts('-46,-30 -34,-42 -22,-34'),
    pts('30,-36 42,-46 49,-34'),
  ] as Point[][]) {
    brush(ctx, line, { width: 9, color: ink, taper: [0.3, 0.5] });
    brush(ctx, line, { width: 5.4, color: [255, 214, 96], taper: [0.3, 0.5] });
  }
};

const osmanthus = (ctx: Ctx) => {
  glow(ctx, 0, -6, 56, [226, 232, 255], 0.8);
  part(ctx, c => disc(c, [240, 240, 224], 6, -8, 38), { ...body, depth: 20 });
  part(
    ctx,
    c => {
      stalk(c, pts('-44,44 -16,18 10,2 34,-22'), 6, [98, 74, 50]);
      for (const [ax, ay, bx, by] of rows('-22,24,-42,6 -8,12,8,36 10,2,-4,-24 24,-10,46,6'))
        leaf(c, [ax, ay], [bx, by], 9, [52, 104, 66]);
      berries(c, [246, 178, 40], pts('-30,34 -14,14 -2,16 4,2 18,-4 22,-14 32,-16'), 5.6);
    },
    { ...body, outline: 3.4 },
  );
};

const tail = (ctx: Ctx) => {
  glow(ctx, 0, 0, 56, [255, 238, 214], 1);
  const colors: Rgb[] = rows('248,190,190 250,226,160 232,248,226 176,224,236 214,190,240');
  [-2, 2, -1, 1, 0].forEach(i => {
    part(
      ctx,
      c => {
        const tip: Point = [i * 22, -46 + Math.abs(i) * 9];
        stalk(c, [[0, 48], [i * 5, 10], tip], 8, [236, 244, 232]);
        leaf(c, [i * 14, -8 + Math.abs(i) * 4], [tip[0] * 1.04, tip[1] - 1], 10, colors[i + 2]);
        disc(c, [70, 130, 150], i * 19, -28 + Math.abs(i) * 7, 3.6);
      },
      { ...body, outline: 3 },
    );
  });
};

const iceInCrystal = (ctx: Ctx) => {
  glow(ctx, 0, 0, 56, [170, 214, 255], 0.7);
  part(ctx, c => shape(c, [196, 226, 246], pts('0,-50 38,-28 42,22 0,50 -42,22 -38,-28'), true), {
    ...body,
    lit: false,
  });
  lotus(ctx, [36, 66, 150], [180, 220, 255], 12, 0.7);
  ctx.strokeStyle = css([255, 255, 255], 0.9);
  ctx.lineWidth = 2.6;
  ctx.beginPath();
  for (const [x, y] of pts('-38,-28 0,-16 38,-28')) ctx.lineTo(x, y);
  ctx.stroke();
};

export const draw: Record<string, Draw> = {
  AzureCelestialMoss: icon(moss),
  BitterColdGrass: icon(c => {
    blades(c, [128, 152, 172], pts('-38,-18 38,-14 -20,-40 20,-42 0,-30'), 10, 2);
    for (const [x, y] of pts('-38,-18 38,-14 -20,-40 20,-42 0,-30')) disc(c, [248, 252, 255], x, y, 5.4);
  }),
  CrimsonFlameFlower: icon(c => {
    part(
      c,
      own => {
        stalk(own, pts('0,48 3,30 0,16'), 7, green);
        leaf(own, [1, 38], [-30, 24], 8, green);
        leaf(own, [1, 36], [32, 26], 8, green);
      },
      body,
    );
    for (const [x, turn] of pts('-17,-0.55 17,0.55 0,0'))
      at(
        c,
        x,
        18,
        100,
        own => part(own, o => flame(o, 0, 0, 62, [208, 34, 26], [255, 150, 60]), { ...body, outline: 3.6 }),
        turn,
      );
  }),
  DetoxGrass: icon(c => {
    part(
      c,
      own => {
        stalk(own, pts('0,48 0,10 0,-20'), 6, [62, 122, 112]);
        for (const [x, y, r] of rows('-26,20,17 27,16,17 -22,-14,16 22,-16,15'))
          disc(own, [70, 152, 140], x, y, r, r * 0.86);
      },
      body,
    );
    part(c, own => berries(own, [248, 210, 62], pts('0,-42 -10,-32 11,-32'), 7.6), { ...body, outline: 3.4 });
  }),
  DragonBloodVine: icon(scaledVine),
  EarthVeinGinseng: icon(c => {
    glow(c, 0, 10, 56, [255, 214, 110], 0.9);
    ginseng(c, [232, 174, 66], own => {
      for (const [x, y] of pts('-26,-40 0,-49 26,-40')) leaf(own, [0, -20], [x, y], 9, [102, 150, 62]);
    });
    brush(c, pts('0,-8 -5,14 -13,40'), { width: 4, color: [255, 250, 190], taper: [0.1, 0.5] });
    brush(c, pts('2,6 12,24 17,40'), { width: 4, color: [255, 250, 190], taper: [0.1, 0.5] });
  }),
  EnlightenmentTea: icon(teaStrokes),
  EssenceCondensingGrass: icon(c => {
    glow(c, 0, -16, 46, [130, 230, 255], 1);
    part(
      c,
      own => {
        leaf(own, [0, 48], [-38, -32], 9, [72, 146, 116], 12);
        leaf(own, [0, 48], [38, -32], 9, [72, 146, 116], -12);
        leaf(own, [0, 48], [0, 4], 9, [94, 168, 132]);
      },
      body,
    );
    part(c, own => disc(own, [120, 222, 246], 0, -20, 14), { ...body, outline: 3 });
    disc(c, [255, 255, 255], -5, -25, 4);
  }),
  FirePhoenixFruit: icon(c => {
    part(
      c,
      own => {
        for (const [x, y] of pts('-40,-34 -20,-46 20,-46 40,-34'))
          leaf(own, [0, -4], [x, y], 8, [238, 160, 44]);
      },
      body,
    );
    part(
      c,
      own => {
        disc(own, [206, 42, 28], 0, 16, 30, 28);
        disc(own, [248, 150, 48], -9, 6, 11, 9);
      },
      { ...body, depth: 18 },
    );
  }),
  FireVelvetFlower: icon(c => {
    part(
      c,
      own => {
        stalk(own, pts('0,49 -2,30 0,12'), 7, green);
        leaf(own, [0, 42], [28, 30], 8, green);
      },
      body,
    );
    part(
      c,
      own => {
        for (let i = 0; i < 46; i++) {
          const a = (i / 46) * Math.PI * 2;
          brush(
            own,
            [
              [0, -10],
              [Math.cos(a) * 20, -10 + Math.sin(a) * 20],
              [Math.cos(a + 0.1) * (34 + (i % 3) * 3), -10 + Math.sin(a + 0.1) * (34 + (i % 3) * 3)],
            ],
            { width: 5, color: i % 2 ? [240, 130, 36] : [252, 178, 84], taper: [0, 0.4] },
          );
        }
      },
      { ...body, rough: 0.5, scale: 6 },
    );
    disc(c, [150, 62, 26], 0, -10, 8);
  }),
  GoldenSunReishi: icon(c => {
    glow(c, 0, -12, 56, [255, 220, 110], 0.9);
    part(
      c,
      own => {
        for (let i = 0; i < 12; i++) {
          const a = (i / 12) * Math.PI * 2;
          shape(
            own,
            [250, 196, 62],
            [
              [Math.cos(a - 0.13) * 30, -12 + Math.sin(a - 0.13) * 30],
              [Math.cos(a) * 42, -12 + Math.sin(a) * 42],
              [Math.cos(a + 0.13) * 30, -12 + Math.sin(a + 0.13) * 30],
            ],
            true,
          );
        }
        stalk(own, pts('0,49 3,32 0,12'), 11, [176, 116, 42]);
      },
      { ...body, outline: 3 },
    );
    part(
      c,
      own => {
        for (const [r, color] of [
          [28, [232, 160, 34]],
          [21, [252, 204, 84]],
          [13, [232, 160, 34]],
          [6, [255, 240, 170]],
        ] as [number, Rgb][])
          disc(own, color, 0, -12, r);
      },
      { ...body, depth: 12 },
    );
  }),
  HeartClearingGrass: icon(c => {
    blades(c, [156, 200, 112], pts('-30,-28 -10,-46 12,-44 32,-22'), 7);
    part(
      c,
      own => {
        for (const [x, y] of pts('-30,-12 13,-24 31,-6'))
          shape(
            own,
            [170, 226, 250],
            [
              [x, y - 10],
              [x + 6, y + 2],
              [x, y + 8],
              [x - 6, y + 2],
            ],
          );
      },
      { ...body, outline: 2.6 },
    );
  }),
  HemostasisGrass: icon(c => {
    part(
      c,
      own => {
        stalk(own, pts('0,48 0,10 0,-30'), 8, [186, 48, 42]);
        for (const [ax, ay, bx, by] of rows('0,28,-40,16 0,24,40,12 0,4,-36,-16 0,0,36,-20 0,-18,0,-50')) {
          const color: Rgb = [62, 130, 56];
          leaf(own, [ax, ay], [bx, by], 9, color);
          for (const t of [0.3, 0.5, 0.7]) {
            const [x, y] = [ax + (bx - ax) * t, ay + (by - ay) * t];
            shape(
              own,
              color,
              [
                [x - 5, y - 8],
                [x + 5, y - 13 + t * 4],
                [x + 6, y + 8],
                [x - 4, y + 13 - t * 4],
              ],
              true,
            );
          }
        }
      },
      body,
    );
  }),
  IceHeartLotus: icon(c => lotus(c, [150, 206, 240], [255, 255, 255])),
  ImmortalPeach: icon(c => {
    glow(c, 0, 0, 56, [255, 214, 206], 0.8);
    part(
      c,
      own => {
        shape(own, [250, 206, 160], pts('0,-40 20,-30 39,-4 31,26 0,43 -31,26 -39,-4 -20,-30'));
        own.globalCompositeOperation = 'source-atop';
        glow(own, 14, -16, 44, [232, 68, 84], 1);
      },
      { ...body, depth: 20 },
    );
    brush(c, pts('0,-38 -9,-10 -2,20'), { width: 4.6, color: [196, 70, 76], taper: [0.1, 0.7] });
    part(
      c,
      own => {
        leaf(own, [0, -36], [-38, -42], 9, green);
        leaf(own, [0, -36], [36, -46], 9, green);
      },
      { ...body, outline: 3.4 },
    );
  }),
  MoonOsmanthus: icon(osmanthus),
  MoonlightGrass: icon(c => {
    glow(c, 0, 0, 54, [214, 226, 255], 0.9);
    part(
      c,
      own => {
        for (const [reach, top, width] of rows('-46,-46,13 -24,-38,12 -4,-26,10')) {
          brush(
            own,
            [
              [14, 47],
              [reach + 4, 20],
              [reach, -10],
              [(reach + 30) / 2, top],
              [30 + reach * 0.2, top + 2],
            ],
            { width, color: [208, 216, 234], taper: [0.2, 0.7] },
          );
        }
        own.globalCompositeOperation = 'source-atop';
        for (const reach of [-46, -24])
          brush(
            own,
            [
              [12, 44],
              [reach + 6, 20],
              [reach + 2, -10],
            ],
            { width: 3, color: [255, 255, 255], taper: [0.2, 0.5] },
          );
      },
      body,
    );
  }),
  MountainGinseng: icon(c =>
    ginseng(c, [206, 164, 112], own => {
      stalk(
        own,
        [
          [0, -20],
          [0, -34],
        ],
        5,
        green,
      );
      berries(own, [214, 38, 34], pts('-9,-38 9,-38 0,-44'), 8);
    }),
  ),
  NineLeafReishi: icon(c => {
    part(c, own => stalk(own, pts('0,49 -3,10 0,-30'), 11, [116, 76, 62]), body);
    for (const [x, y, size] of rows(
      '-25,30,19 25,30,19 0,24,18 -21,7,17 21,7,17 0,0,16 -14,-17,15 14,-17,15 0,-32,16',
    ))
      cap(c, x, y, size, [136, 74, 158], [232, 186, 84]);
  }),
  NineTurnSoulHerb: icon(coiled),
  PoisonHeartVine: icon(c => {
    part(c, own => stalk(own, pts('-30,49 14,28 -16,2 18,-22 0,-48'), 8, [74, 44, 88]), body);
    part(
      c,
      own => {
        for (const [x, y] of pts('28,16 -32,14 34,-30 -24,-28')) {
          shape(
            own,
            [104, 54, 130],
            [
              [x, y + 17],
              [x - 15, y + 1],
              [x - 13, y - 11],
              [x - 5, y - 12],
              [x, y - 5],
              [x + 5, y - 12],
              [x + 13, y - 11],
              [x + 15, y + 1],
            ],
          );
        }
        for (const [x, y] of [
          [28, 40],
          [-32, 40],
        ])
          shape(
            own,
            [130, 224, 60],
            [
              [x, y - 8],
              [x + 5, y + 2],
              [x, y + 7],
              [x - 5, y + 2],
            ],
          );
      },
      { ...body, outline: 3.4 },
    );
  }),
  ProfoundIceLotus: icon(iceInCrystal),
  RedSage: icon(c => {
    part(
      c,
      own => {
        for (const x of [-26, -10, 8, 25])
          brush(
            own,
            [
              [0, 2],
              [x * 0.6, 22],
              [x, 49],
            ],
            { width: 11, color: [186, 54, 38], taper: [0, 0.6], rough: 0.4 },
          );
        stalk(own, pts('0,6 2,-16 0,-34'), 6, green);
        leaf(own, [0, -2], [-34, -12], 9, green);
        leaf(own, [0, -4], [34, -16], 9, green);
      },
      body,
    );
    part(
      c,
      own => {
        for (const [x, y] of pts('0,-46 -8,-36 8,-36 -9,-25 9,-25')) disc(own, [138, 92, 196], x, y, 7, 6);
      },
      { ...body, outline: 3.4 },
    );
  }),
  RedSunGinseng: icon(c => {
    glow(c, 0, -30, 44, [255, 160, 70], 1);
    ginseng(c, [198, 50, 34], own => {
      disc(own, [255, 176, 52], 0, -36, 13);
      disc(own, [255, 236, 150], -3, -39, 6);
    });
  }),
  ReishiMushroom: icon(c => {
    part(c, own => stalk(own, pts('-8,48 4,26 0,0'), 14, [122, 62, 40]), body);
    cap(c, 0, -2, 46, [156, 56, 34], [226, 176, 112]);
  }),
  SeabuckthornGrass: icon(c => {
    part(
      c,
      own => {
        for (const [x, y] of pts('-34,-36 0,-48 34,-34')) {
          stalk(
            own,
            [
              [0, 48],
              [x * 0.5, 8],
              [x, y],
            ],
            6,
            [142, 136, 122],
          );
          for (const t of [0.35, 0.6, 0.85])
            shape(
              own,
              [142, 136, 122],
              [
                [x * t - 2, 48 + (y - 48) * t],
                [x * t + 14, 40 + (y - 48) * t],
                [x * t + 2, 54 + (y - 48) * t],
              ],
              true,
            );
        }
      },
      { ...body, outline: 3.4 },
    );
    part(c, own => berries(own, [248, 142, 28], pts('-25,-14 -15,4 4,-26 -4,-6 5,14 24,-14 15,6'), 7.6), {
      ...body,
      outline: 3,
    });
  }),
  SolomonSeal: icon(c => {
    part(
      c,
      own => {
        for (const [x, y, r] of rows('-36,34,11 -18,38,13 2,34,12 20,38,13 38,33,10'))
          disc(own, [226, 184, 92], x, y, r);
      },
      { ...body, depth: 12 },
    );
    part(
      c,
      own => {
        stalk(own, pts('-28,28 -18,-14 10,-36 46,-34'), 6, green);
        for (const [ax, ay, bx, by] of rows(
          '-22,0,-46,-18 -14,-16,-24,-44 2,-31,4,-8 18,-36,24,-12 32,-36,44,-14',
        ))
          leaf(own, [ax, ay], [bx, by], 8, [98, 152, 78]);
      },
      { ...body, outline: 3.6 },
    );
  }),
  SoulNourishingFlower: icon(c => {
    glow(c, 0, -10, 52, [226, 206, 255], 0.9);
    part(c, own => stalk(own, pts('4,49 -3,30 0,12'), 6, [112, 140, 118]), body);
    flower(c, 0, -2, 33, 6, [214, 190, 240], [255, 250, 226]);
    brush(c, pts('0,-10 -13,-26 6,-36 -3,-50'), { width: 8, color: [255, 255, 255], taper: [0.1, 0.8] });
  }),
  TranquilFlower: icon(c => {
    part(
      c,
      own => {
        stalk(own, pts('-8,48 -10,0 2,-36 26,-40'), 6, green);
        leaf(own, [-9, 36], [-38, 14], 9, green);
      },
      body,
    );
    for (const [x, y] of pts('28,-24 8,-12 -14,4')) {
      part(
        c,
        own =>
          shape(
            own,
            [178, 146, 214],
            [
              [x, y - 12],
              [x + 9, y - 4],
              [x + 14, y + 16],
              [x + 6, y + 12],
              [x, y + 18],
              [x - 6, y + 12],
              [x - 14, y + 16],
              [x - 9, y - 4],
            ],
          ),
        { ...body, outline: 3.6 },
      );
    }
  }),
  UndyingCelestialHerb: icon(tail),
  WaterHeartGrass: icon(c => {
    part(c, own => shape(own, [70, 154, 220], pts('0,8 22,28 16,45 0,50 -16,45 -22,28')), {
      ...body,
      depth: 14,
    });
    disc(c, [236, 250, 255], -8, 28, 4, 6);
    part(
      c,
      own => {
        stalk(
          own,
          [
            [0, 14],
            [0, -14],
          ],
          5,
          green,
        );
        for (const [x, y, turn] of rows('-25,-10,-0.6 25,-10,0.6 0,-28,0')) {
          at(
            own,
            x,
            y,
            100,
            heart => shape(heart, [92, 178, 118], pts('0,16 -16,-2 -13,-14 -4,-14 0,-7 4,-14 13,-14 16,-2')),
            turn,
          );
        }
      },
      { ...body, outline: 3.6 },
    );
  }),
  WaterSpiritLotus: icon(c => {
    for (const [rx, ry] of [
      [48, 12],
      [32, 7],
    ]) {
      c.strokeStyle = css([60, 140, 160], 0.9);
      c.lineWidth = 4;
      c.beginPath();
      c.ellipse(0, 36, rx, ry, 0, 0, 7);
      c.stroke();
    }
    lotus(c, [34, 152, 146], [250, 226, 130], 4, 0.92);
  }),
};
