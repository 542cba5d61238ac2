/*
 * Makes two pictures for each entry in the grades table: a gold-flecked paper ground and a worn
 * seal bearing the grade's word. Both are built from the same notched square, which is outlined by
 * one helper and filled by a colour function evaluated at each position. Noise and random numbers
 * are seeded from the colour or the word, so a grade looks the same each time it is drawn.
 */
import { createCanvas } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { type Point, pts, trace } from '../ink/brush';
import { even, type Form, line, type Pen, paint, plate, strip } from '../ink/gongbi';
import { grades } from '../ink/grades';
import { createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, darker, goldLight, lighter, mix, type Rgb } from '../ink/palette';
import { wornEdge } from '../ink/texture';
import { write } from '../ink/words';

const pale: Rgb = [255, 249, 230];

/** A square sheet with notched corners. */
function leaf(half: number, notch: number): Form {
  // Three points describe the top right notch, and quarter turns of them give all twelve in order
  // around the sheet. With half 47 and notch 6 they are 41,-47 then 41,-41 then 47,-41; the next
  // turn continues at 47,41.
  const corner = pts(`${half - notch},${-half} ${half - notch},${-half + notch} ${half},${-half + notch}`);
  const outline = [0, 1, 2, 3].flatMap(quarter =>
    corner.map(([x, y]): Point => {
      const [cos, sin] = [
        [1, 0],
        [0, 1],
        [-1, 0],
        [0, -1],
      ][quarter];
      return [x * cos - y * sin, x * sin + y * cos];
    }),
  );
  const { net } = strip(pts(`0,${half} 0,0 0,${-half}`), () => half);
  return { net, outline, lines: [[...outline, outline[0]]] };
}

/** Dyed paper flecked with gold, paler in the middle behind the icon. */
const ground =
  (color: Rgb): Draw =>
  (ctx, { width }) =>
    plate(
      ctx,
      width,
      pen => {
        const sheet = leaf(47, 6);
        const noise = createNoise(`dye ${color}`);
        frame(pen, sheet, 3, darker(color, 0.72));
        paint(pen, sheet, (_u, _v, x, y) => {
          // The cubed distance gives a rounded square rather than a circle: 47 at the middle of a
          // side but about 59 in a full corner, so corners darken first.
          const rim = smooth(20, 50, (Math.abs(x) ** 3 + Math.abs(y) ** 3) ** (1 / 3));
          const clouds = fbm(noise, x / 26, y / 17, 4);
          return mix(lighter(color, 0.24 + 0.26 * clouds), darker(color, 0.2), rim);
        });
        const random = seeded(`gold ${color}`);
        for (let i = 0; i < 90; i++) {
          const [x, y] = [(random() - 0.5) * 88, (random() - 0.5) * 88];
          // Cubing favours small flecks: a draw of 0.5 gives about 0.78, while the largest stay
          // just under 2.7.
          const size = 0.5 + random() ** 3 * 2.2;
          const turn = random() * 3;
          trace(
            pen,
            [0, 1.7, 3.4, 4.6].map(
              (a): Point => [
                x + Math.cos(a + turn) * size,
                y + Math.sin(a + turn) * size * (0.6 + random() * 0.4),
              ],
            ),
          );
          // Flecks near the middle are fainter, which keeps the area behind the icon calm.
          pen.fillStyle = css(goldLight, 0.25 + 0.5 * smooth(14, 44, Math.max(Math.abs(x), Math.abs(y))));
          pen.fill();
        }
        frame(pen, leaf(42.5, 6), 1.1, goldLight);
      },
      0.98,
    );

const frame = (pen: Pen, sheet: Form, width: number, color: Rgb): void => {
  for (const [i, corner] of sheet.outline.entries())
    line(pen, [corner, sheet.outline[(i + 1) % sheet.outline.length]], width, {
      color,
      alpha: 1,
      press: even,
    });
};

/** A worn seal print with the grade's name. */
const badge =
  (word: string, color: Rgb): Draw =>
  (ctx, { width }) => {
    const noise = createNoise(`seal ${word}`);
    // The seal is printed and worn on its own canvas at twice the size, then scaled down onto the
    // target.
    const print = createCanvas(width * 2, width * 2).getContext('2d');
    plate(
      print,
      width * 2,
      pen => {
        paint(pen, leaf(45, 5), (_u, _v, x, y) =>
          mix(color, darker(color, 0.4), 0.3 + 0.5 * fbm(noise, x / 24, y / 24, 3)),
        );
        frame(pen, leaf(38.5, 5), 2.6, pale);
        write(pen, word, 0, 0, { size: 70, name: 'brush', color: pale });
      },
      1,
    );
    wornEdge(print, 4, word);
    ctx.imageSmoothingQuality = 'high';
    ctx.drawImage(print.canvas, 0, 0, width, width);
  };

/**
 * Grounds are keyed by `short` and badges by `name`. If two grades had the same `short`, the later
 * ground would replace the earlier one.
 */
export const draw: Record<string, Draw> = Object.fromEntries(
  Object.entries(grades).flatMap(([name, { word, short, color }]) => [
    [`${short}_bg`, ground(color)],
    [`scripture_grade_badge_${name}`, badge(word, color)],
  ]),
);
