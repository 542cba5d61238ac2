import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, type Point, pts } from './brush';
import { css, type Rgb } from './palette';

// Signs written with the brush in one colour, round (0, 0) in a square of 100 units. They stand on talismans,
// recipes, diagrams and array plates, so one sign means one thing everywhere.

type Ctx = SKRSContext2D;
export type Sign = (ctx: Ctx, color: Rgb) => void;

const line = (
  ctx: Ctx,
  color: Rgb,
  points: readonly Point[],
  width = 9,
  taper: [number, number] = [0.12, 0.3],
) => brush(ctx, points, { width, color, taper, rough: 0.18 });

const ring = (
  ctx: Ctx,
  color: Rgb,
  x: number,
  y: number,
  r: number,
  width = 8,
  from = 0,
  to = Math.PI * 2,
) => {
  const count = Math.max(8, Math.round(r / 2));
  line(
    ctx,
    color,
    Array.from({ length: count + 1 }, (_, i): Point => {
      const a = from + ((to - from) * i) / count;
      return [x + Math.cos(a) * r, y + Math.sin(a) * r];
    }),
    width,
    [0.02, 0.04],
  );
};

const dot = (ctx: Ctx, color: Rgb, x: number, y: number, r: number) => {
  ctx.fillStyle = css(color);
  ctx.beginPath();
  ctx.arc(x, y, r, 0, 7);
  ctx.fill();
};

const fill = (ctx: Ctx, color: Rgb, points: readonly Point[]) => {
  ctx.fillStyle = css(color);
  ctx.beginPath();
  for (const [x, y] of points) ctx.lineTo(x, y);
  ctx.fill();
};

/** A coil that runs inwards from `r`. */
const swirl = (
  ctx: Ctx,
  color: Rgb,
  x: number,
  y: number,
  r: number,
  turns: number,
  width = 8,
  flip = 1,
  start = 0,
) => {
  const count = Math.round(turns * 12);
  line(
    ctx,
    color,
    Array.from({ length: count + 1 }, (_, i): Point => {
      const a = start + flip * (i / 12) * Math.PI * 2;
      const reach = r * (1 - (i / count) * 0.86);
      return [x + Math.cos(a) * reach, y + Math.sin(a) * reach];
    }),
    width,
    [0.1, 0.25],
  );
};

const shield: Sign = (c, color) => {
  line(c, color, pts('0,-42 -20,-34 -36,-32 -34,4 -18,30 0,44'), 9, [0.02, 0.05]);
  line(c, color, pts('0,-42 20,-34 36,-32 34,4 18,30 0,44'), 9, [0.02, 0.05]);
  ring(c, color, 0, -4, 13, 7);
};

const eye: Sign = (c, color) => {
  line(c, color, pts('-46,0 -22,-24 0,-30 22,-24 46,0'), 9);
  line(c, color, pts('-46,0 -22,22 0,28 22,22 46,0'), 9);
  dot(c, color, 0, -1, 13);
};

const blade = (c: Ctx, color: Rgb, from: Point, to: Point, width = 11) => {
  line(c, color, [from, [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2], to], width, [0.02, 0.75]);
  const [dx, dy] = [(to[0] - from[0]) * 0.2, (to[1] - from[1]) * 0.2];
  const [x, y] = [from[0] + dx, from[1] + dy];
  line(
    c,
    color,
    [
      [x - dy, y + dx],
      [x + dy, y - dx],
    ],
    7,
    [0.1, 0.1],
  );
};

const tongue: Sign = (c, color) => {
  line(c, color, pts('-4,44 -30,22 -24,-8 -6,-24 0,-46'), 11, [0.1, 0.6]);
  line(c, color, pts('-4,44 28,24 24,-4 12,-18'), 11, [0.1, 0.6]);
  line(c, color, pts('-2,30 4,14 -2,0'), 9, [0.2, 0.7]);
};

/** The eight kinds of talisman. */
export const talismanSigns = {
  attack: (c, color) => {
    line(c, color, pts('34,-44 8,-10 -32,42'), 18, [0.04, 0.8]);
    line(c, color, pts('-30,-26 -10,-20 14,-28'), 9);
    line(c, color, pts('2,34 20,22 34,28'), 9);
  },
  blink: (c, color) => {
    dot(c, color, -32, 26, 14);
    dot(c, color, 32, -26, 14);
    line(c, color, pts('-14,12 0,0 14,-12'), 10, [0.1, 0.1]);
  },
  empower: tongue,
  explore: eye,
  formation_break: (c, color) => {
    ring(c, color, 0, 0, 36, 10, 0.5, 2.5);
    ring(c, color, 0, 0, 36, 10, 3.6, 5.6);
    line(c, color, pts('34,-44 8,-12 16,4 -8,10 -32,44'), 10, [0.1, 0.5]);
  },
  guard: shield,
  seal: (c, color) => {
    ring(c, color, -13, -12, 20, 8);
    ring(c, color, 13, -12, 20, 8);
    ring(c, color, 0, 10, 20, 8);
    line(
      c,
      color,
      [
        [-6, 28],
        [-14, 46],
      ],
      8,
    );
    line(
      c,
      color,
      [
        [6, 28],
        [14, 46],
      ],
      8,
    );
  },
  speed: (c, color) => {
    swirl(c, color, 8, -14, 26, 1.4, 9, 1, 2.6);
    line(c, color, pts('-46,14 -10,20 30,14'), 9, [0.3, 0.4]);
    line(c, color, pts('-34,36 0,40 42,32'), 9, [0.3, 0.4]);
  },
} satisfies Record<string, Sign>;

const peak3 = (c: Ctx, color: Rgb, y = 0) => {
  line(
    c,
    color,
    [
      [-46, 30 + y],
      [-28, -2 + y],
      [-20, -8 + y],
      [-8, 14 + y],
    ],
    8,
  );
  line(
    c,
    color,
    [
      [-24, 30 + y],
      [0, -34 + y],
      [24, 30 + y],
    ],
    9,
    [0.05, 0.05],
  );
  line(
    c,
    color,
    [
      [8, 14 + y],
      [20, -8 + y],
      [28, -2 + y],
      [46, 30 + y],
    ],
    8,
  );
};

/** The emblems of all arrays, by the end of their file names, each with the colour it is known by. */
export const arraySigns: Record<string, { color: Rgb; sign: Sign }> = {
  fixed_conceal: {
    color: [96, 112, 128],
    sign: (c, k) => {
      c.save();
      c.translate(0, 18);
      c.scale(0.72, 0.72);
      eye(c, k);
      c.restore();
      line(c, k, pts('-44,-10 -36,-30 -14,-28 -4,-44 20,-40 24,-24 44,-22 42,-8'), 9);
    },
  },
  fixed_empower: {
    color: [206, 152, 46],
    sign: (c, k) => {
      for (const [x, y] of pts('-28,12 0,-4 28,12')) {
        line(
          c,
          k,
          [
            [x, y + 32],
            [x, y - 30],
          ],
          9,
          [0.3, 0.05],
        );
        line(
          c,
          k,
          [
            [x - 13, y - 14],
            [x, y - 34],
            [x + 13, y - 14],
          ],
          8,
          [0.1, 0.1],
        );
      }
    },
  },
  fixed_guard: { color: [66, 112, 176], sign: shield },
  fixed_illusion: {
    color: [136, 92, 176],
    sign: (c, k) => {
      swirl(c, k, -23, 0, 22, 1.5, 8, 1, Math.PI);
      swirl(c, k, 23, 0, 22, 1.5, 8, -1, 0);
      line(
        c,
        k,
        [
          [0, -42],
          [0, 42],
        ],
        5,
      );
    },
  },
  fixed_kill: {
    color: [184, 46, 38],
    sign: (c, k) => {
      blade(c, k, [-32, 40], [34, -42]);
      blade(c, k, [32, 40], [-34, -42]);
    },
  },
  fixed_spirit_gather: {
    color: [52, 160, 176],
    sign: (c, k) => {
      swirl(c, k, 0, 0, 44, 2.1, 9);
      dot(c, k, 0, 0, 9);
    },
  },
  fixed_suppress: {
    color: [176, 128, 58],
    sign: (c, k) => {
      line(c, k, pts('-40,-8 -18,-40 0,-24 18,-42 40,-8'), 10, [0.04, 0.04]);
      line(
        c,
        k,
        [
          [-42, -4],
          [42, -4],
        ],
        9,
        [0.05, 0.05],
      );
      for (const x of [-24, 0, 24])
        line(
          c,
          k,
          [
            [x, 8],
            [x, 36],
          ],
          9,
          [0.05, 0.7],
        );
    },
  },
  fixed_trap: {
    color: [98, 122, 100],
    sign: (c, k) => {
      for (let i = 0; i < 6; i++) {
        const a = (i / 6) * Math.PI * 2;
        c.save();
        c.translate(Math.cos(a) * 31, Math.sin(a) * 31);
        c.rotate(a + Math.PI / 2);
        c.scale(1.35, 0.8);
        ring(c, k, 0, 0, 12, 6);
        c.restore();
      }
      dot(c, k, 0, 0, 7);
    },
  },
  sect_attack: {
    color: [190, 48, 36],
    sign: (c, k) => {
      line(c, k, pts('-40,34 -26,6 4,16 18,-6 -4,-20 14,-44 38,-34'), 12, [0.5, 0.1]);
      for (const [from, to] of [
        [
          [-30, 10],
          [-46, -14],
        ],
        [
          [2, 14],
          [14, 42],
        ],
        [
          [14, -2],
          [42, 4],
        ],
        [
          [-4, -18],
          [-24, -38],
        ],
      ] as [Point, Point][])
        line(c, k, [from, to], 8, [0, 0.8]);
      dot(c, k, 30, -34, 6);
    },
  },
  sect_defense: {
    color: [62, 108, 172],
    sign: (c, k) => {
      ring(c, k, 0, 22, 44, 9, Math.PI, Math.PI * 2);
      line(
        c,
        k,
        [
          [-24, 40],
          [-24, 8],
        ],
        8,
      );
      line(
        c,
        k,
        [
          [24, 40],
          [24, 8],
        ],
        8,
      );
      line(c, k, pts('-36,6 0,-4 36,6'), 9, [0.1, 0.1]);
    },
  },
  sect_empower: {
    color: [200, 150, 48],
    sign: (c, k) => {
      line(
        c,
        k,
        [
          [0, 46],
          [0, -6],
        ],
        11,
        [0.05, 0.3],
      );
      for (const side of [-1, 1]) {
        line(
          c,
          k,
          [
            [0, 20],
            [side * 20, 4],
            [side * 36, 8],
          ],
          8,
          [0.1, 0.5],
        );
        line(
          c,
          k,
          [
            [0, 2],
            [side * 18, -16],
            [side * 32, -16],
          ],
          8,
          [0.1, 0.5],
        );
      }
      for (const [x, y] of pts('-38,-2 38,-2 -30,-28 30,-28 0,-40')) dot(c, k, x, y, 7);
    },
  },
  sect_resonance: {
    color: [126, 86, 168],
    sign: (c, k) => {
      peak3(c, k, -12);
      for (const y of [26, 40])
        line(
          c,
          k,
          [
            [-44, y],
            [-24, y - 7],
            [0, y],
            [24, y + 6],
            [44, y],
          ],
          7,
        );
    },
  },
  team_defend: {
    color: [70, 112, 172],
    sign: (c, k) => {
      for (const [x, y] of pts('-26,10 26,10 0,-18')) {
        c.save();
        c.translate(x, y);
        c.scale(0.52, 0.56);
        shield(c, k);
        c.restore();
      }
    },
  },
  team_empower: {
    color: [206, 146, 40],
    sign: (c, k) => {
      line(
        c,
        k,
        [
          [-32, 46],
          [-32, -44],
        ],
        9,
        [0.04, 0.04],
      );
      line(c, k, pts('-32,-40 38,-36 28,-8 38,20 -32,18'), 8, [0.04, 0.04]);
      c.save();
      c.translate(0, -10);
      c.scale(0.42, 0.42);
      tongue(c, k);
      c.restore();
    },
  },
  team_siege: {
    color: [110, 110, 112],
    sign: (c, k) => {
      ring(c, k, 0, 0, 42, 8, 0.4, 2.75);
      ring(c, k, 0, 0, 42, 8, 3.55, 5.9);
      for (const [y, half] of pts('-16,13 0,18 16,23')) {
        fill(c, k, [
          [-half, y],
          [-half * 0.5, y - 8],
          [half * 0.5, y - 8],
          [half, y],
        ]);
        fill(c, k, [
          [-half * 0.5, y],
          [half * 0.5, y],
          [half * 0.5, y + 8],
          [-half * 0.5, y + 8],
        ]);
      }
    },
  },
  team_suppress: {
    color: [178, 130, 60],
    sign: (c, k) => {
      line(c, k, pts('-22,-2 -22,-40 22,-40 22,-2 -22,-2'), 10, [0.02, 0.02]);
      line(
        c,
        k,
        [
          [-10, -21],
          [10, -21],
        ],
        8,
      );
      for (const x of [-30, 0, 30])
        line(
          c,
          k,
          [
            [x, 10 + Math.abs(x) * 0.1],
            [x * 1.3, 42],
          ],
          9,
          [0.1, 0.7],
        );
    },
  },
  team_swift: {
    color: [72, 142, 92],
    sign: (c, k) => {
      swirl(c, k, 16, -20, 20, 1.3, 8, 1, 2.4);
      line(c, k, pts('-44,-4 -10,2 24,0'), 8, [0.4, 0.2]);
      for (const [x, y] of pts('-26,34 6,24 34,38')) {
        c.save();
        c.translate(x, y);
        c.rotate(0.5);
        c.scale(0.62, 1);
        dot(c, k, 0, 0, 11);
        c.restore();
      }
    },
  },
  team_unite_strike: {
    color: [186, 50, 40],
    sign: (c, k) => {
      for (const a of [0.5, 2.6, 4.71])
        blade(c, k, [Math.cos(a) * 46, Math.sin(a) * 46], [Math.cos(a) * 5, Math.sin(a) * 5], 12);
    },
  },
};
