import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, oval, type Point, pts, rows, spline, trace, wash } from '../ink/brush';
import { crag } from '../ink/crag';
import { at, book, disc, flame, furnace, person, shape, sword, talisman, trigrams } from '../ink/emblems';
import { wanderer } from '../ink/figure';
import { cragPine, crane, crownTree, tufts } from '../ink/growth';
import { hall, paintRoof } from '../ink/hall';
import { createNoise, fbm, seeded } from '../ink/noise';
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
  wood,
} from '../ink/palette';
import { stairway } from '../ink/stairway';
import { glow, grain, layer, part } from '../ink/texture';
import { write } from '../ink/words';
import { fadeEdges, knoll, mineral, mistBank, type VistaStyle, vista } from './vista';

type Ctx = SKRSContext2D;

/** The land, then what the scene tells; at last the paper's tooth and its soft edges. */
const scene =
  (land: VistaStyle | null, tell: (ctx: Ctx, width: number, height: number) => void): Draw =>
  (ctx, { width, height }) => {
    ctx.fillStyle = css(paper);
    ctx.fillRect(0, 0, width, height);
    if (land) vista(ctx, land);
    tell(ctx, width, height);
    grain(ctx, 0.35);
    fadeEdges(ctx);
  };

/** Colour of the hour over all that is painted, but for the places where something shines: x, y and radius. */
const dim = (
  ctx: Ctx,
  color: Rgb,
  alpha: number,
  lights: readonly (readonly [number, number, number])[] = [],
) => {
  const { width, height } = ctx.canvas;
  const shade = layer(width, height, own => {
    own.fillStyle = css(color, alpha);
    own.fillRect(0, 0, width, height);
    own.globalCompositeOperation = 'destination-out';
    for (const [x, y, radius] of lights) glow(own, x, y, radius, ink, 1);
  });
  ctx.save();
  ctx.globalCompositeOperation = 'multiply';
  ctx.drawImage(shade, 0, 0);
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

/** What is left of the gate of a fallen sect: one post has sunk, the beam leans, half the tiles are gone. */
const ruinedGate = (ctx: Ctx, x: number, y: number, size: number, stone: Rgb = [168, 158, 138]): void =>
  at(ctx, x, y, size, c => {
    const block = (points: Point[], color = stone) =>
      part(
        c,
        o => {
          shape(o, color, points, true);
          streaks(o, [-70, -110, 70, 10], true, color, `${points[0]}`);
        },
        { ...painted, depth: size / 40, outline: 2 },
      );
    const post = (px: number, top: number, wide = 4.6) => {
      block([
        [px - wide, 0],
        [px - wide + 0.4, top],
        [px + wide - 0.4, top],
        [px + wide, 0],
      ]);
      block(
        [
          [px - wide * 1.9, 3],
          [px - wide * 1.7, -7],
          [px + wide * 1.7, -7],
          [px + wide * 1.9, 3],
        ],
        darker(stone, 0.12),
      );
    };
    post(-30, -66);
    post(30, -57);
    block(pts('43,5 43,-21 46,-27 49,-19 52,-23 53,5'), darker(stone, 0.08));
    block(pts('-61,2 -60,-44 -51,-46 -51,2'), darker(stone, 0.08));
    c.save();
    c.translate(0, -60);
    c.rotate(0.13);
    block(pts('-44,-6 46,-6 47,3 -45,3'), darker(stone, 0.1));
    for (const px of [-34, -17, 17, 34])
      block(
        [
          [px - 3, -16],
          [px + 3, -16],
          [px + 3, -5],
          [px - 3, -5],
        ],
        darker(stone, 0.2),
      );
    block(pts('-14,-17 14,-17 14,-5 -14,-5'), [92, 104, 96]);
    block(pts('-38,-20 38,-20 38,-15 -38,-15'), darker(stone, 0.18));
    paintRoof(c, {
      x: -4,
      eave: -20,
      width: 98,
      ridge: 56,
      rise: 17,
      color: [82, 92, 90],
      crown: false,
      seed: 'ruin',
    });
    c.restore();
    block(pts('6,5 10,-6 24,-7 28,4'));
    block(pts('-18,6 -15,-3 -5,-4 -1,5'), darker(stone, 0.15));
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

/** Spirit that rises from the ground in ribbons of light and scatters in sparks. */
const ribbon = (ctx: Ctx, way: readonly Point[], width: number, color: Rgb): void => {
  for (const [share, tone, alpha] of [
    [3.4, color, 0.16],
    [1.9, color, 0.3],
    [0.9, lighter(color, 0.55), 0.8],
    [0.32, [255, 254, 240], 1],
  ] as const)
    brush(ctx, way, {
      width: width * share,
      color: tone,
      alpha,
      taper: [0.25, 0.7],
      rough: 0.08,
      seed: width,
    });
  const random = seeded(`sparks ${way[0]}`);
  for (const [x, y] of spline(way, 26)) {
    const [sx, sy] = [x + (random() - 0.5) * width * 7, y + (random() - 0.5) * width * 5];
    const size = 1 + random() * 2.4;
    glow(ctx, sx, sy, size * 6, color, 0.8);
    disc(ctx, [255, 253, 236], sx, sy, size);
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

/** The floor of a temple: worn slabs that run away from us. */
const flagstones = (ctx: Ctx, top: number): void => {
  const { width, height } = ctx.canvas;
  const stone: Rgb = [170, 160, 140];
  part(
    ctx,
    c => {
      c.fillStyle = css(stone);
      c.fillRect(0, top, width, height - top);
      streaks(c, [0, top, width, height], false, stone, 'floor');
      c.strokeStyle = css(darker(stone, 0.6), 0.75);
      c.lineWidth = 2;
      for (let row = 0; row < 5; row++) {
        const y = top + (height - top) * (row / 4) ** 1.5;
        const next = top + (height - top) * ((row + 1) / 4) ** 1.5;
        trace(
          c,
          [
            [0, y],
            [width, y],
          ],
          false,
        );
        c.stroke();
        for (let i = -9; i <= 9; i++) {
          const u = i + (row % 2) * 0.5;
          const away = (ly: number) => width / 2 + u * (70 + (ly - top) * 0.7);
          trace(
            c,
            [
              [away(y), y],
              [away(next), next],
            ],
            false,
          );
          c.stroke();
        }
      }
    },
    { ...painted, outline: 1 },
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
  flagstones(ctx, 500);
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
    glow(ctx, x, y, 150, rootColors[i], 0.6);
    glow(ctx, x, y, 96, [255, 253, 240], 0.95);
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

/** The valley of the first two pictures: three hundred years lie between them. */
const VALLEY =
  '110,120,120,460,0.15,0.84 300,190,90,380,0.2,0.86 860,130,130,460,0.12,0.82 700,230,100,380,0.25,0.84 520,96,92,520,0.3,0.66 436,230,60,380,0.4,0.7 612,270,66,360,0.4,0.68 30,300,90,420,0.4,0.5 890,330,84,380,0.5,0.5';
const VALLEY_MISTS = '520,430,520,90,0.9,4 560,470,560,80,0.9,9';

/** The rock with the gate, at the left of the valley, and the steps up to it. */
const gateRock = (ctx: Ctx, air: Rgb): void => {
  for (const [x, top, half, high] of rows('20,500,130,260 360,560,90,200 200,470,210,300'))
    crag(ctx, {
      x,
      top,
      half,
      height: high,
      flat: 1,
      foot: 1,
      veil: 0.03,
      air,
      stone: mineral,
      seed: `gate rock ${x}`,
    });
  ruinedGate(ctx, 206, 494, 300);
  const way: Point[] = [
    [330, 700],
    [290, 640],
    [226, 580],
    [204, 500],
  ];
  const flights = stairway({
    way,
    width: y => 44 + (y - 500) * 0.16,
    stone: [190, 178, 148],
    air,
    veil: () => 0.05,
    seed: 'ruin',
  });
  for (const flight of flights.sort((a, b) => a.y - b.y)) flight.paint(ctx);
  const near = { air, veil: 0 };
  for (const [x, y, spread, count] of rows('90,508,60,9 330,516,50,7 150,600,50,6 320,600,40,6 60,650,60,8'))
    tufts(ctx, x, y, spread, count, near, x, [104, 118, 76]);
  cragPine(ctx, 44, 520, 190, near, 'ruin pine', 1);
};

const town = (ctx: Ctx): void => {
  const random = seeded('town');
  const houses: [number, number][] = [];
  for (let row = 0; row < 5; row++)
    for (let i = 0; i < 3 + row; i++)
      houses.push([
        640 + (i - (2 + row) / 2) * (54 + row * 9) + random() * 18,
        506 + row * 25 + random() * 9,
      ]);
  houses.forEach(([x, y], i) => {
    const lit = i % 3 !== 1;
    hall(ctx, {
      x,
      y,
      width: (24 + (y - 500) * 0.22) * (0.85 + random() * 0.4),
      terrace: 0,
      columns: 3,
      lit,
      roof: i % 2 ? [92, 92, 98] : [108, 98, 92],
      wall: [196, 178, 146],
      seed: `town ${i}`,
    });
    if (lit) glow(ctx, x, y - 5, 34, [255, 196, 100], 0.8);
    if (i % 4 === 2) crownTree(ctx, x + 26, y + 6, 34, [96, 112, 78], { air: paper, veil: 0.1 }, i);
  });
};

/** Smoke of evening rice over the roofs. */
const DUSK: VistaStyle = {
  sky: [168, 162, 184],
  air: [236, 210, 182],
  low: [190, 170, 158],
  sun: [690, 300, 320, [255, 190, 120]],
  rocks: VALLEY,
  mists: VALLEY_MISTS,
};
const MORNING: VistaStyle = {
  sky: [198, 220, 222],
  air: [240, 238, 220],
  sun: [560, 190, 340, [255, 236, 176]],
  rocks: VALLEY,
  mists: VALLEY_MISTS,
};
const DAWN: VistaStyle = {
  sky: [206, 214, 216],
  air: [248, 234, 210],
  sun: [640, 250, 330, [255, 206, 140]],
  rocks:
    '90,150,130,460,0.15,0.84 300,250,90,380,0.2,0.87 820,190,130,460,0.15,0.82 640,330,90,300,0.3,0.88 500,300,80,360,0.2,0.86 200,400,70,300,0.5,0.72 20,330,96,420,0.5,0.5 760,420,60,300,0.5,0.7 890,330,96,420,0.5,0.46,80',
  mists: '450,470,560,90,0.9,5 450,560,560,70,0.9,9',
};

/** An old altar of stone in the fields, its light come back. */
const well = (ctx: Ctx, x: number, y: number, size: number): void => {
  glow(ctx, x, y - size * 0.3, size * 2.2, [255, 232, 150], 0.9);
  const stone: Rgb = [172, 164, 142];
  part(
    ctx,
    c => {
      trace(c, [
        ...oval(x, y, size, size * 0.34, 40).slice(0, 21),
        ...oval(x, y - size * 0.55, size, size * 0.34, 40).slice(20),
      ]);
      c.fillStyle = css(darker(stone, 0.15));
      c.fill();
      streaks(c, [x - size, y - size, x + size, y + size * 0.4], true, stone, 'well');
    },
    { ...painted, depth: 8 },
  );
  part(ctx, c => disc(c, lighter(stone, 0.2), x, y - size * 0.55, size, size * 0.34), {
    ...painted,
    depth: 4,
  });
  disc(ctx, [255, 240, 180], x, y - size * 0.54, size * 0.74, size * 0.23);
  disc(ctx, [255, 253, 236], x, y - size * 0.52, size * 0.5, size * 0.14);
};

const sprung: Rgb = [104, 196, 196];
const gilt: Rgb = [240, 196, 92];

export const stories: Record<string, Draw> = {
  intro_retreat: scene(DUSK, ctx => {
    const air: Rgb = [214, 188, 166];
    hall(ctx, {
      x: 520,
      y: 116,
      width: 56,
      storeys: 2,
      columns: 4,
      terrace: 6,
      roof: [120, 122, 128],
      wood: [132, 108, 100],
      seed: 'sealed',
    });
    mistBank(ctx, 520, 190, 190, 40, [238, 214, 188], 0.9);
    knoll(ctx, {
      line: [560, 500, 486],
      grass: [146, 138, 100],
      earth: [126, 108, 86],
      air,
      veil: 0.15,
      seed: 'valley',
    });
    town(ctx);
    gateRock(ctx, air);
    dim(ctx, [150, 128, 158], 0.62, [
      [640, 560, 250],
      [690, 290, 300],
    ]);
  }),
  intro_return: scene(MORNING, ctx => {
    const air: Rgb = [240, 238, 220];
    knoll(ctx, {
      line: [560, 500, 486],
      grass: [138, 166, 104],
      earth: [150, 144, 96],
      air,
      veil: 0.12,
      seed: 'valley',
    });
    // Fields that nobody has tilled for long: only their walls are left.
    for (let row = 0; row < 5; row++) {
      const y = 520 + row * 26;
      const line = [400, 520, 640, 760, 900].map(
        (x, i): Point => [x + row * 6, y + Math.sin(i * 1.7 + row) * 5 + (x - 640) * -0.02],
      );
      brush(ctx, line, {
        width: 7 + row,
        color: [120, 112, 74],
        alpha: 0.8,
        taper: [0.1, 0.1],
        rough: 0.5,
        seed: row,
      });
      brush(
        ctx,
        line.map(([x, ly]) => [x, ly - 3] as const),
        { width: 3 + row, color: [176, 190, 124], taper: [0.1, 0.1], seed: row },
      );
    }
    stele(ctx, 830, 566, 120, true);
    ribbon(
      ctx,
      [
        [610, 560],
        [560, 470],
        [650, 380],
        [560, 260],
        [600, 120],
      ],
      9,
      gilt,
    );
    ribbon(
      ctx,
      [
        [630, 566],
        [720, 490],
        [660, 390],
        [770, 290],
        [740, 150],
      ],
      7,
      sprung,
    );
    ribbon(
      ctx,
      [
        [590, 580],
        [480, 530],
        [400, 560],
        [320, 500],
        [290, 380],
        [330, 250],
      ],
      7,
      sprung,
    );
    gateRock(ctx, air);
    well(ctx, 612, 606, 54);
    glow(ctx, 206, 400, 200, [255, 236, 170], 0.5);
    ribbon(
      ctx,
      [
        [150, 640],
        [110, 540],
        [170, 430],
        [110, 300],
        [150, 170],
      ],
      8,
      gilt,
    );
  }),
  intro_token: scene(
    {
      ...DAWN,
      sky: [150, 166, 184],
      air: [196, 208, 214],
      low: [170, 180, 186],
      sun: [450, 300, 260, [226, 232, 230]],
    },
    (ctx, width, height) => {
      rain(ctx, 0.5);
      flagstones(ctx, 560);
      doorway(ctx, width, height);
      table(ctx, width / 2, 500, 430);
      for (const [x, high] of [
        [290, 40],
        [330, 26],
        [612, 32],
      ]) {
        part(
          ctx,
          c =>
            shape(
              c,
              [214, 196, 160],
              [
                [x - 9, 482],
                [x - 8, 482 - high],
                [x + 8, 484 - high],
                [x + 9, 482],
              ],
              true,
            ),
          { outline: 2 },
        );
        brush(
          ctx,
          [
            [x, 484 - high],
            [x + 1, 474 - high],
          ],
          { width: 2.4, taper: [0, 0] },
        );
      }
      dim(ctx, [120, 126, 152], 0.78, [
        [width / 2, 400, 330],
        [width / 2, 470, 260],
      ]);
      token(ctx, width / 2, 400, 150);
    },
  ),
  motive_rain_gate: scene(DAWN, (ctx, width, height) => {
    rain(ctx, 0.16);
    flagstones(ctx, 596);
    const inside = layer(width, height, c => {
      doorway(c, width, height);
      c.globalCompositeOperation = 'source-atop';
      c.fillStyle = css([40, 36, 44], 0.5);
      c.fillRect(0, 0, width, height);
    });
    ctx.drawImage(inside, 0, 0);
    wash(ctx, oval(width / 2 + 30, 644, 130, 13), { color: ink, alpha: 0.5, seed: 'shadow' });
    wanderer(ctx, width / 2, 640, 340, { wind: 0.7 });
  }),
  founding_token: scene(null, box),
  identity_mirror: scene(null, mirror),
  ruler_name: scene(DAWN, ctx => {
    knoll(ctx, { line: [560, 600, 620], seed: 'dawn' });
    cragPine(ctx, 150, 600, 330, { air: paper, veil: 0.05 }, 'dawn pine', 1);
    wanderer(ctx, 370, 640, 360, { wind: 0.5, reach: [0.4, -0.77], robe: [96, 78, 104] });
    token(ctx, 602, 366, 130, [255, 224, 140], '');
    brush(ctx, pts('530,360 560,352 586,362'), { width: 5, color: [255, 246, 200], taper: [0.2, 0.6] });
    glow(ctx, 524, 362, 34, [255, 250, 214], 1);
    brush(ctx, pts('588,344 612,340 600,366 622,388'), {
      width: 6,
      color: [255, 250, 220],
      taper: [0.2, 0.5],
    });
  }),
  sect_name: scene(
    { ...MORNING, rocks: DAWN.rocks, mists: DAWN.mists, sun: [450, 170, 360, [255, 234, 170]] },
    ctx => {
      knoll(ctx, { line: [590, 604, 580], grass: [138, 160, 104], seed: 'stele' });
      cragPine(ctx, 730, 606, 290, { air: paper, veil: 0.05 }, 'stele pine', -1);
      glow(ctx, 450, 400, 270, [255, 240, 196], 0.7);
      stele(ctx, 450, 640, 460, true, [170, 166, 150]);
      tufts(ctx, 450, 650, 190, 22, { air: paper, veil: 0 }, 'stele', [106, 130, 80]);
      crane(ctx, 190, 190, 56, -0.1);
      crane(ctx, 250, 246, 40, -0.05);
    },
  ),
  sect_pursuit: scene(
    {
      ...MORNING,
      sun: [300, 200, 320, [255, 222, 160]],
      rocks:
        '120,190,110,460,0.15,0.85 760,150,150,460,0.15,0.85 560,290,90,300,0.25,0.88 330,330,70,300,0.3,0.85 860,330,90,360,0.5,0.6,80 70,400,90,300,0.6,0.5,90 690,450,60,240,0.6,0.5',
      mists: '450,430,560,90,1,4 450,520,560,90,1,7 300,580,500,60,1,7',
    },
    ctx => {
      knoll(ctx, { line: [640, 588, 630], grass: [146, 150, 104], seed: 'cross' });
      for (const [tx, ty, width] of rows('120,640,30 800,640,30 470,600,24'))
        brush(
          ctx,
          [
            [450, 690],
            [(450 + tx) / 2 + 10, 652],
            [tx, ty],
          ],
          { width, color: [214, 198, 158], taper: [0, 0.75], rough: 0.3 },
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
      crane(ctx, 660, 200, 54, -0.1, true);
      crane(ctx, 726, 240, 38, -0.1, true);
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
