/*
 * Paints a standing figure in three layers, back to front: the robe with its folds, then sleeves
 * and sash, then hair. Everything is drawn in units of a hundredth of the height, with the feet at
 * the origin and negative y upwards. The layers share one wind offset and one set of texture
 * settings, and the canvas transform is restored at the end.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, type Point, pts } from './brush';
import { shape } from './emblems';
import { css, darker, goldLight, ink, lighter, type Rgb } from './palette';
import { part } from './texture';

export interface FigureStyle {
  robe?: Rgb;
  sash?: Rgb;
  /** Wind from the left lifts hair, sleeves and hem. */
  wind?: number;
  /** The right arm reaches out to this point, from the feet, in heights of the figure. */
  reach?: Point;
}

/** Someone in a long robe, seen from behind, feet at (x, y). */
export function wanderer(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  height: number,
  style: FigureStyle = {},
): void {
  const { robe = [74, 92, 96], sash = [164, 58, 44], wind = 0.4, reach } = style;
  ctx.save();
  ctx.translate(x, y);
  ctx.scale(height / 100, height / 100);
  // Depth and outline follow the unscaled height, with lower limits for small figures: depth stays
  // at 3 below a height of 48, and the outline at 1 below 110.
  const look = {
    depth: Math.max(3, height / 16),
    rough: 0.12,
    outline: Math.max(1, height / 110),
    grain: 0.4,
    strength: 0.8,
  };
  // Sideways shift in figure units: the default wind of 0.4 gives 5.6, which moves the hem's right
  // corner from 22 to 27.6. Points on the left stay put.
  const w = wind * 14;
  part(
    ctx,
    c => {
      shape(c, robe, [
        [-9, -80],
        [0, -84],
        [9, -80],
        [15, -66],
        [14, -48],
        [17 + w * 0.5, -22],
        [22 + w, -1],
        [4 + w * 0.3, 1],
        [-16, 0],
        [-15, -24],
        [-12, -48],
        [-15, -66],
      ]);
      for (const [fx, tx] of [
        [-6, -9],
        [1, 3 + w * 0.2],
        [8, 13 + w * 0.7],
      ])
        brush(
          c,
          [
            [fx, -52],
            [(fx + tx) / 2 + 1, -28],
            [tx, -4],
          ],
          { width: 2, color: darker(robe, 0.6), taper: [0.5, 0.2] },
        );
      brush(c, pts('-4,-50 -8,-26 -11,-5'), { width: 2.4, color: lighter(robe, 0.35), taper: [0.5, 0.3] });
    },
    look,
  );
  part(
    ctx,
    c => {
      shape(c, robe, pts('-12,-78 -17,-66 -21,-46 -24,-34 -13,-34 -10,-52 -9,-68'));
      if (reach) {
        // A `reach` of [0.4, -0.7] puts the hand at (40, -70). The arm's middle point is lowered
        // by 5 so that it sags.
        const [hx, hy] = [reach[0] * 100, reach[1] * 100];
        brush(
          c,
          [
            [9, -74],
            [(9 + hx) / 2, (-74 + hy) / 2 + 5],
            [hx, hy],
          ],
          { width: 13, color: robe, taper: [0, 0.1] },
        );
        // The offsets of sleeve and hand are fixed and don't turn with the arm; the hand extends 7
        // units to the right of the point.
        shape(c, robe, [
          [(9 + hx) / 2, (-74 + hy) / 2],
          [hx, hy - 3],
          [hx - 2, hy + 14],
          [hx - 10, hy + 20],
        ]);
        shape(
          c,
          [232, 198, 164],
          [
            [hx - 1, hy - 3],
            [hx + 7, hy - 3],
            [hx + 7, hy + 2],
            [hx - 1, hy + 3],
          ],
        );
      } else
        shape(c, robe, [
          [12, -78],
          [18, -64],
          [22 + w * 0.4, -46],
          [26 + w, -33],
          [14 + w * 0.4, -32],
          [11, -52],
        ]);
      // Drawn after the folds, whose upper ends at -52 lie beneath this band.
      c.fillStyle = css(sash);
      c.fillRect(-12, -53, 26, 5);
      brush(
        c,
        [
          [4, -50],
          [9 + w * 0.5, -34],
          [8 + w * 1.2, -18],
        ],
        { width: 4, color: sash, taper: [0, 0.2] },
      );
    },
    look,
  );
  part(
    ctx,
    c => {
      shape(c, ink, [
        [-6, -96],
        [0, -99],
        [6, -96],
        [7, -87],
        [5 + w * 0.3, -74],
        [7 + w * 1.1, -58],
        [1 + w * 0.7, -56],
        [-4, -70],
        [-7, -86],
      ]);
      shape(c, ink, pts('-3,-103 3,-103 4,-98 -4,-98'));
      c.fillStyle = css(goldLight);
      c.fillRect(-5, -99, 10, 1.6);
    },
    { ...look, strength: 0.6 },
  );
  ctx.restore();
}
