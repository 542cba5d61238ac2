/*
 * Shows a shape with one colour per vertex as a mesh of its own, culled in blocks. A new shape
 * revision rebuilds the mesh, while other repaints only upload the colours again. No batch
 * elements are involved, so paint() can return true in either case.
 */
import { Buffer, BufferUsage, Geometry, GlProgram, Shader, UniformGroup } from 'pixi.js';
import type { Triangles } from '../../drawing/Triangles';
import { BlockMesh } from '../TrianglesPipe';
import { getTriangleBlocks } from '../triangleBlocks';
import { DrawnPart } from './DrawnPart';

/**
 * Dividing by the length of the first column cancels the mesh's scale, so offsets keep their
 * screen size: with uUnit 2 and a scale of 4, an offset of 1 becomes 0.5 locally and 2 on the
 * screen.
 */
const VERTEX = `
in vec2 aPosition;
in vec2 aOffset;
in vec4 aColor;
out vec4 vColor;
uniform mat3 uProjectionMatrix;
uniform mat3 uWorldTransformMatrix;
uniform mat3 uTransformMatrix;
uniform vec4 uWorldColorAlpha;
uniform vec4 uColor;
uniform float uUnit;

void main(void) {
  mat3 place = uWorldTransformMatrix * uTransformMatrix;
  vec2 corner = aPosition + aOffset * (uUnit / max(length(place[0].xy), 0.000001));
  gl_Position = vec4((uProjectionMatrix * place * vec3(corner, 1.0)).xy, 0.0, 1.0);
  vColor = aColor * uColor * uWorldColorAlpha;
}`;

const FRAGMENT = `
in vec4 vColor;

void main(void) {
  finalColor = vColor;
}`;

/** CSS pixels per design unit, shared by all meshes. */
const sizes = new UniformGroup({ uUnit: { value: 1, type: 'f32' } });
let shader: Shader | null = null;

/** Sets the CSS pixels per design unit. */
export function setTrianglesUnit(pixels: number): void {
  sizes.uniforms.uUnit = pixels;
}

function getShader(): Shader {
  shader ??= new Shader({
    glProgram: GlProgram.from({ vertex: VERTEX, fragment: FRAGMENT, name: 'triangles' }),
    resources: { sizes },
  });
  return shader;
}

const vertices = (data: Float32Array | Uint32Array) => new Buffer({ data, usage: BufferUsage.VERTEX });

export class TrianglesPart extends DrawnPart<Triangles> {
  private colors: Buffer | null = null;
  private shapeRevision = -1;

  paint(): boolean {
    const { component } = this;
    if (component.shapeRevision !== this.shapeRevision) {
      this.shapeRevision = component.shapeRevision;
      this.build();
    } else this.colors?.update();
    // Disabling only hides the mesh, so enabling it again needs no rebuild.
    if (this.object) this.object.visible = component.enabled;
    return true;
  }

  override release(): void {
    this.object?.destroy();
    this.object = null;
    this.colors = null;
  }

  private build(): void {
    this.release();
    const { shape, colors } = this.component;
    if (!shape || shape.indices.length === 0) return;
    const blocks = getTriangleBlocks(shape);
    const { positions, offsets = new Float32Array(positions.length) } = shape;
    // The buffer wraps the component's own array, so colours changed in place reach the GPU
    // through update().
    this.colors = vertices(colors);
    const geometry = new Geometry({
      attributes: {
        aPosition: { buffer: vertices(positions), format: 'float32x2' },
        aOffset: { buffer: vertices(offsets), format: 'float32x2' },
        aColor: { buffer: this.colors, format: 'unorm8x4' },
      },
      indexBuffer: blocks.indices,
    });
    const mesh = new BlockMesh(geometry, getShader(), blocks);
    // Destroying the mesh leaves its geometry alive, so this frees it with its buffers. The shader
    // is shared and must survive.
    mesh.once('destroyed', () => geometry.destroy(true));
    this.object = mesh;
  }
}
