import { clamp } from '../../base/rounding';
import { GameNode, packColor, Triangles } from '../../engine';
import type { MapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { MapCamera } from '../camera/MapCamera';
import type { CellBatchLayout } from './CellBatchLayout';
import type { CellShape } from './cellShape';

/** The colours of one cell. An omitted fill or line is not drawn. */
export interface CellPaint {
  readonly fill?: MapTint;
  readonly line?: MapTint;
}

export interface PaintOptions {
  /** Only these batches, from `CellBatchLayout.collectBatches`. */
  readonly only?: ReadonlySet<number>;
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
    layout: CellBatchLayout,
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

  /** Null leaves a cell unpainted. */
  paint(paintOf: (cell: WorldCell) => CellPaint | null, { only }: PaintOptions = {}): void {
    for (const [number, { shape, faces, outlines }] of this.batches.entries()) {
      if (only && !only.has(number)) continue;
      for (const [i, { face, outline, count }] of shape.corners.entries()) {
        if (count === 0) continue;
        const paint = paintOf(shape.cells[i]!);
        faces.colors.fill(packTint(paint?.fill), face, face + count + 1);
        outlines.colors.fill(packTint(paint?.line), outline, outline + 2 * count);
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

function packTint(tint: MapTint | undefined): number {
  return tint ? packColor(tint.color, tint.alpha) : 0;
}
