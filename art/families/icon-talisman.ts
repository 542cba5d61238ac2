import type { Draw } from '../families';
import { brush, type Point, pts } from '../ink/brush';
import { at, shape } from '../ink/emblems';
import { cinnabar, css } from '../ink/palette';
import { type Sign, talismanSigns } from '../ink/signs';
import { part } from '../ink/texture';

/** A slip of yellow paper; a small script opens and closes it, the sign stands large in the middle. */
const slip =
  (sign: Sign): Draw =>
  (ctx, { width }) =>
    at(
      ctx,
      width / 2,
      width / 2,
      width * 0.92,
      c => {
        part(
          c,
          own => {
            shape(own, [242, 206, 108], pts('-30,-48 30,-48 31,48 -31,48'), true);
            own.strokeStyle = css(cinnabar);
            own.lineWidth = 1.8;
            own.strokeRect(-26, -44, 52, 88);
            const script = (points: Point[], line = 3.6) =>
              brush(own, points, { width: line, color: cinnabar, taper: [0.1, 0.3] });
            script(pts('-14,-38 0,-40 15,-37'));
            script([
              [0, -43],
              [0, -31],
            ]);
            script([
              [-9, -32],
              [9, -33],
            ]);
            script(pts('-15,30 0,33 -8,39 14,37'));
            at(own, 0, -1, 50, c2 => sign(c2, cinnabar));
          },
          { lit: false, outline: 3.4, grain: 0.7 },
        );
      },
      0.1,
    );

export const draw: Record<string, Draw> = Object.fromEntries(
  Object.entries(talismanSigns).map(([name, sign]) => [`talisman_${name}`, slip(sign)]),
);
