import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, type Point } from '../ink/brush';
import { disc, shape } from '../ink/emblems';
import { seeded } from '../ink/noise';
import { css, darker, goldLight, jadeLight, lighter, type Rgb } from '../ink/palette';
import { glow, part } from '../ink/texture';

type Ctx = SKRSContext2D;
const body = { depth: 7, rough: 0.25, outline: 2.4, grain: 0.4 };

/** A plot seen from a corner: u runs to the lower right, v to the lower left, both from 0 to 1. */
const plot = (width: number, height: number) => {
  const [w, h] = [width * 0.46, height * 0.31];
  return (u: number, v: number, lift = 0): Point => [
    width / 2 + (u - v) * w,
    height * 0.24 + (u + v) * h - lift,
  ];
};

interface FieldLook {
  soil: Rgb;
  rim: Rgb;
  leaf: Rgb;
  flower?: Rgb;
  /** What the level adds, on the bare soil and between the herbs alike. */
  marks?: (ctx: Ctx, on: ReturnType<typeof plot>) => void;
  after?: (ctx: Ctx, on: ReturnType<typeof plot>) => void;
}

const corners: [number, number][] = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
];

const herb = (
  ctx: Ctx,
  [x, y]: Point,
  size: number,
  leaf: Rgb,
  flower: Rgb | undefined,
  random: () => number,
): void => {
  for (let i = -2; i <= 2; i++) {
    brush(
      ctx,
      [
        [x, y],
        [x + i * size * 0.22, y - size * 0.5],
        [x + i * size * 0.4, y - size * (1 - Math.abs(i) * 0.18)],
      ],
      { width: size * 0.24, color: random() < 0.5 ? leaf : darker(leaf, 0.3), taper: [0.1, 0.7] },
    );
  }
  if (flower) disc(ctx, flower, x, y - size * 1.04, size * 0.2);
};

const field =
  ({ soil, rim, leaf, flower, marks, after }: FieldLook, growing: boolean): Draw =>
  (ctx, { width, height }) => {
    const on = plot(width, height);
    const thick = height * 0.07;
    part(
      ctx,
      c => {
        shape(
          c,
          darker(rim, 0.3),
          [on(0, 1), on(0, 1, -thick), on(1, 1, -thick), on(1, 0, -thick), on(1, 0), on(1, 1)],
          true,
        );
        shape(
          c,
          rim,
          corners.map(([u, v]) => on(u, v)),
          true,
        );
      },
      body,
    );
    part(
      ctx,
      c => {
        shape(c, soil, [on(0.07, 0.07), on(0.93, 0.07), on(0.93, 0.93), on(0.07, 0.93)], true);
        for (let row = 0; row < 6; row++) {
          const v = 0.14 + row * 0.145;
          brush(c, [on(0.1, v), on(0.5, v + 0.008), on(0.9, v)], {
            width: height * 0.022,
            color: darker(soil, 0.45),
            taper: [0.05, 0.05],
          });
          brush(c, [on(0.1, v + 0.05), on(0.9, v + 0.05)], {
            width: height * 0.014,
            color: lighter(soil, 0.22),
            taper: [0.1, 0.1],
          });
        }
      },
      { ...body, rough: 0.4, outline: 1.4 },
    );
    marks?.(ctx, on);
    if (growing) {
      const random = seeded('herbs');
      // Bare and growing change places in the game: nothing may stand out over the outline of the plot.
      ctx.globalCompositeOperation = 'source-atop';
      // From far to near, so that the front rows stand before the others.
      const feet = Array.from(
        { length: 42 },
        (_, i) => [0.14 + (i % 7) * 0.12, 0.14 + Math.floor(i / 7) * 0.145] as const,
      );
      feet.sort((a, b) => a[0] + a[1] - b[0] - b[1]);
      for (const [u, v] of feet)
        herb(
          ctx,
          on(u, v),
          height * (0.1 + random() * 0.025),
          leaf,
          random() < 0.5 ? flower : undefined,
          random,
        );
    }
    ctx.globalCompositeOperation = 'source-over';
    after?.(ctx, on);
  };

const post = (ctx: Ctx, [x, y]: Point, high: number, color: Rgb, top?: Rgb): void => {
  if (top) glow(ctx, x, y - high, 22, top, 0.9);
  part(
    ctx,
    c => {
      c.fillStyle = css(color);
      c.fillRect(x - 4, y - high, 8, high);
      if (top) disc(c, top, x, y - high - 3, 6);
    },
    { ...body, depth: 4, outline: 2 },
  );
};

const fenceAround = (ctx: Ctx, on: ReturnType<typeof plot>): void => {
  for (const [from, to] of [
    [corners[3], corners[2]],
    [corners[2], corners[1]],
  ]) {
    for (const lift of [8, 17])
      brush(ctx, [on(from[0], from[1], lift), on(to[0], to[1], lift)], {
        width: 3.4,
        color: [148, 106, 64],
        taper: [0, 0],
      });
    for (let i = 0; i <= 6; i++)
      post(
        ctx,
        on(from[0] + ((to[0] - from[0]) * i) / 6, from[1] + ((to[1] - from[1]) * i) / 6),
        22,
        [148, 106, 64],
      );
  }
};

const streams = (color: Rgb, width: number) => (ctx: Ctx, on: ReturnType<typeof plot>) => {
  for (const v of [0.215, 0.505, 0.795])
    brush(ctx, [on(0.08, v), on(0.5, v + 0.02), on(0.92, v)], { width, color, taper: [0.05, 0.05] });
};

const looks: Record<string, FieldLook> = {
  qingmu: { soil: [124, 92, 64], rim: [158, 122, 80], leaf: [86, 140, 74], after: fenceAround },
  yunlu: {
    soil: [112, 94, 74],
    rim: [170, 168, 156],
    leaf: [92, 152, 110],
    flower: [222, 240, 250],
    marks: streams([136, 196, 216], 6),
    after: (ctx, on) => {
      for (const [u, v] of [
        [0.2, 0.9],
        [0.9, 0.4],
        [0.6, 1],
      ])
        glow(ctx, ...on(u, v, 8), 46, [244, 250, 250], 0.75);
    },
  },
  juling: {
    soil: [96, 84, 80],
    rim: [150, 150, 152],
    leaf: [74, 146, 124],
    flower: [150, 236, 240],
    marks: streams([104, 214, 226], 3),
    after: (ctx, on) => {
      for (const [u, v] of corners) post(ctx, on(u, v), 26, [140, 142, 148], [128, 230, 240]);
    },
  },
  dimai: {
    soil: [92, 66, 52],
    rim: [150, 116, 74],
    leaf: [120, 146, 62],
    flower: [250, 196, 88],
    marks: (ctx, on) => {
      glow(ctx, ...on(0.5, 0.5), 110, [240, 170, 70], 0.5);
      for (const line of [
        [on(0.08, 0.3), on(0.4, 0.42), on(0.6, 0.3), on(0.92, 0.5)],
        [on(0.4, 0.42), on(0.5, 0.7), on(0.36, 0.92)],
        [on(0.6, 0.3), on(0.7, 0.08)],
      ]) {
        brush(ctx, line, { width: 7, color: [216, 128, 40], taper: [0.1, 0.4], rough: 0.5 });
        brush(ctx, line, { width: 3, color: [255, 226, 140], taper: [0.1, 0.5] });
      }
    },
  },
  sishi: {
    soil: [110, 84, 62],
    rim: [190, 164, 108],
    leaf: [92, 146, 78],
    flower: [244, 170, 180],
    marks: (ctx, on) => {
      const quarters: [number, number, Rgb][] = [
        [0.07, 0.07, [240, 176, 190]],
        [0.5, 0.07, [120, 190, 110]],
        [0.5, 0.5, [232, 160, 70]],
        [0.07, 0.5, [206, 224, 238]],
      ];
      ctx.globalAlpha = 0.5;
      for (const [u, v, color] of quarters)
        shape(ctx, color, [on(u, v), on(u + 0.43, v), on(u + 0.43, v + 0.43), on(u, v + 0.43)], true);
      ctx.globalAlpha = 1;
      brush(ctx, [on(0.5, 0.07), on(0.5, 0.93)], { width: 5, color: goldLight, taper: [0, 0] });
      brush(ctx, [on(0.07, 0.5), on(0.93, 0.5)], { width: 5, color: goldLight, taper: [0, 0] });
    },
  },
  wanchun: {
    soil: [104, 86, 66],
    rim: jadeLight,
    leaf: [72, 156, 96],
    flower: [250, 150, 176],
    after: (ctx, on) => {
      const random = seeded('petals');
      for (const [u, v] of corners) post(ctx, on(u, v), 18, jadeLight, [250, 214, 226]);
      for (let i = 0; i < 26; i++) {
        const [x, y] = on(random(), random(), 20 + random() * 50);
        shape(ctx, random() < 0.5 ? [250, 170, 190] : [255, 226, 232], [
          [x - 5, y],
          [x, y - 3],
          [x + 5, y + 1],
          [x, y + 3],
        ]);
      }
    },
  },
};

const ricePlot = field({ soil: [122, 116, 72], rim: [162, 142, 92], leaf: [122, 166, 74] }, true);

export const draw: Draw = (ctx, picture) => {
  const [name, , state] = picture.path.split('/').at(-1)!.split('_');
  return (looks[name] ? field(looks[name], state === 'growing') : ricePlot)(ctx, picture);
};
