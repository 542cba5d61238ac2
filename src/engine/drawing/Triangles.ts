import type { Color } from './Color';
import { Drawn } from './Drawn';

/** An indexed mesh: x, y for each vertex and three indices for each triangle. */
export interface TriangleShape {
  readonly positions: Float32Array;
  readonly indices: Uint32Array;
  /**
   * Per-vertex offsets in screen units, independent of the node's scale. They let a line keep its width during a zoom
   * without being rebuilt.
   */
  readonly offsets?: Float32Array;
}

/** Packs a colour into the format of `Triangles.colors`. */
export function packColor(color: Color, alpha = 1): number {
  const part = (shift: number) => Math.round(((color >> shift) & 255) * alpha);
  return ((Math.round(alpha * 255) << 24) | (part(0) << 16) | (part(8) << 8) | part(16)) >>> 0;
}

/** A large mesh with vertex colours. Moving and scaling it is free, and recolouring only rewrites the colour buffer. */
export class Triangles extends Drawn {
  /** One per vertex, from `packColor`. */
  colors = new Uint32Array(0);
  shapeRevision = 0;
  private corners: TriangleShape | null = null;

  get shape(): TriangleShape | null {
    return this.corners;
  }
  set shape(shape: TriangleShape | null) {
    this.corners = shape;
    this.colors = new Uint32Array(shape ? shape.positions.length / 2 : 0);
    this.shapeRevision++;
    this.redraw();
  }

  /** Call after writing into `colors`. */
  recolor(): void {
    this.redraw();
  }
}
