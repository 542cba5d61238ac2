/*
 * Draws five weapons, which callers pick by name from the exported record. Their parts are built
 * as forms, from a path with a width or from a closed edge, then outlined and filled with a tone
 * computed for each point. In these tone functions a higher value is darker. Parts are painted
 * from back to front: cords and tassels come early, while guards, bands and collars come late to
 * hide the joints. One noise field with a fixed seed gives steel, cast metal and wood their grain,
 * so a weapon's pattern does not change from call to call.
 */
import { type Point, pts } from './brush';
import {
  blob,
  contour,
  even,
  type Form,
  fadeOut,
  line,
  type Pen,
  type Pressure,
  type Profile,
  shade,
  stations,
  strip,
  type Tones,
  tones,
  upon,
  wash,
} from './gongbi';
import { clamp, createNoise, fbm, smooth } from './noise';
import type { Rgb } from './palette';

// Upright weapons centred on (0, 0), 120 units high, point up. They are mostly shown rotated 45 degrees to the right,
// so they are lit from their left and tassels hang to the lower right.

const steel: Tones = [
  [248, 249, 242],
  [178, 193, 199],
  [78, 92, 108],
];
/**
 * Light, middle, dark, like the other sets written out here. Drawing code takes [1] for flat bands
 * and [2] for engraved lines, so the order matters.
 */
const iron: Tones = [
  [172, 176, 178],
  [98, 102, 110],
  [42, 42, 50],
];
const blackIron: Tones = [
  [142, 148, 158],
  [66, 68, 78],
  [28, 28, 34],
];
const gilt: Tones = [
  [255, 236, 172],
  [214, 162, 72],
  [112, 66, 28],
];
const redSilk: Tones = [
  [232, 110, 82],
  [186, 46, 34],
  [104, 20, 22],
];
const greenJade = tones([92, 158, 122], 0.6, 0.5);
const redwood: Tones = [
  [206, 132, 88],
  [140, 66, 40],
  [62, 28, 22],
];

/**
 * Base width for outlines; `drawn`, `tassel` and `ribbonOf` scale it up because their fill covers
 * part of the dark line.
 */
const OUTLINE = 1.15;
const forged = createNoise('forged');

/** The grain of steel that was folded many times. */
const damask = (x: number, y: number) => Math.sin(fbm(forged, x / 5, y / 13, 3) * 26 + x * 0.5);

/**
 * The contour goes first and the fill over it, so what remains is the part outside the form. In
 * the other order the line would eat into thin blades.
 */
const drawn = (pen: Pen, form: Form, fill: () => void, width = OUTLINE) => {
  contour(pen, form, width * 1.8, { alpha: 1 });
  fill();
};

/** Two bevels that meet in a ridge; the left one is lit. */
const groundSteel = (pen: Pen, form: Form, ridge = 0): void =>
  drawn(pen, form, () => {
    wash(
      pen,
      form,
      steel,
      (u, v, x, y) => {
        // The tone goes from 0.16 at the left edge to 0.36 at the ridge, jumps to 0.74 and eases
        // to 0.48 at the right edge. That jump is what makes the ridge visible.
        const face = v < ridge ? 0.16 + 0.2 * smooth(-1, ridge, v) : 0.74 - 0.26 * smooth(ridge, 1, v);
        // Lightens the outer strip as a ground edge. There the damask fades to a tenth, since 1 -
        // 0.3 * 3 = 0.1.
        const edge = smooth(0.72, 0.95, Math.abs(v)) * 0.3;
        return face - edge + 0.07 * damask(x, y) * (1 - edge * 3) + 0.12 * (1 - u) ** 3;
      },
      0.5,
    );
    // Turns the ridge from -1..1 into a share of the width: 0 gives 0.5, and the saber's -0.2
    // gives 0.4 from the left.
    const middle = form.net.map(([left, , right]): Point => {
      const share = (ridge + 1) / 2;
      return [left[0] + (right[0] - left[0]) * share, left[1] + (right[1] - left[1]) * share];
    });
    line(pen, middle, 0.6, { color: steel[2], alpha: 0.8, press: fadeOut });
  });

/** Cast and chased metal: dull with age, pale along the lit edge. */
const cast = (pen: Pen, edge: readonly Point[], colour: Tones, width = OUTLINE): Form => {
  const form = blob(edge);
  // Shading follows x across the whole part, so the light stays on the left whatever the shape.
  // For a guard from -11 to 11, darkening starts at -3.3.
  const xs = edge.map(([x]) => x);
  const [x0, x1] = [Math.min(...xs), Math.max(...xs)];
  drawn(
    pen,
    form,
    () =>
      wash(
        pen,
        form,
        colour,
        (_, v, x, y) =>
          0.34 +
          0.3 * smooth(x0 + (x1 - x0) * 0.35, x1, x) -
          0.3 * smooth(0.7, 0.95, v) * smooth(x1, x0, x) +
          0.3 * fbm(forged, x / 3, y / 3, 2),
      ),
    width,
  );
  // Returned so that callers can engrave it with `chased`.
  return form;
};

/** A pattern that darkens or lightens the surface at a point. */
type Marks = (x: number, y: number) => number;

/** A round bar from `from` up to `to`. */
const bar = (
  pen: Pen,
  from: number,
  to: number,
  half: Profile,
  colour: Tones,
  marks: Marks = () => 0,
): Form => {
  const form = strip(
    [
      [0, from],
      [0, (from + to) / 2],
      [0, to],
    ],
    half,
  );
  const [foot, top] = [form.net[0], form.net[form.net.length - 1]];
  // Joins the left and right corners at both ends. These lines must be in the form before `drawn`
  // reads it.
  for (const [[ax, ay], , [bx, by]] of [foot, top]) form.lines.push(pts(`${ax},${ay} 0,${ay} ${bx},${by}`));
  drawn(pen, form, () =>
    wash(
      pen,
      form,
      colour,
      (_, v, x, y) => {
        // Gives 0.42 at the left rim, 0.06 in the highlight at v = -0.45 and 0.76 at the right
        // rim, before the marks are added.
        const depth =
          0.26 +
          0.2 * smooth(-0.2, 0.3, v) +
          0.3 * smooth(0.4, 1, v) +
          0.16 * smooth(-0.7, -1, v) -
          0.2 * smooth(0.3, 0, Math.abs(v + 0.45));
        return depth + marks(x, y);
      },
      0.6,
    ),
  );
  return form;
};

/**
 * Noise changes about ten times faster across than along, which draws it out into streaks down the
 * shaft.
 */
const timber: Marks = (x, y) => 0.24 * fbm(forged, x / 1.5, y / 16, 2);

/** Cord laid crosswise round a grip. */
const cord: Marks = (x, y) => {
  // Adding 1 and taking the remainder again keeps negative positions in 0..1. The distance is 0 in
  // the middle of each 3.6 unit period: at x = 0, y = 1.8 the mark is 0.28, and at y = 3.6 it is
  // -0.06.
  const a = Math.abs((((((x * 0.8 + y) / 3.6) % 1) + 1) % 1) - 0.5);
  const b = Math.abs((((((y - x * 0.8) / 3.6) % 1) + 1) % 1) - 0.5);
  return 0.34 * smooth(0.16, 0.02, Math.min(a, b)) - 0.06;
};

/** Silk threads along a path, fanning out towards their ends. */
function tassel(pen: Pen, way: readonly Point[], spread: number, threads = 9): void {
  const middle = stations(way, 16);
  // Drops 0 to 3 points from the end for a ragged fringe. The sine depends on `side` alone, so the
  // outline and colour passes get the same thread.
  const thread = (side: number): Point[] =>
    middle.slice(0, 16 - Math.round(1.6 + 1.6 * Math.sin(side * 37))).map(({ u, x, y, nx, ny }) => {
      const out = side * spread * (0.12 + 0.38 * smooth(0, 0.7, u) + 0.1 * Math.sin(u * 7));
      return [x + nx * out, y + ny * out];
    });
  const width = (spread / threads) * 2.2;
  const press: Pressure = t => (0.5 + 0.5 * smooth(0, 0.3, t)) * (1 - t ** 4);
  // Spreads the threads from -1 to 1; it needs at least two, as one would divide 0 by 0.
  const sides = Array.from({ length: threads }, (_, i) => (i / (threads - 1)) * 2 - 1);
  // Dark strokes for the whole tassel come first, so the colour covers those between threads and
  // leaves a border round the bundle.
  for (const side of sides) line(pen, thread(side), width + OUTLINE * 1.3, { alpha: 1, press });
  sides.forEach((side, i) => {
    line(pen, thread(side), width, {
      color: shade(redSilk, 0.32 + 0.28 * (i % 2) - 0.16 * side),
      alpha: 1,
      press,
    });
  });
}

const ribbonOf = (pen: Pen, way: readonly Point[], width: number, colour: Rgb): void => {
  line(pen, way, width + OUTLINE * 1.3, { alpha: 1, press: even });
  line(pen, way, width, { color: colour, alpha: 1, press: even });
};

/** Symmetrical lines engraved in cast metal. */
const chased = (pen: Pen, metal: Form, ways: readonly string[], colour = gilt[2]): void =>
  upon(pen, metal.outline, () => {
    for (const way of ways)
      for (const side of [-1, 1])
        line(
          pen,
          pts(way).map(([x, y]): Point => [x * side, y]),
          0.7,
          { color: colour, press: fadeOut },
        );
  });

/** The straight sword with two edges, a jade bead and a long tassel. */
const sword = (pen: Pen): void => {
  ribbonOf(pen, pts('0,43 2,48 6,47 10,42'), 1, redSilk[1]);
  tassel(pen, pts('12,40 19,34 27,28 33,15 42,8'), 9, 11);
  // The bead hides the place where the ribbon ends and the tassel begins.
  cast(pen, pts('8,41.6 10.8,38.6 14,40 11.6,43.8'), greenJade, 0.8);
  // Narrows slowly from 4.5, then closes over the last tenth. Ending at 1.01 keeps the tip just
  // wider than nothing.
  groundSteel(
    pen,
    strip(pts('0,16 0,-20 0,-62'), u => 4.5 * (1 - 0.2 * u) * smooth(1.01, 0.9, u) ** 0.8),
  );
  bar(pen, 39, 18, u => 2.5 + 0.5 * Math.sin(Math.PI * u), tones([44, 82, 78]), cord);
  for (const y of [24, 34.6]) bar(pen, y + 1, y - 1, () => 3.3, gilt);
  const pommel = cast(pen, pts('-2.4,38 2.4,38 4.8,41 4,44.8 0,46 -4,44.8 -4.8,41'), gilt);
  chased(pen, pommel, ['0,40 3,41 3,43.8 0.8,43.6']);
  // Reaches from 8 to 19.4, over the blade's base at 16 and the grip's end at 18.
  const guard = cast(
    pen,
    pts(
      '0,8.6 3,11.4 6,11 8,8 10.4,8 11,11.6 9,15.6 5,17.4 0,19.4 -5,17.4 -9,15.6 -11,11.6 -10.4,8 -8,8 -6,11 -3,11.4',
    ),
    gilt,
  );
  chased(pen, guard, ['0,16.6 4.4,15 8,12.8 9,9.8', '0,10.6 1.8,12.8 0,15']);
};

/** The broad saber with one edge; a silk cloth flies from the ring at its end. */
const saber = (pen: Pen): void => {
  for (const [way, half] of [
    ['1,48 8,46 16,43 24,32 34,26', 3.6],
    ['1,48 10,42 16,34 26,28 30,16', 3],
  ] as const) {
    // The half width grows from 0.3 of `half` to full at mid length and ends at 0.5: 1.08, 3.6 and
    // 1.8 for the first cloth.
    const cloth = strip(
      pts(way),
      u => half * (0.3 + 0.7 * smooth(0, 0.5, u)) * (1 - 0.5 * smooth(0.8, 1, u)),
    );
    drawn(pen, cloth, () =>
      wash(pen, cloth, redSilk, (u, v) => 0.45 + 0.3 * Math.sin(u * 11 + v * 1.6) + 0.1 * v),
    );
    for (const v of [-0.35, 0.3])
      line(
        pen,
        cloth.net.slice(2, -3).map(([l, m]): Point => [m[0] + (l[0] - m[0]) * v, m[1] + (l[1] - m[1]) * v]),
        0.6,
        {
          color: redSilk[2],
        },
      );
  }
  // Both half widths must reach 0 at u = 1 to form a point: 4 + 1.4 - 5.4 and 4 + 5 - 9. The
  // second swells to 9 before it closes.
  const blade = strip(
    pts('0,18 -3,-8 -2,-32 7,-62'),
    u => 4 + 1.4 * u - 5.4 * smooth(0.74, 1, u) ** 1.5,
    u => 4 + 5 * smooth(0.15, 0.76, u) - 9 * smooth(0.78, 1, u) ** 1.8,
  );
  groundSteel(pen, blade, -0.2);
  // Point 24 repeats point 0 to close the ring. That seam lies at y = 40.8, under the gilt band
  // painted later.
  const ring = Array.from(
    { length: 25 },
    (_, i): Point => [5.2 * Math.sin((i / 24) * 2 * Math.PI), 46 - 5.2 * Math.cos((i / 24) * 2 * Math.PI)],
  );
  ribbonOf(pen, ring, 2, gilt[1]);
  bar(pen, 41, 20, () => 2.8, tones([118, 42, 36]), cord);
  bar(pen, 41.6, 38.4, () => 3.6, gilt);
  const guard = cast(pen, pts('-11.6,17.4 -6,14.6 0,14 6,14.6 11.6,17.4 7,20.8 0,22 -7,20.8'), gilt);
  chased(pen, guard, ['0,19.4 6,19 9.6,17.4', '0,16.4 5,16.8']);
};

const spear = (pen: Pen): void => {
  bar(pen, 62, -28, () => 2.3, redwood, timber);
  bar(pen, 62, 54, u => 2.9 - 0.5 * u, gilt);
  tassel(pen, pts('0,-27 3,-19 6,-8 15,-1'), 17, 11);
  // The two halves of the profile meet at u = 0.32 with a half width of about 7.6, so changing one
  // 5.2 alone makes a step. At the tip 2.4 - 2.4 leaves 0.
  const head = strip(
    pts('0,-26 0,-44 0,-65'),
    u =>
      2.4 +
      5.2 * Math.sin(Math.PI * smooth(0.02, 0.62, u)) ** 1.3 * (u < 0.32 ? 1 : 0) +
      (u < 0.32 ? 0 : 5.2 * smooth(1, 0.3, u)) -
      2.4 * smooth(0.6, 1, u),
  );
  groundSteel(pen, head);
  // Socket over the head's base, the shaft's end and the root of the tassel.
  bar(pen, -23, -29, u => 3.6 - 0.6 * u, gilt);
};

/** A black iron staff in golden hoops; a golden thread runs round it. */
const staff = (pen: Pen): void => {
  bar(pen, 60, -60, () => 3.6, blackIron);
  // Swings 2.7 to either side, inside the staff's 3.6, and stops at 40, just short of the end
  // hoops.
  const thread = Array.from({ length: 60 }, (_, i): Point => [2.7 * Math.sin(i * 0.62), -40 + (i * 80) / 59]);
  line(pen, thread, 0.8, { color: gilt[1], press: even });
  for (const side of [-1, 1]) {
    const cap = bar(pen, side * 62, side * 42, () => 4.4, gilt);
    chased(
      pen,
      cap,
      [side * 48, side * 57.4].map(y => `0,${y - 2.6} 2.8,${y} 0,${y + 2.6}`),
    );
    // Hoops go over the finished cap; the engraved diamonds, centred at 48 and 57.4, fit in the
    // gaps between them.
    for (const y of [62, 52.6, 43]) bar(pen, side * y + 1.5, side * y - 1.5, () => 5.3, gilt);
  }
  for (const y of [-7, 7]) bar(pen, y + 1.4, y - 1.4, () => 4.6, gilt);
};

/** A hammer with a head like a ribbed melon. */
const hammer = (pen: Pen): void => {
  ribbonOf(pen, pts('0,56 4,53 9,46'), 1.1, redSilk[1]);
  tassel(pen, pts('9,46 18,37 26,29 32,17 40,11'), 9, 11);
  bar(pen, 54, -10, () => 2.9, redwood, timber);
  bar(pen, 50, 32, () => 3.4, tones([52, 62, 70]), cord);
  for (const y of [53, 30]) bar(pen, y + 2, y - 2, () => 4.4, gilt);
  const edge = pts(
    '0,-58 9,-56 17,-48 20.5,-35 18,-22 10,-13 0,-10 -10,-13 -18,-22 -20.5,-35 -17,-48 -9,-56',
  );
  const head = blob(edge);
  // Half width of an ellipse centred on y = -34. The floor of 0.02 avoids the root of a negative
  // number beyond its ends and keeps the divisor above zero.
  const halfAt = (y: number) => 20.8 * Math.sqrt(Math.max(0.02, 1 - ((y + 34) / 24.4) ** 2));
  drawn(pen, head, () =>
    wash(pen, head, iron, (_, _v, x, y) => {
      // Treats the head as round: x becomes an angle from -π/2 to π/2. The clamp is needed because
      // asin outside -1..1 gives NaN.
      const turn = Math.asin(clamp(x / halfAt(y), -1, 1));
      // Position within one of five ribs, 0 to 1. It wraps at ±0.314 and ±0.942, the angles of the
      // grooves drawn below, so change both together.
      const rib = ((((turn / Math.PI) * 5 + 0.5) % 1) + 1) % 1;
      return (
        0.3 +
        0.28 * (turn / 1.57) +
        0.4 * (rib - 0.42) ** 2 +
        0.22 * smooth(0.6, 1, rib) +
        0.1 * ((y + 34) / 24)
      );
    }),
  );
  upon(pen, head.outline, () => {
    for (const turn of [-0.942, -0.314, 0.314, 0.942])
      line(
        pen,
        Array.from({ length: 13 }, (_, i): Point => {
          const y = -57 + i * 3.85;
          return [halfAt(y) * Math.sin(turn), y];
        }),
        1.1,
      );
  });
  upon(pen, head.outline, () => {
    // The middle hangs lower than the ends, which makes the belt seem to run round the head. Its
    // ends at ±22 lie beyond the widest 20.5, so it reaches both edges.
    const belt = pts('-22,-37 -11,-32 0,-30.6 11,-32 22,-37');
    line(pen, belt, 5.4, { alpha: 1, press: even });
    line(pen, belt, 3.2, { color: gilt[1], alpha: 1, press: even });
  });
  bar(pen, -7, -13, u => 5 + 1.6 * u, gilt);
  // Covers the top of the head, where the grooves draw together.
  cast(pen, pts('0,-64 3.4,-60 5.6,-56.4 0,-54.6 -5.6,-56.4 -3.4,-60'), gilt);
};

/**
 * The keys are what callers look up; another string passes the type but yields undefined.
 */
export const weapons: Record<string, (ctx: Pen) => void> = {
  sword,
  saber,
  spear,
  staff,
  hammer,
};
