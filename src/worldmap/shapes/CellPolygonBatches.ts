import { GameNode, packColor, Triangles } from '../../engine';
import type { MapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { MapCamera } from '../camera/MapCamera';
import type { CellBatchLayout } from './CellBatchLayout';
import type { CellShape } from './cellShape';

/** What one cell shows; without a fill or a line it shows none. */
export interface CellPaint {
  readonly fill?: MapTint | null;
  readonly line?: MapTint | null;
  /** Lets the colours of neighbours run into it instead of ending at the edge. */
  readonly isSoft?: boolean;
  /** What runs into soft neighbours; the fill when left out. */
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

/** Outlines would turn a distant map grey: below the first scale there are none, from the second on they are whole. */
const LINES_FROM_SCALE = 0.2;
const LINES_WHOLE_AT_SCALE = 0.5;

/**
 * Paints every cell of the world in a colour of its own. The shapes are built once; painting writes colours only, so a
 * sheet may be painted anew as often as it likes.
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

  /** Asks for the paint of every cell, and of the neighbours of soft ones; nothing leaves a cell bare. */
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

  /** For the `follow` of the layer that these belong to. */
  follow(): void {
    const share = (this.camera.scale - LINES_FROM_SCALE) / (LINES_WHOLE_AT_SCALE - LINES_FROM_SCALE);
    this.outlines.active = share > 0;
    this.outlines.opacity = 255 * Math.min(1, Math.max(0, share));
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

/** The mean of colours whose channels hold their own opacity already. */
function mixPacked(colors: readonly number[]): number {
  let mixed = 0;
  for (const shift of [0, 8, 16, 24]) {
    let sum = 0;
    for (const color of colors) sum += (color >>> shift) & 255;
    mixed |= Math.round(sum / colors.length) << shift;
  }
  return mixed >>> 0;
}
