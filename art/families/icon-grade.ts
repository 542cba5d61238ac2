import type { Draw } from '../families';
import { grades } from '../ink/grades';
import { darker, lighter, type Rgb } from '../ink/palette';
import { plate } from '../ink/plate';
import { glow } from '../ink/texture';
import { lettering } from '../ink/words';

const ground =
  (color: Rgb): Draw =>
  (ctx, { width, height }) => {
    plate(
      ctx,
      { x: 4, y: 4, width: width - 8, height: height - 8 },
      {
        fill: color,
        rim: lighter(color, 0.25),
        line: lighter(color, 0.3),
        rimWidth: 4,
        corner: -18,
        lineGap: 3,
        shade: 0.45,
        grain: 0.5,
      },
    );
    glow(ctx, width / 2, height / 2, width * 0.46, lighter(color, 0.75), 0.55);
  };

const badge =
  (word: string, color: Rgb): Draw =>
  (ctx, { width, height }) => {
    plate(
      ctx,
      { x: 3, y: 3, width: width - 6, height: height - 6 },
      { fill: color, rim: lighter(color, 0.45), rimWidth: 4, corner: 12, shade: 0.35, grain: 0.5 },
    );
    lettering(ctx, word, {
      x: width / 2,
      y: height / 2,
      size: 62,
      color: [255, 248, 228],
      dry: 0,
      rim: darker(color, 0.6),
      rimWidth: 2.4,
    });
  };

export const draw: Record<string, Draw> = Object.fromEntries(
  Object.entries(grades).flatMap(([name, { word, short, color }]) => [
    [`${short}_bg`, ground(color)],
    [`scripture_grade_badge_${name}`, badge(word, color)],
  ]),
);
