import type { SKRSContext2D } from '@napi-rs/canvas';
import { oval, type Point, pts, spline, trace } from './brush';
import { css, type Rgb } from './palette';
import { write } from './words';

// Single-colour symbols for talismans and arrays, in a 100-unit square centred on (0, 0). Each symbol has the same
// meaning wherever it appears.

type Ctx = SKRSContext2D;
export type Sign = (ctx: Ctx, color: Rgb) => void;

const word =
  (character: string): Sign =>
  (ctx, color) =>
    write(ctx, character, 0, 0, { size: 94, name: 'brush', color });

/** The eight kinds of talisman. */
export const talismanSigns = {
  attack: word('伐'),
  blink: word('移'),
  empower: word('持'),
  explore: word('探'),
  formation_break: word('破'),
  guard: word('护'),
  seal: word('封'),
  speed: word('行'),
} satisfies Record<string, Sign>;

/** Vertices of a regular polygon; the first one points up. */
const corners = (count: number, reach: number, turn = 0, x = 0, y = 0): Point[] =>
  oval(x, y, reach, reach, count, turn - Math.PI / 2);

interface Figure {
  /** Closed lines. */
  rings?: readonly (readonly Point[])[];
  /** Open lines. */
  lines?: readonly (readonly Point[])[];
  /** Filled forms. */
  forms?: readonly (readonly Point[])[];
}

const round = (reach: number, x = 0, y = 0) => oval(x, y, reach, reach, 48);
const arc = (reach: number, from: number, to: number, x = 0, y = 0): Point[] =>
  Array.from({ length: 25 }, (_, i) => {
    const angle = (from + ((to - from) * i) / 24) * Math.PI;
    return [x + Math.cos(angle) * reach, y + Math.sin(angle) * reach];
  });
const joining = (from: readonly Point[], to: readonly Point[]) =>
  from.map((point, i) => [point, to[i % to.length]]);
/** `count` copies of a path, rotated around the centre. */
const wheel = (count: number, way: readonly Point[], turn = 0): Point[][] =>
  Array.from({ length: count }, (_, i) => {
    const angle = turn + (i / count) * Math.PI * 2;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    return way.map(([x, y]): Point => [x * cos - y * sin, x * sin + y * cos]);
  });
/** A star polygon that joins every `step`th vertex. */
const star = (points: readonly Point[], step: number) =>
  points.map((point, i) => [point, points[(i + step) % points.length]]);

const drawn =
  ({ rings = [], lines = [], forms = [] }: Figure, width = 4.6): Sign =>
  (ctx, color) => {
    ctx.save();
    ctx.strokeStyle = ctx.fillStyle = css(color);
    ctx.lineWidth = width;
    ctx.lineCap = ctx.lineJoin = 'round';
    for (const ring of rings) {
      trace(ctx, ring);
      ctx.stroke();
    }
    for (const way of lines) {
      trace(ctx, way, false);
      ctx.stroke();
    }
    for (const form of forms) {
      trace(ctx, form);
      ctx.fill();
    }
    ctx.restore();
  };

export interface ArrayFigure {
  color: Rgb;
  sign: Sign;
  /** Where its stones or flags stand. */
  posts: readonly Point[];
}

const bar = (x: number, y: number, width: number): Point[] =>
  pts(
    `${x - width / 2},${y - 4.6} ${x + width / 2},${y - 4.6} ${x + width / 2},${y + 4.6} ${x - width / 2},${y + 4.6}`,
  );

/** Keyed by the end of the picture's path. */
export const arraySigns: Record<string, ArrayFigure> = {
  /** Four swords that point at the centre. */
  fixed_kill: {
    color: [184, 46, 38],
    sign: drawn(
      {
        rings: [round(45)],
        forms: [
          ...wheel(
            4,
            pts(
              '0,-5 6,-13 6,-33 11,-34 11,-37 2.4,-38 2.4,-45 -2.4,-45 -2.4,-38 -11,-37 -11,-34 -6,-33 -6,-13',
            ),
            Math.PI / 4,
          ),
        ],
      },
      4,
    ),
    posts: corners(4, 45, 0),
  },
  /** The shell of a tortoise. */
  fixed_guard: {
    color: [66, 112, 176],
    sign: drawn({ rings: [corners(6, 46), corners(6, 21)], lines: joining(corners(6, 21), corners(6, 46)) }),
    posts: corners(6, 46),
  },
  /** A flower of eight rays. */
  fixed_empower: {
    color: [206, 152, 46],
    sign: drawn({ rings: [round(13), ...wheel(8, pts('0,-15 8,-29 0,-46 -8,-29'))], forms: [round(5)] }, 3.8),
    posts: corners(4, 46),
  },
  /** A square mountain, seen from above. */
  fixed_suppress: {
    color: [176, 128, 58],
    sign: drawn(
      {
        rings: [corners(4, 47, Math.PI / 4), corners(4, 28, Math.PI / 4)],
        lines: joining(corners(4, 47, Math.PI / 4), corners(4, 28, Math.PI / 4)),
        forms: [corners(4, 12, Math.PI / 4)],
      },
      5.4,
    ),
    posts: corners(4, 47, Math.PI / 4),
  },
  /** Nested walls, each with its gate on a different side. */
  fixed_trap: {
    color: [98, 122, 100],
    sign: drawn(
      { lines: [arc(45, -0.38, 1.38), arc(30, 0.62, 2.38), arc(16, -0.3, 1.3)], forms: [round(4.6)] },
      5.4,
    ),
    posts: [
      pts('0,0')[0],
      ...[-0.38, 1.38].map((a): Point => [Math.cos(a * Math.PI) * 45, Math.sin(a * Math.PI) * 45]),
    ],
  },
  /** Three interlocking rings. */
  fixed_illusion: {
    color: [136, 92, 176],
    sign: drawn({ rings: corners(3, 18).map(([x, y]) => round(27, x, y)), forms: [round(4)] }, 4.4),
    posts: corners(3, 45),
  },
  /** The moon behind a faint ring. */
  fixed_conceal: {
    color: [96, 112, 128],
    sign: drawn({
      lines: Array.from({ length: 12 }, (_, i) => arc(45, i / 6, i / 6 + 0.08)),
      forms: [[...arc(27, -0.72, 0.72), ...arc(21, 0.78, -0.78, -9).map(([x, y]): Point => [x, y])]],
    }),
    posts: corners(3, 45, Math.PI),
  },
  /** Streams that wind towards the middle. */
  fixed_spirit_gather: {
    color: [52, 160, 176],
    sign: drawn(
      { lines: wheel(5, spline(pts('46,-4 40,-22 26,-32 10,-28 2,-16 3,-7'), 2)), forms: [round(6.4)] },
      4.8,
    ),
    posts: corners(5, 45, 0.3),
  },
  /** A pentagram that links five members. */
  team_unite_strike: {
    color: [186, 50, 40],
    sign: drawn(
      { lines: star(corners(5, 46), 2), forms: corners(5, 46).map(([x, y]) => round(5, x, y)) },
      4.6,
    ),
    posts: corners(5, 46),
  },
  /** Three ranks of three. */
  team_defend: {
    color: [70, 112, 172],
    sign: drawn(
      {
        lines: [-30, 0, 30].flatMap(at => [pts(`-30,${at} 30,${at}`), pts(`${at},-30 ${at},30`)]),
        forms: [-30, 0, 30].flatMap(x => [-30, 0, 30].map(y => round(7.4, x, y))),
      },
      4,
    ),
    posts: pts('-30,-30 30,-30 30,30 -30,30'),
  },
  /** Chevrons, like geese in flight. */
  team_swift: {
    color: [72, 142, 92],
    sign: drawn(
      { lines: [pts('-40,10 0,-36 40,10'), pts('-30,26 0,-8 30,26'), pts('-20,42 0,20 20,42')] },
      6.4,
    ),
    posts: pts('0,-36 -40,10 40,10'),
  },
  /** Six members around a flag bearer. */
  team_empower: {
    color: [206, 146, 40],
    sign: drawn(
      {
        rings: [round(12)],
        lines: wheel(6, pts('0,-12 0,-38')),
        forms: [round(5), ...corners(6, 40).map(([x, y]) => round(6.6, x, y))],
      },
      4.6,
    ),
    posts: [[0, 0]],
  },
  /** The mountain symbol in a ring. */
  team_suppress: {
    color: [178, 130, 60],
    sign: drawn(
      {
        rings: [round(45)],
        forms: [bar(0, -18, 48), bar(-15, 2, 18), bar(15, 2, 18), bar(-15, 22, 18), bar(15, 22, 18)],
      },
      4.6,
    ),
    posts: corners(4, 45, Math.PI / 4),
  },
  /** Two pincers that close around a target. */
  team_siege: {
    color: [110, 110, 112],
    sign: drawn(
      {
        lines: [arc(44, 0.62, 1.38), arc(44, -0.38, 0.38), arc(28, 0.66, 1.34), arc(28, -0.34, 0.34)],
        forms: [corners(4, 11)],
      },
      6,
    ),
    posts: [0.62, 1.38, -0.38, 0.38].map(
      (a): Point => [Math.cos(a * Math.PI) * 44, Math.sin(a * Math.PI) * 44],
    ),
  },
  /** The eight gates. */
  sect_defense: {
    color: [62, 108, 172],
    sign: drawn(
      {
        rings: [corners(8, 47, Math.PI / 8), corners(8, 32, Math.PI / 8), round(12)],
        lines: joining(corners(8, 32, Math.PI / 8), corners(8, 47, Math.PI / 8)),
      },
      4.2,
    ),
    posts: corners(8, 47, Math.PI / 8),
  },
  /** A wheel of eight sabres. */
  sect_attack: {
    color: [190, 48, 36],
    sign: drawn({ rings: [round(10)], forms: wheel(8, pts('0,-14 7,-20 12,-30 10,-46 4,-34 -3,-25')) }, 4.6),
    posts: corners(8, 44, 0.2),
  },
  /** Five halls round the sixth. */
  sect_empower: {
    color: [200, 150, 48],
    sign: drawn(
      {
        rings: [round(13), ...corners(5, 32).map(([x, y]) => round(13, x, y))],
        forms: [round(4.4), ...corners(5, 32).map(([x, y]) => round(4.4, x, y))],
      },
      4,
    ),
    posts: corners(5, 32),
  },
  /** Rings that spread from stone to stone. */
  sect_resonance: {
    color: [126, 86, 168],
    sign: drawn(
      {
        rings: [round(46), round(31), round(16)],
        lines: wheel(4, pts('0,-16 0,-46')),
        forms: [round(4.6), ...corners(4, 31, Math.PI / 4).map(([x, y]) => round(5.4, x, y))],
      },
      3.8,
    ),
    posts: corners(4, 46),
  },
};
