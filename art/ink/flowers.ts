import { oval, type Point } from './brush';
import { blob, contour, fadeOut, line, type Pen, strip, type Tones, tones, wash } from './gongbi';
import { ink, mix } from './palette';
import { berry, outlineOf, shoot } from './plants';

export interface PetalStyle {
  width: number;
  colour: Tones;
  peak?: number;
  blunt?: number;
  turn?: number;
  /** Depth of the colour at the foot and at the tip. */
  from?: number;
  to?: number;
  /** Above 1 the colour stays at the tip, below 1 at the foot. */
  fade?: number;
  /** Fine lines from foot to tip. */
  streaks?: number;
  line?: number;
}

/** A petal: thin colour that fades from one end to the other, and hair lines that follow its swell. */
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
  } = style;
  const profile = outlineOf(peak, blunt);
  const form = strip(
    way,
    u => (width / 2) * profile(u) * (1 + turn),
    u => (width / 2) * profile(u) * (1 - turn),
  );
  wash(pen, form, colour, (u, v) => from + (to - from) * u ** fade + 0.08 * Math.abs(v) ** 3, 0.6);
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
  /** The seed pod in its midst. */
  heart?: Tones;
  from?: number;
  to?: number;
}

/** A lotus seen from the side, its foot at (x, y): petals behind, the pod with its stamens, petals before it. */
export function lotus(pen: Pen, x: number, y: number, style: LotusStyle): void {
  const { colour, size, heart = tones([206, 176, 76], 0.5, 0.4), from = 0.03, to = 0.66 } = style;
  const grow = (
    petals: readonly (readonly [turn: number, length: number, width: number, bow: number])[],
    look = {},
  ) => {
    for (const [turn, length, width, bow] of petals)
      petal(pen, shoot(x, y, length * size, turn, bow), {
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
    { from: from + 0.26, to: to + 0.08 },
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
  /** Breadth of a petal as a share of its length. */
  slim?: number;
  /** 1 is seen from the front; less looks at it from the side. */
  open?: number;
  /** Turns the whole flower. */
  spin?: number;
  /** How far the petals curl, all to one side. */
  curl?: number;
  heart?: Tones;
  /** Length of the stamens as a share of the petals; 0 leaves a plain heart. */
  stamens?: number;
}

/** A flower that looks at us: petals round a heart, the far ones shorter and below the near ones. */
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

/** A bell that hangs from (x, y): `turn` 0 hangs straight down. */
export function bell(pen: Pen, x: number, y: number, size: number, turn: number, colour: Tones): void {
  const way = (side: number, bow: number) => shoot(x, y, size, Math.PI - turn + side, bow);
  const look = { colour, from: 0.85, to: 0.12, fade: 0.7, peak: 0.52, blunt: 0.62, streaks: 3 };
  petal(pen, way(0, 0), { ...look, width: size * 0.6, from: 1, to: 0.75 });
  petal(pen, way(-0.2, 0.34), { ...look, width: size * 0.5 });
  petal(pen, way(0.2, -0.34), { ...look, width: size * 0.5 });
  petal(pen, way(0, 0.02), { ...look, width: size * 0.52, to: 0.05 });
  const cup = blob(oval(x, y, size * 0.12, size * 0.09, 8));
  wash(pen, cup, tones([112, 130, 82]), () => 0.5);
  contour(pen, cup, 0.7);
}
