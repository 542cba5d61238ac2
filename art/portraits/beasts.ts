/*
 * Paints the animal heads listed in beasts, each as a stack of layers on the caller's pen. A
 * painter works roughly from back to front: things behind the head such as tails, horns, stones or
 * legs, then the head, then its features, so the order of calls decides what covers what. Many
 * shapes are given as a right half, which mirrored or both carries over to the left. fur, scales
 * and mass turn outlines into surfaces, the first two asking a Tint for the colour at each point.
 * Coordinates grow rightwards and downwards.
 */
import {
  clamp,
  css,
  curve,
  even,
  fadeOut,
  fillShape,
  hill,
  ink,
  lerp,
  mix,
  type Pen,
  type Point,
  points,
  type Rgb,
  ribbon,
  scaled,
  smooth,
  soft,
  swell,
  within,
} from './brush';

/** Paints a beast's head in front view, 100 units high and centred on (0, 0). */
type Painter = (pen: Pen, random: () => number) => void;
type Tint = (x: number, y: number) => Rgb;

const INK: Rgb = [34, 28, 30];
const BONE: Rgb = [236, 222, 190];

/** Builds a symmetrical outline from its right half, given top to bottom. */
function mirrored(half: readonly Point[]): Point[] {
  // The half should start and end on the axis, x = 0; otherwise the outline gets a flat edge at
  // the top or bottom. Reversing the copy keeps the points in one continuous loop.
  const right = curve(half, 8);
  return right.concat([...right].reverse().map(([x, y]): Point => [-x, y]));
}

const both = (points: readonly Point[], side: number): Point[] =>
  points.map(([x, y]): Point => [x * side, y]);

/**
 * Even-odd test: a ray running right from the point must cross the outline an odd number of times.
 * In a square from -10 to 10, the point (0, 0) meets only the right edge, so it is inside.
 * Starting j at the last point closes the outline.
 */
function inside(outline: readonly Point[], x: number, y: number): boolean {
  let odd = false;
  for (let i = 0, j = outline.length - 1; i < outline.length; j = i++) {
    const [ax, ay] = outline[i];
    const [bx, by] = outline[j];
    // The first half admits only edges that straddle y, so by - ay can't be zero in the division
    // and horizontal edges are skipped.
    if (ay > y !== by > y && x < ((bx - ax) * (y - ay)) / (by - ay) + ax) odd = !odd;
  }
  return odd;
}

/** Light falls from the upper left on everything. */
const lit = (x: number, y: number): number => clamp(0.92 - x * 0.0055 - y * 0.0035, 0.5, 1.3);

/** Fur that points away from the nose. Outer hairs are painted first, so that inner ones overlap them. */
function fur(
  pen: Pen,
  outline: readonly Point[],
  tint: Tint,
  random: () => number,
  { count = 2000, length = 7, nose = [0, 14] as Point, width = 1.7 } = {},
): void {
  // A flat undercoat hides what lies behind and fills the gaps between hairs. It samples the tint
  // once, at (28, -6), whatever the outline.
  fillShape(pen, outline, css(scaled(tint(28, -6), 0.8)));
  const xs = outline.map(([x]) => x);
  const ys = outline.map(([, y]) => y);
  const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  const roots: Point[] = [];
  // Random points in the bounding box are kept if they hit the outline. The limit of four tries
  // per hair ends the loop for thin or empty shapes, which then get fewer hairs than count.
  for (let tries = 0; roots.length < count && tries < count * 4; tries++) {
    const at: Point = [lerp(left, right, random()), lerp(top, bottom, random())];
    if (inside(outline, ...at)) roots.push(at);
  }
  const far = ([x, y]: Point): number => Math.hypot(x - nose[0], y - nose[1]);
  roots.sort((a, b) => far(b) - far(a));
  // Broad strokes lay down the colour, then fine ones add hairs.
  for (const broad of [true, false]) {
    for (const [i, [x, y]] of roots.entries()) {
      // The broad pass takes every second root. As the roots are sorted by distance, that half
      // still spreads over the whole shape.
      if (broad && i % 2) continue;
      // A root exactly on the nose would otherwise divide by zero below.
      const distance = far([x, y]) || 1;
      // Hairs shorten towards the nose: with length 7, one 25 units away gets 7 * 0.7 = 4.9 before
      // the random factor, and one 50 or more away gets the full 7.
      const reach = length * lerp(0.4, 1, clamp(distance / 50)) * lerp(0.7, 1.15, random());
      const dx = ((x - nose[0]) / distance) * reach + (random() - 0.5) * 2.4;
      // The extra 0.3 of reach makes the hairs droop. Tips aren't clipped, so hairs rooted near
      // the edge stick out past the outline and break up its hard line.
      const dy = ((y - nose[1]) / distance) * reach + (random() - 0.5) * 2.4 + reach * 0.3;
      const colour = scaled(tint(x, y), lit(x, y) * (broad ? 0.86 : lerp(0.84, 1.18, random())));
      const hairs: Point[] = [
        [x, y],
        [x + dx * 0.5, y + dy * 0.42],
        [x + dx, y + dy],
      ];
      ink(
        pen,
        hairs,
        broad ? width * 4.4 : width * 0.85,
        css(colour, broad ? 0.9 : 0.95),
        broad ? swell : fadeOut,
      );
    }
  }
}

/** A smooth shape with one highlight, one shadow and a fine outline. */
function mass(pen: Pen, outline: readonly Point[], colour: Rgb, line = 1.4): void {
  fillShape(pen, outline, css(colour));
  within(pen, outline, () => {
    const xs = outline.map(([x]) => x);
    const ys = outline.map(([, y]) => y);
    const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
    // The gradient runs from the upper left to the lower right of the bounding box, with the plain
    // colour at 0.42. It isn't mirrored, so both copies of a paired shape are lit from the same
    // side.
    const shade = pen.createLinearGradient(left, top, right, bottom);
    shade.addColorStop(0, css(mix(colour, [255, 248, 226], 0.5), 0.75));
    shade.addColorStop(0.42, css(colour, 0));
    shade.addColorStop(1, css(scaled(colour, 0.32), 0.9));
    pen.fillStyle = shade;
    pen.fillRect(left, top, right - left, bottom - top);
  });
  ink(pen, [...outline, outline[0]], line, css(mix(INK, colour, 0.15), 0.9), () => 1);
}

/**
 * Describes the right-hand eye; the other is its mirror image. x is the distance from the middle
 * of the head to the middle of the eye, open scales the height, and a positive tilt lifts the
 * outer corner.
 */
interface Gaze {
  x: number;
  y: number;
  width: number;
  open: number;
  tilt?: number;
  iris: Rgb;
  pupil?: 'round' | 'slit' | 'none';
}

function eyes(pen: Pen, { x, y, width, open, tilt = 3, iris, pupil = 'round' }: Gaze): void {
  for (const side of [-1, 1]) {
    // The lids share their corners, so the two curves join into a closed shape. For the wolf (x
    // 17, y -4, width 15, open 9, tilt 4.5) the inner corner is (9.5, -2.5), the outer one (24.5,
    // -8.5), and the upper lid is guided through about (15.2, -10.8).
    const upper = curve(
      both(
        [
          [x - width / 2, y + 1.5],
          [x - width * 0.12, y - open * 0.6 - tilt * 0.3],
          [x + width / 2, y - tilt],
        ],
        side,
      ),
      8,
    );
    const lower = curve(
      both(
        [
          [x - width / 2, y + 1.5],
          [x + width * 0.08, y + open * 0.55],
          [x + width / 2, y - tilt],
        ],
        side,
      ),
      8,
    );
    const shape = upper.concat([...lower].reverse());
    soft(pen, 2, () => ink(pen, [...shape, shape[0]], 5, css(INK, 0.75), () => 1));
    fillShape(pen, shape, css(scaled(iris, 0.45)));
    within(pen, shape, () => {
      const cx = side * (x - width * 0.03);
      const glow = pen.createRadialGradient(cx, y + 1, 0, cx, y, width * 0.42);
      glow.addColorStop(0, css(mix(iris, [255, 250, 214], 0.55)));
      glow.addColorStop(0.7, css(iris));
      glow.addColorStop(1, css(scaled(iris, 0.4)));
      pen.fillStyle = glow;
      pen.fillRect(cx - width, y - width, width * 2, width * 2);
      if (pupil !== 'none') {
        pen.beginPath();
        // The pupil scales with the opening, not the width: at open 11 a slit has radii of about
        // 1.4 by 6, a round pupil about 3 by 3.2. The end angle of 7 exceeds a full turn, so the
        // ellipse closes.
        pen.ellipse(
          cx,
          y - 0.4,
          open * (pupil === 'slit' ? 0.13 : 0.27),
          open * (pupil === 'slit' ? 0.55 : 0.29),
          0,
          0,
          7,
        );
        pen.fillStyle = css([16, 12, 14]);
        pen.fill();
      }
      pen.beginPath();
      // The glint sits to the upper left in both eyes instead of being mirrored, to agree with the
      // light.
      pen.arc(cx - open * 0.2, y - open * 0.2, open * 0.13, 0, 7);
      pen.fillStyle = 'rgba(255,255,246,0.95)';
      pen.fill();
    });
    ink(pen, upper, 2.4, css(INK), even);
    ink(pen, lower, 1.1, css(INK, 0.85), even);
  }
}

function fang(pen: Pen, [x, y]: Point, length: number, width: number): void {
  const shape = curve(
    [
      [x - width / 2, y],
      [x - width * 0.2, y + length * 0.6],
      [x, y + length],
      [x + width * 0.3, y + length * 0.6],
      [x + width / 2, y],
    ],
    4,
  );
  fillShape(pen, shape, css(BONE));
  ink(pen, [...shape, shape[0]], 0.9, css(INK, 0.85), () => 1);
}

/** A predator's nose and mouth. */
function snout(pen: Pen, y: number, width: number, colour: Rgb): void {
  // All measures are fractions of width. For the tiger (y 17, width 17) the mouth dips to about
  // 34.3 at x 8.5 and ends near (16.7, 29.2); its fangs, rooted at (9.5, 33.5), start close to
  // that line. Whoever moves or resizes a snout has to move the fangs as well.
  const nose = mirrored([
    [0, y - width * 0.34],
    [width * 0.42, y - width * 0.34],
    [width * 0.5, y - width * 0.05],
    [width * 0.2, y + width * 0.26],
    [0, y + width * 0.36],
  ]);
  mass(pen, nose, colour, 1.1);
  for (const side of [-1, 1]) {
    ink(
      pen,
      curve(
        both(
          [
            [width * 0.16, y + 1],
            [width * 0.3, y - width * 0.08],
            [width * 0.4, y + width * 0.04],
          ],
          side,
        ),
      ),
      2.2,
      css(INK),
    );
    ink(
      pen,
      curve(
        both(
          [
            [0, y + width * 0.36],
            [width * 0.05, y + width * 0.85],
            [width * 0.5, y + width * 1.02],
            [width * 0.98, y + width * 0.72],
          ],
          side,
        ),
      ),
      1.9,
      css(INK, 0.9),
      swell,
    );
  }
  ink(
    pen,
    [
      [-width * 0.22, y - width * 0.22],
      [0, y - width * 0.27],
      [width * 0.1, y - width * 0.22],
    ],
    1.3,
    'rgba(255,250,238,0.6)',
    swell,
  );
}

/**
 * Callers paint the ears before the head's fur, which then covers their base. The points must end
 * where they began.
 */
function ears(pen: Pen, points: readonly Point[], tint: Tint, inner: Rgb, random: () => number): void {
  for (const side of [-1, 1]) {
    const shape = curve(both(points, side), 8);
    const centre: Point = [
      shape.reduce((sum, [x]) => sum + x, 0) / shape.length,
      shape.reduce((sum, [, y]) => sum + y, 0) / shape.length,
    ];
    fur(pen, shape, tint, random, { count: 260, length: 5, nose: [side * 8, 0] });
    // The hollow is the ear shrunk towards its mean point, to 56% in width and 60% in height, then
    // lowered by 2 so that a thicker rim of fur stays at the top.
    const hollow = shape.map(([x, y]): Point => [lerp(centre[0], x, 0.56), lerp(centre[1], y, 0.6) + 2]);
    soft(pen, 1.4, () => fillShape(pen, hollow, css(inner, 0.85)));
  }
}

const wolf: Painter = (pen, random) => {
  const coat: Rgb = [118, 142, 166];
  const pale: Rgb = [232, 236, 234];
  for (const [side, height, out] of [
    [-1, -30, 66],
    [1, -30, 66],
    [1, -62, 24],
  ] as const) {
    const way = curve(
      [
        [side * 20, 30],
        [side * (out * 0.8), 34 + height * 0.2],
        [side * out, height * 0.7],
        [side * (out - 18), height - 14],
      ],
      8,
    );
    // The width starts at about 0.56, is full at t = 0.425 and falls to about 0.19 at the tip,
    // which gives a bushy tail. The tails are painted first so that the head hides their roots.
    const tail = ribbon(way, 31, t => Math.sin(Math.PI * clamp(t * 0.8 + 0.16)) ** 0.8);
    const tip = way[way.length - 1];
    const white: Tint = (x, y) => mix(coat, pale, smooth(25, 12, Math.hypot(x - tip[0], y - tip[1])));
    fur(pen, tail, white, random, { count: 900, length: 7, nose: [side * out * 0.7, 40] });
  }
  const tint: Tint = (x, y) => {
    const ax = Math.abs(x);
    // The pale patches can overlap, so their sum is clamped before it serves as a mixing ratio.
    // The mask is mixed in last and therefore wins over the dark stripe on the forehead.
    const mask = clamp(
      hill(ax - 13, y - 27, 13, 12) + hill(ax - 30, y - 16, 9, 12) + 0.9 * hill(ax - 11, y + 17, 5, 3.5),
    );
    return mix(mix(coat, [66, 84, 110], hill(x, y + 30, 8, 22)), pale, mask);
  };
  ears(pen, points([9, -28, 17, -54, 26, -62, 35, -42, 36, -16, 9, -28]), tint, [70, 66, 84], random);
  fur(pen, mirrored(points([0, -36, 20, -34, 35, -18, 45, 8, 38, 20, 26, 32, 14, 46, 0, 50])), tint, random, {
    count: 2100,
  });
  eyes(pen, { x: 17, y: -4, width: 15, open: 9, tilt: 4.5, iris: [236, 190, 84] });
  snout(pen, 25, 14, [44, 44, 54]);
};

const tiger: Painter = (pen, random) => {
  const amber: Rgb = [224, 146, 54];
  // The first five lie across or along the axis, so the mirrored pass paints them a second time
  // and they come out a little darker than 0.92 opacity alone would give. The others are right
  // halves.
  const stripes: Point[][] = [
    points([0, -45, 0, -36]),
    points([-9, -32, 0, -34, 9, -32]),
    points([-8, -26, 0, -28, 8, -26]),
    points([-6, -20, 0, -22, 6, -20]),
    points([0, -35, 0, -19]),
    points([17, -42, 20, -33, 15, -25]),
    points([29, -34, 27, -26, 20, -21]),
    points([46, -8, 36, -6, 30, -8]),
    points([48, 5, 39, 5, 31, 2]),
    points([46, 18, 38, 16, 30, 11]),
    points([38, 30, 31, 25, 26, 19]),
  ];
  const tint: Tint = (x, y) => {
    const ax = Math.abs(x);
    const pale = clamp(
      hill(ax - 11, y - 25, 12, 11) +
        hill(ax - 17, y + 15, 8, 4) +
        hill(ax - 36, y - 24, 9, 12) +
        hill(x, y - 45, 16, 8),
    );
    return mix(amber, [248, 238, 216], pale);
  };
  ears(
    pen,
    points([16, -32, 21, -50, 34, -54, 43, -42, 40, -24, 16, -32]),
    () => [196, 122, 46],
    [74, 46, 42],
    random,
  );
  fur(pen, mirrored(points([0, -42, 22, -40, 40, -24, 48, 2, 47, 24, 34, 38, 18, 47, 0, 50])), tint, random, {
    count: 2300,
  });
  for (const stripe of stripes)
    for (const side of [-1, 1]) ink(pen, curve(both(stripe, side), 6), 4.4, css([42, 28, 26], 0.92), swell);
  eyes(pen, { x: 18, y: -6, width: 15, open: 10, tilt: 3.5, iris: [196, 206, 92] });
  snout(pen, 17, 17, [190, 108, 92]);
  for (const side of [-1, 1]) {
    fang(pen, [side * 9.5, 33.5], 8, 4);
    // The whiskers fan out: their roots are 3 apart, their ends 8 apart, from y 22 to 38.
    for (const k of [0, 1, 2])
      ink(
        pen,
        curve(
          both(
            [
              [14, 24 + k * 3],
              [34, 20 + k * 5],
              [52, 22 + k * 8],
            ],
            side,
          ),
        ),
        0.8,
        'rgba(255,252,240,0.85)',
        fadeOut,
      );
  }
};

const ape: Painter = (pen, random) => {
  const coat: Rgb = [74, 62, 66];
  const skin: Rgb = [150, 112, 98];
  for (const side of [-1, 1])
    mass(pen, curve(both(points([40, -10, 50, -12, 53, 2, 46, 14, 40, 8, 40, -10]), side)), skin);
  fur(pen, mirrored(points([0, -52, 24, -48, 42, -28, 46, 4, 42, 30, 24, 46, 0, 50])), () => coat, random, {
    count: 2100,
    length: 10,
  });
  // The bare face goes on top of the fur and leaves a frame of hair around it, so brows, eyes and
  // mouth have to be painted later.
  mass(pen, mirrored(points([0, -17, 14, -21, 27, -14, 29, 0, 23, 9, 29, 22, 23, 38, 0, 43])), skin, 1.1);
  for (const side of [-1, 1]) {
    const brow = curve(
      both(points([2, -15, 14, -22, 29, -16, 34, -6, 30, -8, 15, -14, 2, -9, 2, -15]), side),
    );
    fur(pen, brow, () => [240, 236, 226], random, { count: 260, length: 9, nose: [0, 10] });
    ink(pen, curve(both(points([2, 14, 7, 10, 11, 15]), side)), 4, css(INK));
    ink(pen, curve(both(points([12, 8, 17, 16, 22, 24]), side)), 1.5, css(INK, 0.6));
    ink(pen, curve(both(points([5, -4, 4, 4, 9, 9]), side)), 1.3, css(INK, 0.5));
  }
  eyes(pen, { x: 13.5, y: -3, width: 12, open: 8, tilt: 1, iris: [206, 126, 48] });
  ink(pen, curve(points([-20, 28, -10, 25, 0, 26.5, 10, 25, 20, 28])), 2.6, css(INK, 0.95), swell);
  ink(pen, curve(points([-11, 35, 0, 36.5, 11, 35])), 1.3, css(INK, 0.5));
  for (const side of [-1, 1]) fang(pen, [side * 10, 26], 7, 4);
};

const eagle: Painter = (pen, random) => {
  const storm: Rgb = [78, 104, 136];
  // Paints one feather from its root. Angle 0 points down and pi points up, hence the sine for dx
  // and the cosine for dy. Three strokes are stacked: a dark one 1.4 wider that leaves a rim, the
  // colour itself, and a pale shaft.
  const feather = (x: number, y: number, angle: number, length: number, width: number, colour: Rgb): void => {
    const [dx, dy] = [Math.sin(angle) * length, Math.cos(angle) * length];
    const line = curve(
      [
        [x, y],
        [x + dx * 0.5, y + dy * 0.5 - 0.5],
        [x + dx, y + dy],
      ],
      5,
    );
    ink(
      pen,
      line,
      width + 1.4,
      css(scaled(colour, 0.4)),
      t => Math.sin(Math.PI * clamp(t * 0.8 + 0.2)) ** 0.6,
    );
    ink(pen, line, width, css(colour), t => Math.sin(Math.PI * clamp(t * 0.8 + 0.2)) ** 0.6);
    ink(pen, line, 0.8, css(mix(colour, [250, 250, 244], 0.5), 0.7), fadeOut);
  };
  // The crest, as pairs of angle and length arranged symmetrically about 3.14. It comes before the
  // head, which covers the roots.
  for (const [angle, length] of points([3.9, 30, 2.38, 30, 3.65, 36, 2.63, 36, 3.14, 40, 3.4, 39, 2.88, 39]))
    feather(Math.sin(angle) * 22, -26, angle, length, 11, storm);
  const outline = mirrored(points([0, -40, 22, -36, 37, -16, 40, 12, 36, 38, 24, 52, 0, 58]));
  fillShape(pen, outline, css(scaled(storm, 0.5)));
  const roots: Point[] = [];
  // Rows climb from y 52 to -37.6, so that each overlaps the one below it. Odd rows shift by 3.5,
  // half the spacing, to stagger the feathers.
  for (let row = 0; row < 15; row++)
    for (let k = -6; k <= 6; k++) roots.push([k * 7 + (row % 2) * 3.5, 52 - row * 6.4]);
  for (const [x, y] of roots) {
    // Only the root is tested, so feathers near the edge may hang past the outline.
    if (!inside(outline, x, y)) continue;
    const face = clamp(hill(Math.abs(x) - 20, y - 18, 12, 14) + hill(x, y + 30, 16, 9) * 0.5);
    feather(
      x,
      y,
      x * 0.016,
      12,
      8.4,
      scaled(mix(storm, [226, 230, 226], face * 0.85), lit(x, y) * lerp(0.88, 1.1, random())),
    );
  }
  eyes(pen, { x: 18, y: -8, width: 15, open: 11, tilt: 3, iris: [244, 188, 62] });
  for (const side of [-1, 1]) {
    const brow = curve(both(points([4, -5, 16, -17, 33, -20, 29, -14, 16, -10, 4, -5]), side));
    // The brow ridges come after the eyes because they have to cut across the upper lids.
    mass(pen, brow, [46, 62, 88], 1);
  }
  const gold: Rgb = [226, 170, 66];
  mass(pen, mirrored(points([0, -9, 8, -5, 12, 8, 9, 20, 4, 32, 0, 40])), gold);
  // This paler piece repeats the first two points of the beak, so a change to one outline must be
  // made in the other.
  mass(pen, mirrored(points([0, -9, 8, -5, 11, 4, 0, 8])), [240, 204, 110], 0.9);
  for (const side of [-1, 1]) {
    ink(pen, curve(both(points([4, 1, 6.4, 3, 6, 6]), side)), 2, css(INK));
    ink(pen, curve(both(points([12, 9, 16, 14, 15, 19]), side)), 2, css(scaled(gold, 0.45)), fadeOut);
  }
};

const bat: Painter = (pen, random) => {
  const violet: Rgb = [96, 72, 118];
  for (const side of [-1, 1]) {
    const ear = curve(both(points([8, -18, 16, -46, 36, -66, 52, -52, 50, -22, 36, 0, 8, -18]), side));
    // The ears are smooth masses, not fur, and go down early so that the head covers their inner
    // base.
    mass(pen, ear, [78, 56, 96]);
    const hollow = curve(both(points([17, -20, 24, -44, 37, -56, 45, -44, 41, -20, 30, -8, 17, -20]), side));
    soft(pen, 1, () => fillShape(pen, hollow, css([170, 112, 136])));
    for (const k of [0, 1, 2, 3])
      ink(
        pen,
        curve(
          both(
            [
              [25 + k * 3, -10 - k * 3],
              [32 + k * 3, -28 - k * 2],
              [36 + k * 2, -50 + k * 5],
            ],
            side,
          ),
        ),
        1.2,
        css([96, 56, 86], 0.8),
        swell,
      );
  }
  const tint: Tint = (x, y) =>
    mix(violet, [176, 148, 180], clamp(hill(x, y - 44, 24, 9) + hill(Math.abs(x) - 28, y - 18, 8, 12) * 0.6));
  fur(pen, mirrored(points([0, -28, 18, -27, 33, -12, 38, 12, 30, 34, 14, 47, 0, 50])), tint, random, {
    count: 2000,
  });
  eyes(pen, { x: 16.5, y: 0, width: 15, open: 12, tilt: 2, iris: [238, 96, 70] });
  mass(pen, mirrored(points([0, 2, 4, 10, 10, 16, 9, 23, 4, 25, 0, 23])), [166, 106, 126], 1.1);
  for (const side of [-1, 1]) ink(pen, curve(both(points([2.4, 19, 5, 17.6, 7, 20]), side)), 2.4, css(INK));
  ink(pen, curve(points([-15, 30, -7, 32, 0, 30.5, 7, 32, 15, 30])), 2.4, css(INK), swell);
  for (const side of [-1, 1]) fang(pen, [side * 6.5, 31.5], 10, 4);
};

const bear: Painter = (pen, random) => {
  const brown: Rgb = [126, 86, 58];
  for (const [x, y, size] of [
    [-50, 2, 20],
    [50, 4, 20],
    [-38, -28, 22],
    [38, -28, 22],
    [-13, -46, 22],
    [15, -45, 21],
  ]) {
    // Seven corners 0.9 radians apart add up to 6.3, almost exactly a full turn, so the closing
    // gap matches the others. Without curve the stone keeps hard edges; its corners lie at 0.82 to
    // 1.1 of size from the middle.
    const stone = Array.from({ length: 7 }, (_, k): Point => {
      const radius = size * lerp(0.82, 1.1, random());
      return [x + Math.cos(k * 0.9) * radius, y + Math.sin(k * 0.9) * radius];
    });
    mass(pen, stone, [142, 144, 138], 1.6);
    ink(
      pen,
      [
        [x - size * 0.4, y - size * 0.5],
        [x, y],
        [x + size * 0.15, y + size * 0.5],
      ],
      1.4,
      css(INK, 0.6),
      swell,
    );
    soft(pen, 1.4, () =>
      ink(
        pen,
        curve([
          [x - size * 0.8, y - size * 0.3],
          [x - size * 0.2, y - size * 0.8],
          [x + size * 0.5, y - size * 0.7],
        ]),
        4,
        css([104, 132, 88], 0.8),
        swell,
      ),
    );
  }
  const tint: Tint = (x, y) =>
    mix(brown, [196, 156, 112], clamp(hill(x, y - 22, 15, 14) + 0.5 * hill(Math.abs(x) - 14, y + 16, 7, 4)));
  ears(
    pen,
    points([20, -28, 22, -44, 34, -48, 43, -38, 38, -20, 20, -28]),
    () => brown,
    [74, 48, 40],
    random,
  );
  fur(pen, mirrored(points([0, -40, 24, -37, 42, -18, 49, 8, 43, 32, 24, 46, 0, 50])), tint, random, {
    count: 2400,
    length: 9,
  });
  eyes(pen, { x: 16, y: -7, width: 11, open: 8.5, tilt: 1.5, iris: [214, 138, 54] });
  snout(pen, 15, 19, [52, 40, 40]);
  for (const side of [-1, 1]) fang(pen, [side * 10, 33.5], 7, 4.4);
};

const stag: Painter = (pen, random) => {
  const bronze: Rgb = [172, 118, 68];
  for (const side of [-1, 1]) {
    // The main beam comes first, and the three tines that start on or near it are painted over it.
    for (const [way, width] of [
      [points([9, -26, 20, -44, 42, -50, 50, -74]), 8],
      [points([28, -47, 30, -60, 26, -72]), 5.4],
      [points([44, -56, 56, -58, 64, -66]), 5],
      [points([14, -36, 8, -48, 10, -57]), 5],
    ] as [Point[], number][]) {
      const line = curve(both(way, side), 8);
      // The dark stroke tapers a little less than the lighter one on top, so a rim survives to the
      // end: for the beam 10 against 8 at the root, 2.8 against about 1.9 at the tip.
      ink(pen, line, width + 2, css(INK, 0.9), t => 1 - t * 0.72);
      ink(pen, line, width, css([206, 176, 120]), t => 1 - t * 0.76);
      ink(
        pen,
        line.map(([x, y]): Point => [x - 1, y - 0.6]),
        width * 0.3,
        css([250, 232, 190], 0.9),
        fadeOut,
      );
    }
  }
  const tint: Tint = (x, y) => {
    const ax = Math.abs(x);
    const pale = clamp(hill(x, y - 38, 15, 9) + hill(ax - 15, y + 13, 8, 4.5) * 0.8);
    return mix(mix(bronze, [104, 62, 40], 0.8 * hill(x, y + 12, 6, 26)), [240, 218, 178], pale);
  };
  ears(
    pen,
    points([22, -18, 40, -30, 62, -26, 50, -10, 28, -6, 22, -18]),
    () => bronze,
    [108, 66, 54],
    random,
  );
  // The hairs radiate from y 34 instead of the default 14, because the nose sits low on this long
  // face.
  fur(pen, mirrored(points([0, -32, 18, -30, 29, -14, 27, 6, 20, 24, 18, 40, 9, 50, 0, 51])), tint, random, {
    count: 1900,
    length: 6,
    nose: [0, 34],
  });
  eyes(pen, { x: 19, y: -4, width: 13, open: 11, tilt: 1, iris: [122, 74, 40] });
  snout(pen, 35, 14, [56, 42, 42]);
  const mark = curve(points([0, -24, 4, -16, 0, -8, -4, -16, 0, -24]));
  soft(pen, 2, () => fillShape(pen, mark, 'rgba(255,226,140,0.9)'));
  fillShape(pen, mark, css([250, 224, 150]));
};

/** Overlapping scales or plates, the upper ones over the lower ones. */
function scales(pen: Pen, outline: readonly Point[], size: number, tint: Tint, random: () => number): void {
  fillShape(pen, outline, css(scaled(tint(0, 0), 0.4)));
  within(pen, outline, () => {
    // Going from the bottom row up lets plates hang over those below. Rows are 0.62 of size apart,
    // so the 26 above the centre reach y -98 only if size is at least about 6.1; smaller scales in
    // a tall outline need wider loop limits.
    for (let row = 32; row >= -26; row--) {
      for (let k = -18; k <= 18; k++) {
        // Odd rows shift by half a plate. Negative odd rows give -1 here, which is truthy as well,
        // so the stagger holds above the centre too.
        const x = k * size + (row % 2 ? size / 2 : 0);
        const y = row * size * 0.62;
        // Plates centred outside x ±70 or y ±98 are dropped, so an outline has to stay within that
        // field to be fully covered.
        if (Math.abs(x) > 70 || Math.abs(y) > 98) continue;
        const colour = scaled(tint(x, y), lit(x, y) * lerp(0.86, 1.12, random()));
        const plate = curve(
          [
            [x - size * 0.54, y - size * 0.3],
            [x - size * 0.42, y + size * 0.3],
            [x, y + size * 0.62],
            [x + size * 0.42, y + size * 0.3],
            [x + size * 0.54, y - size * 0.3],
          ],
          3,
        );
        fillShape(pen, plate, css(colour));
        ink(pen, plate, 0.9, css(scaled(colour, 0.4), 0.9), () => 1);
        ink(
          pen,
          [
            [x - size * 0.25, y + size * 0.05],
            [x - size * 0.1, y + size * 0.3],
            [x, y + size * 0.38],
          ],
          0.9,
          css(mix(colour, [250, 255, 230], 0.6), 0.7),
          swell,
        );
      }
    }
  });
  ink(pen, [...outline, outline[0]], 1.7, css(scaled(tint(0, 0), 0.28)), () => 1);
}

const crocodile: Painter = (pen, random) => {
  const green: Rgb = [102, 130, 78];
  for (const side of [-1, 1]) {
    for (const [x, y, length] of [
      [46, 12, 17],
      [46, -6, 19],
      [39, -24, 20],
      [26, -37, 19],
      [9, -42, 19],
    ]) {
      // Each spike points away from (0, 8). For (46, 12, 17) the angle is about 0.09, which puts
      // the tip near (62.9, 13.5). The base extends 7 to either side, and the head's scales later
      // overlap it.
      const angle = Math.atan2(y - 8, x);
      const across: Point = [-Math.sin(angle) * 7, Math.cos(angle) * 7];
      mass(
        pen,
        both(
          [
            [x + across[0], y + across[1]],
            [x + Math.cos(angle) * length, y + Math.sin(angle) * length],
            [x - across[0], y - across[1]],
          ],
          side,
        ),
        [82, 100, 66],
      );
    }
  }
  scales(
    pen,
    mirrored(points([0, -42, 26, -38, 44, -20, 48, 4, 40, 24, 24, 32, 0, 34])),
    10,
    (_, y) => mix(green, [74, 96, 62], smooth(10, -40, y)),
    random,
  );
  const jaw = mirrored(points([0, 22, 20, 22, 29, 34, 24, 48, 0, 53]));
  mass(pen, jaw, [176, 172, 116]);
  // The muzzle lies over the jaw and leaves the jaw's lower edge in sight. The teeth need both in
  // place before them.
  const muzzle = mirrored(points([0, -12, 13, -10, 20, 8, 29, 24, 25, 37, 12, 41, 0, 39]));
  scales(pen, muzzle, 8, (x, y) => mix(green, [160, 176, 106], 0.5 * hill(x, y - 20, 16, 20)), random);
  for (const side of [-1, 1]) {
    for (const [k, x] of [4, 10.5, 17, 23].entries())
      fang(pen, [side * x, 39 - k * 1.2], 7 + (k % 2) * 3, 4.4);
    mass(pen, curve(both(points([6, 24, 13, 19, 18, 26, 12, 31, 6, 24]), side)), [122, 146, 88], 1);
    ink(pen, curve(both(points([9, 25, 12, 23, 15, 26]), side)), 3, css(INK));
    mass(pen, curve(both(points([13, -9, 18, -24, 33, -24, 38, -10, 26, -15, 13, -9]), side)), [84, 108, 62]);
  }
  eyes(pen, { x: 25, y: -8, width: 16, open: 11, tilt: 3, iris: [240, 196, 66], pupil: 'slit' });
};

const python: Painter = (pen, random) => {
  const emerald: Rgb = [56, 148, 104];
  // The bands follow a sine of the height that repeats about every 37 units and bends with the
  // distance from the middle. smooth sharpens the wave into stripes, and the factor 0.75 keeps
  // some green in the yellow.
  const banded: Tint = (x, y) =>
    mix(
      emerald,
      [222, 200, 112],
      smooth(0.45, 0.75, Math.sin(y * 0.17 + Math.abs(x) * 0.05) * 0.5 + 0.5) * 0.75,
    );
  // Stretching x and adding part of it to y makes the colour change along a coil as well as down
  // it.
  const scaleTint: Tint = (x, y) => banded(x * 2.4, y + x * 0.9);
  // The lower, wider coil comes second so that it overlaps the upper one.
  for (const [y, rx, ry] of [
    [58, 44, 13],
    [74, 56, 16],
  ]) {
    const ring = Array.from(
      { length: 40 },
      (_, k): Point => [Math.cos(k * 0.157) * rx, y + Math.sin(k * 0.157) * ry],
    );
    soft(pen, 3, () =>
      fillShape(
        pen,
        ring.map(([px, py]): Point => [px, py + 3]),
        css(INK, 0.4),
      ),
    );
    scales(pen, ring, 7.5, scaleTint, random);
  }
  const neck = mirrored(points([0, 16, 20, 18, 22, 40, 27, 62, 0, 70]));
  scales(pen, neck, 7.5, (x, y) => mix(banded(x, y), [232, 220, 158], smooth(14, 8, Math.abs(x))), random);
  // The tongue lies over the neck but starts at 42, above the chin at 46, so the head painted
  // after it hides the root.
  ink(pen, points([0, 42, 0.5, 52, 0, 58]), 2.6, css([196, 52, 56]), () => 1);
  for (const side of [-1, 1])
    ink(
      pen,
      curve([
        [0, 57],
        [side * 3, 62],
        [side * 8, 66],
      ]),
      2,
      css([196, 52, 56]),
      fadeOut,
    );
  scales(
    pen,
    mirrored(points([0, -48, 18, -46, 36, -28, 42, -6, 34, 16, 21, 36, 9, 45, 0, 46])),
    7.5,
    (x, y) =>
      mix(
        emerald,
        [226, 206, 118],
        clamp(hill(x, y + 28, 6, 13) + hill(Math.abs(x) - 30, y - 10, 5, 14) * 0.7),
      ),
    random,
  );
  for (const side of [-1, 1]) {
    mass(
      pen,
      curve(both(points([8, -8, 18, -22, 37, -22, 36, -14, 20, -13, 8, -8]), side)),
      [40, 112, 82],
      1.1,
    );
    ink(pen, curve(both(points([4, 28, 7, 25, 9, 29]), side)), 2.4, css(INK));
    ink(pen, curve(both(points([0, 40, 12, 35, 26, 20, 36, 8]), side)), 2, css(INK, 0.9), fadeOut);
  }
  eyes(pen, { x: 22, y: -5, width: 16, open: 12, tilt: 3.5, iris: [248, 208, 70], pupil: 'slit' });
};

const spider: Painter = pen => {
  const shell: Rgb = [62, 56, 66];
  for (const side of [-1, 1]) {
    for (const way of [
      points([24, -14, 44, -56, 62, -50, 74, -16]),
      points([28, -4, 56, -32, 74, -18, 80, 22]),
      points([28, 8, 56, 0, 70, 22, 68, 56]),
      points([22, 20, 44, 28, 52, 48, 44, 70]),
    ] as Point[][]) {
      // The joints below are picked by sample index, 8 and 16. Changing the step count moves them,
      // and a much coarser curve would have no sample there to read.
      const line = curve(both(way, side), 8);
      ink(pen, line, 10.5, css([24, 20, 26]), t => 1 - t * 0.72);
      ink(pen, line, 7.6, css(shell), t => 1 - t * 0.76);
      ink(
        pen,
        line.map(([x, y]): Point => [x - 1.3, y - 1]),
        1.7,
        css([176, 168, 184], 0.85),
        t => 1 - t * 0.6,
      );
      for (const joint of [8, 16]) {
        pen.beginPath();
        pen.arc(line[joint][0], line[joint][1], 4.6, 0, 7);
        pen.fillStyle = css([150, 44, 40]);
        pen.fill();
      }
    }
  }
  mass(pen, mirrored(points([0, -50, 20, -46, 34, -28, 35, 0, 28, 22, 14, 32, 0, 34])), shell, 1.8);
  for (const side of [-1, 1]) {
    ink(pen, curve(both(points([0, -26, 12, -32, 27, -26]), side)), 2, css([26, 22, 28]), swell);
    soft(pen, 1.6, () =>
      ink(pen, curve(points([-26, -24, -18, -38, -6, -43])), 4.4, css([214, 208, 222], 0.65), swell),
    );
    mass(
      pen,
      curve(both(points([2, 20, 14, 16, 21, 28, 16, 44, 5, 53, 9, 40, 2, 32, 2, 20]), side)),
      [104, 40, 42],
      1.5,
    );
  }
  const red: Rgb = [232, 54, 42];
  for (const [x, y, size] of [
    [8.5, 1, 7.6],
    [22, -6, 5.4],
    [11, -14, 4.2],
    [23, -18, 3],
  ]) {
    for (const side of [-1, 1]) {
      soft(pen, 3, () => {
        pen.beginPath();
        pen.arc(side * x, y, size * 1.3, 0, 7);
        pen.fillStyle = css(red, 0.55);
        pen.fill();
      });
      const glow = pen.createRadialGradient(side * x - size * 0.3, y - size * 0.3, 0, side * x, y, size);
      glow.addColorStop(0, css([255, 206, 160]));
      glow.addColorStop(0.35, css(red));
      glow.addColorStop(1, css([92, 10, 16]));
      pen.beginPath();
      pen.arc(side * x, y, size, 0, 7);
      pen.fillStyle = glow;
      pen.fill();
      pen.lineWidth = 1.1;
      pen.strokeStyle = css(INK);
      // Filling leaves the current path in place, so this outlines the same circle.
      pen.stroke();
      pen.beginPath();
      pen.arc(side * x - size * 0.35, y - size * 0.4, size * 0.2, 0, 7);
      pen.fillStyle = 'rgba(255,255,246,0.95)';
      pen.fill();
    }
  }
};

/**
 * The keys name kinds of beast, so most differ from the painters' own names. A key that isn't
 * listed gives undefined at run time, although the type promises a Painter.
 */
export const beasts: Readonly<Record<string, Painter>> = {
  ape,
  arthropod: spider,
  avian: eagle,
  bat,
  behemoth: bear,
  canid: wolf,
  feline: tiger,
  horned: stag,
  reptile: crocodile,
  serpent: python,
};
