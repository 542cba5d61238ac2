import { type GameNode, type Point, packColor, Triangles } from '../engine';
import type { EdgeSegment } from './cellEdges';
import type { MapCamera } from './MapCamera';
import { joinSegments, type LineCoat, LineShapeBuilder } from './MapLines';

interface Course {
  readonly points: readonly Point[];
  readonly isClosed: boolean;
}

/** How far a corner is cut on either side, as a share of the edges that meet there; each time it is rounder. */
const CORNER_CUT = 0.22;
const CORNER_CUTS = 2;
/** How much thinner or thicker than its width a stroke becomes, and how much of its ink a dry brush leaves out. */
const WIDTH_SWING = 0.34;
const DRYNESS = 0.3;

/** Between -1 and 1, and the same at the same place: strokes that meet are equally thick there. */
const sway = (x: number, y: number) =>
  (Math.sin(x * 0.021 + 1.7 * Math.sin(y * 0.013)) + Math.sin(y * 0.037 + 1.3 * Math.sin(x * 0.029))) / 2;

/** Borders as a brush draws them on a map: no sharp corners, no even width, and the ink gives out now and then. */
export class BrushLines {
  private readonly drawings: Triangles[];

  constructor(
    node: GameNode,
    private readonly camera: MapCamera,
    private readonly coats: readonly LineCoat[],
  ) {
    this.drawings = coats.map(() => node.addComponent(Triangles));
  }

  /** Segments in map points; those that meet become one stroke. */
  draw(segments: readonly EdgeSegment[]): void {
    const courses = joinSegments(segments).map(({ points, isClosed }) => ({
      points: soften(
        points.map(({ x, y }) => this.camera.mapPointToLocalPoint(x, y)),
        isClosed,
      ),
      isClosed,
    }));
    for (const [i, coat] of this.coats.entries()) drawCoat(this.drawings[i]!, coat, courses);
  }
}

function drawCoat(drawing: Triangles, { width, tint }: LineCoat, courses: readonly Course[]): void {
  const lines = new LineShapeBuilder(width);
  for (const { points, isClosed } of courses) lines.add(points, isClosed);
  const shape = lines.build();
  const { positions, offsets } = shape;
  drawing.shape = shape;
  for (let corner = 0; corner < drawing.colors.length; corner++) {
    const x = positions[corner * 2]!;
    const y = positions[corner * 2 + 1]!;
    const swell = 1 + WIDTH_SWING * sway(x, y);
    offsets![corner * 2]! *= swell;
    offsets![corner * 2 + 1]! *= swell;
    const ink = 1 - DRYNESS * Math.max(0, sway(y * 1.9, x * 2.3));
    drawing.colors[corner] = packColor(tint.color, tint.alpha * ink);
  }
  drawing.recolor();
}

/** Cuts the corners again and again; the ends of an open line stay where they are. */
function soften(points: readonly Point[], isClosed: boolean): readonly Point[] {
  let line = points;
  for (let round = 0; round < CORNER_CUTS; round++) {
    const rounder: Point[] = [];
    const last = line.length - 1;
    for (const [i, from] of line.entries()) {
      if (i === last && !isClosed) break;
      const to = line[(i + 1) % line.length]!;
      const at = (share: number) => ({ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share });
      rounder.push(!isClosed && i === 0 ? from : at(CORNER_CUT));
      rounder.push(!isClosed && i === last - 1 ? to : at(1 - CORNER_CUT));
    }
    line = rounder;
  }
  return line;
}
