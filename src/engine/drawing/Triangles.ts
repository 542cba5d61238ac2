import type { Color } from './Color';
import { Drawn } from './Drawn';

/** x, y of each corner, and three corners for each triangle. */
export interface TriangleShape {
  readonly positions: Float32Array;
  readonly indices: Uint32Array;
  /**
   * How far each corner stands off its place, in units of the screen whatever the scale of the node: so a line keeps
   * its width while the camera comes closer, and nobody draws it again.
   */
  readonly offsets?: Float32Array;
}

/** A colour as `Triangles.colors` holds it. */
export function packColor(color: Color, alpha = 1): number {
  const part = (shift: number) => Math.round(((color >> shift) & 255) * alpha);
  return ((Math.round(alpha * 255) << 24) | (part(0) << 16) | (part(8) << 8) | part(16)) >>> 0;
}

/**
 * A drawing of very many triangles in one piece: moving and scaling it costs nothing, and new colours cost no more than
 * writing them.
 */
export class Triangles extends Drawn {
  /** One for each corner, from `packColor`. */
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

  /** After writing into `colors`. */
  recolor(): void {
    this.redraw();
  }
}
