/*
 * Paints hair as many separate strokes and works out how they run over an ellipsoid around the
 * head. Scalp turns directions into points in picture space with depth, the form that paintStrand
 * takes. curtain blends two edges given in that form and passes every resulting strand to
 * paintStrand, which lays a base stroke and, if there is enough light, a highlight over it. They
 * share the caller's random source, so an added or removed draw changes the strands painted after
 * it.
 */
import {
  clamp,
  css,
  ink,
  lerp,
  mix,
  type Pen,
  type Point,
  type Pressure,
  type Rgb,
  scaled,
  smooth,
} from './brush';
import { type Head, unit, type Vector } from './Head';

/** Hair is painted strand by strand; each catches the light where it bends across it. */
export interface HairColour {
  dark: Rgb;
  body: Rgb;
  sheen: Rgb;
}

export const hairColour = (body: Rgb): HairColour => {
  // Brighter hair gets a milder shadow and a stronger sheen. For [120, 90, 60] the brightness is
  // 270 / 765 = 0.35, which gives a shadow factor of 0.59 and a sheen mix of 0.60.
  const brightness = (body[0] + body[1] + body[2]) / 765;
  return {
    dark: scaled(body, lerp(0.5, 0.76, brightness)),
    body,
    sheen: mix(body, [236, 232, 224], lerp(0.46, 0.85, brightness)),
  };
};

const LIGHT = unit([-0.5, -0.72, 0.48]);
/**
 * Halfway between the light and the viewer on the z axis; a strand shines most where it runs at
 * right angles to this.
 */
const HALF = unit([LIGHT[0], LIGHT[1], LIGHT[2] + 1]);

export const vector = (a: Vector, b: Vector, t: number): Vector => [
  lerp(a[0], b[0], t),
  lerp(a[1], b[1], t),
  lerp(a[2], b[2], t),
];

/**
 * Catmull-Rom spline through the given points, where the end points double as their own missing
 * neighbours. Returns (points - 1) * steps + 1 samples, so four points at 6 steps give 19. Needs
 * at least one point.
 */
export function curve3(points: readonly Vector[], steps = 6): Vector[] {
  const out: Vector[] = [];
  const last = points.length - 1;
  for (let i = 0; i < last; i++) {
    const p = [points[Math.max(0, i - 1)], points[i], points[i + 1], points[Math.min(last, i + 2)]];
    for (let k = 0; k < steps; k++) {
      const t = k / steps;
      const part = (n: 0 | 1 | 2): number =>
        0.5 *
        (2 * p[1][n] +
          (p[2][n] - p[0][n]) * t +
          (2 * p[0][n] - 5 * p[1][n] + 4 * p[2][n] - p[3][n]) * t * t +
          (3 * p[1][n] - p[0][n] - 3 * p[2][n] + p[3][n]) * t * t * t);
      out.push([part(0), part(1), part(2)]);
    }
  }
  out.push(points[last]);
  return out;
}

export interface StrandStyle {
  colour: HairColour;
  width: number;
  /** 0 in the shade, 1 in full light. */
  light: number;
  pressure: Pressure;
  random: () => number;
}

/** One strand, given in picture space with depth. */
export function paintStrand(pen: Pen, strand: readonly Vector[], style: StrandStyle): void {
  const { colour, random } = style;
  const line = strand.map(([x, y]): Point => [x, y]);
  const tone = clamp(style.light * 0.7 + (random() - 0.4) * 0.55);
  ink(pen, line, style.width, css(mix(colour.dark, colour.body, tone)), style.pressure);
  const gleam = strand.map((_, i) => {
    const before = strand[Math.max(0, i - 1)];
    const after = strand[Math.min(strand.length - 1, i + 1)];
    const along = unit([after[0] - before[0], after[1] - before[1], after[2] - before[2]]);
    const cosine = along[0] * HALF[0] + along[1] * HALF[1] + along[2] * HALF[2];

    // The squared sine to the seventh power drops quickly: about 31 degrees off the right angle it
    // is down to 0.12, the cut-off used below.
    return Math.max(0, 1 - cosine * cosine) ** 7;
  });
  const strength = style.light * (0.25 + random() * 0.75);
  // Tested after both random draws, so a skipped highlight uses up as many draws as a painted one.
  if (strength < 0.12) return;
  const last = strand.length - 1;
  ink(pen, line, style.width * 0.7, css(colour.sheen, clamp(0.7 * strength)), t => {
    const value = gleam[Math.round(t * last)];
    return value < 0.12 ? 0 : smooth(0.1, 0.75, value) * style.pressure(t);
  });
}

/** Fills the area between two edges with strands: wide dark ones first, then finer, lighter ones. */
export function curtain(
  pen: Pen,
  left: readonly Vector[],
  right: readonly Vector[],
  options: {
    colour: HairColour;
    count: number;
    width: number;
    random: () => number;
    light?: (across: number) => number;
    pressure?: Pressure;
    /** How much single strands stray, in units. */
    stray?: number;
    steps?: number;
  },
): void {
  const { random } = options;
  const a = curve3(left, options.steps ?? 6);
  // Strands pair the samples of both edges by index, so `right` needs as many points as `left`.
  const b = curve3(right, options.steps ?? 6);
  const light = options.light ?? ((across: number) => lerp(0.95, 0.35, across));
  const stray = options.stray ?? 1.5;
  for (const layer of [0, 1]) {
    const count = layer === 0 ? options.count : options.count * 1.6;
    for (let i = 0; i < count; i++) {
      const across = layer === 0 ? (i + 0.5) / count : random();
      const drift = (random() - 0.5) * stray * 2;
      const swing = random() * 6;
      const cut = Math.max(4, Math.round(a.length * lerp(0.86, 1, random())));
      const strand = a.slice(0, cut).map((place, k): Vector => {
        const t = k / a.length;
        const mid = vector(place, b[k], clamp(across + Math.sin(t * 5 + swing) * 0.025));
        // Both offsets grow with t, so roots stay in place and tips stray.
        return [mid[0] + drift * t + Math.sin(t * 7 + swing) * stray * 0.4 * t, mid[1], mid[2]];
      });
      paintStrand(pen, strand, {
        colour: options.colour,
        width: layer === 0 ? options.width * 2.1 : options.width * lerp(0.5, 1, random()),
        light: light(across) * (layer === 0 ? 0.45 : 1),
        pressure: options.pressure ?? (t => smooth(1.05, 0.6, t) * 0.9 + 0.1),
        random,
      });
    }
  }
}

/** The surface of the hair, slightly larger than the skull. */
export class Scalp {
  private readonly radii: Vector;
  private readonly centre: Vector = [0, -14, -12];

  constructor(
    readonly head: Head,
    readonly volume: number,
  ) {
    this.radii = [55 + head.features.skull + volume, 66 + volume, 70 + volume];
  }

  /** The direction from the centre to a front-view point. Set `back` for points behind the ears. */
  towards(x: number, y: number, back = false): Vector {
    // Dividing by the radii turns the ellipsoid into a unit sphere, so z follows from x and y.
    // Points outside the outline get z = 0 and land on the rim.
    const dx = x / this.radii[0];
    const dy = (y - this.centre[1]) / this.radii[1];
    const rest = Math.sqrt(Math.max(0, 1 - dx * dx - dy * dy));
    return unit([dx, dy, back ? -rest : rest]);
  }

  place(direction: Vector, lift = 1): Vector {
    const d = unit(direction);
    return [
      this.centre[0] + d[0] * this.radii[0] * lift,
      this.centre[1] + d[1] * this.radii[1] * lift,
      this.centre[2] + d[2] * this.radii[2] * lift,
    ];
  }

  /** Whether the scalp in this direction faces the viewer. */
  private faces(direction: Vector): boolean {
    // An ellipsoid's normal is the unit-sphere direction divided by the radii, not the direction
    // itself.
    const normal = unit([
      direction[0] / this.radii[0],
      direction[1] / this.radii[1],
      direction[2] / this.radii[2],
    ]);
    // Subtracting the viewed origin removes any shift that the view adds. The limit below zero
    // lets paths run slightly past the outline.
    return this.head.view(normal)[2] - this.head.view([0, 0, 0])[2] > -0.12;
  }

  /** The lighting at a point of the scalp. */
  light(place: Vector): number {
    // Applies the head's view itself, so it takes a point from `place`, not one from `way`.
    const [x, y, z] = this.head.view(place);
    const [cx, cy, cz] = this.head.view(this.centre);
    const n = unit([x - cx, y - cy, z - cz]);
    return clamp(0.25 + 0.85 * (n[0] * LIGHT[0] + n[1] * LIGHT[1] + n[2] * LIGHT[2]));
  }

  /** A path over the scalp through several directions, projected into the picture. */
  way(directions: readonly Vector[], lift: (t: number) => number = () => 1, steps = 7): Vector[] {
    const line = curve3(directions, steps);
    const seen: Vector[] = [];
    for (const [i, direction] of line.entries()) {
      // Keeps the first visible stretch only: hidden points before it are skipped, and the path
      // ends where it turns away. The result is empty if nothing faces the viewer.
      if (this.faces(direction))
        seen.push(this.head.view(this.place(direction, lift(i / (line.length - 1)))));
      else if (seen.length > 0) break;
    }
    return seen;
  }
}
