import { finishSteps, type Steps } from '../../core/time/steps';
import { type GameNode, type Point, packColor, type TriangleShape, Triangles } from '../../engine';
import type { MapTint } from '../../world/cells/MapTint';
import type { EdgeSegment } from './cellEdges';

/** The mitre limit in half line widths. */
const MITRE_LIMIT = 2.5;
const SEGMENTS_PER_STEP = 500;

/** Builds lines of constant on-screen width, with two vertices per point, one on each side. */
export class LineShapeBuilder {
  private readonly positions: number[] = [];
  private readonly offsets: number[] = [];
  private readonly indices: number[] = [];

  constructor(private readonly width: number) {}

  /** The number of vertices so far. */
  get size(): number {
    return this.positions.length / 2;
  }

  /** No point may repeat the one before it. */
  add(points: readonly Point[], isClosed = false): void {
    const count = points.length;
    if (count < 2) return;
    const first = this.size;
    for (let i = 0; i < count; i++) {
      const point = points[i]!;
      const before = points[i - 1] ?? (isClosed ? points[count - 1]! : null);
      const after = points[i + 1] ?? (isClosed ? points[0]! : null);
      const [x, y] = sideOf(before, point, after);
      const half = this.width / 2;
      this.positions.push(point.x, point.y, point.x, point.y);
      this.offsets.push(x * half, y * half, -x * half, -y * half);
    }
    for (let i = 0; i < (isClosed ? count : count - 1); i++) {
      const from = first + i * 2;
      const to = first + ((i + 1) % count) * 2;
      this.indices.push(from, from + 1, to + 1, from, to + 1, to);
    }
  }

  build(): TriangleShape {
    return {
      positions: new Float32Array(this.positions),
      offsets: new Float32Array(this.offsets),
      indices: new Uint32Array(this.indices),
    };
  }
}

function leftOf(from: Point, to: Point): [number, number] {
  const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
  return [(from.y - to.y) / length, (to.x - from.x) / length];
}

/** The mitre offset from a point to the left edge of a line with half width 1. */
function sideOf(before: Point | null, point: Point, after: Point | null): [number, number] {
  const [x1, y1] = leftOf(before ?? point, before ? point : after!);
  const [x2, y2] = after ? leftOf(point, after) : [x1, y1];
  const x = x1 + x2;
  const y = y1 + y2;
  const square = Math.max(x * x + y * y, 4 / (MITRE_LIMIT * MITRE_LIMIT));
  return [(x * 2) / square, (y * 2) / square];
}

/** One stroke of a line. A wide dark one under a narrow bright one makes a border. */
export interface LineCoat {
  /** In screen units, at every scale. */
  readonly width: number;
  readonly tint: MapTint;
}

/**
 * Map lines that keep their on-screen width. They are rebuilt only when their path changes, not when the camera moves.
 */
export class MapLines {
  private readonly drawings: Triangles[];

  constructor(
    node: GameNode,
    private readonly coats: readonly LineCoat[],
  ) {
    this.drawings = coats.map(() => node.addComponent(Triangles));
  }

  /** Takes paths in the map's local space (`MapCamera.mapPointToLocalPoint`). */
  setCourses(courses: readonly Course[]): void {
    for (const [i, { width, tint }] of this.coats.entries()) {
      const lines = new LineShapeBuilder(width);
      for (const { points, isClosed } of courses) lines.add(points, isClosed);
      const drawing = this.drawings[i]!;
      drawing.shape = lines.build();
      drawing.colors.fill(packColor(tint.color, tint.alpha));
      drawing.recolor();
    }
  }
}

export interface Course {
  readonly points: readonly Point[];
  readonly isClosed: boolean;
}

/** Joins touching segments into polylines, so that their corners have no gaps. */
export function joinSegments(segments: readonly EdgeSegment[]): Course[] {
  return finishSteps(joinInSteps(segments));
}

/** Like `joinSegments`, but in steps for large inputs. */
export function* joinInSteps(segments: readonly EdgeSegment[]): Steps<Course[]> {
  const keyOf = (x: number, y: number) => `${x},${y}`;
  const ends = new Map<string, number[]>();
  for (const [i, [x1, y1, x2, y2]] of segments.entries()) {
    for (const key of [keyOf(x1, y1), keyOf(x2, y2)]) {
      const there = ends.get(key);
      if (there) there.push(i);
      else ends.set(key, [i]);
    }
    if (i % SEGMENTS_PER_STEP === 0) yield;
  }
  const used = new Set<number>();
  /** Extends the polyline as long as exactly one other edge continues from its end. */
  const follow = (points: Point[]): void => {
    for (;;) {
      const { x, y } = points.at(-1)!;
      const there = ends.get(keyOf(x, y))!;
      const next = there.find(i => !used.has(i));
      if (there.length > 2 || next === undefined) return;
      used.add(next);
      const [x1, y1, x2, y2] = segments[next]!;
      points.push(x1 === x && y1 === y ? { x: x2, y: y2 } : { x: x1, y: y1 });
    }
  };
  const courses: Course[] = [];
  for (const [i, [x1, y1, x2, y2]] of segments.entries()) {
    if (used.has(i)) continue;
    used.add(i);
    const points = [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ];
    follow(points);
    points.reverse();
    follow(points);
    const isClosed =
      points.length > 3 && points[0]!.x === points.at(-1)!.x && points[0]!.y === points.at(-1)!.y;
    if (isClosed) points.pop();
    courses.push({ points, isClosed });
    yield;
  }
  return courses;
}
