/*
 * Builds a robed figure from parametric sheets added to the caller's solid, working from the robe
 * up to the head and hair. A table of girths shapes the body, and its last row sets the neck
 * height from which shoulders and head are placed, so both poses share most of the code. The head
 * is built in a frame of its own, with the origin at its centre. One wind value shifts cloth and
 * long hair sideways, more strongly towards their free ends.
 */
import type { Point } from '../ink/brush';
import { cinnabar, darker, goldLight, lighter, mix, type Rgb } from '../ink/palette';
import type { Coat, Solid, Vec } from './Solid';

export interface FigureStyle {
  robe?: Rgb;
  sash?: Rgb;
  hair?: Rgb;
  /** Wind lifts hems, sleeves and hair. Positive is to the right in front view. */
  wind?: number;
  /** Hand positions relative to the feet: left and right in front view. */
  hands?: readonly [Vec, Vec];
  /** Sits cross-legged on the ground. */
  seated?: boolean;
}

const SKIN: Rgb = [236, 204, 172];

/** Half the width and depth of the robe at a height, from the hem up. */
type Girth = readonly [z: number, wide: number, deep: number];
const STANDING: readonly Girth[] = [
  [0, 21, 16],
  [14, 17, 13.4],
  [34, 12.6, 10],
  [54, 8.8, 6.6],
  [60, 8.6, 6.4],
  [70, 11, 7.2],
  [78, 11.6, 6.4],
  [82.5, 8.4, 5],
  [85.5, 3.4, 3.2],
];
const SEATED: readonly Girth[] = [
  [0, 26, 17],
  [5, 27, 18],
  [10, 22, 14],
  [14, 12, 8.6],
  [22, 9, 7],
  [32, 11, 7.4],
  [40, 11.6, 6.4],
  [44.5, 8.4, 5],
  [47.5, 3.4, 3.2],
];

/**
 * Interpolates between rows that take equal shares of t, whatever their heights. With the nine
 * standing rows, t = 0.66 gives at = 5.28 and so z = 70 + 0.28 * 8, about 72. The coat's v limits
 * are therefore row fractions, and adding a row moves the collar and hem band. Capping i keeps `i
 * + 1` valid at t = 1.
 */
const between = (girths: readonly Girth[], t: number): Girth => {
  const at = t * (girths.length - 1);
  const i = Math.min(girths.length - 2, Math.floor(at));
  const share = at - i;
  const [a, b] = [girths[i], girths[i + 1]];
  const k = (n: 0 | 1 | 2) => a[n] + (b[n] - a[n]) * share;
  return [k(0), k(1), k(2)];
};

/** A wide sleeve: cloth that hangs from the arm, wider towards the hand. */
function sleeve(solid: Solid, shoulder: Vec, hand: Vec, drop: number, wind: number, look: Coat): void {
  // This is the control point of a quadratic curve, so the sleeve bends towards it without
  // reaching it. The sign of the shoulder's x pushes both elbows away from the body.
  const elbow: Vec = [
    (shoulder[0] + hand[0]) / 2 + Math.sign(shoulder[0]) * 2.4,
    (shoulder[1] + hand[1]) / 2 + 1.5,
    (shoulder[2] + hand[2]) / 2 - 2.4,
  ];
  const along = (t: number): Vec => {
    const k = (n: 0 | 1 | 2) => shoulder[n] * (1 - t) ** 2 + elbow[n] * 2 * t * (1 - t) + hand[n] * t * t;
    return [k(0), k(1), k(2)];
  };
  solid.sheet(
    (u, v) => {
      const [x, y, z] = along(v);
      const a = u * Math.PI * 2;
      const hang = 3.6 + drop * v ** 1.6;
      const thick = 3.4 + 1.4 * v + 0.5 * Math.sin(a * 3 + v * 5) * v;
      // Zero on top of the arm and one beneath it, so only the underside hangs and blows. With a
      // drop of 11, `hang` grows from 3.6 at the shoulder to 14.6 at the hand.
      const low = 0.5 - 0.5 * Math.cos(a);
      return [
        x + Math.sin(a) * thick + wind * low * hang * 0.4 * v,
        y + Math.sin(a) * thick * 0.5,
        z + 1.4 - low * hang * 1.45,
      ];
    },
    18,
    10,
    look,
  );
  solid.ball(hand[0], hand[1] - 0.6, hand[2] - 1, 1.9, SKIN);
}

/** A figure in a long robe, 100 units high, facing the viewer. */
export function raiseFigure(solid: Solid, style: FigureStyle = {}): void {
  const { robe = [92, 124, 130], sash = cinnabar, hair = [48, 44, 46], wind = 0.2, seated = false } = style;
  const girths = seated ? SEATED : STANDING;
  const waist = seated ? 22 : 57;
  const neck = girths[girths.length - 1][0];
  const {
    hands = seated
      ? [
          [-4, -12, 15],
          [4, -12, 15],
        ]
      : [
          [-15, -3, 47],
          [15, -3, 47],
        ],
  } = style;
  // Full reach at the ground, fading to zero at the waist. Without the cap, heights above the
  // waist would raise a negative number to the power 1.5 and give NaN.
  const blown = (z: number, reach: number) => wind * reach * (1 - Math.min(1, z / waist)) ** 1.5;
  const trim = lighter(robe, 0.62);
  const cloth: Coat = (u, v) => {
    // The collar crosses on the breast; the hem has a band.
    const front = Math.abs(u - 0.5);
    if (v > 0.66 && Math.abs(front * 2.6 - (v - 0.66)) < 0.05) return trim;
    if (v < 0.035) return darker(robe, 0.35);
    // Fold lines where the cloth is gathered under the sash.
    const fold = (u * 11 + 0.4) % 1;
    // Varies the fold length by index: fold 0 ends at 0.42 and fold 1 near 0.31, plus 0.1 below.
    // The 0.4 offset above keeps fold lines clear of the seam at u = 0 and of the points where the
    // index changes.
    const end = seated ? 0.3 : 0.42 - 0.3 * ((Math.floor(u * 11) * 0.37) % 1);
    return fold < 0.055 && v < end + 0.1 && v > 0.06 ? darker(robe, 0.45) : robe;
  };
  solid.sheet(
    (u, v) => {
      const [z, wide, deep] = between(girths, v);
      const a = u * Math.PI * 2 - Math.PI;
      const loose = seated ? Math.max(0, 1 - z / 12) * 0.6 : Math.max(0, 1 - z / waist);
      // The factors 7 and 12 must stay whole numbers: the ripple then matches at both ends of the
      // circle, and `sheet` can recognise the robe as closed and shade across the seam.
      const fold = 1 + loose * (0.1 * Math.sin(a * 7 + 0.8) + 0.06 * Math.sin(a * 12 + z * 0.08));
      return [Math.sin(a) * wide * fold + blown(z, seated ? 0 : 18), -Math.cos(a) * deep * fold, z];
    },
    72,
    36,
    cloth,
  );
  solid.at({ z: waist - 2 }, own =>
    own.sheet(
      (u, v) => {
        const a = u * Math.PI * 2 - Math.PI;
        return [Math.sin(a) * 9.4, -Math.cos(a) * 7.2, v * 4.4];
      },
      32,
      2,
      sash,
    ),
  );
  for (const [x, long] of seated
    ? []
    : [
        [-1.6, 26],
        [2, 33],
      ])
    for (const y of [-7.4, 7.6])
      solid.sheet(
        (u, v): Vec => [
          x + (u - 0.5) * 2.8 + wind * 17 * v * v + Math.sin(v * 6) * 0.8,
          y + Math.sign(y) * v * 4.5,
          waist - v * long,
        ],
        2,
        10,
        lighter(sash, 0.06),
      );
  for (const [i, side] of [-1, 1].entries())
    sleeve(solid, [side * 8.4, 0, neck - 5.4], hands[i], seated ? 5 : 11, wind, (_u, v) =>
      v > 0.93 ? trim : robe,
    );
  // The skull reaches 7 units above this centre, so a standing head ends at 85.5 + 7.4 + 7 = 99.9;
  // the bun rises above that.
  const head = neck + 7.4;
  const face: Coat = (u, v) => {
    const x = u - 0.5;
    const from = Math.abs(x);
    if (from < 0.1 && from > 0.035 && Math.abs(v - 0.5 - (from - 0.068) ** 2 * 14) < 0.014) return hair;
    if (from < 0.11 && from > 0.03 && Math.abs(v - 0.6) < 0.014) return hair;
    if (from < 0.022 && Math.abs(v - 0.29) < 0.016) return [188, 96, 84];
    return SKIN;
  };
  solid.at({ z: head }, own => {
    own.turned(
      Array.from({ length: 15 }, (_, i): Point => {
        const a = (i / 14 - 0.5) * Math.PI;
        return [Math.cos(a) * (5.5 + Math.sin(a) * 0.5), Math.sin(a) * 7];
      }),
      face,
      32,
    );
    const strands: Coat = u => ((u * 26) % 1 < 0.3 ? lighter(hair, 0.16) : hair);
    // Hair over crown and nape, open at the face.
    own.sheet(
      (u, v): Vec => {
        // Here u = 0.5 points to the back. The sheet covers about 120 degrees to either side and
        // leaves the rest open for the face.
        const a = (u - 0.5) * Math.PI * 1.34;
        const low = -0.5 + v * 1.02;
        const b = low * Math.PI;
        return [Math.sin(a) * Math.cos(b) * 6.5, Math.cos(a) * Math.cos(b) * 6.9 - 0.3, Math.sin(b) * 7.9];
      },
      20,
      14,
      strands,
    );
    own.sheet(
      (u, v): Vec => {
        const a = (u - 0.5) * Math.PI * 2;
        // This cap runs all the way round but starts 25 degrees up, which puts the hairline about
        // 3.4 above the head's centre, just over the brows.
        const b = (0.14 + 0.36 * v) * Math.PI;
        return [Math.sin(a) * Math.cos(b) * 6.5, -Math.cos(a) * Math.cos(b) * 6.3, Math.sin(b) * 7.9];
      },
      24,
      8,
      strands,
    );
    // Long hair down the back, gathered towards its end.
    const long = seated ? 25 : 40;
    own.sheet(
      (u, v): Vec => {
        const a = (u * 2 - 1) * (1.5 - 0.5 * v);
        // The fourth power delays the gathering: the half-width is still about 5.7 halfway down,
        // then shrinks to 1.8 at the tip.
        const wide = 6.6 - 1.4 * v - 3.4 * v ** 4;
        const uneven = 1 - 0.16 * (u * 2 - 1) ** 2 + 0.03 * Math.sin(u * 31);
        return [
          Math.sin(a) * wide + wind * 26 * v * v + Math.sin(v * 4 + 1) * 0.9 * v,
          Math.cos(a) * wide * 0.62 + 2.6 + 2.4 * Math.sin(v * 2.8),
          3 - v * long * uneven,
        ];
      },
      28,
      16,
      strands,
    );
    own.ball(0, 1.4, 9.6, 2.9, hair, 2.6);
    own.rod(
      [
        [-5, 1.2, 9.8],
        [5, 1.2, 10.4],
      ] as Vec[],
      0.45,
      mix(goldLight, [200, 150, 70], 0.4),
      6,
    );
  });
}
