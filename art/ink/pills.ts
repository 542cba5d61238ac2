/*
 * Paints pills, their smoke and the vessels that hold them, from forms that are washed with colour
 * and then outlined. Irregularities are seeded from a pill's position, so it looks the same on
 * each repaint but changes when moved. Paint order stands in for depth: `dish` paints the opening,
 * then the contents, then the outer wall and the rim.
 */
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
  type Tones,
  tones,
  upon,
  wash,
} from './gongbi';
import { createNoise, fbm, seeded } from './noise';
import { mix, type Rgb } from './palette';

// Pills and their vessels. More valuable pills get gold rings, gold leaf or a thread of smoke.

export const gold: Rgb = [232, 190, 96];

export interface PillStyle {
  colour: Tones;
  /**
   * The radius, not the diameter.
   */
  size: number;
  /** Number of gold rings, one for each round of refining. */
  rings?: number;
  /** Flakes of gold leaf. */
  flakes?: number;
}

/** A matte, slightly irregular ball. */
export function pill(
  pen: Pen,
  x: number,
  y: number,
  { colour, size, rings = 0, flakes = 0 }: PillStyle,
): void {
  const noise = createNoise(`pill ${x} ${y}`);
  const random = seeded(`flakes ${x} ${y}`);
  const edge = oval(x, y, size, size, 16).map(([px, py]): Point => {
    const dent = 1 + 0.05 * noise(px / size + 3, py / size);
    return [x + (px - x) * dent, y + (py - y) * dent];
  });
  const form = blob(edge, [x - size * 0.34, y - size * 0.4]);
  const grain = size / 9;
  wash(
    pen,
    form,
    colour,
    (_, v, px, py) => 0.1 + 0.72 * v ** 1.6 + 0.2 * fbm(noise, px / grain, py / grain, 2),
  );
  upon(pen, form.outline, () => {
    for (let i = 0; i < rings; i++) {
      // Tilts are spread evenly over half a turn: three rings lie at about 0.35, 1.40 and 2.44
      // radians.
      const tilt = 0.35 + (i * Math.PI) / rings;
      const [cos, sin] = [Math.cos(tilt), Math.sin(tilt)];
      // Only half of a flattened ellipse is traced, from rim to rim, so the ring seems to pass
      // behind the ball.
      const ring = Array.from({ length: 13 }, (_, k): Point => {
        const turn = (k / 12) * Math.PI;
        const [dx, dy] = [Math.cos(turn) * size, Math.sin(turn) * size * 0.34];
        return [x + dx * cos - dy * sin, y + dx * sin + dy * cos];
      });
      // The wider dark line goes first and shows as a border on both sides of the gold: 2.3
      // against 1.4 at size 20.
      line(pen, ring, size * 0.05 + 1.3, { color: colour[2], press: even });
      line(pen, ring, size * 0.04 + 0.6, { color: gold, press: even });
    }
    for (let i = 0; i < flakes; i++) {
      // The square root spreads flakes evenly over the area; a plain random radius would crowd
      // them at the centre.
      const [turn, reach] = [random() * 6.28, Math.sqrt(random()) * size * 0.86];
      const [px, py] = [x + Math.cos(turn) * reach, y + Math.sin(turn) * reach];
      wash(
        pen,
        blob(oval(px, py, size * 0.09, size * 0.05, 5, random() * 3)),
        tones(gold),
        () => random() * 0.5,
      );
    }
  });
  contour(pen, form, 0.85 + size * 0.01, { press: even });
}

/**
 * Each place is read as x, y and size, and later pills cover earlier ones.
 */
export const pills = (
  pen: Pen,
  places: readonly (readonly number[])[],
  style: Omit<PillStyle, 'size'>,
): void => {
  for (const [x, y, size] of places) pill(pen, x, y, { ...style, size });
};

/** Two threads of smoke that wind round each other as they rise. */
export function smoke(pen: Pen, x: number, y: number, height: number, color: Rgb = gold): void {
  for (const side of [1, -1]) {
    const way = Array.from({ length: 12 }, (_, i): Point => {
      const t = i / 11;
      // The second thread is out of step by 0.7 radians, sways less and rises only 0.8 as high, so
      // the two cross instead of running parallel.
      const sway = Math.sin(t * 7.5 + (side > 0 ? 0 : 0.7)) * (2 + 9 * t) * (side > 0 ? 1 : 0.8);
      return [x + sway, y - height * (side > 0 ? t : t * 0.8)];
    });
    line(pen, way, 2.8, { color: mix(color, [80, 56, 30], 0.5), press: fadeOut });
    line(pen, way, 1.7, { color, press: fadeOut });
  }
}

/** A round vessel seen slightly from above; `profile` gives its half-width from top to bottom. */
export function vessel(
  pen: Pen,
  x: number,
  y: number,
  height: number,
  profile: (u: number) => number,
  colour: Tones,
): void {
  const net = Array.from({ length: 25 }, (_, row) =>
    Array.from({ length: 17 }, (_, column): Knot => {
      // v is exactly -1 and 1 in the outer columns, so the square root below reaches 0 there and
      // never sees a negative number. The indices 24 and 16 further down depend on these counts of
      // rows and columns.
      const [u, v] = [row / 24, column / 8 - 1];
      const half = profile(u);
      return [x + v * half, y + u * height + 0.24 * half * Math.sqrt(1 - v * v), u, v];
    }),
  );
  // Runs down the left side, along the foot and up the right side. The top edge is added only to
  // `outline`, not to `lines`.
  const edge = [...net.map(row => row[0]), ...net[24], ...net.map(row => row[16]).reverse()];
  const outline = edge.map(([px, py]): Point => [px, py]);
  const form: Form = {
    net,
    outline: [...outline, ...net[0].map(([px, py]): Point => [px, py]).reverse()],
    lines: [outline],
  };
  wash(pen, form, colour, (u, v) => 0.3 + 0.3 * v + 0.22 * v * v + 0.12 * u);
  contour(pen, form, 1.1, { press: even });
}

/** The opening of a vessel. Paint it before the contents. */
export function inside(pen: Pen, x: number, y: number, half: number, colour: Tones): void {
  const form = blob(oval(x, y, half, half * 0.24, 24));
  // Shading runs against that of the outer wall: 1.05 at the left, 0.65 at the right.
  wash(pen, form, colour, (_, _v, px) => 0.85 - (px - x) / half / 5);
  contour(pen, form, 1.1, { press: even });
}

const rim = (pen: Pen, x: number, y: number, half: number): void =>
  line(pen, oval(x, y, half, half * 0.24, 32).slice(0, 17), 1.7, { color: gold, press: even });

/** A shallow footed dish; `fill` paints its contents. */
export function dish(pen: Pen, y: number, half: number, colour: Tones, fill: () => void): void {
  inside(pen, 0, y, half, colour);
  fill();
  // The wall covers the lower part of the contents, so it has to follow `fill`. Its profile starts
  // at `half` to meet the opening, narrows to about 0.436 of that at u = 0.7 and flares to 0.496
  // at the foot.
  vessel(
    pen,
    0,
    y,
    half * 0.55,
    u => half * (u < 0.7 ? Math.cos((u / 0.7) * 1.12) : 0.436 + (u - 0.7) * 0.2),
    colour,
  );
  rim(pen, 0, y, half);
}
