import type { Draw } from '../families';
import { pts } from '../ink/brush';
import { at, disc, shape } from '../ink/emblems';
import { css, darker, gold, lighter, mix, type Rgb } from '../ink/palette';
import { arraySigns } from '../ink/signs';
import { glow, part } from '../ink/texture';

/** Arrays of one place are cast in bronze, those of a sect in gold, those of a team cut from jade. */
const metals: Record<string, Rgb> = { fixed: [150, 114, 72], sect: [214, 168, 74], team: [112, 160, 134] };

const arrayPlate: Draw = (ctx, { width, path }) => {
  const name = path.split('/').at(-1)!;
  const { color, sign } = arraySigns[name];
  const metal = metals[name.split('_')[0]];
  const m = width / 2;
  const light = mix(color, [255, 255, 244], 0.72);
  part(
    ctx,
    c => {
      disc(c, metal, m, m, 112);
      disc(c, darker(metal, 0.55), m, m, 96);
      disc(c, lighter(metal, 0.1), m, m, 91);
      disc(c, darker(mix(metal, color, 0.5), 0.62), m, m, 76);
      // Eight trigrams in the ring, cut so deep that they read as ticks when small.
      for (let i = 0; i < 8; i++) {
        c.save();
        c.translate(m, m);
        c.rotate((i / 8) * Math.PI * 2 + Math.PI / 8);
        c.fillStyle = css(darker(metal, 0.6));
        for (let row = 0; row < 3; row++) {
          if ((i + row) % 2) c.fillRect(-13, -90 + row * 4.6, 26, 3);
          else {
            c.fillRect(-13, -90 + row * 4.6, 11, 3);
            c.fillRect(2, -90 + row * 4.6, 11, 3);
          }
        }
        c.restore();
      }
    },
    { depth: 7, rough: 0.18, outline: 3.4, grain: 0.5 },
  );
  glow(ctx, m, m, 92, color, 0.95);
  at(ctx, m, m, 112, c => sign(c, color));
  at(ctx, m, m, 106, c => sign(c, light));
};

const diagram: Draw = (ctx, { width, path }) => {
  const { color, sign } = arraySigns[path.split('/').at(-1)!];
  at(ctx, width / 2, width / 2, width * 0.96, c => {
    part(
      c,
      own => {
        shape(own, [248, 238, 210], pts('-37,-38 37,-38 37,38 -37,38'), true);
        own.strokeStyle = css(darker(color, 0.3), 0.75);
        own.lineWidth = 1.4;
        own.beginPath();
        own.arc(0, 0, 33, 0, 7);
        own.stroke();
        at(own, 0, 0, 54, k => sign(k, darker(color, 0.35)));
      },
      { lit: false, outline: 3, grain: 0.6 },
    );
    for (const y of [-41, 41]) {
      part(
        c,
        own => {
          own.fillStyle = css(mix(color, [96, 66, 44], 0.4));
          own.beginPath();
          own.roundRect(-43, y - 6, 86, 12, 5);
          own.fill();
          own.fillStyle = css(gold);
          own.fillRect(-48, y - 3.6, 7, 7.2);
          own.fillRect(41, y - 3.6, 7, 7.2);
        },
        { depth: 5, rough: 0.1, outline: 2.8 },
      );
    }
  });
};

export const draw: Draw = (ctx, picture) =>
  (picture.path.includes('/array_plate/') ? arrayPlate : diagram)(ctx, picture);
