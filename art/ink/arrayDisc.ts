/*
 * Paints an array as a tilted disc with a glowing sign and markers around it. `arrayDisc` builds
 * it from the foot up through rim, sunken bed and sign, then sets a stone or a pennant at each
 * post. The entry in `makes` decides the rim's colours and the kind of marker. The disc's
 * outlines, the sign and the posts share one centre and one tilt, so they stay in the same plane.
 */
import { oval, type Point, pts, trace } from './brush';
import { at } from './emblems';
import { blob, contour, even, line, type Pen, shade, type Tones, tones, upon, wash } from './gongbi';
import { createNoise, fbm, smooth } from './noise';
import { css, darker, ink, lighter, mix, type Rgb } from './palette';
import type { ArrayFigure } from './signs';
import { solid } from './solids';
import { glow } from './texture';

/** Fixed arrays are made of slate, team arrays of wood with flags, and sect arrays of white jade. */
const makes: Record<string, { rim: Tones; flags: boolean }> = {
  fixed: { rim: tones([134, 138, 132], 0.5, 0.5), flags: false },
  team: { rim: tones([150, 104, 66], 0.45, 0.5), flags: true },
  sect: {
    rim: [
      [255, 246, 214],
      [222, 186, 108],
      [128, 86, 42],
    ],
    flags: false,
  },
};

/**
 * Squeezes heights to 78%, which turns circles on the ground into ellipses. Outlines, sign and
 * posts must use the same value.
 */
const TILT = 0.78;
const worn = createNoise('array');

/** A disc on the ground with the array's glowing lines and its stones or flags. */
export function arrayDisc(pen: Pen, { color, sign, posts }: ArrayFigure, make: string): void {
  // An unknown `make` throws here, since there is nothing to destructure.
  const { rim, flags } = makes[make];
  const middle = 7;
  const ring = (reach: number, drop = 0) => blob(oval(0, middle + drop, reach, reach * TILT, 40));
  // The same ellipse 6 units lower; the part left uncovered by the top reads as the disc's
  // thickness.
  const foot = ring(48, 6);
  contour(pen, foot, 2.2, { alpha: 1, press: even });
  wash(pen, foot, rim, (_, _v, x) => 0.6 + 0.3 * smooth(-40, 48, x));
  const top = ring(48);
  contour(pen, top, 1.4, { press: even });
  wash(pen, top, rim, (_, _v, x, y) => 0.3 + 0.3 * fbm(worn, x / 9, y / 6, 3) + 0.12 * smooth(-20, 48, x));
  const bed = ring(42);
  const deep = darker(mix(color, [60, 62, 70], 0.62), 0.42);
  contour(pen, bed, 1.6, { press: even });
  wash(
    pen,
    bed,
    tones(deep, 0.3, 0.4),
    (_, v, x, y) => 0.3 + 0.34 * v ** 3 + 0.3 * fbm(worn, x / 8, y / 5, 3),
  );
  const light = mix(lighter(color, 0.45), [255, 250, 226], 0.5);
  upon(pen, bed.outline, () => {
    glow(pen, 0, middle, 44, color, 0.7);
    pen.save();
    pen.translate(0, middle);
    pen.scale(1, TILT);
    pen.save();
    pen.shadowColor = css(lighter(color, 0.25));
    pen.shadowBlur = 16;
    // Drawn twice: first with a coloured shadow for the halo, then, after `restore` drops the
    // shadow, once more for crisp lines.
    at(pen, 0, 0, 76, own => sign(own, light));
    pen.restore();
    at(pen, 0, 0, 76, own => sign(own, light));
    pen.restore();
  });
  // Sorting by y paints nearer markers over farther ones. A post at 0, 40 lands at y 7 + 40 * 0.9
  // * 0.78, about 35. `map` makes a new array, so the figure's own posts keep their order.
  const places = posts.map(([x, y]): Point => [x * 0.9, middle + y * 0.9 * TILT]).sort((a, b) => a[1] - b[1]);
  for (const [x, y] of places) (flags ? pennant : stone)(pen, x, y, flags ? color : light, rim);
}

/** A standing stone with a line of light cut into it. */
const stone = (pen: Pen, x: number, y: number, light: Rgb, rim: Tones) => {
  const on = (text: string) => pts(text).map(([px, py]): Point => [x + px, y + py]);
  // Strokes the outline at once but returns the fill for later. Both faces are therefore outlined
  // before either is filled, and the fills cover the ink inside the stone.
  const face = (corners: string, depth: number) => {
    const outline = on(corners);
    trace(pen, outline);
    pen.strokeStyle = css(ink);
    pen.lineWidth = 2;
    pen.stroke();
    return () => {
      trace(pen, outline);
      pen.fillStyle = css(shade(rim, depth));
      pen.fill();
    };
  };
  for (const fill of [
    face('2,-13 5.4,-9.6 5.8,1 2.4,3.4', 0.82),
    face('-5,2 -4.8,-10 -1.6,-15.4 2,-13 2.4,3.4', 0.22),
  ])
    fill();
  // A thin line then marks the edge between the two faces.
  line(pen, on('2,-12.6 2.4,3'), 0.8);
  line(pen, on('-1.4,-10 -1.2,-1'), 1.6, { color: light, press: even });
};

/** The pennant points towards the middle of the picture. */
const pennant = (pen: Pen, x: number, y: number, color: Rgb) => {
  // At x 30 the cloth runs left to 15; at x 10 it runs right to 25.
  const side = x > 20 ? -1 : 1;
  line(pen, pts(`${x},${y + 1} ${x},${y - 24}`), 2.4, { alpha: 1, press: even });
  const cloth = blob(pts('0,-24 6,-23 15,-18 8,-15 0,-12').map(([px, py]): Point => [x + px * side, y + py]));
  // The tone depends on the distance from the pole, from 0.3 there to 0.6 at the tip, so both
  // directions are shaded alike.
  solid(pen, cloth, tones(color, 0.35, 0.4), (_, _v, px) => 0.3 + 0.02 * Math.abs(px - x), 1.8);
};
