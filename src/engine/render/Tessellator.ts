/*
 * Turns a flat list of numbers, in which each drawing command is followed by its arguments, into
 * vertices, triangle indices and a colour index per vertex. `run` walks the list: path commands
 * collect outlines, and a fill or stroke paints the outlines collected so far. Painted outlines
 * stay until the next path command, so a shape can be filled and then stroked. Curves are cut into
 * straight pieces according to the scale, and the two flags record that curves or thin lines made
 * the result depend on it.
 */
import { earcut } from 'pixi.js';
import { clamp } from '../../base/rounding';
import { Draw } from '../drawing/Graphics';

/** A run of points, x, y, x, y ... */
interface Outline {
  points: number[];
  closed: boolean;
  /**
   * Lets `fill` use a simple fan. A convex outline marked false still fills correctly through
   * `earcut`, but a wrong true would paint outside the shape.
   */
  convex: boolean;
}

/** The maximum distance between a curve and its polygon, in pixels. */
const CURVE_ERROR = 0.12;
/**
 * Caps the cost of large curves. A full circle reaches it at a radius of about 400 pixels, beyond
 * which the error exceeds `CURVE_ERROR`.
 */
const MAX_CORNERS = 128;
/** The mitre limit in half line widths. Sharper corners get a round join. */
const MITRE_LIMIT = 2.2;
/** Thinner lines are drawn this wide and paler, or they would break into dots. */
const THINNEST_LINE = 1;
const PALEST_LINE = 0.4;

const FULL_TURN = Math.PI * 2;

/** Turns drawing commands into triangles, fine enough for the on-screen size. */
export class Tessellator {
  positions: number[] = [];
  indices: number[] = [];
  /** The colour of each vertex, as an index from `colorOf`. */
  colors: number[] = [];
  hasCurves = false;
  hasThinLines = false;
  private outlines: Outline[] = [];
  /** The current outline, which lines and curves extend. */
  private open: Outline | null = null;
  /**
   * Written to every new vertex, so it must be set before any triangles are built.
   */
  private color = 0;

  constructor(
    /** Device pixels per unit. */
    private readonly scale: number,
    private readonly colorOf: (color: number, alpha: number) => number,
  ) {}

  run(commands: readonly number[]): void {
    let at = 0;
    let isPainted = false;
    const next = () => commands[at++]!;
    while (at < commands.length) {
      const command = next();
      if (command === Draw.Fill) {
        // Arguments are evaluated from left to right, so the colour is read before the alpha. The
        // calls to `next` must keep the order of the list.
        this.color = this.colorOf(next(), next());
        // Each outline is filled on its own, so one lying inside another paints over it and cuts
        // no hole.
        for (const outline of this.outlines) this.fill(outline);
        isPainted = true;
        continue;
      }
      if (command === Draw.Stroke) {
        this.strokeAll(next(), next(), next());
        isPainted = true;
        continue;
      }
      // The first path command after painting starts a new shape. Without this, the next fill
      // would paint the old outlines again in its own colour.
      if (isPainted) {
        this.outlines = [];
        this.open = null;
        isPainted = false;
      }
      at = this.trace(command, commands, at);
    }
  }

  /** Adds one path command to the outlines. Returns the index of the next command. */
  private trace(command: number, commands: readonly number[], at: number): number {
    // Reads ahead for the longest common case. A command with fewer arguments ignores the rest,
    // which may belong to the next command or lie past the end.
    const a = commands[at]!;
    const b = commands[at + 1]!;
    const c = commands[at + 2]!;
    const d = commands[at + 3]!;
    const e = commands[at + 4]!;
    switch (command) {
      case Draw.MoveTo:
        this.begin(a, b);
        return at + 2;
      case Draw.LineTo:
        this.pen(a, b).push(a, b);
        return at + 2;
      case Draw.CurveTo:
        this.curve(a, b, c, d, e, commands[at + 5]!);
        return at + 6;
      case Draw.QuadTo: {
        // With no open outline, the control point also serves as the start.
        const points = this.pen(a, b);
        const [x, y] = points.slice(-2) as [number, number];
        // A quadratic curve equals the cubic whose control points lie two thirds of the way from
        // each end to its own. From 0,0 by 30,30 to 60,0 they are 20,20 and 40,20.
        this.curve(
          x + ((a - x) * 2) / 3,
          y + ((b - y) * 2) / 3,
          c + ((a - c) * 2) / 3,
          d + ((b - d) * 2) / 3,
          c,
          d,
        );
        return at + 4;
      }
      case Draw.Close:
        // The outline stays in the list to be painted, but a following line starts a new one.
        if (this.open) this.open.closed = true;
        this.open = null;
        return at;
      case Draw.Rect:
        this.shape([a, b, a + c, b, a + c, b + d, a, b + d], true);
        return at + 4;
      case Draw.RoundRect:
        this.roundRect(a, b, c, d, e);
        return at + 5;
      case Draw.Ellipse: {
        const points: number[] = [];
        this.arc(points, a, b, c, d, 0, FULL_TURN);
        // `arc` includes both ends, so a full turn repeats its first point. It is dropped here
        // because rounding could hide the repeat from an exact comparison.
        points.length -= 2;
        this.shape(points, true);
        return at + 4;
      }
      case Draw.Arc: {
        // If an outline is already open, its last point gets joined to the start of the arc by a
        // straight line.
        const points = this.pen(a + Math.cos(d) * c, b + Math.sin(d) * c);
        this.arc(points, a, b, c, c, d, e);
        return at + 5;
      }
      default: {
        // The first argument counts numbers, not points: a triangle has 6, so the next command is
        // 7 places on.
        const points = commands.slice(at + 1, at + 1 + a);
        this.shape(points, isConvex(points));
        return at + 1 + a;
      }
    }
  }

  // ---- outlines

  private begin(x: number, y: number): number[] {
    this.open = { points: [x, y], closed: false, convex: false };
    this.outlines.push(this.open);
    return this.open.points;
  }

  /** Returns the current outline's points, starting a new outline at the given point if there is none. */
  private pen(x: number, y: number): number[] {
    return this.open?.points ?? this.begin(x, y);
  }

  private shape(points: number[], convex: boolean): void {
    this.outlines.push({ points, closed: true, convex });
    this.open = null;
  }

  private cornersFor(radius: number, angle: number): number {
    this.hasCurves = true;
    // The deviation of a chord from its arc is radius × (1 - cos(step / 2)), solved here for the
    // step. At 100 pixels the step is about 0.098, which gives a full circle 65 corners.
    const pixels = Math.max(0.5, Math.abs(radius) * this.scale);
    const step = 2 * Math.acos(Math.max(0, 1 - CURVE_ERROR / pixels));
    return clamp(Math.ceil(Math.abs(angle) / step), 3, MAX_CORNERS);
  }

  private arc(
    points: number[],
    x: number,
    y: number,
    radiusX: number,
    radiusY: number,
    from: number,
    to: number,
  ) {
    const corners = this.cornersFor(Math.max(radiusX, radiusY), to - from);
    const step = (to - from) / corners;
    for (let i = 0; i <= corners; i++) {
      const angle = from + i * step;
      points.push(x + Math.cos(angle) * radiusX, y + Math.sin(angle) * radiusY);
    }
  }

  private roundRect(x: number, y: number, width: number, height: number, radius: number): void {
    const points: number[] = [];
    const quarter = Math.PI / 2;
    const right = x + width - radius;
    const top = y + height - radius;
    // The straight sides need no points of their own, as they join the end of one arc to the start
    // of the next. The radius should not exceed half the shorter side, or the arcs would cross in
    // an outline marked convex.
    this.arc(points, x + radius, y + radius, radius, radius, 2 * quarter, 3 * quarter);
    this.arc(points, right, y + radius, radius, radius, 3 * quarter, 4 * quarter);
    this.arc(points, right, top, radius, radius, 0, quarter);
    this.arc(points, x + radius, top, radius, radius, quarter, 2 * quarter);
    this.shape(points, true);
  }

  private curve(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    const points = this.pen(x1, y1);
    const [x0, y0] = points.slice(-2) as [number, number];
    const length = Math.hypot(x1 - x0, y1 - y0) + Math.hypot(x2 - x1, y2 - y1) + Math.hypot(x3 - x2, y3 - y2);
    this.hasCurves = true;
    // The length along the control points is never less than the curve's own, so it is a cautious
    // measure. 100 pixels give 12 steps.
    const steps = clamp(Math.ceil(Math.sqrt(length * this.scale) * 1.2), 4, MAX_CORNERS);
    // Starts at 1 because the curve's starting point is already in the outline.
    for (let i = 1; i <= steps; i++) {
      const t = i / steps;
      const s = 1 - t;
      const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t];
      points.push(a * x0 + b * x1 + c * x2 + d * x3, a * y0 + b * y1 + c * y2 + d * y3);
    }
  }

  // ---- triangles

  private vertex(x: number, y: number): number {
    this.positions.push(x, y);
    return this.colors.push(this.color) - 1;
  }

  private fill({ points, convex }: Outline): void {
    const count = points.length / 2;
    if (count < 3) return;
    const first = this.colors.length;
    for (let i = 0; i < points.length; i += 2) this.vertex(points[i]!, points[i + 1]!);
    if (convex || count === 3) {
      // A fan around the first point: five points make three triangles.
      for (let i = 2; i < count; i++) this.indices.push(first, first + i - 1, first + i);
    } else {
      // `earcut` counts from the start of this outline, so its indices are shifted to where the
      // vertices really begin.
      for (const index of earcut(points)) this.indices.push(first + index);
    }
  }

  private strokeAll(color: number, width: number, alpha: number): void {
    if (width <= 0) return;
    const pixels = width * this.scale;
    const isThin = pixels < THINNEST_LINE;
    if (isThin) this.hasThinLines = true;
    this.color = this.colorOf(color, isThin ? alpha * Math.max(PALEST_LINE, pixels) : alpha);
    const half = (isThin ? THINNEST_LINE / this.scale : width) / 2;
    for (const outline of this.outlines) this.stroke(outline, half);
  }

  /** Builds a strip along the outline. Segments share vertices, so translucent lines have no dark overlaps. */
  private stroke(outline: Outline, half: number): void {
    // Repeated points would make segments of zero length, whose normal means dividing by zero.
    const points = withoutRepeats(outline);
    const count = points.length / 2;
    if (count === 0) return;
    if (count === 1) {
      this.disc(points[0]!, points[1]!, half);
      return;
    }
    const { closed } = outline;
    // A closed outline of two points is drawn as a single segment, since the way back would cover
    // it again.
    const pieces = closed && count > 2 ? count : count - 1;
    const at = (i: number) => (i % count) * 2;
    /** The left unit normal of a segment. */
    const side = (i: number): [number, number] => {
      // Wraps around in both directions: with four points, segment -1 runs from point 3 to point
      // 0.
      const from = at((i + count) % count);
      const to = at(((i + count) % count) + 1);
      const x = points[to]! - points[from]!;
      const y = points[to + 1]! - points[from + 1]!;
      const length = Math.hypot(x, y);
      return [-y / length, x / length];
    };
    const pair = (i: number, x: number, y: number): number => {
      // The right vertex directly follows the left one. The triangles below rely on this when they
      // use `begin + 1` and `end + 1`.
      const left = this.vertex(points[at(i)]! + x * half, points[at(i) + 1]! + y * half);
      this.vertex(points[at(i)]! - x * half, points[at(i) + 1]! - y * half);
      return left;
    };
    const isLoop = pieces === count;
    let [x, y] = side(0);
    let begin: number;
    let loopEnd = -1;
    // When the first corner of a loop can be mitred, the last segment ends on this same pair of
    // vertices and the strip closes without a seam. A mitred square thus needs only 8 vertices.
    const firstCorner = isLoop ? mitre(side(-1), [x, y]) : null;
    if (firstCorner) loopEnd = begin = pair(0, ...firstCorner);
    else begin = pair(0, x, y);
    if (!firstCorner) this.roundEnd(points[0]!, points[1]!, half);
    for (let i = 0; i < pieces; i++) {
      const isLast = i === pieces - 1;
      const next = isLast && !isLoop ? null : side(i + 1);
      const corner = next && mitre([x, y], next);
      const end = isLast && loopEnd >= 0 ? loopEnd : pair(i + 1, ...(corner ?? ([x, y] as const)));
      this.indices.push(begin, begin + 1, end + 1, begin, end + 1, end);
      begin = end;
      if (next) {
        if (!corner) {
          this.roundEnd(points[at(i + 1)]!, points[at(i + 1) + 1]!, half);
          // At a sharp corner the segments can't share vertices, so the next one starts from a
          // pair set square to itself. The last segment of a loop has no successor and needs none.
          if (!isLast) begin = pair(i + 1, ...next);
        }
        [x, y] = next;
      } else this.roundEnd(points[at(i + 1)]!, points[at(i + 1) + 1]!, half);
    }
  }

  /** Wide lines get round caps and joins, like a brush stroke. */
  private roundEnd(x: number, y: number, half: number): void {
    // Applies above two pixels of line width; thinner lines end square.
    if (half * this.scale > 1) this.disc(x, y, half);
  }

  private disc(x: number, y: number, radius: number): void {
    const points: number[] = [];
    this.arc(points, x, y, radius, radius, 0, FULL_TURN);
    points.length -= 2;
    this.fill({ points, closed: true, convex: true });
  }
}

/** The mitre offset of two segments, in half line widths. Null when the corner is too sharp. */
function mitre(
  [x1, y1]: readonly [number, number],
  [x2, y2]: readonly [number, number],
): [number, number] | null {
  const x = x1 + x2;
  const y = y1 + y2;
  // The length of the sum is twice the cosine of half the turning angle.
  const square = x * x + y * y;
  // Reached when the line turns by more than about 126 degrees. It also catches a line that
  // doubles back on itself, where the sum is zero and the division below would fail.
  if (square < 4 / (MITRE_LIMIT * MITRE_LIMIT)) return null;
  // The result is 2 / √square long: 1 on a straight line and about 1.41 at a right angle.
  return [(x * 2) / square, (y * 2) / square];
}

function withoutRepeats({ points, closed }: Outline): number[] {
  const kept: number[] = [];
  for (let i = 0; i < points.length; i += 2) {
    const isNew = points[i] !== kept.at(-2) || points[i + 1] !== kept.at(-1);
    if (isNew) kept.push(points[i]!, points[i + 1]!);
  }
  // `stroke` adds the closing segment itself, so a last point equal to the first must go. One
  // point is kept, which then becomes a dot.
  while (closed && kept.length > 2 && kept[0] === kept.at(-2) && kept[1] === kept.at(-1)) kept.length -= 2;
  return kept;
}

/** A polygon is convex if it always turns the same way and runs from left to right and back only once. */
function isConvex(points: readonly number[]): boolean {
  const count = points.length / 2;
  let turn = 0;
  let directionChanges = 0;
  let lastDirection = 0;
  // Goes one edge past the end, so that the last edge is also compared with the first.
  for (let i = 0; i <= count; i++) {
    const a = (i % count) * 2;
    const b = ((i + 1) % count) * 2;
    const c = ((i + 2) % count) * 2;
    const x = points[b]! - points[a]!;
    const y = points[b + 1]! - points[a + 1]!;
    const cross = x * (points[c + 1]! - points[b + 1]!) - y * (points[c]! - points[b]!);
    // Points on a straight line and repeated points give zero and don't count as a turn.
    if (cross !== 0) {
      if (turn !== 0 && Math.sign(cross) !== turn) return false;
      turn = Math.sign(cross);
    }
    const direction = Math.sign(x);
    if (direction !== 0) {
      if (lastDirection !== 0 && direction !== lastDirection) directionChanges++;
      lastDirection = direction;
    }
  }
  // The turning test alone would accept a five-pointed star drawn in one stroke, which always
  // turns the same way but goes back and forth more often.
  return directionChanges <= 2;
}
