import type { Point } from './brush';
import { contour, type Form, type Pen, strip, type Tones, wash } from './gongbi';
import { createNoise, fbm } from './noise';

// Heavily outlined forms, for icons that must be legible at the size of one character.

export const OUTLINE = 4.2;
export const gilt: Tones = [
  [255, 238, 176],
  [218, 166, 74],
  [118, 72, 30],
];
export const red: Tones = [
  [238, 122, 92],
  [190, 50, 36],
  [108, 22, 22],
];
/** An outline of constant weight. */
export const firm = { alpha: 1, press: () => 1 };
export const worn = createNoise('worn');

/** A filled and outlined form, lit from the upper left. */
export const piece = (pen: Pen, form: Form, colour: Tones, width = OUTLINE): Form => {
  const xs = form.outline.map(([x]) => x);
  const ys = form.outline.map(([, y]) => y);
  const [x0, x1, y0, y1] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  contour(pen, form, width, firm);
  wash(
    pen,
    form,
    colour,
    (_u, _v, x, y) =>
      0.16 +
      (0.36 * (x - x0)) / (x1 - x0 + 1) +
      (0.28 * (y - y0)) / (y1 - y0 + 1) +
      0.2 * fbm(worn, x / 11, y / 11, 2),
    0.5,
  );
  return form;
};

/** A form with straight sides. */
export const cut = (outline: readonly Point[]): Form => {
  const [x, y] = [0, 1].map(k => outline.reduce((sum, point) => sum + point[k], 0) / outline.length);
  const closed = [...outline, outline[0]];
  const edge = closed.slice(1).flatMap((b, i): Point[] => {
    const a = closed[i];
    return Array.from(
      { length: 8 },
      (_, k): Point => [a[0] + ((b[0] - a[0]) * k) / 8, a[1] + ((b[1] - a[1]) * k) / 8],
    );
  });
  return {
    outline: edge,
    net: [...edge, edge[0]].map((point, i) => [
      [x, y, i / edge.length, 0],
      [point[0], point[1], i / edge.length, 1],
    ]),
    lines: [[...edge, ...edge.slice(0, 2)]],
  };
};

export const rod = (pen: Pen, from: Point, to: Point, half: number, colour: Tones): void => {
  const form = strip([from, [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2], to], () => half);
  piece(pen, { ...form, lines: [[...form.outline, form.outline[0]]] }, colour);
};
