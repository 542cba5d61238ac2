import { oval, type Point } from './brush';
import {
  blob,
  contour,
  even,
  type Form,
  fadeOut,
  type Knot,
  line,
  type Pen,
  paint,
  shade,
  strip,
  type Tones,
  tones,
  wash,
} from './gongbi';
import { smooth } from './noise';
import { ink, mix, type Rgb } from './palette';
import { berry, outlineOf, shoot } from './plants';

export interface PetalStyle {
  width: number;
  colour: Tones;
  peak?: number;
  blunt?: number;
  turn?: number;
  /** Colour depth at the base and at the tip. */
  from?: number;
  to?: number;
  /** Above 1 the colour concentrates at the tip, below 1 at the base. */
  fade?: number;
  /** A second colour that the tip blends into. */
  tip?: Rgb;
  /** Waviness of the edges. */
  wave?: number;
  /** Fine lines from base to tip. */
  streaks?: number;
  line?: number;
}

/** A petal: a thin wash that fades from one end to the other, with hairlines along its curve. */
export function petal(pen: Pen, way: readonly Point[], style: PetalStyle): void {
  const {
    width,
    colour,
    peak = 0.55,
    blunt = 0.7,
    turn = 0,
    from = 0.75,
    to = 0.1,
    fade = 1.6,
    streaks = 5,
    wave = 0,
    tip,
  } = style;
  const profile = outlineOf(peak, blunt);
  const half = (side: 1 | -1) => (u: number) =>
    (width / 2) * profile(u) * (1 + side * turn + wave * Math.sin(u * 15 + side));
  const form = strip(way, half(1), half(-1));
  paint(
    pen,
    form,
    (u, v) => {
      const pigment = shade(colour, from + (to - from) * u ** fade + 0.08 * Math.abs(v) ** 3);
      return tip ? mix(pigment, tip, smooth(0.25, 0.95, u + 0.12 * Math.abs(v))) : pigment;
    },
    0.6,
  );
  const count = form.net.length - 1;
  for (let i = 0; i < streaks; i++) {
    const v = ((i + 0.5) / streaks) * 2 - 1;
    const hair = form.net.slice(1, Math.round(count * (0.9 - 0.2 * Math.abs(v)))).map((row): Point => {
      const edge = v < 0 ? row[0] : row[2];
      const share = Math.abs(v) * 0.85;
      return [row[1][0] + (edge[0] - row[1][0]) * share, row[1][1] + (edge[1] - row[1][1]) * share];
    });
    line(pen, hair, 0.5, { color: mix(ink, colour[2], 0.7), alpha: 0.5, press: fadeOut });
  }
  contour(pen, form, style.line ?? 0.95, { color: mix(ink, colour[2], 0.25) });
}

export interface LotusStyle {
  colour: Tones;
  /** Height of the flower. */
  size: number;
  /** Colours of the seed pod. */
  heart?: Tones;
  from?: number;
  to?: number;
  /** 1 in full bloom, towards 0 still a bud. */
  open?: number;
}

/** A lotus in side view with its base at (x, y): back petals, the pod with its stamens, then front petals. */
export function lotus(pen: Pen, x: number, y: number, style: LotusStyle): void {
  const { colour, size, heart = tones([206, 176, 76], 0.5, 0.4), from = 0, to = 0.62, open = 1 } = style;
  const grow = (
    petals: readonly (readonly [turn: number, length: number, width: number, bow: number])[],
    look = {},
  ) => {
    for (const [turn, length, width, bow] of petals)
      petal(pen, shoot(x, y, length * size, turn * open, bow * open - turn * 0.5 * (1 - open)), {
        width: width * size,
        colour,
        from,
        to,
        fade: 2.2,
        peak: 0.5,
        blunt: 0.74,
        ...look,
      });
  };
  grow(
    [
      [-1.02, 1, 0.42, -0.12],
      [1, 1.02, 0.42, 0.14],
      [-0.6, 1.1, 0.46, -0.06],
      [0.64, 1.06, 0.46, 0.06],
      [-0.1, 1.12, 0.5, 0.03],
    ],
    { from: from + 0.14, to: to + 0.08 },
  );
  for (let i = 0; i < 13; i++) {
    const turn = (i / 12 - 0.5) * 1.5;
    const way = shoot(x, y - size * 0.3, size * (0.5 - 0.08 * (i % 2)), turn, 0.1);
    line(pen, way, 0.7, { color: mix(heart[1], ink, 0.25) });
    berry(pen, way[3][0], way[3][1], { colour: heart, size: 1.3 });
  }
  const pod = blob(
    [
      [x - size * 0.17, y - size * 0.62],
      [x, y - size * 0.66],
      [x + size * 0.17, y - size * 0.62],
      [x + size * 0.08, y - size * 0.3],
      [x - size * 0.08, y - size * 0.3],
    ],
    [x, y - size * 0.6],
  );
  wash(pen, pod, heart, (_, v) => 0.2 + 0.4 * v);
  contour(pen, pod, 0.9);
  grow([
    [-1.38, 1.02, 0.34, 0.26],
    [1.42, 0.98, 0.34, -0.24],
    [-0.86, 0.84, 0.44, 0.2],
    [0.92, 0.86, 0.44, -0.2],
    [-0.36, 0.74, 0.46, 0.1],
    [0.42, 0.76, 0.46, -0.08],
    [0.04, 0.62, 0.44, 0.02],
  ]);
}

export interface CorollaStyle extends Omit<PetalStyle, 'width'> {
  size: number;
  petals: number;
  /** Petal width as a fraction of its length. */
  slim?: number;
  /** 1 is a front view; lower values tilt towards a side view. */
  open?: number;
  /** Rotates the whole flower. */
  spin?: number;
  /** How far the petals curl, all to one side. */
  curl?: number;
  heart?: Tones;
  /** Stamen length as a fraction of the petal length; 0 draws none. */
  stamens?: number;
}

/** A flower facing the viewer. The far petals are shorter and are covered by the near ones. */
export function corolla(pen: Pen, x: number, y: number, style: CorollaStyle): void {
  const { size, petals, slim = 0.5, open = 0.8, spin = 0, curl = 0.06, stamens = 0.35 } = style;
  const { heart = tones([222, 174, 62], 0.5, 0.45) } = style;
  const order = Array.from({ length: petals }, (_, i) => spin + (i / petals) * Math.PI * 2).sort(
    (a, b) => Math.sin(a) - Math.sin(b),
  );
  order.forEach((angle, i) => {
    const [dx, dy] = [Math.cos(angle), Math.sin(angle) * open];
    const length = size * Math.hypot(dx, dy) * (0.94 + 0.09 * Math.sin(i * 5));
    petal(pen, shoot(x, y, length, Math.atan2(dx, -dy), (i % 2 ? 1 : -1) * curl), {
      ...style,
      width: size * slim * (0.75 + 0.25 * Math.abs(Math.sin(angle)) + 0.1 * open),
    });
  });
  for (let i = 0; stamens && i < 9; i++) {
    const angle = (i / 9) * Math.PI * 2 + 0.3;
    const reach = size * stamens * (0.8 + 0.25 * Math.sin(i * 3));
    const tip: Point = [x + Math.cos(angle) * reach, y + Math.sin(angle) * reach * open - size * 0.06];
    line(pen, [[x, y], tip], 0.75, { color: mix(heart[2], ink, 0.3), press: fadeOut });
    berry(pen, tip[0], tip[1], { colour: heart, size: size * 0.045 + 0.5 });
  }
  const middle = blob(oval(x, y, size * 0.12, size * 0.11 * open, 10));
  wash(pen, middle, heart, (_, v) => 0.25 + 0.5 * v);
  contour(pen, middle, 0.7);
}

/** A bell that hangs from (x, y) and opens in five lobes: `turn` 0 hangs straight down, Math.PI stands up. */
export function bell(
  pen: Pen,
  x: number,
  y: number,
  size: number,
  turn: number,
  colour: Tones,
  slim = 1,
): void {
  const [ux, uy] = [-Math.sin(turn), Math.cos(turn)];
  const at = (along: number, across: number): Point => [
    x + size * (ux * along + uy * across * slim),
    y + size * (uy * along - ux * across * slim),
  ];
  const cloth = (reach: number, lobes: (v: number) => number): Form => {
    const net = Array.from({ length: 17 }, (_, row) =>
      Array.from({ length: 25 }, (_, column): Knot => {
        const [u, v] = [row / 16, column / 12 - 1];
        const half = 0.06 + 0.2 * Math.sin(Math.min(1, u * 1.9) * 1.57) ** 0.8 + 0.17 * u ** 5;
        const along = u * reach * (1 + (0.2 * lobes(v) - 0.08 * v * v) * u ** 3);
        return [...at(along, v * half), u, v];
      }),
    );
    const edge = [...net.map(row => row[0]), ...net[16], ...net.map(row => row[24]).reverse()];
    const outline = edge.map(([px, py]): Point => [px, py]);
    return { net, outline, lines: [outline] };
  };
  const far = cloth(0.86, v => Math.abs(Math.sin(v * 4.71)) - v * v);
  const near = cloth(0.9, v => Math.abs(Math.cos(v * 4.71)));
  wash(pen, far, colour, () => 0.9);
  contour(pen, far, 0.8, { press: even });
  wash(pen, near, colour, (u, v) => 0.82 - 0.76 * u ** 1.3 + 0.14 * v + 0.1 * Math.cos(v * 9.4) * u);
  contour(pen, near, 0.95, { press: even });
  for (const v of [-0.62, 0, 0.62])
    line(pen, [at(0.14, v * 0.2), at(0.45, v * 0.27), at(0.84, v * 0.34)], 0.6, {
      color: mix(ink, colour[2], 0.6),
      alpha: 0.65,
      press: fadeOut,
    });
  const cup = strip([at(-0.05, 0), at(0.04, 0), at(0.13, 0)], u => size * slim * (0.05 + 0.06 * u));
  wash(pen, cup, tones([112, 130, 82]), () => 0.5);
  contour(pen, cup, 0.7);
}

/** A head of many small flowers or seeds, set in spirals as on a burnet or a clover. */
export function head(
  pen: Pen,
  x: number,
  y: number,
  [rx, ry]: readonly [number, number],
  colour: Tones,
  grain = 2,
): void {
  const whole = blob(oval(x, y, rx, ry, 16));
  contour(pen, whole, 1.4 + grain * 0.3, { alpha: 1, press: () => 1 });
  wash(pen, whole, colour, () => 0.85);
  const count = Math.round((rx * ry * 1.5) / (grain * grain));
  for (let i = 0; i < count; i++) {
    const reach = Math.sqrt((count - i - 0.4) / count);
    const angle = i * 2.39996;
    const [dx, dy] = [Math.cos(angle) * reach, Math.sin(angle) * reach];
    const seed = blob(oval(x + dx * rx, y + dy * ry, grain, grain, 8));
    wash(pen, seed, colour, (_, v) => 0.45 + 0.28 * (dx * 0.6 + dy * 0.8) + 0.3 * v ** 3, 0.5);
    contour(pen, seed, 0.25 * grain, { color: colour[2], press: () => 1 });
  }
}

/** An orchid facing the viewer: three sepals, two petals and a spotted lip. */
export function orchid(pen: Pen, x: number, y: number, size: number, turn: number, colour: Tones): void {
  const grow = (to: number, length: number, width: number, look: Partial<PetalStyle> = {}, bow = 0) =>
    petal(pen, shoot(x, y, length * size, turn + to, bow), {
      width: width * size,
      colour,
      from: 0.6,
      to: 0.12,
      streaks: 3,
      peak: 0.6,
      ...look,
    });
  grow(0, 1, 0.34);
  grow(-1.95, 1, 0.34, {}, -0.12);
  grow(1.95, 1, 0.34, {}, 0.12);
  grow(Math.PI, 0.66, 0.42, { colour: tones([250, 240, 214], 0.6, 0.3), from: 0.3, to: 0.5 });
  for (const side of [-1, 1]) grow(side * 0.62, 0.6, 0.36, { from: 0.35 }, -side * 0.3);
  for (const [along, across] of [
    [0.3, -0.07],
    [0.38, 0.08],
    [0.48, -0.04],
  ]) {
    const [dx, dy] = [Math.sin(turn), -Math.cos(turn)];
    berry(pen, x - (dx * along - dy * across) * size, y - (dy * along + dx * across) * size, {
      colour: tones([168, 52, 60]),
      size: size * 0.05,
    });
  }
}
