/*
 * Draws large triangle meshes piecewise: the adaptor maps the screen rectangle back into the
 * mesh's coordinates and issues one draw call for each contiguous run of blocks that may overlap
 * it. The name in the pipe's extension must equal the mesh's renderPipeId, or PixiJS finds no pipe
 * for the mesh.
 */
import {
  type Geometry,
  Matrix,
  Mesh,
  type MeshAdaptor,
  MeshPipe,
  type Shader,
  type WebGLRenderer,
} from 'pixi.js';
import { forEachRun, type TriangleBlocks } from './triangleBlocks';

/** The culling margin in CSS pixels, which allows for the vertex offsets of lines. */
const MARGIN = 40;
const CORNERS = [0, 1, 2, 3];

/** A mesh of which only the blocks in view are drawn. */
export class BlockMesh extends Mesh<Geometry, Shader> {
  override readonly renderPipeId = 'triangles';

  constructor(
    geometry: Geometry,
    shader: Shader,
    readonly blocks: TriangleBlocks,
  ) {
    super({ geometry, shader });
  }
}

/** Finds the visible area in the mesh's local coordinates. */
function findArea({ groupTransform }: BlockMesh, { width, height }: { width: number; height: number }) {
  const inverse = new Matrix().copyFrom(groupTransform).invert();
  // All four corners are needed because a rotated mesh sees the screen as a slanted rectangle. The
  // upright box around them can exceed the view, which draws some extra triangles but drops none.
  const corners = CORNERS.map(i =>
    inverse.apply({
      x: i % 2 ? width + MARGIN : -MARGIN,
      y: i < 2 ? height + MARGIN : -MARGIN,
    }),
  );
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)] as [
    number,
    number,
    number,
    number,
  ];
}

const adaptor: MeshAdaptor = {
  init() {},
  execute(pipe, mesh) {
    const renderer = pipe.renderer as WebGLRenderer;
    const sheet = mesh as unknown as BlockMesh;
    const { geometry, state, blocks } = sheet;
    const shader = sheet.shader!;
    // Set before the draws, since these groups carry the projection, transforms and colours that
    // the vertex shader reads.
    shader.groups[100] = renderer.globalUniforms.bindGroup;
    shader.groups[101] = pipe.localUniformsBindGroup;
    forEachRun(blocks, findArea(sheet, renderer.screen), (start, size) =>
      renderer.encoder.draw({ geometry, shader, state, start, size }),
    );
  },
  destroy() {},
};

export class TrianglesPipe extends MeshPipe {
  static override readonly extension = { type: ['webgl-pipes'], name: 'triangles' } as never;

  constructor(renderer: WebGLRenderer) {
    super(renderer, adaptor);
  }
}
