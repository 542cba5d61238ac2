/*
 * Paints one ornament at a time onto a portrait. paintOrnament picks a painter by the ornament's
 * kind, and most painters take their anchor from the Seat: the topknot, the hair, an ear or the
 * head; beads and strap ignore it and use fixed picture coordinates. The painters share helpers
 * for beads, plates, pins, tassels and blossoms. Depth comes from paint order alone: what is
 * painted later covers what came before, so the order of calls inside a painter matters.
 */
import {
  css,
  curve,
  even,
  fadeOut,
  fillShape,
  ink,
  lerp,
  mix,
  type Pen,
  type Point,
  type Rgb,
  scaled,
  soft,
  swell,
  within,
} from './brush';
import type { Head } from './Head';
import type { Ornament, Side } from './Person';

const OUTLINE = 'rgba(44,32,26,0.9)';
const GLINT = 'rgba(255,253,242,0.8)';

/** Anchor points for ornaments, in picture coordinates. */
export interface Seat {
  head: Head;
  /** The base and size of the topknot; without a knot, the top of the hair. */
  knot: Point;
  /**
   * Width, then height. The painters measure up from the base, so the top of the knot lies at y -
   * h.
   */
  knotSize: Point;
  /** Projects a front-view point on the hair into the picture. */
  hair: (x: number, y: number) => Point;
  /**
   * Sides are -1 for the left of the picture and 1 for the right, so painters can multiply x
   * offsets by them.
   */
  ear: (side: Side) => Point;
}

function bead(pen: Pen, [x, y]: Point, radius: number, colour: Rgb): void {
  pen.beginPath();
  pen.arc(x, y, radius, 0, Math.PI * 2);
  pen.fillStyle = css(colour);
  pen.fill();
  pen.lineWidth = 0.9;
  pen.strokeStyle = OUTLINE;
  pen.stroke();
  // A new path is needed here, or the glint's fill would cover the whole bead again. The glint
  // sits up and to the left, as if lit from there.
  pen.beginPath();
  pen.arc(x - radius * 0.3, y - radius * 0.35, radius * 0.35, 0, Math.PI * 2);
  pen.fillStyle = GLINT;
  pen.fill();
}

function plate(pen: Pen, shape: readonly Point[], colour: Rgb): void {
  fillShape(pen, shape, css(colour));
  within(pen, shape, () => {
    // The mean of the corner points, not the true centre; a closed curve counts its repeated point
    // twice, which shifts it slightly.
    const middle = shape.reduce((sum, [x]) => sum + x, 0) / shape.length;
    const height = shape.reduce((sum, [, y]) => sum + y, 0) / shape.length;
    soft(pen, 2, () => {
      pen.fillStyle = css(scaled(colour, 0.55), 0.7);
      // The strips are far taller than an ornament and rely on within to cut them to the shape: a
      // dark one from 4 right of the middle, a narrow bright one 9 left of it.
      pen.fillRect(middle + 4, height - 60, 60, 120);
      pen.fillStyle = css(mix(colour, [255, 252, 230], 0.7), 0.7);
      pen.fillRect(middle - 9, height - 60, 5, 120);
    });
  });
  // Repeating the first point closes the outline for shapes handed over open, such as the moon and
  // the circlet's pendant. It comes after the shading so that the strips don't cover it.
  ink(pen, [...shape, shape[0]], 1.2, OUTLINE, () => 1);
}

export function pin(pen: Pen, from: Point, to: Point, colour: Rgb, head = 3.8): void {
  // The dark stroke is wider than the coloured one above it, and what sticks out forms the
  // outline. The bead goes on last and hides the end of the shaft.
  ink(pen, [from, to], 4.6, OUTLINE, () => 1);
  ink(pen, [from, to], 3.1, css(colour), () => 1);
  ink(
    pen,
    [
      [from[0], from[1] - 0.8],
      [to[0], to[1] - 0.8],
    ],
    0.9,
    GLINT,
    () => 1,
  );
  bead(pen, to, head, colour);
}

/** Hanging beads. */
function tassel(pen: Pen, [x, y]: Point, length: number, colour: Rgb, end: Rgb): void {
  ink(
    pen,
    [
      [x, y],
      [x + 0.5, y + length],
    ],
    1,
    css(scaled(colour, 0.8)),
    () => 1,
  );
  // Beads start 4 below the top and follow every 6: a length of 13 gets them at 4 and 10, a length
  // of 22 at 4, 10 and 16. The larger end bead comes on top.
  for (let k = 4; k < length; k += 6) bead(pen, [x + 0.2, y + k], 1.6, colour);
  bead(pen, [x + 0.5, y + length], 3, end);
}

function flower(pen: Pen, [x, y]: Point, size: number, colour: Rgb, heart: Rgb): void {
  // The outer ring of six petals goes first, so the five shorter, paler ones lie over it.
  for (const [ring, count] of [
    [1, 6],
    [0.62, 5],
  ]) {
    for (let i = 0; i < count; i++) {
      // Adding the ring's scale turns the two rings against each other, so that inner petals don't
      // sit squarely on outer ones.
      const angle = (i / count) * Math.PI * 2 + ring;
      // The factor 0.88 flattens the blossom a little, as if seen at a slant.
      const tip: Point = [x + Math.cos(angle) * size * ring, y + Math.sin(angle) * size * ring * 0.88];
      // At right angles to the petal's axis; it gives the petal its width on both sides of mid,
      // 62% of the way to the tip.
      const across: Point = [-Math.sin(angle) * size * 0.36 * ring, Math.cos(angle) * size * 0.36 * ring];
      const mid: Point = [lerp(x, tip[0], 0.62), lerp(y, tip[1], 0.62)];
      const petal = curve([
        [x, y],
        [mid[0] + across[0], mid[1] + across[1]],
        tip,
        [mid[0] - across[0], mid[1] - across[1]],
        [x, y],
      ]);
      fillShape(pen, petal, css(mix(colour, [255, 255, 250], ring < 1 ? 0.25 : 0)));
      within(pen, petal, () =>
        soft(pen, 1.2, () => ink(pen, [[x, y], mid], size * 0.5, css(scaled(heart, 0.85), 0.45), fadeOut)),
      );
      ink(pen, petal, 0.9, css(scaled(colour, 0.5), 0.8), () => 1);
    }
  }
  // Six beads, 1.05 radians apart, come to about one full turn and cover the point where the
  // petals meet.
  for (let i = 0; i < 6; i++)
    bead(pen, [x + Math.cos(i * 1.05) * size * 0.17, y + Math.sin(i * 1.05) * size * 0.17], 1.1, heart);
}

const painters: {
  /**
   * Ties each kind to a painter that receives exactly that variant, so a new kind in Ornament
   * fails to compile until it has an entry here.
   */
  [K in Ornament['kind']]: (pen: Pen, seat: Seat, ornament: Extract<Ornament, { kind: K }>) => void;
} = {
  pin: (pen, { knot: [x, y], knotSize: [w, h] }, { colour }) =>
    pin(pen, [x - w * 0.78, y - h * 0.16], [x + w * 0.8, y - h * 0.4], colour),

  crown: (pen, { knot: [x, y], knotSize: [w, h] }, { colour, gem }) => {
    // The pin goes in before the plate, which hides its middle. For w = 40 the pin reaches 34 to
    // each side and the plate about 21.8 (40 * 0.47 * 1.16), so both ends show.
    pin(pen, [x - w * 0.85, y - h * 0.24], [x + w * 0.85, y - h * 0.34], colour, 3);
    const half = w * 0.47;
    plate(
      pen,
      curve(
        [
          [x - half, y + 1],
          [x - half * 1.16, y - h * 0.5],
          [x - half * 0.6, y - h * 0.42],
          [x - half * 0.34, y - h * 0.78],
          [x, y - h * 1.04],
          [x + half * 0.34, y - h * 0.78],
          [x + half * 0.6, y - h * 0.42],
          [x + half * 1.16, y - h * 0.5],
          [x + half, y + 1],
          [x, y + 4],
          [x - half, y + 1],
        ],
        5,
      ),
      colour,
    );
    for (const side of [-1, 1])
      ink(
        pen,
        curve([
          [x + side * half * 0.8, y - 3],
          [x + side * half * 0.5, y - h * 0.32],
          [x + side * 2, y - h * 0.72],
        ]),
        1.2,
        css(scaled(colour, 0.5)),
        swell,
      );
    bead(pen, [x, y - h * 0.3], 4, gem);
  },

  cloth: (pen, { knot: [x, y], knotSize: [w, h] }, { colour }) => {
    const half = w * 0.56;
    // The two tails are painted before the wrap so that it covers their roots. They widen from
    // 0.35 to full width, and the right one ends 8 lower than the left.
    for (const side of [-1, 1]) {
      const end = curve([
        [x + side * 3, y - 3],
        [x + side * half * 1.1, y - 8],
        [x + side * half * 1.7, y + 5 + side * 4],
      ]);
      ink(pen, end, 9, css(scaled(colour, 0.45)), t => 0.35 + t * 0.65);
      ink(pen, end, 7, css(scaled(colour, side < 0 ? 0.95 : 0.75)), t => 0.35 + t * 0.65);
    }
    const shape = curve([
      [x - half * 0.72, y + 2],
      [x - half, y - h * 0.5],
      [x - half * 0.6, y - h * 0.98],
      [x, y - h * 1.1],
      [x + half * 0.65, y - h * 0.94],
      [x + half, y - h * 0.48],
      [x + half * 0.72, y + 2],
      [x - half * 0.72, y + 2],
    ]);
    fillShape(pen, shape, css(colour));
    within(pen, shape, () => {
      soft(pen, 4, () =>
        ink(
          pen,
          [
            [x + half * 0.9, y],
            [x + half * 0.7, y - h],
          ],
          17,
          css(scaled(colour, 0.4), 0.8),
          () => 1,
        ),
      );
      for (const u of [-0.7, -0.3, 0.15, 0.6])
        ink(
          pen,
          curve([
            [x + u * half * 0.8, y],
            [x + u * half * 1.2, y - h * 0.5],
            [x + u * half * 0.4, y - h],
          ]),
          1.3,
          css(scaled(colour, 0.4), 0.8),
          fadeOut,
        );
    });
    ink(pen, shape, 1.5, OUTLINE, () => 1);
    // The tie at the base comes after the outline and covers its lower edge, so the wrap looks
    // gathered under it.
    ink(
      pen,
      curve([
        [x - half * 0.76, y],
        [x, y + 2.5],
        [x + half * 0.76, y],
      ]),
      6.5,
      css(scaled(colour, 0.62)),
      () => 1,
    );
  },

  ribbon: (pen, { knot: [x, y], knotSize: [w] }, { colour, ends }) => {
    // The hanging ends are optional and go first, under the band that holds them. The right one
    // drops to y + 29, the left one to y + 15.
    if (ends) {
      for (const side of [-1, 1]) {
        const end = curve([
          [x + side * 4, y],
          [x + side * w * 0.8, y - 5],
          [x + side * w * 1.15, y + 13],
          [x + side * w * 1.55, y + 22 + side * 7],
        ]);
        ink(pen, end, 7.5, css(scaled(colour, 0.45)), t => 0.5 + t * 0.5);
        ink(pen, end, 5.8, css(scaled(colour, side < 0 ? 1 : 0.8)), t => 0.5 + t * 0.5);
      }
    }
    const band = curve([
      [x - w * 0.37, y - 2],
      [x, y + 1.4],
      [x + w * 0.37, y - 2],
    ]);
    ink(pen, band, 8.4, css(scaled(colour, 0.4)), () => 1);
    ink(pen, band, 6.4, css(colour), () => 1);
    ink(
      pen,
      band.map(([bx, by]): Point => [bx, by - 1.4]),
      1.1,
      css(mix(colour, [255, 250, 235], 0.6), 0.8),
      even,
    );
  },

  circlet: (pen, { head, hair }, { colour, gem }) => {
    // The outer points follow the hair and the inner three the forehead, so the chain stays in
    // place on both when the head turns.
    const line = curve([
      hair(-54, -27),
      hair(-40, -36),
      head.at(-20, -40, 3),
      head.at(0, -36, 4),
      head.at(20, -40, 3),
      hair(40, -36),
      hair(54, -27),
    ]);
    // The same line, 1.6 lower and translucent, is the chain's shadow on the skin; it must come
    // before the chain.
    ink(
      pen,
      line.map(([x, y]): Point => [x, y + 1.6]),
      3.4,
      'rgba(70,40,36,0.35)',
      even,
    );
    ink(pen, line, 3.4, OUTLINE, even);
    ink(pen, line, 2.2, css(colour), even);
    const [x, y] = head.at(0, -33, 4);
    plate(
      pen,
      [
        [x, y - 6],
        [x + 5, y],
        [x, y + 8],
        [x - 5, y],
      ],
      colour,
    );
    bead(pen, [x, y + 0.5], 2.7, gem);
  },

  flower: (pen, { hair }, { colour, heart, side }) => {
    const [x, y] = hair(side * 45, -38);
    for (const [dx, dy] of [
      [13, 9],
      [-4, 15],
    ]) {
      const leaf = curve([
        [x, y],
        [x + side * dx * 0.5 + 3, y + dy * 0.5],
        [x + side * dx, y + dy],
      ]);
      ink(pen, leaf, 6, css([96, 128, 100]), swell);
    }
    flower(pen, [x, y], 14, colour, heart);
    // The smaller blossom sits 11 nearer the middle of the head and 12 higher, overlapping the
    // large one.
    flower(pen, [x - side * 11, y - 12], 8, colour, heart);
  },

  moon: (pen, { hair }, { colour }) => {
    const [x, y] = hair(22, -68);
    // Divides by 19 for 20 points, so both end angles are reached.
    const ring = (radius: number, dx: number, from: number, to: number): Point[] =>
      Array.from({ length: 20 }, (_, i) => {
        const angle = lerp(from, to, i / 19);
        return [x + dx + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
      });
    // Runs along the outer arc and back along the inner one, whose centre lies 3.4 further right.
    // On the left the edges are at x - 14 and x - 8.1, leaving 5.9 of metal; towards the right the
    // crescent thins to nothing.
    plate(pen, [...ring(14, 0, -0.9, 3.6), ...ring(11.5, 3.4, 3.3, -0.95)], colour);
    bead(pen, [x + 3.5, y - 1], 3.4, [206, 224, 236]);
    tassel(pen, [x + 10, y + 9], 22, colour, [206, 224, 236]);
  },

  phoenix: (pen, { knot: [x, y], hair }, { colour, gem }) => {
    // Ordered from the outermost pair to the middle, so each feather overlaps those further out.
    // The length grows with the index from 44 to 59.6, which makes the middle one both topmost and
    // longest.
    for (const [i, angle] of [-1.15, 1.15, -0.78, 0.78, -0.4, 0.4, 0].entries()) {
      const length = 44 + i * 2.6;
      const tip: Point = [x + Math.sin(angle) * length * 1.15, y + 9 - Math.cos(angle) * length];
      const feather = curve([
        [x, y + 8],
        [lerp(x, tip[0], 0.6) - Math.cos(angle) * 6, lerp(y + 8, tip[1], 0.6)],
        tip,
        [lerp(x, tip[0], 0.6) + Math.cos(angle) * 6, lerp(y + 8, tip[1], 0.6)],
        [x, y + 8],
      ]);
      plate(pen, feather, colour);
      bead(pen, [lerp(x, tip[0], 0.8), lerp(y + 8, tip[1], 0.8)], 2.1, gem);
    }
    // The body covers the point at y + 8 where all the feathers start.
    plate(
      pen,
      curve([
        [x - 15, y + 9],
        [x - 10, y],
        [x, y - 5],
        [x + 10, y],
        [x + 15, y + 9],
        [x, y + 14],
        [x - 15, y + 9],
      ]),
      colour,
    );
    bead(pen, [x, y + 5], 4.6, gem);
    for (const side of [-1, 1]) tassel(pen, hair(side * 50, -44), 34, colour, gem);
  },

  comb: (pen, { hair }, { colour, side }) => {
    const [x, y] = hair(side * 27, -68);
    pen.save();
    pen.translate(x, y);
    // Tips the comb outwards on either side; the plate and teeth can then be drawn upright around
    // the origin.
    pen.rotate(side * 0.5);
    plate(
      pen,
      curve([
        [-15, 3],
        [-11, -7],
        [0, -11],
        [11, -7],
        [15, 3],
        [0, 1],
        [-15, 3],
      ]),
      colour,
    );
    for (let k = -12; k <= 12; k += 3)
      ink(
        pen,
        [
          [k, 1],
          [k * 0.98, 6],
        ],
        1.4,
        css(scaled(colour, 0.75)),
        () => 1,
      );
    pen.restore();
  },

  earring: (pen, { ear }, { colour, shape, side }) => {
    // Without a side both ears get one. The test by truth works because a side is -1 or 1, never
    // 0.
    for (const at of side ? [side] : ([-1, 1] as const)) {
      const [x, y] = ear(at);
      if (shape === 'drop') tassel(pen, [x, y], 13, colour, colour);
      else if (shape === 'bone') {
        // The dark stroke ends 1 lower than the coloured one, so the outline also shows at the
        // tip. Both narrow to a fifth of their width.
        ink(
          pen,
          curve([
            [x, y],
            [x + at * 5, y + 10],
            [x + at * 1, y + 23],
          ]),
          6.4,
          OUTLINE,
          t => 1 - t * 0.8,
        );
        ink(
          pen,
          curve([
            [x, y],
            [x + at * 5, y + 10],
            [x + at * 1, y + 22],
          ]),
          4.6,
          css(colour),
          t => 1 - t * 0.8,
        );
      } else {
        bead(pen, [x, y + 2], 2.4, [214, 170, 92]);
        // The shorter, darker strand swings outwards and goes first; the longer, brighter one then
        // hangs in front of it.
        for (const [dx, length, tone] of [
          [5, 30, 0.75],
          [0, 38, 1],
        ]) {
          const line = curve([
            [x, y + 3],
            [x + at * (dx + 4), y + length * 0.5],
            [x + at * dx, y + length],
          ]);
          ink(pen, line, 10, css(scaled(colour, 0.45)), swell);
          ink(pen, line, 8.4, css(scaled(colour, tone)), swell);
          ink(pen, line, 1, css(mix(colour, [255, 255, 245], 0.7)), () => 1);
        }
      }
    }
  },

  veil: (pen, { hair, head }, { colour }) => {
    const top = [hair(-52, -34), hair(-30, -66), hair(0, -78), hair(30, -66), hair(52, -34)];
    // Listed from top to bottom. The first two points go through the head and move with it; the
    // last two are fixed picture coordinates, so the hem stays with the body.
    const low = (side: number): Point[] => [
      head.flat([side * 66, 20, -10]),
      head.flat([side * 72, 80, -10]),
      [side * 92, 150],
      [side * 88, 230],
    ];
    // The left side is reversed so that the line runs from the left hem over the head to the right
    // hem.
    const shape = curve([...low(-1).reverse(), ...top, ...low(1)]);
    // Runs the other way, from the right hem back to the left. Joined to shape, the two enclose a
    // band that leaves the face free; in the same direction the outline would cross itself.
    const inner = curve([
      [66, 240],
      [62, 150],
      [57, 80],
      [56, 20],
      hair(50, -20),
      hair(28, -52),
      hair(0, -62),
      hair(-28, -52),
      hair(-50, -20),
      [-56, 20],
      [-57, 80],
      [-62, 150],
      [-66, 240],
    ]);
    fillShape(pen, [...shape, ...inner], css(colour, 0.34));
    within(pen, [...shape, ...inner], () => {
      for (let k = 0; k < 9; k++) {
        // Each copy of the outer edge is pulled 3.5% further towards the middle and 2.4 lower, up
        // to 28% and 19.2, which reads as folds.
        const line = shape.map(([x, y]): Point => [x * (1 - k * 0.035), y + k * 2.4]);
        ink(pen, line, 1.3, css(mix(colour, [255, 250, 255], 0.6), 0.2), () => 1);
      }
    });
    for (const line of [shape, inner])
      ink(pen, line, 1.4, css(mix(colour, [255, 245, 225], 0.55), 0.9), () => 1);
    for (let i = 10; i < inner.length - 10; i += 5) bead(pen, inner[i], 1.5, [222, 190, 120]);
  },

  beads: (pen, _seat, { colour }) => {
    const line = curve(
      [
        [-54, 106],
        [-48, 142],
        [-28, 180],
        [0, 194],
        [28, 180],
        [48, 142],
        [54, 106],
      ],
      12,
    );
    // Index 36 is the one bead in red. It is drawn only because 36 is a multiple of the step 3,
    // and its place depends on the 12 given to curve, so change these together.
    for (let i = 0; i < line.length; i += 3) bead(pen, line[i], 6.4, i === 36 ? [176, 62, 48] : colour);
  },

  strap: (pen, _seat, { colour }) => {
    const line = curve([
      [72, 112],
      [30, 160],
      [-30, 216],
      [-96, 290],
    ]);
    ink(pen, line, 14, OUTLINE, () => 1);
    ink(pen, line, 11.6, css(colour), () => 1);
    for (const dy of [-3.6, 3.6])
      ink(
        pen,
        line.map(([x, y]): Point => [x + dy * 0.7, y + dy * 0.7]),
        0.9,
        css(scaled(colour, 0.55)),
        () => 1,
      );
    const gourd: Rgb = [196, 138, 70];
    const [x, y] = [76, 172];
    // The cord ends at 150, just below the gourd's upper edge at y - 26 = 146, so the gourd
    // painted next hides its end.
    ink(
      pen,
      curve([
        [70, 114],
        [80, 132],
        [x, 150],
      ]),
      2.4,
      css([120, 52, 40]),
      () => 1,
    );
    plate(
      pen,
      curve([
        [x - 3, y - 26],
        [x - 10, y - 16],
        [x - 6, y - 5],
        [x - 18, y + 12],
        [x, y + 29],
        [x + 18, y + 12],
        [x + 6, y - 5],
        [x + 10, y - 16],
        [x + 3, y - 26],
        [x - 3, y - 26],
      ]),
      gourd,
    );
    // Binds the gourd at its waist, where the outline narrows to 6 on either side.
    ink(
      pen,
      [
        [x - 6, y - 5],
        [x + 6, y - 5],
      ],
      3.6,
      css([150, 50, 40]),
      () => 1,
    );
  },

  mark: (pen, { head }, { colour }) => {
    // Three strokes fan out from between the brows; the middle one stands straight and rises 3
    // higher, to -36.
    for (const side of [-1, 0, 1])
      ink(
        pen,
        head.line([
          [side * 1.4, -21],
          [side * 4, -27],
          [side * 3.2, -33 - (side ? 0 : 3)],
        ]),
        3,
        css(colour, 0.9),
        swell,
      );
  },
};

export function paintOrnament(pen: Pen, seat: Seat, ornament: Ornament): void {
  // The compiler can't link the painter to the ornament's variant, hence the cast. It holds
  // because the same kind picks both.
  (painters[ornament.kind] as (pen: Pen, seat: Seat, ornament: Ornament) => void)(pen, seat, ornament);
}
