import { brush, oval, type Point, pts, trace } from '../ink/brush';
import { crag } from '../ink/crag';
import { bambooGrove, crownTree } from '../ink/growth';
import { createNoise, seeded } from '../ink/noise';
import { cinnabar, css, darker, lighter, type Rgb } from '../ink/palette';
import { glow } from '../ink/texture';
import { type Kit, made, plume, type Thing } from './groundThings';

// What tells one peak from the others: each calling has left its traces on the mountain.

/** Rows of herbs on a meadow, each bed behind a low wall of earth. */
export const herbBeds = (kit: Kit, x: number, y: number, reach: number): Thing =>
  made(kit, y + 1, (ctx, _seen, color) => {
    const depth = reach * 0.3;
    const random = seeded(`herbs ${x}`);
    const leaves: Rgb[] = [
      [92, 138, 82],
      [130, 154, 78],
      [72, 122, 98],
    ];
    const flowers: Rgb[] = [
      [214, 92, 74],
      [238, 206, 110],
      [196, 150, 206],
    ];
    for (let row = 0; row < 4; row++) {
      const up = -0.62 + row * 0.42;
      const half = reach * Math.sqrt(1 - up * up) * 0.84;
      const at = (u: number): Point => [x + half * u, y + depth * up + (1 - u * u) * depth * 0.14];
      const bed = [-1, -0.5, 0, 0.5, 1].map(at);
      brush(ctx, bed, { width: 11, color: color([86, 56, 42]), taper: [0.06, 0.06], seed: row });
      brush(
        ctx,
        bed.map(([px, py]) => [px, py - 2.5] as const),
        { width: 7, color: color([142, 94, 66]), taper: [0.06, 0.06], seed: row },
      );
      for (let px = -half + 7; px < half - 4; px += 8) {
        const [fx, fy] = at(px / half);
        const leaf = leaves[row % 3]!;
        for (const lean of [-4, 4, 0])
          brush(
            ctx,
            [
              [fx, fy - 2],
              [fx + lean * 0.6, fy - 8],
              [fx + lean, fy - 12 - (lean ? 0 : 3)],
            ],
            { width: 3.4, color: color(lean > 0 ? darker(leaf, 0.3) : leaf), taper: [0.2, 0.7] },
          );
        if (random() < 0.45) {
          trace(ctx, oval(fx, fy - 15, 2.3, 2.1, 10));
          ctx.fillStyle = css(color(flowers[row % 3]!));
          ctx.fill();
        }
      }
    }
  });

/** A kiln of brick, its fire seen through the mouth. */
export const kiln = (kit: Kit, x: number, y: number, size: number): Thing[] => [
  made(kit, y, (ctx, seen) => {
    const brick: Rgb = [164, 92, 66];
    const dome = (grow: number): Point[] => [
      [x - size * 0.5 - grow, y + grow],
      ...Array.from({ length: 17 }, (_, i): Point => {
        const a = Math.PI * (1 + i / 16);
        return [x + Math.cos(a) * (size * 0.5 + grow), y - size * 0.22 + Math.sin(a) * (size * 0.56 + grow)];
      }),
      [x + size * 0.5 + grow, y + grow],
    ];
    const chimney = (grow: number) => {
      ctx.fillRect(x + size * 0.08 - grow, y - size * 1.12 - grow, size * 0.22 + grow * 2, size * 0.5);
      ctx.fillRect(
        x + size * 0.04 - grow,
        y - size * 1.16 - grow,
        size * 0.3 + grow * 2,
        size * 0.08 + grow * 2,
      );
    };
    ctx.fillStyle = seen([58, 36, 30]);
    chimney(1.6);
    ctx.fillStyle = seen(darker(brick, 0.2));
    chimney(0);
    trace(ctx, dome(1.6));
    ctx.fillStyle = seen([58, 36, 30]);
    ctx.fill();
    trace(ctx, dome(0));
    ctx.fillStyle = seen(brick);
    ctx.fill();
    ctx.save();
    ctx.clip();
    glow(ctx, x - size * 0.2, y - size * 0.5, size * 0.5, [240, 186, 140], 0.7);
    glow(ctx, x + size * 0.55, y, size * 0.6, [60, 34, 30], 0.75);
    ctx.strokeStyle = seen(darker(brick, 0.55), 0.5);
    ctx.lineWidth = 1;
    for (let row = 0; row * 7 < size; row++) {
      const ly = y - row * 7;
      trace(
        ctx,
        [
          [x - size, ly],
          [x + size, ly],
        ],
        false,
      );
      ctx.stroke();
      for (let bx = x - size + (row % 2) * 6; bx < x + size; bx += 12) {
        trace(
          ctx,
          [
            [bx, ly],
            [bx, ly - 7],
          ],
          false,
        );
        ctx.stroke();
      }
    }
    ctx.restore();
    trace(ctx, oval(x - size * 0.04, y - size * 0.1, size * 0.17, size * 0.21, 20));
    ctx.fillStyle = seen([64, 30, 24]);
    ctx.fill();
    glow(ctx, x - size * 0.04, y - size * 0.06, size * 0.42, [255, 150, 60], 0.95);
  }),
  plume(x + size * 0.19, y - size * 1.12, size * 3, [176, 158, 150], 0.8),
];

/** A tall banner on its pole, moved by the wind. */
export const banner = (kit: Kit, x: number, y: number, height: number, cloth: Rgb = cinnabar): Thing =>
  made(kit, y, (ctx, seen) => {
    const noise = createNoise(`banner ${x}`);
    const wide = height * 0.24;
    const pole = (grow: number) =>
      ctx.fillRect(x - 1.8 - grow, y - height - grow, 3.6 + grow * 2, height + 6);
    ctx.fillStyle = seen([44, 32, 26]);
    pole(1);
    ctx.fillStyle = seen([140, 100, 66]);
    pole(0);
    const wave = (t: number) => (noise(t * 2.2, 3) * 0.3 + 0.06) * wide * t * 1.6;
    const side = (edge: number): Point[] =>
      Array.from({ length: 13 }, (_, i) => {
        const t = i / 12;
        return [x + 3 + edge * wide + wave(t) * (0.35 + edge * 0.65), y - height * 0.95 + t * height * 0.66];
      });
    const [near, away] = [side(0), side(1)];
    const tail: Point = [(near[12]![0] + away[12]![0]) / 2, near[12]![1] - wide * 0.4];
    const outline = [...near, tail, ...away.reverse()];
    trace(ctx, outline);
    ctx.fillStyle = seen(cloth);
    ctx.fill();
    ctx.save();
    ctx.clip();
    for (let i = 0; i < 4; i++) {
      const fold = side(i * 0.28 + 0.1);
      brush(ctx, fold, {
        width: wide * 0.2,
        color: i % 2 ? darker(cloth, 0.45) : lighter(cloth, 0.25),
        alpha: 0.4,
      });
    }
    ctx.restore();
    ctx.strokeStyle = seen(darker(cloth, 0.7));
    ctx.lineWidth = 1.5;
    trace(ctx, outline);
    ctx.stroke();
    trace(ctx, oval(x + 3 + wide * 0.55, y - height * 0.68, wide * 0.24, wide * 0.24, 18));
    ctx.fillStyle = seen([244, 226, 178]);
    ctx.fill();
    trace(ctx, oval(x, y - height - 3, 4, 4.6, 14));
    ctx.fillStyle = seen([196, 156, 84]);
    ctx.fill();
  });

/** Posts of different height, on which one learns to stand. */
export const trainingPosts = (kit: Kit, x: number, y: number, reach: number): Thing =>
  made(kit, y + 1, (ctx, seen) => {
    const random = seeded(`posts ${x}`);
    const posts = Array.from({ length: 11 }, (_, i) => {
      const angle = i * 2.4;
      const away = reach * Math.sqrt((i + 0.5) / 11);
      return [x + Math.cos(angle) * away, y + Math.sin(angle) * away * 0.3, 16 + random() * 26] as const;
    }).sort((a, b) => a[1] - b[1]);
    const timber: Rgb = [156, 114, 76];
    for (const [px, py, high] of posts) {
      ctx.fillStyle = seen([40, 34, 28], 0.3);
      trace(ctx, oval(px + 7, py + 1, 11, 3.4, 16));
      ctx.fill();
      ctx.fillStyle = seen([54, 36, 26]);
      ctx.fillRect(px - 6.2, py - high, 12.4, high + 2);
      ctx.fillStyle = seen(darker(timber, 0.3));
      ctx.fillRect(px - 5, py - high, 10, high + 1);
      ctx.fillStyle = seen(timber);
      ctx.fillRect(px - 5, py - high, 5, high + 1);
      trace(ctx, oval(px, py - high, 6.2, 2.9, 18));
      ctx.fillStyle = seen([54, 36, 26]);
      ctx.fill();
      trace(ctx, oval(px, py - high, 5, 2, 18));
      ctx.fillStyle = seen(lighter(timber, 0.45));
      ctx.fill();
    }
  });

/** A sword as high as a house, left in the rock by one of the founders; rust and moss have reached it. */
export const greatSword = (kit: Kit, x: number, y: number, height: number, lean = 0.08): Thing =>
  made(kit, y + 2, (ctx, seen, color) => {
    glow(ctx, x + height * 0.1, y, height * 0.28, color([60, 52, 46]), 0.5);
    ctx.save();
    ctx.translate(x, y);
    ctx.rotate(lean);
    ctx.scale(height / 100, height / 100);
    const form = (points: Point[], fill: Rgb) => {
      trace(ctx, points);
      ctx.fillStyle = seen(fill);
      ctx.fill();
      ctx.strokeStyle = seen([48, 44, 42]);
      ctx.lineWidth = 1;
      ctx.stroke();
    };
    form(pts('-8,-66 0,-66 0,4 -6,2'), [176, 182, 176]);
    form(pts('0,-66 8,-66 6,2 0,4'), [108, 116, 114]);
    const random = seeded(`sword ${x}`);
    for (let i = 0; i < 15; i++) {
      const sy = -62 + random() * 58;
      const sx = (random() - 0.5) * 11;
      brush(
        ctx,
        [
          [sx, sy],
          [sx + 1, sy + 6 + random() * 9],
        ],
        {
          width: 2,
          color: color(i % 2 ? [146, 110, 78] : [84, 92, 88]),
          alpha: 0.6,
          taper: [0.2, 0.7],
        },
      );
    }
    for (const sy of [-54, -44, -34]) {
      brush(
        ctx,
        [
          [-3, sy],
          [3, sy + 2],
          [-2, sy + 6],
        ],
        { width: 1.5, color: color([70, 64, 58]), taper: [0, 0.2] },
      );
    }
    form(pts('-17,-69 -12,-75 0,-72 12,-75 17,-69 10,-63 0,-60 -10,-63'), [138, 112, 72]);
    form(pts('-3.4,-73 -3,-93 3,-93 3.4,-73'), [84, 58, 48]);
    ctx.strokeStyle = seen([148, 112, 84]);
    for (let sy = -90; sy < -74; sy += 4) {
      trace(
        ctx,
        [
          [-3, sy],
          [3, sy + 2],
        ],
        false,
      );
      ctx.stroke();
    }
    form(oval(0, -96, 5, 4.4, 14), [148, 120, 76]);
    ctx.restore();
    for (const [dx, half] of [
      [-0.07, 0.09],
      [0.08, 0.07],
      [0.01, 0.05],
    ] as const) {
      const rock = {
        x: x + dx * height,
        half: half * height,
        top: y - half * height * 0.6,
        height: half * height * 1.5,
      };
      crag(ctx, {
        ...rock,
        flat: 0.7,
        foot: 1,
        grain: 10,
        veil: kit.veil,
        air: kit.air,
        stone: kit.stone,
        seed: `${x}${dx}`,
      });
    }
  });

/** A line with slips of paper that flutter in the wind. */
export const slipLine = (kit: Kit, [ax, ay]: Point, [bx, by]: Point): Thing =>
  made(kit, Math.max(ay, by) + 90, (ctx, seen, color) => {
    const random = seeded(`slips ${ax} ${ay}`);
    const length = Math.hypot(bx - ax, by - ay);
    const on = (t: number): Point => [
      ax + (bx - ax) * t,
      ay + (by - ay) * t + Math.sin(t * Math.PI) * length * 0.13,
    ];
    trace(
      ctx,
      Array.from({ length: 25 }, (_, i) => on(i / 24)),
      false,
    );
    ctx.strokeStyle = seen([112, 60, 44]);
    ctx.lineWidth = 1.8;
    ctx.stroke();
    for (let at = 12; at < length - 8; at += 14) {
      const [x, y] = on(at / length);
      ctx.save();
      ctx.translate(x, y);
      ctx.rotate((random() - 0.62) * 0.5);
      const isRed = random() < 0.22;
      const slip: Rgb = isRed ? [206, 78, 56] : [246, 224, 150];
      ctx.fillStyle = seen([96, 66, 44]);
      ctx.fillRect(-4.9, -0.8, 9.8, 25.6);
      ctx.fillStyle = seen(slip);
      ctx.fillRect(-4, 0, 8, 24);
      brush(
        ctx,
        [
          [0, 4],
          [-2, 8],
          [2, 12],
          [-1, 19],
        ],
        {
          width: 2,
          color: color(isRed ? [250, 226, 170] : cinnabar),
          taper: [0, 0.2],
        },
      );
      ctx.restore();
    }
  });

export const bamboo = (kit: Kit, x: number, y: number, height: number): Thing => ({
  y,
  paint: ctx => bambooGrove(ctx, x, y, height, { air: kit.air, veil: kit.veil(y) }, `${x} ${y}`),
});

export const tree = (kit: Kit, x: number, y: number, height: number, leaf: Rgb): Thing => ({
  y,
  paint: ctx => crownTree(ctx, x, y, height, leaf, { air: kit.air, veil: kit.veil(y) * 0.8 }, `${x} ${y}`),
});

const LIGHT: Rgb = [96, 190, 214];

/** Standing stones in a ring, joined by lines of light on the ground. */
export const stoneRing = (kit: Kit, x: number, y: number, reach: number, count = 8): Thing =>
  made(kit, y + 1, (ctx, seen) => {
    const at = (i: number, size = 1): Point => {
      const angle = (i / count) * Math.PI * 2 - 1.2;
      return [x + Math.cos(angle) * reach * size, y + Math.sin(angle) * reach * 0.32 * size];
    };
    const stones = Array.from({ length: count }, (_, i) => at(i));
    const lines = (width: number, color: Rgb, alpha: number) => {
      ctx.strokeStyle = css(color, alpha);
      ctx.lineWidth = width;
      trace(ctx, oval(x, y, reach * 0.56, reach * 0.18, 40));
      ctx.stroke();
      stones.forEach((stone, i) => {
        trace(ctx, [stone, stones[(i + 3) % count]!], false);
        ctx.stroke();
      });
    };
    glow(ctx, x, y, reach * 1.15, LIGHT, 0.42);
    lines(4.5, LIGHT, 0.32);
    lines(1.5, [236, 252, 255], 0.95);
    stones
      .sort((a, b) => a[1] - b[1])
      .forEach(([sx, sy], i) => {
        const high = reach * (0.4 + 0.14 * (i % 3));
        const half = reach * 0.09;
        const front: Point[] = [
          [sx - half, sy + 2],
          [sx - half * 0.8, sy - high * 0.9],
          [sx - half * 0.1, sy - high],
          [sx + half * 0.9, sy - high * 0.84],
          [sx + half, sy + 2],
        ];
        trace(ctx, front);
        ctx.fillStyle = seen([150, 162, 174]);
        ctx.fill();
        trace(ctx, [front[2]!, front[3]!, front[4]!, [sx + half * 0.15, sy + 2]]);
        ctx.fillStyle = seen([92, 104, 122]);
        ctx.fill();
        trace(ctx, front);
        ctx.strokeStyle = seen([48, 56, 68]);
        ctx.lineWidth = 1.5;
        ctx.stroke();
        trace(
          ctx,
          [
            [sx - half * 0.35, sy - high * 0.7],
            [sx - half * 0.35, sy - high * 0.25],
          ],
          false,
        );
        ctx.strokeStyle = css([190, 240, 250], 0.95);
        ctx.lineWidth = 1.8;
        ctx.stroke();
      });
  });

/** The signs of the eight directions from the south on, a full line as 1. */
const TRIGRAMS = ['111', '011', '010', '001', '000', '100', '101', '110'];

/** The great array that guards the mountain, seen as a faint wheel of light in the sky behind the summits. */
export const skyWheel = (x: number, y: number, reach: number): Thing => ({
  y: -200,
  paint: ctx => {
    const draw = (width: number, color: Rgb, alpha: number) => {
      ctx.strokeStyle = css(color, alpha);
      ctx.lineWidth = width;
      for (const size of [1, 0.96, 0.66, 0.63]) {
        trace(ctx, oval(x, y, reach * size, reach * size, 90));
        ctx.stroke();
      }
      TRIGRAMS.forEach((sign, i) => {
        ctx.save();
        ctx.translate(x, y);
        ctx.rotate((i / 8) * Math.PI * 2);
        [...sign].forEach((line, row) => {
          const ly = -reach * (0.89 - row * 0.075);
          const half = reach * 0.13;
          const gap = line === '1' ? 0 : half * 0.2;
          for (const side of [-1, 1]) {
            trace(
              ctx,
              [
                [side * gap, ly],
                [side * half, ly],
              ],
              false,
            );
            ctx.stroke();
          }
        });
        ctx.restore();
      });
    };
    glow(ctx, x, y, reach * 1.3, [222, 244, 250], 0.9);
    draw(7, LIGHT, 0.12);
    draw(2.6, [104, 172, 198], 0.5);
  },
});

/** A tower in which iron is molten: fire in its mouth, and smoke. */
export const furnaceTower = (kit: Kit, x: number, y: number, height: number): Thing[] => [
  plume(x, y - height * 0.98, height * 1.9, [112, 104, 104], 0.62),
  made(kit, y + 1, (ctx, seen) => {
    const half = height * 0.24;
    const stone: Rgb = [104, 98, 102];
    const body: Point[] = [
      [x - half, y + 3],
      [x - half * 0.62, y - height],
      [x + half * 0.62, y - height],
      [x + half, y + 3],
    ];
    trace(ctx, body);
    ctx.fillStyle = seen(stone);
    ctx.fill();
    ctx.save();
    ctx.clip();
    glow(ctx, x - half * 0.6, y - height * 0.6, half * 1.6, lighter(stone, 0.5), 0.7);
    glow(ctx, x + half, y - height * 0.3, half * 2, [34, 30, 34], 0.9);
    ctx.strokeStyle = seen([44, 40, 44], 0.7);
    ctx.lineWidth = 1.1;
    for (let row = 1; row < height / 9; row++) {
      const ly = y - row * 9;
      trace(
        ctx,
        [
          [x - half, ly],
          [x + half, ly],
        ],
        false,
      );
      ctx.stroke();
      for (let bx = x - half + (row % 2) * 6; bx < x + half; bx += 13) {
        trace(
          ctx,
          [
            [bx, ly],
            [bx, ly + 9],
          ],
          false,
        );
        ctx.stroke();
      }
    }
    ctx.restore();
    ctx.strokeStyle = seen([34, 30, 32]);
    ctx.lineWidth = 1.8;
    trace(ctx, body);
    ctx.stroke();
    for (const [lift, wide] of [
      [0.96, 0.74],
      [0.5, 0.88],
    ] as const) {
      ctx.fillStyle = seen([58, 46, 42]);
      ctx.fillRect(x - half * wide, y - height * lift - 3, half * wide * 2, 6);
    }
    trace(ctx, oval(x, y - height * 0.2, half * 0.4, height * 0.14, 20));
    ctx.fillStyle = css([255, 196, 96]);
    ctx.fill();
    ctx.strokeStyle = seen([40, 30, 28]);
    ctx.stroke();
    glow(ctx, x, y - height * 0.16, half * 2.2, [255, 130, 50], 0.9);
    glow(ctx, x, y - height, half * 1.7, [255, 140, 60], 0.9);
  }),
];
