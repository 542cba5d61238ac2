import { Mesh, MeshGeometry } from 'pixi.js';
import type { Graphics } from '../../drawing/Graphics';
import { BatchElement } from '../BatchElement';
import { Tessellator } from '../Tessellator';
import { DrawnPart, NO_ELEMENTS } from './DrawnPart';

/** A larger drawing gets its own mesh on the GPU, which makes moving and scaling it free. */
const MAX_BATCHED_VERTICES = 1200;
/** A drawing magnified by more than this factor is tessellated again with finer curves. */
const COARSE = 1.6;
/** Thin lines keep their width on the screen, within this factor. */
const THIN_TOLERANCE = 1.3;

/** A vector drawing: one piece, whatever the number of its shapes and colours. */
export class ShapePart extends DrawnPart<Graphics> {
  private drawnScale = 1;
  private hasCurves = false;
  private hasThinLines = false;

  paint(): boolean {
    const { component, context } = this;
    const before = this.elements[0];
    const wasLarge = this.object !== null;
    this.elements = NO_ELEMENTS;
    this.object?.destroy();
    this.object = null;
    if (!component.enabled || component.commands.length === 0) return !before && !wasLarge;
    this.drawnScale = context.drawingScaleOf(component.node);
    const { palette } = context;
    const triangles = new Tessellator(this.drawnScale, (color, alpha) => palette.place(color, alpha));
    triangles.run(component.commands);
    this.hasCurves = triangles.hasCurves;
    this.hasThinLines = triangles.hasThinLines;
    context.sized.add(this);
    const { positions, indices, colors } = triangles;
    if (indices.length === 0) return !before && !wasLarge;
    if (colors.length > MAX_BATCHED_VERTICES) {
      this.makeMesh(triangles);
      return false;
    }
    const fits = before?.attributeSize === colors.length && before.indexSize === indices.length;
    const element = fits ? before : new BatchElement(this.view);
    element.positions = new Float32Array(positions);
    element.uvs = this.places(colors);
    element.indices = new Uint16Array(indices);
    element.attributeSize = colors.length;
    element.indexSize = indices.length;
    element.texture = palette.texture;
    this.elements = [element];
    // The indices are baked into the enclosing batch, which must be rebuilt.
    return false;
  }

  override isStale(): boolean {
    if (!this.hasCurves && !this.hasThinLines) return false;
    const growth = this.context.scaleOf(this.component.node) / this.drawnScale;
    if (this.hasThinLines && (growth > THIN_TOLERANCE || growth < 1 / THIN_TOLERANCE)) return true;
    return this.hasCurves && growth > COARSE;
  }

  override release(): void {
    this.object?.destroy();
    this.object = null;
  }

  private places(colors: readonly number[]): Float32Array {
    const { palette } = this.context;
    const uvs = new Float32Array(colors.length * 2);
    for (let i = 0; i < colors.length; i++) {
      uvs[i * 2] = palette.u(colors[i]!);
      uvs[i * 2 + 1] = palette.v(colors[i]!);
    }
    return uvs;
  }

  private makeMesh({ positions, indices, colors }: Tessellator): void {
    const geometry = new MeshGeometry({
      positions: new Float32Array(positions),
      uvs: this.places(colors),
      indices: new Uint32Array(indices),
    });
    geometry.batchMode = 'no-batch';
    const mesh = new Mesh({ geometry, texture: this.context.palette.texture });
    mesh.once('destroyed', () => geometry.destroy(true));
    this.object = mesh;
  }
}
