import { type Batch, type Batcher, Texture } from 'pixi.js';
import type { NodeView } from './NodeView';

/** Converts 0xRRGGBB to the batcher's byte order, with red in the lowest byte. */
export const toBgr = (color: number) => ((color & 255) << 16) | (color & 0xff00) | ((color >> 16) & 255);

const QUAD_INDICES = new Uint16Array([0, 1, 2, 0, 2, 3]);

/** Triangles that PixiJS batches with their neighbours, positioned by their node's transform. */
export class BatchElement {
  readonly batcherName = 'default';
  readonly topology = 'triangle-list';
  readonly packAsQuad: boolean = false;
  readonly indexOffset = 0;
  readonly attributeOffset = 0;
  roundPixels: 0 | 1 = 0;
  texture: Texture = Texture.WHITE;
  positions!: Float32Array;
  uvs!: Float32Array;
  indices: Uint16Array = QUAD_INDICES;
  attributeSize = 4;
  indexSize = 6;
  /** Red is the lowest byte. */
  tint = 0xffffff;

  // Internal fields of the PixiJS batcher.
  _textureId = 0;
  _attributeStart = 0;
  _indexStart = 0;
  _batcher: Batcher = null!;
  _batch: Batch = null!;

  constructor(readonly owner: NodeView) {}

  get transform() {
    return this.owner.groupTransform;
  }

  get blendMode() {
    return this.owner.groupBlendMode;
  }

  /** Opacity multiplies down the tree, a tint is the element's own. */
  get color(): number {
    return (this.owner.groupColorAlpha & 0xff000000) | this.tint;
  }
}

/** One rectangle showing one texture. */
export class QuadElement extends BatchElement {
  override readonly packAsQuad = true;
  /** PixiJS reads the edges from `bounds`. y points up, so the picture's top edge is `minY`. */
  readonly bounds = this;
  minX = 0;
  minY = 0;
  maxX = 0;
  maxY = 0;
}
