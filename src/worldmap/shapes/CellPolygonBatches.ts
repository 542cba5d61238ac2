import { clamp } from '../../base/rounding';
import { GameNode, packColor, Triangles } from '../../engine';
import type { MapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { MapCamera } from '../camera/MapCamera';
import type { CellBatchLayout } from './CellBatchLayout';
import type { CellShape } from './cellShape';

/** The colours of one cell. An omitted fill or line is not drawn. */
export interface CellPaint {
  readonly fill?: MapTint | null;
  readonly line?: MapTint | null;
  /** Blends the fill with the neighbours' colours instead of ending at a hard edge. */
  readonly isSoft?: boolean;
  /** The colour that blends into soft neighbours. Defaults to the fill. */
  readonly hint?: MapTint | null;
}

export interface PaintOptions {
  /** Only these batches, from `CellBatchLayout.collectBatches`. */
  readonly only?: ReadonlySet<number>;
}

/** Colours ready for drawing. */
interface PackedPaint {
  readonly fill: number;
  readonly line: number;
  readonly hint: number;
  readonly isSoft: boolean;
}

interface Batch {
  readonly shape: CellShape;
  readonly faces: Triangles;
  readonly outlines: Triangles;
}

/** Outlines would turn a zoomed-out map grey, so they fade in between these two scales. */
const LINES_FROM_SCALE = 0.2;
const LINES_OPAQUE_AT_SCALE = 0.5;

/**
 * Paints each cell in its own colour. The geometry is built once and painting only writes colours, so repainting is
 * cheap.
 */
export class CellPolygonBatches {
  private readonly outlines: GameNode;
  private readonly batches: readonly Batch[];

  constructor(
    parent: GameNode,
    name: string,
    private readonly layout: CellBatchLayout,
    private readonly camera: MapCamera,
  ) {
    const faces = parent.addChild(new GameNode(`${name}Faces`));
    this.outlines = parent.addChild(new GameNode(`${name}Outlines`));
    this.batches = layout.shapes.map((shape, number) => {
      const draw = (node: GameNode) =>
        node.addChild(new GameNode(`${name}_${number}`)).addComponent(Triangles);
      const batch = { shape, faces: draw(faces), outlines: draw(this.outlines) };
      batch.faces.shape = shape.faces;
      batch.outlines.shape = shape.outlines;
      return batch;
    });
    this.follow();
  }

  /** Calls `paintOf` for every cell and for the neighbours of soft ones. Null leaves a cell unpainted. */
  paint(paintOf: (cell: WorldCell) => CellPaint | null, { only }: PaintOptions = {}): void {
    const paints = new Map<WorldCell, PackedPaint>();
    const read = (cell: WorldCell) => {
      let packed = paints.get(cell);
      if (!packed) {
        packed = packPaint(paintOf(cell));
        paints.set(cell, packed);
      }
      return packed;
    };
    const blends = new Map<number, number>();
    const blendAt = (place: number) => {
      let packed = blends.get(place);
      if (packed === undefined) {
        const around = this.layout.places.cells[place]!.map(read);
        packed = around.some(({ fill }) => fill !== 0) ? mixPacked(around.map(({ hint }) => hint)) : 0;
        blends.set(place, packed);
      }
      return packed;
    };
    for (const [number, { shape, faces, outlines }] of this.batches.entries()) {
      if (only && !only.has(number)) continue;
      for (const [i, { face, outline, count, places }] of shape.corners.entries()) {
        if (count === 0) continue;
        const { fill, line, isSoft } = read(shape.cells[i]!);
        faces.colors.fill(fill, face, face + count + 1);
        outlines.colors.fill(line, outline, outline + 2 * count);
        if (isSoft) for (let k = 0; k < count; k++) faces.colors[face + 1 + k] = blendAt(places[k]!);
      }
      faces.recolor();
      outlines.recolor();
    }
  }

  clear(): void {
    this.paint(() => null);
  }

  /** Call from the owning layer's `follow`. */
  follow(): void {
    const share = (this.camera.scale - LINES_FROM_SCALE) / (LINES_OPAQUE_AT_SCALE - LINES_FROM_SCALE);
    this.outlines.active = share > 0;
    this.outlines.opacity = 255 * clamp(share, 0, 1);
  }
}

function packPaint(paint: CellPaint | null): PackedPaint {
  const fill = packTint(paint?.fill);
  const hint = paint?.hint ? packTint(paint.hint) : fill;
  return { fill, line: packTint(paint?.line), hint, isSoft: paint?.isSoft === true };
}

function packTint(tint: MapTint | null | undefined): number {
  return tint ? packColor(tint.color, tint.alpha) : 0;
}

/** Averages colours with premultiplied alpha. */
function mixPacked(colors: readonly number[]): number {
  let mixed = 0;
  for (const shift of [0, 8, 16, 24]) {
    let sum = 0;
    for (const color of colors) sum += (color >>> shift) & 255;
    mixed |= Math.round(sum / colors.length) << shift;
  }
  return mixed >>> 0;
}
