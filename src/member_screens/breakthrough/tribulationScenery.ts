/*
 * Builds the scenery of the tribulation as nodes under a parent that the caller passes in. Soft
 * light, sky, ranges and mist are meshes made by blend from vertex lists, while rock, pines, the
 * ward and lightning are vector drawings. A Daylight supplies the colours, so the same shapes
 * serve storm and dawn. Randomness comes from seeded generators, so equal arguments give an equal
 * picture; adding or removing a random() call shifts every value drawn after it from that
 * generator.
 */
import { mulberry32 } from '../../base/random';
import {
  type Color,
  GameNode,
  type Graphics,
  mixColors,
  type Point,
  packColor,
  Triangles,
} from '../../engine';
import { palette, shape } from '../../ui';

// The origin of everything here is the middle of the summit, where the cultivator sits.

/** How far the scenery reaches above and below the summit; more than any window shows. */
const SKY_TOP = 2400;
const VALLEY_BOTTOM = -1500;
/**
 * Half the width and half the height of the summit's top. wardCircle is flattened by the same
 * ratio, so the two stay in one perspective.
 */
const SUMMIT = { radiusX: 330, radiusY: 62 };
export const LIGHTNING_COLOR = 0xc4b2ff;
export const SUNLIGHT = 0xffe9a8;

export interface Daylight {
  readonly zenith: Color;
  readonly horizon: Color;
  readonly mist: Color;
  readonly rock: Color;
  /** The sides of the rock that face the sky. */
  readonly litRock: Color;
  readonly needles: Color;
}

/**
 * The zenith is also the colour of curtain, whichever light the scenery uses.
 */
export const STORM: Daylight = {
  zenith: 0x100e1e,
  horizon: 0x4a4370,
  mist: 0x35314f,
  rock: 0x12101c,
  litRock: 0x3d3857,
  needles: 0x2b3c4a,
};
export const DAWN: Daylight = {
  zenith: 0x2b4a63,
  horizon: 0xf7d492,
  mist: 0xf1dfb8,
  rock: 0x2a3a38,
  litRock: 0x8c8a68,
  needles: 0x5f8f62,
};

/**
 * Position comes first because blend cuts the first two entries off as coordinates.
 */
type Vertex = readonly [x: number, y: number, color: Color, alpha: number];

/** A mesh whose colours blend between the vertices, three to a triangle. */
function blend(parent: GameNode, vertices: readonly Vertex[]): GameNode {
  const node = parent.addChild(new GameNode('Blend'));
  const mesh = node.addComponent(Triangles);
  // Vertices are repeated instead of shared, so the indices simply count up and the list's length
  // must be a multiple of three.
  mesh.shape = {
    positions: Float32Array.from(vertices.flatMap(vertex => vertex.slice(0, 2))),
    indices: Uint32Array.from(vertices.keys()),
  };
  mesh.colors.set(vertices.map(([, , color, alpha]) => packColor(color, alpha)));
  return node;
}

/** The triangles between two lines of equally many vertices. */
function ribbon(first: readonly Vertex[], second: readonly Vertex[]): Vertex[] {
  // Each pair of neighbours spans a four-sided patch, cut into two triangles. Lines of 3 vertices
  // give 2 patches, which makes 12 vertices.
  return first.slice(1).flatMap((next, i) => [first[i], second[i], next, next, second[i], second[i + 1]]);
}

function level(halfWidth: number, y: number, color: Color, alpha = 1): Vertex[] {
  return [-halfWidth, halfWidth].map(x => [x, y, color, alpha]);
}

/**
 * Angles are in whole turns, anticlockwise from the right: 0.25 points straight up.
 */
function polar(radius: number, turns: number): [x: number, y: number] {
  return [radius * Math.cos(2 * Math.PI * turns), radius * Math.sin(2 * Math.PI * turns)];
}

/** A round light that fades towards its edge. */
export function glow(parent: GameNode, radius: number, color: Color): GameNode {
  const [rings, segments] = [8, 40];
  // One point more than there are segments closes the ring, as the last falls on the first.
  // Opacity drops with the square: 1 in the middle, 0.25 at ring 4 and 0 at ring 8.
  const ring = (index: number) =>
    Array.from(
      { length: segments + 1 },
      (_, i): Vertex => [...polar((radius * index) / rings, i / segments), color, (1 - index / rings) ** 2],
    );
  return blend(parent, Array.from({ length: rings }, (_, i) => ribbon(ring(i), ring(i + 1))).flat());
}

export function sunRays(parent: GameNode, radius: number): GameNode {
  const count = 22;
  const random = mulberry32(3);
  const ray = (index: number): Vertex[] => {
    // A ray strays by less than half its share of the circle, so the rays keep their order though
    // their spacing varies.
    const turns = (index + 0.5 * random()) / count;
    const spread = 0.008 + 0.016 * random();
    // Three points across a ray, clear at both sides and brightest in the middle, so its edges are
    // soft.
    const across = (distance: number, alpha: number) =>
      [-1, 0, 1].map(
        (side): Vertex => [...polar(distance, turns + side * spread), SUNLIGHT, side ? 0 : alpha],
      );
    const [inner, middle, outer] = [across(0, 0.9), across(0.25 * radius, 0.6), across(radius, 0)];
    return [...ribbon(inner, middle), ...ribbon(middle, outer)];
  };
  return blend(parent, Array.from({ length: count }, (_, index) => ray(index)).flat());
}

export function sky(parent: GameNode, halfWidth: number, { zenith, horizon, mist }: Daylight): GameNode {
  // Listed from top to bottom, since neighbouring stops are joined into bands. The repeated zenith
  // and mist keep the colour plain above 1300 and below -500.
  const stops = [
    level(halfWidth, SKY_TOP, zenith),
    level(halfWidth, 1300, zenith),
    level(halfWidth, 60, horizon),
    level(halfWidth, -500, mist),
    level(halfWidth, VALLEY_BOTTOM, mist),
  ];
  return blend(
    parent,
    stops.slice(1).flatMap((stop, i) => ribbon(stops[i], stop)),
  );
}

/** Plain darkness over the whole scenery. */
export function curtain(parent: GameNode, halfWidth: number): GameNode {
  return blend(
    parent,
    ribbon(level(halfWidth, SKY_TOP, STORM.zenith), level(halfWidth, -SKY_TOP, STORM.zenith)),
  );
}

/** A range of peaks in ink wash: dark along the crest, lost in mist at the foot. */
function ridge(parent: GameNode, halfWidth: number, depth: number, { rock, mist }: Daylight): void {
  const step = 10;
  // A greater depth lies lower and takes more of the rock's colour: the foot is at -130, -380 and
  // -630, with mixing shares of 0.3, 0.5 and 0.7.
  const foot = -130 - 250 * depth;
  const phase = 2.4 * depth + 0.6;
  // Ranges from 0 to 1, with a sharp tip wherever the sine passes through zero.
  const peak = (x: number, wavelength: number) => (1 - Math.abs(Math.sin(x / wavelength + phase))) ** 1.3;
  const crestAt = (x: number) =>
    foot + 90 + 210 * peak(x, 150 + 31 * depth) + 90 * peak(x, 67 + 9 * depth) + 18 * peak(x, 19);
  // Rounding up makes the last point reach the right edge or pass it. A half width of 373 gives 76
  // points, from -373 to 377.
  const xs = Array.from({ length: Math.ceil((2 * halfWidth) / step) + 1 }, (_, i) => i * step - halfWidth);
  const color = mixColors(mist, rock, 0.3 + 0.2 * depth);
  const crest = xs.map((x): Vertex => [x, crestAt(x), color, 1]);
  const base = xs.map((x): Vertex => [x, foot - 90, mist, 1]);
  const haze = xs.map((x): Vertex => [x, foot - 330, mist, 0]);
  blend(parent, [...ribbon(crest, base), ...ribbon(base, haze)]);
}

/** The cliff under the summit, as facets from its rim down to the valley. */
function drawCliff(drawing: Graphics, { rock, litRock }: Daylight): void {
  const random = mulberry32(11);
  const { radiusX, radiusY } = SUMMIT;
  // Depths below the rim, matched by index with the widths, so both lists need the same length.
  const ledges = [0, 110, 240, 420, 640, 900, 1200, -VALLEY_BOTTOM];
  const widths = [1, 1.06, 0.94, 1.1, 1.12, 1.4, 1.55, 1.9];
  const seams = [-1, -0.72, -0.36, 0.04, 0.4, 0.76, 1].map(share =>
    ledges.map((depth, i) => {
      // The top row does not stray, so the seams start exactly on the ellipse of the summit: share
      // -0.72 lands at about (-238, -43). Lower points move by up to 30 units each way.
      const stray = i === 0 ? 0 : 60;
      const x = share * radiusX * widths[i] + stray * (random() - 0.5);
      return [x, -depth - radiusY * Math.sqrt(1 - share ** 2) + stray * (random() - 0.5)];
    }),
  );
  seams.slice(1).forEach((right, column) => {
    const left = seams[column];
    for (let i = 1; i < ledges.length; i++) {
      // Columns alternate between light and dark, and lower facets are darker. With these tables
      // the least value is 0.25 - 0.21 = 0.04; the clamp matters once more ledges are added.
      const light = (column % 2 ? 0.25 : 0.5) + 0.22 * random() - 0.03 * i;
      drawing
        .polygon([left[i - 1], right[i - 1], right[i], left[i]].flat())
        .fill(mixColors(rock, litRock, Math.max(0, light)))
        .moveTo(left[i - 1][0], left[i - 1][1])
        .lineTo(left[i][0], left[i][1])
        .stroke(rock, 3 + 5 * random(), 0.7);
    }
  });
  // Drawn last, so that the top covers the upper edges of the facets.
  drawing.ellipse(0, 0, radiusX, radiusY).fill(litRock).stroke(rock, 4);
}

/** A pine that grows out of the cliff and leans to the right. */
function drawPine(drawing: Graphics, { rock, needles }: Daylight): void {
  const random = mulberry32(5);
  drawing.moveTo(0, 0).curveTo(110, 10, 40, 120, 120, 200).stroke(rock, 17);
  for (const [x, y, width] of [
    [170, 95, 62],
    [30, 150, 56],
    [125, 215, 88],
  ]) {
    drawing
      .moveTo(80, y - 45)
      .quadTo(x, y - 35, x, y)
      .stroke(rock, 7);
    for (let tuft = 0; tuft < 14; tuft++) {
      const side = 2 * random() - 1;
      // Tufts pile up in the middle and stay flat at the ends: the last one rises 31 units at the
      // centre and none at the sides. Later tufts are also nearer to the needle colour.
      drawing
        .ellipse(x + side * width, y + (1 - Math.abs(side)) * 2.4 * tuft, 22 + 14 * random(), 10)
        .fill(mixColors(rock, needles, tuft / 13));
    }
  }
}

export function mountains(parent: GameNode, halfWidth: number, light: Daylight): void {
  for (const depth of [0, 1, 2]) ridge(parent, halfWidth, depth, light);
}

export function summit(parent: GameNode, light: Daylight): GameNode {
  const node = parent.addChild(new GameNode('Summit'));
  shape(node, drawing => drawPine(drawing, light), 300, -170);
  // The negative scale mirrors this pine, so it leans to the left, and makes it smaller.
  shape(node, drawing => drawPine(drawing, light), -320, -400).node.setScale(-0.8, 0.8);
  shape(node, drawing => drawCliff(drawing, light));
  return node;
}

/** Hides the foot of the cliff. */
export function valleyMist(parent: GameNode, halfWidth: number, { mist }: Daylight): GameNode {
  const [clear, thick] = [level(halfWidth, -260, mist, 0), level(halfWidth, -1000, mist)];
  return blend(parent, [...ribbon(clear, thick), ...ribbon(thick, level(halfWidth, VALLEY_BOTTOM, mist))]);
}

/** The eight trigrams between two rings, lying on the summit. Returns the node to turn. */
export function wardCircle(parent: GameNode): GameNode {
  // The squash sits on an outer node and the drawing on an inner one. Turning the inner node spins
  // the circle within its flattened plane; turning the outer one would tilt the ellipse.
  const ground = parent.addChild(new GameNode('Ward')).setScale(1, SUMMIT.radiusY / SUMMIT.radiusX);
  return shape(ground, drawing => {
    for (const radius of [200, 300]) drawing.circle(0, 0, radius).stroke(palette.goldBright, 9);
    for (let trigram = 0; trigram < 8; trigram++) {
      for (let line = 0; line < 3; line++) {
        const at = (share: number) => polar(226 + 24 * line, (trigram + 0.6 * share) / 8);
        // The bits of the number choose the lines: a set bit draws a whole line, a clear one
        // leaves a gap from 0.4 to 0.6. Trigram 5 has its inner and outer lines whole and the
        // middle one broken.
        const gap = (trigram >> line) & 1 ? 0 : 0.1;
        drawing.moveTo(...at(0)).lineTo(...at(0.5 - gap));
        drawing.moveTo(...at(0.5 + gap)).lineTo(...at(1));
      }
    }
    drawing.stroke(palette.goldBright, 12);
  }).node;
}

/** A jagged line by midpoint displacement. */
function jag(from: Point, to: Point, rounds: number, random: () => number): Point[] {
  if (rounds === 0) return [from, to];
  // The stray follows the length of the piece, so it shrinks with each round: at most 18% of the
  // length sideways and about 7% up or down.
  const stray = 0.36 * Math.hypot(to.x - from.x, to.y - from.y);
  const middle = {
    x: (from.x + to.x) / 2 + stray * (random() - 0.5),
    y: (from.y + to.y) / 2 + 0.4 * stray * (random() - 0.5),
  };
  // The second half begins with the middle point that ends the first, so it is dropped once. The
  // result has 2^rounds + 1 points.
  return [...jag(from, middle, rounds - 1, random), ...jag(middle, to, rounds - 1, random).slice(1)];
}

/** A forked bolt with a white core. */
export function bolt(parent: GameNode, from: Point, to: Point, width: number, seed: number): GameNode {
  const random = mulberry32(seed);
  const trunk = jag(from, to, 6, random);
  // The forks start at fixed points of the trunk, which has 65 after 6 rounds. With 5 rounds there
  // would be 33, and index 42 would find nothing.
  const forks = [12, 22, 31, 42].map((at, i) => {
    const { x, y } = trunk[at];
    const end = { x: x + (i % 2 ? -1 : 1) * (120 + 200 * random()), y: y - 220 - 260 * random() };
    return jag(trunk[at], end, 4, random);
  });
  return shape(parent, drawing => {
    for (const line of [trunk, ...forks]) {
      const core = line === trunk ? width : 0.35 * width;
      // Strokes from wide and faint to narrow and solid; only the last is white, which leaves a
      // glow around it.
      for (const [share, alpha] of [
        [7, 0.08],
        [3, 0.25],
        [1, 1],
      ]) {
        drawing.moveTo(line[0].x, line[0].y);
        for (const { x, y } of line.slice(1)) drawing.lineTo(x, y);
        drawing.stroke(alpha === 1 ? palette.white : LIGHTNING_COLOR, core * share, alpha);
      }
    }
  }).node;
}

/**
 * Marks scattered over the whole scenery. The pattern repeats every `period` units upwards, so moving the node by the
 * remainder of a distance makes it fall or rise without end.
 */
export function scatter(
  parent: GameNode,
  { halfWidth, period, spacing }: { halfWidth: number; period: number; spacing: number },
  mark: (drawing: Graphics, x: number, y: number, size: number) => void,
): GameNode {
  const random = mulberry32(period);
  return shape(parent, drawing => {
    for (let x = -halfWidth; x < halfWidth; x += spacing) {
      // Drawn once per column, not per mark, because the pattern repeats only if all marks of a
      // column share offset and size.
      const [offset, size] = [random() * period, random()];
      // Starts a whole period below the valley, so that no gap opens there when the node moves up
      // by less than a period.
      for (let y = VALLEY_BOTTOM - period; y < SKY_TOP; y += period) mark(drawing, x, y + offset, size);
    }
  }).node;
}
