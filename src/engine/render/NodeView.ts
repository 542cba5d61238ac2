import { Container, type Graphics, type InstructionSet, type Renderer } from 'pixi.js';
import type { BatchElement } from './BatchElement';
import type { Clip } from './Clip';
import { type DrawnPart, NO_ELEMENTS } from './parts/DrawnPart';

const NO_PARTS: readonly DrawnPart[] = [];

/**
 * The PixiJS mirror of one node: its place in the tree and the triangles of its components. Every node has one, so it
 * implements only the minimum that PixiJS requires of a renderable.
 */
export class NodeView extends Container {
  override readonly renderPipeId = 'node';
  elements: readonly BatchElement[] = NO_ELEMENTS;
  /** Set when the elements are no longer those that the last batch was built from. */
  rebuild = false;
  /** PixiJS objects that belong to the node itself, drawn below its children's views. */
  own: Container[] | null = null;
  parts: readonly DrawnPart[] = NO_PARTS;
  scaleX = 1;
  scaleY = 1;
  clip: Clip | null = null;
  stencil: Graphics | null = null;

  /** Replaces what the node shows; `sameShape` when only numbers inside the elements changed. */
  show(elements: readonly BatchElement[], sameShape: boolean): void {
    this.elements = elements;
    if (!sameShape) this.rebuild = true;
    if (this.didViewUpdate) return;
    this.didViewUpdate = true;
    this.parentRenderGroup?.onChildViewUpdate(this);
  }

  /** Called by PixiJS to collect the renderables: the node itself, then its children. */
  override collectRenderablesSimple(
    instructions: InstructionSet,
    renderer: Renderer,
    layer: Parameters<Container['collectRenderablesSimple']>[2],
  ): void {
    if (this.elements.length > 0)
      (renderer.renderPipes as unknown as { node: NodePipe }).node.addRenderable(this, instructions);
    this.rebuild = false;
    this.didViewUpdate = false;
    const { children } = this;
    for (let i = 0; i < children.length; i++) children[i]!.collectRenderables(instructions, renderer, layer);
  }
}

/** Feeds the nodes' elements into the PixiJS batcher. */
export class NodePipe {
  static readonly extension = { type: ['webgl-pipes'], name: 'node' };

  constructor(private readonly renderer: Renderer) {}

  addRenderable(view: NodeView, instructions: InstructionSet): void {
    const { batch } = this.renderer.renderPipes;
    const { elements } = view;
    for (let i = 0; i < elements.length; i++) batch.addToBatch(elements[i] as never, instructions);
  }

  updateRenderable(view: NodeView): void {
    // Called for every node that moves: an indexed loop is the quickest.
    const { elements } = view;
    for (let i = 0; i < elements.length; i++) elements[i]!._batcher?.updateElement(elements[i] as never);
  }

  validateRenderable(view: NodeView): boolean {
    if (view.rebuild) return true;
    for (const element of view.elements) {
      if (!element._batch || !element._batcher.checkAndUpdateTexture(element as never, element.texture))
        return true;
    }
    return false;
  }

  destroy(): void {}
}
