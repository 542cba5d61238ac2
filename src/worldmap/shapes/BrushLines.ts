import { interpolate } from '../../base/MapPoint';
import { finishSteps, type Steps } from '../../core/time/steps';
import { GameNode, type Point, packColor, type TriangleShape, Triangles } from '../../engine';
import type { MapCamera } from '../camera/MapCamera';
import type { EdgeSegment } from './cellEdges';
import { joinInSteps, type LineCoat, LineShapeBuilder } from './MapLines';

/** How much of each adjoining edge a corner cut removes. Each pass makes the corner rounder. */
const CORNER_CUT = 0.17;
const CORNER_CUTS = 2;
/** How much a stroke's width varies, and how much opacity it loses where the brush runs dry. */
const WIDTH_SWING = 0.5;
const DRYNESS = 0.45;
const INK_STEPS = 16;
const POINTS_PER_STEP = 500;
const WASH_FROM_SCALE = 0.12;
const WASH_OPAQUE_AT_SCALE = 0.5;

/** A value in [-1, 1] that depends only on position, so strokes that meet have the same width there. */
const sway = (x: number, y: number) =>
  (Math.sin(x * 0.043 + 1.7 * Math.sin(y * 0.013)) + Math.sin(y * 0.057 + 1.3 * Math.sin(x * 0.029))) / 2;

/** Borders drawn as brush strokes, with rounded corners and varying width and opacity. */
export class BrushLines {
  private readonly drawings: Triangles[];

  /** The first coat is a wash: a wide, faint band that is shown only when zoomed in. */
  constructor(
    node: GameNode,
    private readonly camera: MapCamera,
    private readonly coats: readonly LineCoat[],
  ) {
    this.drawings = coats.map(() => node.addChild(new GameNode('Coat')).addComponent(Triangles));
  }

  /** Call from the owning layer's `follow`. */
  follow(): void {
    const share = (this.camera.scale - WASH_FROM_SCALE) / (WASH_OPAQUE_AT_SCALE - WASH_FROM_SCALE);
    const { node } = this.drawings[0]!;
    node.active = share > 0;
    node.opacity = 255 * share;
  }

  /** Segments in map points; those that meet become one stroke. */
  draw(segments: readonly EdgeSegment[]): void {
    finishSteps(this.drawInSteps(segments));
  }

  /** Like `draw`, but in steps for large inputs. The old lines stay until the new ones are complete. */
  *drawInSteps(segments: readonly EdgeSegment[]): Steps<void> {
    yield;
    const lines = new LineShapeBuilder(1);
    for (const { points, isClosed } of yield* joinInSteps(segments)) {
      const local = points.map(({ x, y }) => this.camera.mapPointToLocalPoint(x, y));
      lines.add(soften(local, isClosed), isClosed);
      yield;
    }
    const { positions, indices, offsets } = lines.build();
    const count = positions.length / 2;
    const swells = new Float32Array(count);
    const drought = new Uint8Array(count);
    for (let i = 0; i < count; i++) {
      const x = positions[2 * i]!;
      const y = positions[2 * i + 1]!;
      swells[i] = 1 + WIDTH_SWING * sway(x, y);
      drought[i] = Math.round(INK_STEPS * Math.max(0, sway(y * 1.9, x * 2.3)));
      if (i % POINTS_PER_STEP === 0) yield;
    }
    const painted: { shape: TriangleShape; colors: Triangles['colors'] }[] = [];
    for (const { width, tint } of this.coats) {
      const inks = Array.from({ length: INK_STEPS + 1 }, (_, step) =>
        packColor(tint.color, tint.alpha * (1 - (DRYNESS * step) / INK_STEPS)),
      );
      const ownOffsets = offsets!.map((offset, k) => offset * width * swells[k >> 1]!);
      const colors = Uint32Array.from(drought, dryness => inks[dryness]!);
      painted.push({ shape: { positions, indices, offsets: ownOffsets }, colors });
      yield;
    }
    // The map may have been closed meanwhile.
    if (!this.drawings[0]!.isValid) return;
    for (const [i, { shape, colors }] of painted.entries()) {
      const drawing = this.drawings[i]!;
      drawing.shape = shape;
      drawing.colors = colors;
    }
  }
}

/** The course of a stroke around a corner, up to the edges before and after it. The third of its five points halves it. */
export function roundCorner(before: Point, corner: Point, after: Point): Point[] {
  const [enter, first, last, leave] = soften([before, corner, after], false).slice(1) as Point[];
  return [enter!, first!, interpolate(first!, last!, 0.5), last!, leave!];
}

/** Smooths a line by repeated corner cutting. The ends of an open line don't move. */
function soften(points: readonly Point[], isClosed: boolean): readonly Point[] {
  let line = points;
  for (let round = 0; round < CORNER_CUTS; round++) {
    const rounder: Point[] = [];
    const last = line.length - 1;
    for (const [i, from] of line.entries()) {
      if (i === last && !isClosed) break;
      const to = line[(i + 1) % line.length]!;
      const at = (share: number) => ({
        x: from.x + (to.x - from.x) * share,
        y: from.y + (to.y - from.y) * share,
      });
      rounder.push(!isClosed && i === 0 ? from : at(CORNER_CUT));
      rounder.push(!isClosed && i === last - 1 ? to : at(1 - CORNER_CUT));
    }
    line = rounder;
  }
  return line;
}
