/*
 * Paints the hair of a portrait out of single strands. Combed and parted hair is first worked out
 * as ways over the scalp, starting at the hairline or at a parting, then collected, sorted by
 * depth and painted, broad strokes below fine ones. Bangs, curls, knots, buns and side hair go to
 * the brush directly, in the order in which they should cover each other. All pieces take the same
 * `Hair` and draw from its one source of random numbers, so the order of calls shapes the strands
 * as well as what lies on top.
 */
import { clamp, css, curve, ink, lerp, type Pen, type Point, smooth, soft } from './brush';
import type { Vector } from './Head';
import { curtain, curve3, type HairColour, paintStrand, type Scalp, vector } from './strands';

export interface Hair {
  scalp: Scalp;
  colour: HairColour;
  /**
   * Each draw moves this source on, so one call more or less, or a changed order, alters the
   * strands painted afterwards.
   */
  random: () => number;
  /** Height of the hairline. */
  line: number;
  /** Height at which the hairline ends in front of the ear. */
  sideburn: number;
  /** 1 full, 0.4 thin with age. */
  density: number;
  /** How far single strands stray from the combed direction. */
  wild: number;
  /** One band of the combed hair may have a colour of its own. */
  streak?: HairColour;
}

/** The hairline in front view, from the left ear (-1) over the forehead to the right ear (1). */
function edge(hair: Hair, a: number): Point {
  const skull = hair.scalp.head.features.skull;
  const stops = curve(
    [
      [0, hair.line + 2],
      [14, hair.line],
      [28, hair.line + 3],
      [39 + skull, hair.line + 14],
      [43.5 + skull, hair.line + 30],
      [47.5 + skull, -7],
      [49.5 + skull, hair.sideburn * 0.4],
      [50 + skull, hair.sideburn],
    ],
    8,
  );
  // The stops describe one half from the middle outwards, and the sign of `a` mirrors it. Values
  // beyond 1 stay at the ear, which `combedTo` relies on for its part behind. Holding `i` to the
  // second last stop gives `t` = 1 at the end instead of a read past the list.
  const place = clamp(Math.abs(a)) * (stops.length - 1);
  const i = Math.min(stops.length - 2, Math.floor(place));
  const t = place - i;
  return [Math.sign(a) * lerp(stops[i][0], stops[i + 1][0], t), lerp(stops[i][1], stops[i + 1][1], t)];
}

/** Fine hair along the hairline; without it the hair looks like a cap. */
function paintRoots(pen: Pen, hair: Hair): void {
  const line: Point[] = [];
  // The line stops short of the ears, and its pressure falls to zero at both ends, so it fades out
  // instead of breaking off.
  for (let a = -0.92; a <= 0.92; a += 0.04) {
    const [x, y] = edge(hair, a);
    line.push(hair.scalp.head.at(x * 0.985, y - 3));
  }
  soft(pen, 2.4, () => ink(pen, line, 8, css(hair.colour.dark, 0.55), t => Math.sin(Math.PI * t) ** 0.6));
}

/**
 * A strand worked out but not yet painted; the whole list must exist before `paintLaid` can order
 * it by depth.
 */
interface Laid {
  way: Vector[];
  light: number;
  wide: boolean;
  colour?: HairColour;
}

function paintLaid(
  pen: Pen,
  hair: Hair,
  strands: Laid[],
  pressure: (t: number, wide: boolean) => number,
): void {
  const { random } = hair;
  // Wide strokes go first as a dimmer ground. Within each group the strand with the smaller z at
  // its middle point is painted earlier, so near hair covers far hair; a way of 11 points is
  // judged by point 5. An empty way would fail here, which is why callers drop short ones.
  strands.sort(
    (one, two) =>
      Number(two.wide) - Number(one.wide) ||
      one.way[one.way.length >> 1][2] - two.way[two.way.length >> 1][2],
  );
  for (const { way, light, wide, colour } of strands) {
    paintStrand(pen, way, {
      colour: colour ?? hair.colour,
      width: wide ? 5 : lerp(0.55, 1.45, random()),
      light: wide ? light * 0.5 : light,
      pressure: t => pressure(t, wide),
      random,
    });
  }
}

/** Hair combed from the hairline to a knot. Paint the `behind` part before the ears. */
export function combedTo(pen: Pen, hair: Hair, knot: Vector, part: 'behind' | 'front'): void {
  const { scalp, random } = hair;
  if (part === 'front') paintRoots(pen, hair);
  const strands: Laid[] = [];
  const locks = Array.from({ length: 48 }, () => (random() - 0.5) * 2);
  for (const wide of [true, false]) {
    // At full density the front gets 200 wide and 680 fine strands; a density of 0.4 gives a
    // factor of 0.73, so about 146 and 497.
    const count = (part === 'behind' ? 0.35 : 1) * (wide ? 200 : 680) * lerp(0.55, 1, hair.density);
    for (let i = 0; i < count; i++) {
      const spread = wide ? (i + 0.5) / count : random();
      // The front runs from ear to ear. Behind, a spread of 0.25 gives -1.5 and 0.75 gives 1.5:
      // `edge` holds both at the ear, and the amount above 1 then carries the start round to the
      // back of the head.
      const a = part === 'front' ? spread * 2 - 1 : (spread < 0.5 ? -1 : 1) * (1 + ((spread * 2) % 1));
      const [x, y] = edge(hair, a);
      // Fine hair starts between 5.2 above and 2.8 below the hairline, wide strokes 4 above it, so
      // the visible border consists of single hairs.
      const root = scalp.towards(x + (random() - 0.5) * 2, y + (wide ? -4 : (random() - 0.65) * 8));
      const start = part === 'front' ? root : vector(root, [Math.sign(a) * 0.8, 0.62, -0.5], Math.abs(a) - 1);
      // Neighbours share a lock, which bends and lights them together. A count that is not whole
      // can push the last wide spread just past 1: 51.5 / 51.1 = 1.008 takes lock 47, the last of
      // the 48.
      const group = locks[Math.floor(spread * 47)];
      const streaked = hair.streak && part === 'front' && a > 0.06 && a < 0.24;
      const strand = group * 0.02 + (random() - 0.5) * 0.05 * hair.wild;
      const middle = vector(start, knot, 0.45);
      // The sine is zero at both ends, so even wild strands leave from their root and meet in the
      // knot.
      const way = scalp.way(
        [start, [middle[0] * 1.06 + strand, middle[1] + strand * 0.5, middle[2]], knot],
        t => lerp(0.955, 1, smooth(0, 0.25, t)) + strand * Math.sin(t * Math.PI),
        11,
      );
      if (way.length > 5)
        strands.push({
          way,
          light: scalp.light(scalp.place(vector(start, knot, 0.3))) * (1 + group * 0.35),
          wide,
          colour: streaked ? hair.streak : undefined,
        });
    }
  }
  paintLaid(pen, hair, strands, (t, wide) => smooth(-0.03, wide ? 0.22 : 0.34, t));
}

/** Hair parted above the forehead and laid over temples and ears. */
export function parted(pen: Pen, hair: Hair, at: number): void {
  const { scalp, random } = hair;
  const { skull } = scalp.head.features;
  const radius = 55 + skull + scalp.volume;
  // The angle at which the parting meets the hairline. A line of -50 without extra volume gives
  // asin(36 / 66), about 0.58.
  const front = Math.asin(clamp((-14 - hair.line) / (66 + scalp.volume)));
  const strands: Laid[] = [];
  const locks = Array.from({ length: 48 }, () => (random() - 0.5) * 2);
  for (const wide of [true, false]) {
    const count = (wide ? 130 : 360) * lerp(0.6, 1, hair.density);
    for (let i = 0; i < count * 2; i++) {
      const side = i < count ? -1 : 1;
      // Place along the parting, 0 at the forehead and 1 at the back. The power draws fine hair
      // slightly forwards: 0.5 becomes 0.44.
      const s = wide ? ((i % count) + 0.5) / count : random() ** 1.2;
      // An angle of 0 points forwards and a quarter turn, 1.57, points up, so 2.1 ends the parting
      // behind the crown.
      const rise = lerp(front - 0.02, 2.1, s);
      const start: Vector = [at / radius + side * 0.015, -Math.sin(rise), Math.cos(rise)];
      const temple: Vector = vector(
        scalp.towards(side * (31 + skull), hair.line + 15),
        [side * 0.8, -0.55, -0.55],
        s,
      );
      const ear: Vector = vector(scalp.towards(side * (48 + skull), -14), [side * 0.97, 0.05, -0.6], s);
      const low: Vector = vector([side * 0.9, 0.4, 0.28], [side * 0.9, 0.42, -0.5], s);
      const stray = (random() - 0.5) * 0.06 * (1 + hair.wild * 2);
      const way = scalp.way(
        [start, [temple[0], temple[1] + stray, temple[2]], ear, low],
        t => 0.985 + 0.05 * Math.sin(Math.PI * t) + stray * 0.5,
        9,
      );
      if (way.length < 6) continue;
      // The left side uses locks 0 to 23 and the right side 24 to 47, so they are lit
      // independently: `s` = 0.5 reads 11 and 35.
      strands.push({
        way,
        light:
          scalp.light(scalp.place(vector(temple, ear, 0.3))) *
          (1 + locks[Math.floor(s * 23) + (side < 0 ? 0 : 24)] * 0.35),
        wide,
      });
    }
  }
  paintLaid(
    pen,
    hair,
    strands,
    (t, wide) => lerp(wide ? 0.6 : 0.4, 1, smooth(0, 0.15, t)) * smooth(1.03, 0.8, t),
  );
}

/** Short sides that end at the jaw and turn in a little. */
export function bobSides(pen: Pen, hair: Hair, reach: number): void {
  const { head } = hair.scalp;
  for (const side of [-1, 1]) {
    const inner = [
      head.view([side * 43, -20, 22]),
      head.view([side * 46, 12, 24]),
      head.view([side * 46, 40, 26]),
      head.view([side * 37, reach, 34]),
    ];
    const outer = [
      head.view([side * 58, -20, 0]),
      head.view([side * 64, 14, 0]),
      head.view([side * 63, 44, 0]),
      head.view([side * 49, reach + 6, 4]),
    ];
    // The outlines swap sides so that `u` runs from left to right on both. The light then falls
    // from 0.95 at the far left through 0.6 at the face to 0.3 at the far right.
    curtain(pen, side < 0 ? outer : inner, side < 0 ? inner : outer, {
      colour: hair.colour,
      count: 16,
      width: 2,
      random: hair.random,
      stray: 1,
      light: u => (side < 0 ? lerp(0.95, 0.6, u) : lerp(0.6, 0.3, u)),
      pressure: t => smooth(1.1, 0.85, t),
    });
  }
}

export interface Bangs {
  /** Height of the tips over the middle of the forehead, and how much lower they hang at the temples. */
  low: number;
  /**
   * Grows with the square of the distance: a quarter of it halfway out, all of it at `half`.
   */
  fall: number;
  /** Half-width of the bangs, and where they start. */
  half: number;
  root?: number;
}

/** Hair over the forehead, gathered into soft points. */
export function bangs(pen: Pen, hair: Hair, { low, fall, half, root = 0 }: Bangs): void {
  const { scalp, random } = hair;
  const { head } = scalp;
  const points = 9;
  const depth = Array.from({ length: points + 1 }, () => random() * 5);
  for (const wide of [true, false]) {
    const count = wide ? 70 : 210;
    for (let i = 0; i < count; i++) {
      const u = wide ? (i + 0.5) / count : random();
      const cell = Math.min(points - 1, Math.floor(u * points));
      // Strands are pulled towards the middle of their point, and those at its edge end higher.
      // With `u` = 0.45 the cell is 4, its middle 0.5, so the strand moves to 0.471 and its tip
      // rises by 0.9 * 6 = 5.4.
      const gathered = lerp(u, (cell + 0.5) / points, 0.42);
      const x = (gathered * 2 - 1) * half;
      const edgeOfPoint = Math.abs(u * points - cell - 0.5) * 2;
      const y = low + fall * (x / half) ** 2 + depth[cell] - edgeOfPoint * 6 - random() * 3;
      // Roots stand closer together than tips. A `root` of 6 and a `half` of 42 spread them from
      // about -24 to 28.
      const rootX = root + ((u * 2 - 1) * half - root) * 0.62;
      const top = scalp.towards(rootX, hair.line - 19 - random() * 7);
      const over = scalp.towards(lerp(rootX, x, 0.45), hair.line + 1);
      const way = curve3(
        [
          head.view(scalp.place(top, 0.99)),
          head.view(scalp.place(over, 1.05)),
          [...head.at(lerp(rootX, x, 0.85), lerp(hair.line, y, 0.62), 6), 60],
          [...head.at(x, y, 3), 60],
        ],
        5,
      );
      paintStrand(pen, way, {
        colour: hair.colour,
        width: wide ? 3.6 : lerp(0.7, 1.5, random()),
        light: (wide ? 0.4 : 0.95) * lerp(1, 0.55, u),
        pressure: t => smooth(-0.02, 0.3, t) * smooth(1.04, 0.66, t),
        random,
      });
    }
  }
}

/** A free lock along a line, swelling in the middle and ending in a tip. */
export function lock(
  pen: Pen,
  hair: Hair,
  points: readonly Vector[],
  width: number,
  count = 12,
  blunt = 0.12,
): void {
  const line = curve3(points, 6);
  const side = (by: number): Vector[] =>
    line.map(([x, y, z], i) => {
      // The line needs at least two points, otherwise this is 0 / 0.
      const t = i / (line.length - 1);
      const before = line[Math.max(0, i - 1)];
      const after = line[Math.min(line.length - 1, i + 1)];
      // Neighbours that fall on one spot have no direction; dividing by 1 then leaves the point
      // unmoved.
      const length = Math.hypot(after[0] - before[0], after[1] - before[1]) || 1;
      // Starts at 0.12 of the width, is full from 0.3 to 0.4 of the way and narrows to `blunt` at
      // the tip.
      const half = width * by * lerp(0.12, 1, smooth(0, 0.3, t)) * lerp(1, blunt, smooth(0.4, 1, t));
      return [x + ((after[1] - before[1]) / length) * half, y - ((after[0] - before[0]) / length) * half, z];
    });
  curtain(pen, side(-0.5), side(0.5), {
    colour: hair.colour,
    count,
    width: Math.max(0.8, width / count),
    random: hair.random,
    stray: width * 0.09,
    steps: 1,
    light: u => lerp(0.95, 0.5, u),
  });
}

/** A knot of hair on the crown, with its base at (x, y) in the picture. */
export function topknot(pen: Pen, hair: Hair, [x, y]: Point, width: number, height: number): void {
  const side = (u: number): Vector[] => [
    [x + u * width * 0.3, y, 6],
    [x + u * width * 0.5, y - height * 0.42, 14],
    [x + u * width * 0.42, y - height * 0.8, 8],
    [x + u * width * 0.1, y - height, -4],
  ];
  curtain(pen, side(-1), side(1), {
    colour: hair.colour,
    count: 22,
    width: width / 18,
    random: hair.random,
    stray: 0.4 + hair.wild,
    pressure: () => 1,
    light: u => lerp(1, 0.3, u),
  });
  for (const rise of [0.2, 0.5]) {
    const twist = curve([
      [x - width * 0.46, y - height * rise],
      [x, y - height * (rise + 0.2)],
      [x + width * 0.46, y - height * (rise + 0.32)],
    ]);
    ink(pen, twist, 1.3, css(hair.colour.dark, 0.8));
  }
}

/** A round bun wound on the head, or a standing loop of hair. */
export function roundBun(
  pen: Pen,
  hair: Hair,
  [x, y]: Point,
  size: number,
  loop: boolean,
  side: number,
): void {
  if (loop) {
    const ring = (radius: number): Vector[] =>
      Array.from({ length: 13 }, (_, i) => {
        // The first and last of the 13 points coincide and close the ring. It starts at the
        // bottom, which for the outer ring lies a quarter of `size` below `y`, so the loop
        // overlaps the head.
        const angle = (i / 12) * Math.PI * 2 + Math.PI / 2;
        return [
          x + side * size * 0.35 + Math.cos(angle) * radius * 0.72,
          y - size * 0.75 + Math.sin(angle) * radius,
          10 + Math.sin(angle * 2) * 6,
        ];
      });
    curtain(pen, ring(size), ring(size * 0.52), {
      colour: hair.colour,
      count: 12,
      width: size / 20,
      random: hair.random,
      stray: 0.5,
      steps: 4,
      pressure: () => 1,
      light: u => lerp(1, 0.5, u),
    });
    return;
  }
  // A dark disc below the coils, so that gaps between them show hair and not the background.
  pen.beginPath();
  pen.arc(x, y, size * 0.97, 0, Math.PI * 2);
  pen.fillStyle = css(hair.colour.dark);
  pen.fill();
  for (let k = 0; k < 5; k++) {
    // The coils shrink from `size` to 0.32 of it, and the inner ones are painted over the outer
    // ones.
    const radius = size * (1 - k * 0.17);
    const coil: Vector[] = Array.from({ length: 15 }, (_, i) => {
      const angle = (i / 14) * Math.PI * 1.7 + k * 1.5;
      return [
        x + Math.cos(angle) * radius * 0.86,
        y + Math.sin(angle) * radius * 0.86,
        10 - k * 2 + Math.sin(angle) * 5,
      ];
    });
    lock(pen, hair, coil, size * 0.42, 9, 0.4);
  }
}

/** Short thick curls, from the far ones to the near ones. */
export function curls(pen: Pen, hair: Hair): void {
  const { scalp, random } = hair;
  paintRoots(pen, hair);
  // Combed hair fills the gaps between the curls. The copy has no stray strands but still draws
  // from the same `random`.
  combedTo(pen, { ...hair, wild: 0 }, [0, -0.95, -0.25], 'front');
  const places: { at: Vector; light: number }[] = [];
  for (let i = 0; i < 230; i++) {
    const a = random() * 2 - 1;
    const [x, y] = edge(hair, a);
    const direction = vector(scalp.towards(x, y - 3), [0, -0.95, -0.3], random() ** 1.3);
    const place = scalp.place(direction, 1.03);
    places.push({ at: scalp.head.view(place), light: scalp.light(place) });
  }
  // Far curls first, so that near ones cover them.
  places.sort((a, b) => a.at[2] - b.at[2]);
  for (const {
    at: [x, y, z],
    light,
  } of places) {
    const size = lerp(5, 8, random());
    const start = random() * 6;
    const way: Vector[] = Array.from({ length: 9 }, (_, i) => {
      const angle = start + i * 0.62;
      const radius = size * (1 - i * 0.07);
      return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius, z + Math.sin(angle) * 4];
    });
    // A broad dim stroke gives each curl its shade before two narrower ones add the lit hair.
    for (const width of [4.6, 2, 1.2]) {
      paintStrand(pen, way, {
        colour: hair.colour,
        width,
        light: width > 4 ? light * 0.35 : light,
        pressure: t => Math.sin(Math.PI * clamp(t, 0.08, 0.92)),
        random,
      });
    }
  }
}
