import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, oval, type Point, pts, rows, wash } from '../ink/brush';
import { at, book, disc, flame, furnace, person, shape, sword, talisman, trigrams } from '../ink/emblems';
import { wanderer } from '../ink/figure';
import { hall, paintRoof } from '../ink/hall';
import { birds, mist, pine } from '../ink/land';
import { clamp, createNoise, fbm, seeded, smooth } from '../ink/noise';
import {
  cinnabar,
  css,
  darker,
  gold,
  goldLight,
  ink,
  jadeLight,
  lighter,
  paper,
  type Rgb,
  spirit,
  wood,
} from '../ink/palette';
import { eachPixel, glow, grain, layer, part } from '../ink/texture';
import { write } from '../ink/words';
import { fadeEdges, type RangeStyle, range } from './landscape';

type Ctx = SKRSContext2D;

/** Sky, land, then what the scene tells; at last the paper's tooth and its soft edges. */
const scene =
  (
    land:
      | (RangeStyle & { sky?: Rgb; light?: readonly [x: number, y: number, radius: number, color: Rgb] })
      | null,
    tell: (ctx: Ctx, width: number, height: number) => void,
  ): Draw =>
  (ctx, { width, height }) => {
    ctx.fillStyle = css(land?.sky ?? paper);
    ctx.fillRect(0, 0, width, height);
    if (land?.light) glow(ctx, ...land.light, 0.9);
    if (land) range(ctx, { ground: land.sky ?? paper, ...land });
    tell(ctx, width, height);
    grain(ctx, 0.4);
    fadeEdges(ctx);
  };

/** Colour of the hour over all that is painted. */
const tint = (ctx: Ctx, color: Rgb, alpha: number) => {
  ctx.save();
  ctx.globalCompositeOperation = 'multiply';
  ctx.fillStyle = css(color, alpha);
  ctx.fillRect(0, 0, ctx.canvas.width, ctx.canvas.height);
  ctx.restore();
};

/** Large things in a painting: colour that pooled and dried under a line of ink, no relief of their own. */
const painted = { depth: 12, strength: 0.45, rough: 0, pool: 0.5, outline: 2.4, grain: 0.5 };

/** Long strokes of a nearly dry brush over what is painted: grain of timber, cracks of stone. */
const streaks = (
  ctx: Ctx,
  [left, top, right, bottom]: readonly [number, number, number, number],
  upright: boolean,
  color: Rgb,
  seed: string,
): void => {
  const random = seeded(seed);
  ctx.save();
  ctx.globalCompositeOperation = 'source-atop';
  const across = upright ? right - left : bottom - top;
  const along = upright ? bottom - top : right - left;
  for (let i = 0; i < across / 4.5; i++) {
    const side = random() * across;
    const from = random() * along * 0.7;
    const to = from + along * (0.15 + random() * 0.5);
    const bend = (random() - 0.5) * 5;
    const points: Point[] = [
      [from, side],
      [(from + to) / 2, side + bend],
      [to, side],
    ].map(([a, b]) => (upright ? [left + b, top + a] : [left + a, top + b]));
    brush(ctx, points, {
      width: 1 + random() * 2.4,
      color: random() < 0.3 ? lighter(color, 0.5) : darker(color, 0.7),
      alpha: 0.3 + random() * 0.3,
      taper: [0.3, 0.6],
      seed: i,
    });
  }
  ctx.restore();
};

/** The founding token: jade in a bronze rim, a red cord. It shines by itself. */
const token = (
  ctx: Ctx,
  x: number,
  y: number,
  size: number,
  light: Rgb = [255, 216, 128],
  word = '令',
): void => {
  glow(ctx, x, y, size * 1.9, light, 0.9);
  at(ctx, x, y, size, c => {
    brush(c, pts('0,-52 -13,-72 0,-86 13,-72 0,-52'), { width: 4, color: cinnabar, taper: [0, 0] });
    brush(c, pts('0,50 -3,62 1,74'), { width: 4, color: cinnabar, taper: [0, 0.1] });
    for (const n of [-2, -1, 0, 1, 2])
      brush(
        c,
        [
          [1, 74],
          [1 + n * 4, 92],
          [2 + n * 5, 108],
        ],
        { width: 2.6, color: n % 2 ? darker(cinnabar, 0.3) : cinnabar, taper: [0, 0.2] },
      );
    // A tablet with a cloud-shaped head, as messengers of a sect carry it.
    const tablet = (s: number): Point[] =>
      pts(
        '0,-56 10,-54 15,-46 25,-47 31,-38 28,-28 30,-16 30,34 24,46 8,48 0,53 -8,48 -24,46 -30,34 -30,-16 -28,-28 -31,-38 -25,-47 -15,-46 -10,-54',
      ).map(([px, py]) => [px * s, py * s]);
    part(c, o => shape(o, [158, 118, 66], tablet(1)), { ...painted, depth: size / 12 });
    part(c, o => shape(o, [134, 178, 156], tablet(0.8)), { ...painted, depth: size / 18, outline: 1.4 });
    disc(c, darker(gold, 0.6), 0, -32, 3.6);
    write(c, word, 0, 4, { size: 40, name: 'brush', color: [36, 60, 52] });
  });
};

/** What is left of the gate of a fallen sect: one post broken, the beam hanging, grass on the stones. */
const ruinedGate = (ctx: Ctx, x: number, y: number, size: number, stone: Rgb = [150, 142, 126]): void =>
  at(ctx, x, y, size, c => {
    const block = (points: Point[], color = stone) =>
      part(
        c,
        o => {
          shape(o, color, points, true);
          streaks(o, [-60, -100, 60, 10], true, color, `${points[0]}`);
        },
        { ...painted, depth: size / 40, outline: 2 },
      );
    block(pts('-40,0 -39,-66 -30,-66 -29,0'));
    block(pts('29,0 30,-38 34,-46 37,-36 41,-43 42,0'));
    c.save();
    c.translate(-16, -62);
    c.rotate(0.07);
    block(pts('-34,-10 36,-10 44,-5 38,0 -34,0'), darker(stone, 0.1));
    paintRoof(c, {
      x: 0,
      eave: -10,
      width: 92,
      ridge: 48,
      rise: 17,
      color: [92, 98, 94],
      crown: false,
      seed: 'ruin',
    });
    c.restore();
    block(pts('0,3 6,-9 25,-6 24,3'));
    block(pts('-20,4 -17,-5 -5,-6 -2,4'), darker(stone, 0.15));
    const random = seeded('grass');
    for (let i = 0; i < 46; i++) {
      const gx = -56 + random() * 112;
      brush(
        c,
        [
          [gx, 4],
          [gx + (random() - 0.5) * 6, -4 - random() * 9],
        ],
        { width: 1.5, color: [84, 96, 66], taper: [0, 0.8] },
      );
    }
  });

const stele = (
  ctx: Ctx,
  x: number,
  y: number,
  size: number,
  broken = false,
  stone: Rgb = [142, 142, 132],
): void =>
  at(ctx, x, y, size, c => {
    part(c, o => shape(o, darker(stone, 0.2), pts('-34,0 -30,-12 30,-12 35,0'), true), {
      ...painted,
      depth: size / 30,
    });
    const top: Point[] = broken
      ? pts('-24,-84 -15,-88 -5,-79 2,-81 9,-72 17,-75 24,-63')
      : pts('-24,-86 -14,-98 14,-98 24,-86');
    part(
      c,
      o => {
        shape(o, stone, [[-23, -11], ...top, [24, -11]], true);
        streaks(o, [-24, -90, 24, -11], true, stone, 'stele');
      },
      { ...painted, depth: size / 26, outline: 2.6 },
    );
    if (broken) brush(c, pts('6,-75 3,-62 7,-52 3,-38'), { width: 1.3, taper: [0.1, 0.7] });
  });

/** Threads of light that rise and turn, as spirit flows do. */
const flows = (
  ctx: Ctx,
  x: number,
  y: number,
  spread: number,
  height: number,
  colors: Rgb[],
  count = 9,
): void => {
  const noise = createNoise(`flow ${x}`);
  for (let i = 0; i < count; i++) {
    const start = x + (i / (count - 1) - 0.5) * spread;
    const line = Array.from(
      { length: 9 },
      (_, n): Point => [start + fbm(noise, n * 0.5, i * 3, 2) * spread * 0.55, y - (height * n) / 8],
    );
    const color = colors[i % colors.length];
    brush(ctx, line, { width: 15, color, alpha: 0.16, taper: [0.3, 0.7] });
    brush(ctx, line, { width: 4.5, color: lighter(color, 0.4), alpha: 0.75, taper: [0.3, 0.8] });
  }
};

/** The ground we stand on: it comes out of the mist and grows darker towards us. */
const floor = (ctx: Ctx, y: number, color: Rgb, seed: string): void => {
  const { width, height } = ctx.canvas;
  const noise = createNoise(seed);
  const tone = darker(color, 0.12);
  const ground = eachPixel(width, height - y + 40, (px, py, out) => {
    const rise = smooth(0, 86, py - 26 + fbm(noise, px / 130, 2, 3) * 46);
    const dabs =
      smooth(0.12, 0.4, fbm(noise, px / 34, py / 7, 3)) * 0.3 + fbm(noise, px / 120, py / 26, 4) * 0.5;
    for (let k = 0; k < 3; k++) out[k] = tone[k] + (ink[k] - tone[k]) * clamp(dabs, 0, 0.55);
    out[3] = 255 * rise * 0.92;
  });
  ctx.drawImage(ground, 0, y - 40);
  const random = seeded(seed);
  for (let i = 0; i < 190; i++) {
    const gx = random() * width;
    const gy = y + 34 + random() ** 0.7 * (height - y);
    const size = 5 + ((gy - y) / (height - y)) * 15;
    brush(
      ctx,
      [
        [gx, gy],
        [gx + (random() - 0.5) * size, gy - size * (0.5 + random() * 0.6)],
      ],
      { width: size / 7, color: darker(color, 0.62), alpha: 0.6, taper: [0, 0.8] },
    );
  }
};

const table = (ctx: Ctx, x: number, y: number, width: number, timber: Rgb = [116, 78, 50]): void => {
  const look = { ...painted, depth: 7 };
  part(
    ctx,
    c => {
      for (const side of [-1, 1])
        shape(
          c,
          darker(timber, 0.25),
          [
            [x + side * width * 0.42, y],
            [x + side * width * 0.36, y],
            [x + side * width * 0.35, y + 130],
            [x + side * width * 0.4, y + 130],
          ],
          true,
        );
    },
    look,
  );
  part(
    ctx,
    c => {
      shape(
        c,
        timber,
        [
          [x - width * 0.44, y - 26],
          [x + width * 0.44, y - 26],
          [x + width * 0.52, y + 12],
          [x - width * 0.52, y + 12],
        ],
        true,
      );
      streaks(c, [x - width * 0.5, y - 26, x + width * 0.5, y + 12], false, timber, 'table');
    },
    look,
  );
  part(
    ctx,
    c =>
      shape(
        c,
        darker(timber, 0.2),
        [
          [x - width * 0.52, y + 12],
          [x + width * 0.52, y + 12],
          [x + width * 0.51, y + 28],
          [x - width * 0.51, y + 28],
        ],
        true,
      ),
    look,
  );
};

const rain = (ctx: Ctx, alpha: number): void => {
  const random = seeded('rain');
  ctx.strokeStyle = css([110, 122, 128], alpha);
  ctx.lineWidth = 1.2;
  ctx.beginPath();
  for (let i = 0; i < 260; i++) {
    const x = random() * ctx.canvas.width;
    const y = random() * ctx.canvas.height;
    ctx.moveTo(x, y);
    ctx.lineTo(x - 7, y + 26 + random() * 22);
  }
  ctx.stroke();
};

/** Posts and roof of a wayside shrine around the picture, dark against what lies outside. */
const doorway = (ctx: Ctx, width: number, height: number): void => {
  const timber: Rgb = [92, 70, 54];
  part(
    ctx,
    c => {
      c.fillStyle = css(darker(timber, 0.25));
      c.fillRect(0, 100, 110, height);
      c.fillRect(width - 110, 100, 110, height);
      for (const x of [0, width - 110]) streaks(c, [x, 100, x + 110, height], true, timber, `wall ${x}`);
    },
    painted,
  );
  part(
    ctx,
    c => {
      c.fillStyle = css(timber);
      c.fillRect(96, 0, 50, height);
      c.fillRect(width - 146, 0, 50, height);
      for (const x of [96, width - 146]) streaks(c, [x, 0, x + 50, height], true, timber, `post ${x}`);
    },
    painted,
  );
  part(
    ctx,
    c => {
      c.fillStyle = css(darker(timber, 0.1));
      c.fillRect(0, 50, width, 46);
      streaks(c, [0, 50, width, 96], false, timber, 'beam');
    },
    painted,
  );
  // A curtain of old paper strips under the beam.
  for (let i = 0; i < 9; i++) {
    const x = 178 + i * 68;
    brush(
      ctx,
      [
        [x, 96],
        [x + 3, 112],
        [x - 2, 126 + (i % 3) * 7],
      ],
      { width: 9, color: i % 3 ? [232, 220, 186] : cinnabar, taper: [0, 0.1] },
    );
  }
};

const relics: ((ctx: Ctx) => void)[] = [
  c => sword(c),
  c => furnace(c),
  c => talisman(c),
  c => book(c),
  c =>
    part(
      c,
      o => {
        disc(o, gold, 0, 0, 42);
        trigrams(o, [70, 48, 28], goldLight);
      },
      { outline: 2.4, depth: 5 },
    ),
  c =>
    part(
      c,
      o => {
        disc(o, jadeLight, 0, 0, 38);
        disc(o, [60, 74, 70], 0, 0, 13);
      },
      { outline: 2.4, depth: 10 },
    ),
];

const box = (ctx: Ctx, width: number): void => {
  const timber: Rgb = [122, 74, 44];
  const look = { ...painted, outline: 3 };
  floor(ctx, 500, [206, 190, 158], 'box floor');
  part(
    ctx,
    c => {
      shape(
        c,
        darker(timber, 0.12),
        [
          [190, 352],
          [212, 118],
          [width - 212, 118],
          [width - 190, 352],
        ],
        true,
      );
      shape(
        c,
        darker(timber, 0.5),
        [
          [214, 352],
          [232, 140],
          [width - 232, 140],
          [width - 214, 352],
        ],
        true,
      );
    },
    look,
  );
  glow(ctx, width / 2, 330, 330, [255, 220, 140], 0.95);
  relics.forEach((relic, i) => {
    at(
      ctx,
      width / 2 + (i - 2.5) * 84,
      318 - (i % 2 ? 46 : 6) - Math.sin((i / 5) * Math.PI) * 34,
      112,
      relic,
      (i - 2.5) * 0.12,
    );
  });
  part(
    ctx,
    c => {
      shape(
        c,
        timber,
        [
          [172, 352],
          [width - 172, 352],
          [width - 190, 560],
          [190, 560],
        ],
        true,
      );
      streaks(c, [172, 352, width - 172, 560], false, timber, 'box');
      c.fillStyle = css(gold);
      for (const x of [176, width - 206]) c.fillRect(x, 352, 30, 208);
      c.fillRect(176, 352, width - 352, 12);
    },
    look,
  );
  part(
    ctx,
    c => {
      disc(c, gold, width / 2, 418, 34);
      disc(c, darker(gold, 0.5), width / 2, 418, 12);
      c.fillStyle = css(darker(gold, 0.5));
      c.fillRect(width / 2 - 4, 418, 8, 24);
    },
    { ...look, depth: 8 },
  );
};

const mirror = (ctx: Ctx, width: number, height: number): void => {
  const [x, y, r] = [width / 2, height / 2 - 12, 232];
  wash(ctx, oval(x, y + 262, 250, 36), { color: [150, 136, 108], alpha: 0.5, seed: 'mirror' });
  part(
    ctx,
    c => {
      shape(
        c,
        wood,
        [
          [x - 150, y + 264],
          [x - 96, y + 200],
          [x + 96, y + 200],
          [x + 150, y + 264],
        ],
        true,
      );
    },
    { ...painted, outline: 3 },
  );
  part(
    ctx,
    c => {
      disc(c, [150, 112, 62], x, y, r + 34);
      disc(c, [92, 106, 86], x, y, r + 18);
      for (let i = 0; i < 28; i++) {
        const a = (i / 28) * Math.PI * 2;
        disc(c, gold, x + Math.cos(a) * (r + 26), y + Math.sin(a) * (r + 26), 4.4);
      }
      disc(c, [150, 112, 62], x, y, r + 6);
    },
    { ...painted, strength: 0.9, depth: 9, outline: 3 },
  );
  const pasts: [Rgb, Rgb, (ctx: Ctx) => void][] = [
    [[216, 224, 220], [96, 104, 120], c => at(c, 26, -20, 70, sword, 0.5)],
    [[236, 218, 186], [160, 92, 50], c => at(c, 30, 10, 56, furnace)],
    [[226, 228, 204], [92, 124, 88], c => at(c, 30, 0, 56, book)],
    [[238, 216, 204], [150, 60, 52], c => at(c, 30, -6, 56, talisman, 0.2)],
    [[220, 216, 230], [96, 82, 128], c => at(c, 32, 4, 62, o => trigrams(o, [88, 70, 120]))],
    [[232, 224, 200], [124, 110, 84], c => flame(c, 32, 26, 52)],
  ];
  pasts.forEach(([ground, robe, thing], i) => {
    const from = (i / 6) * Math.PI * 2 - Math.PI / 2;
    ctx.save();
    ctx.beginPath();
    ctx.moveTo(x, y);
    ctx.arc(x, y, r, from, from + Math.PI / 3);
    ctx.closePath();
    ctx.clip();
    ctx.fillStyle = css(ground);
    ctx.fillRect(x - r, y - r, r * 2, r * 2);
    const middle = from + Math.PI / 6;
    const [px, py] = [x + Math.cos(middle) * r * 0.62, y + Math.sin(middle) * r * 0.62];
    glow(ctx, px, py, 90, [255, 252, 238], 0.8);
    at(ctx, px, py, 132, c => {
      thing(c);
      at(c, -12, 8, 82, o => person(o, { robe }));
    });
    ctx.restore();
  });
  const random = seeded('cracks');
  for (let i = 0; i < 6; i++) {
    const a = (i / 6) * Math.PI * 2 - Math.PI / 2;
    const crack = Array.from(
      { length: 9 },
      (_, n): Point => [
        x + (Math.cos(a) * (r * n)) / 8 + (random() - 0.5) * 13,
        y + (Math.sin(a) * (r * n)) / 8 + (random() - 0.5) * 13,
      ],
    );
    brush(ctx, crack, { width: 5, color: [70, 62, 50], taper: [0, 0.3], rough: 0.6 });
    brush(
      ctx,
      crack.map(([cx, cy]) => [cx + 2.4, cy + 1.6] as const),
      { width: 1.8, color: [255, 252, 240], taper: [0, 0.3] },
    );
  }
};

const rootColors: Rgb[] = rows('214,172,74 96,156,88 74,138,184 208,78,48 150,112,70');

const memories = (ctx: Ctx, width: number, height: number): void => {
  const things: ((c: Ctx) => void)[] = [
    c => {
      flame(c, 0, -18, 34);
      at(c, 0, 12, 86, furnace);
    },
    c => {
      for (const turn of [-0.5, 0, 0.5]) at(c, turn * 44, 0, 94, sword, turn);
    },
    c => trigrams(c, [96, 72, 128], [240, 232, 212]),
    c => at(c, 0, 0, 96, talisman, -0.12),
    c => {
      for (let i = -2; i <= 2; i++) {
        brush(
          c,
          [
            [i * 5, 44],
            [i * 12, 10],
            [i * 20, -26 + Math.abs(i) * 8],
          ],
          { width: 8, color: [88, 134, 82], taper: [0.1, 0.8] },
        );
      }
      disc(c, cinnabar, 0, -34, 8);
    },
  ];
  things.forEach((thing, i) => {
    const angle = -Math.PI / 2 + ((i - 2) / 5) * Math.PI * 1.55;
    const [x, y] = [width / 2 + Math.cos(angle) * 300, height / 2 + 60 + Math.sin(angle) * 232];
    wash(ctx, oval(x, y, 92, 84), { color: lighter(rootColors[i], 0.62), alpha: 0.85, seed: i });
    const picture = layer(width, height, c => at(c, x, y, 122, thing));
    ctx.globalAlpha = 0.9;
    ctx.drawImage(picture, 0, 0);
    ctx.globalAlpha = 1;
    brush(
      ctx,
      [
        [width / 2 + Math.cos(angle) * 96, height / 2 + 60 + Math.sin(angle) * 96],
        [x - Math.cos(angle) * 104, y - Math.sin(angle) * 92],
      ],
      { width: 6, color: gold, alpha: 0.6, taper: [0.3, 0.8], dry: 0.5 },
    );
  });
  token(ctx, width / 2, height / 2 + 60, 150);
};

const dusk: Rgb = [232, 220, 206];

export const stories: Record<string, Draw> = {
  intro_retreat: scene(
    {
      seed: 'retreat',
      horizon: 250,
      high: 560,
      from: 500,
      veil: 0.1,
      misty: 170,
      aside: 0.55,
      sky: dusk,
      light: [640, 210, 260, [246, 190, 140]],
    },
    ctx => {
      floor(ctx, 500, [176, 162, 138], 'retreat floor');
      const random = seeded('town');
      const houses = Array.from({ length: 15 }, () => [
        440 + random() * 350,
        512 + random() ** 1.4 * 84,
      ]).sort((a, b) => a[1] - b[1]);
      houses.forEach(([x, y], i) => {
        hall(ctx, {
          x,
          y,
          width: 20 + (y - 500) * 0.3,
          terrace: 0,
          columns: 3,
          lit: i % 3 === 0,
          roof: [96, 96, 98],
          seed: `town ${i}`,
        });
        if (i % 3 === 0) glow(ctx, x, y - 5, 30, [255, 190, 90], 0.95);
      });
      ruinedGate(ctx, 250, 620, 330, [128, 120, 110]);
      tint(ctx, [196, 176, 178], 0.42);
    },
  ),
  intro_return: scene(
    {
      seed: 'return',
      horizon: 240,
      high: 520,
      from: 520,
      veil: 0.2,
      aside: 0.5,
      light: [450, 200, 320, [255, 230, 160]],
    },
    (ctx, width) => {
      floor(ctx, 520, [192, 188, 150], 'return floor');
      for (let row = 0; row < 5; row++)
        brush(
          ctx,
          [
            [60, 566 + row * 24],
            [400, 552 + row * 26],
            [width - 50, 572 + row * 24],
          ],
          { width: 6, color: [136, 128, 88], alpha: 0.55, dry: 0.5 },
        );
      glow(ctx, 470, 420, 300, [255, 224, 140], 0.75);
      flows(ctx, 470, 600, 470, 500, [[236, 190, 90], spirit], 11);
      ruinedGate(ctx, 470, 580, 330, [196, 176, 132]);
      stele(ctx, 180, 620, 130);
      stele(ctx, 752, 626, 150, true);
    },
  ),
  intro_token: scene(
    { seed: 'shrine', horizon: 210, high: 460, from: 620, veil: 0.3, aside: 0.2, sky: [226, 226, 218] },
    (ctx, width, height) => {
      rain(ctx, 0.3);
      floor(ctx, 560, [150, 140, 120], 'shrine floor');
      doorway(ctx, width, height);
      table(ctx, width / 2, 500, 430);
      for (const x of [292, 610]) {
        part(
          ctx,
          c =>
            shape(
              c,
              [176, 150, 116],
              [
                [x - 18, 478],
                [x - 13, 456],
                [x + 13, 456],
                [x + 18, 478],
              ],
              true,
            ),
          { outline: 2 },
        );
        brush(
          ctx,
          [
            [x, 458],
            [x - 3, 420],
          ],
          { width: 3, color: cinnabar, taper: [0, 0] },
        );
      }
      token(ctx, width / 2, 402, 140);
    },
  ),
  motive_rain_gate: scene(
    {
      seed: 'storm ends',
      horizon: 300,
      high: 540,
      from: 480,
      veil: 0.12,
      aside: 0.75,
      light: [450, 240, 330, [255, 232, 176]],
    },
    (ctx, width, height) => {
      rain(ctx, 0.14);
      glow(ctx, width / 2, 330, 260, [255, 240, 200], 0.7);
      floor(ctx, 590, [140, 128, 108], 'gate floor');
      doorway(ctx, width, height);
      wash(ctx, oval(width / 2 + 30, 640, 120, 14), { color: ink, alpha: 0.4, seed: 'shadow' });
      wanderer(ctx, width / 2, 640, 320, { wind: 0.7 });
    },
  ),
  founding_token: scene(null, box),
  identity_mirror: scene(null, mirror),
  ruler_name: scene(
    {
      seed: 'dawn',
      horizon: 320,
      high: 470,
      from: 560,
      veil: 0.25,
      aside: 0.6,
      sky: [246, 234, 212],
      light: [640, 250, 300, [255, 196, 130]],
    },
    ctx => {
      floor(ctx, 580, [186, 170, 138], 'dawn floor');
      disc(ctx, [238, 128, 74], 660, 208, 42);
      pine(ctx, 140, 610, 300, 0.95, 'dawn pine');
      wanderer(ctx, 370, 640, 360, { wind: 0.5, reach: [0.4, -0.77], robe: [96, 78, 104] });
      token(ctx, 602, 366, 130, [255, 224, 140], '');
      brush(ctx, pts('530,360 560,352 586,362'), { width: 5, color: [255, 246, 200], taper: [0.2, 0.6] });
      glow(ctx, 524, 362, 34, [255, 250, 214], 1);
      brush(ctx, pts('588,344 612,340 600,366 622,388'), {
        width: 6,
        color: [255, 250, 220],
        taper: [0.2, 0.5],
      });
    },
  ),
  sect_name: scene(
    {
      seed: 'stele',
      horizon: 280,
      high: 560,
      from: 560,
      veil: 0.2,
      aside: 0.6,
      light: [450, 170, 340, [255, 236, 180]],
    },
    ctx => {
      mist(ctx, 300, 220, 0.7, paper, 'parting');
      floor(ctx, 585, [178, 172, 140], 'stele floor');
      pine(ctx, 716, 620, 250, 0.95, 'stele pine');
      glow(ctx, 450, 400, 250, [255, 240, 196], 0.7);
      stele(ctx, 450, 640, 460, true, [164, 160, 146]);
    },
  ),
  sect_pursuit: scene(
    {
      seed: 'sea of clouds',
      horizon: 330,
      eye: 520,
      high: 620,
      from: 620,
      veil: 0.12,
      misty: 330,
      aside: 0.35,
      light: [300, 200, 300, [255, 226, 166]],
    },
    ctx => {
      floor(ctx, 590, [160, 148, 120], 'cross floor');
      for (const [tx, ty] of pts('90,600 820,604 470,560'))
        brush(
          ctx,
          [
            [450, 680],
            [(450 + tx) / 2 + 10, 640],
            [tx, ty],
          ],
          { width: 34, color: [222, 208, 172], taper: [0, 0.7] },
        );
      part(
        ctx,
        c => {
          shape(c, wood, pts('600,640 602,440 614,440 616,640'), true);
          shape(c, [168, 124, 78], pts('560,452 668,446 690,464 668,482 560,480'), true);
          shape(c, [150, 108, 66], pts('662,496 556,492 532,510 556,528 662,522'), true);
        },
        { ...painted, depth: 6 },
      );
      wanderer(ctx, 420, 650, 300, { wind: 1, robe: [60, 96, 88], reach: [0.3, -0.86] });
      token(ctx, 524, 372, 56);
      birds(ctx, 640, 210, 5, 13, 0.6);
    },
  ),
  spiritual_root: scene(null, (ctx, width, height) => {
    const [x, y] = [width / 2, height / 2];
    rootColors.forEach((color, i) => {
      const angle = -Math.PI / 2 + (i / 5) * Math.PI * 2;
      const [cx, cy] = [x + Math.cos(angle) * 210, y + Math.sin(angle) * 200];
      glow(ctx, cx, cy, 230, color, 0.6);
      const noise = createNoise(`root ${i}`);
      for (let n = 0; n < 7; n++) {
        const line = Array.from({ length: 8 }, (_, k): Point => {
          const reach = 70 + k * 36;
          const turn = angle + (n - 3) * 0.09 + fbm(noise, k * 0.3, n, 2) * 0.35 + k * 0.05;
          return [x + Math.cos(turn) * reach, y + Math.sin(turn) * reach * 0.94];
        });
        brush(ctx, line, { width: 9 - Math.abs(n - 3), color, alpha: 0.55, taper: [0.2, 0.8], rough: 0.4 });
      }
      wash(ctx, oval(cx, cy, 42, 40), { color: lighter(color, 0.35), alpha: 0.8, seed: i });
      write(ctx, '金木水火土'[i], cx, cy, { size: 46, name: 'brush', color: darker(color, 0.7) });
    });
    token(ctx, x, y, 170, [255, 250, 224]);
  }),
  talent_memory: scene(null, memories),
};
