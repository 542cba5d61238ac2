import type { Container } from 'pixi.js';
import type { Drawn } from '../../drawing/Drawn';
import type { BatchElement } from '../BatchElement';
import type { NodeView } from '../NodeView';
import type { RenderContext } from '../RenderContext';

export const NO_ELEMENTS: readonly BatchElement[] = [];

/** The renderer's counterpart of one drawn component. */
export abstract class DrawnPart<C extends Drawn = Drawn> {
  elements: readonly BatchElement[] = NO_ELEMENTS;
  /** A PixiJS object, drawn above the elements and below the node's children. */
  object: Container | null = null;
  /** The component's revision when it was last painted. */
  revision = 0;
  wasEnabled = true;

  constructor(
    readonly component: C,
    readonly view: NodeView,
    readonly context: RenderContext,
  ) {}

  /** Repaints. Returns false if triangles were added or removed, true if they only changed. */
  abstract paint(): boolean;

  /** Called when the node has settled at a different scale than it was painted for. Returns true to repaint. */
  isStale(): boolean {
    return false;
  }

  release(): void {}
}

/** A component that shows nothing of its own, a mask for instance. */
export class NothingPart extends DrawnPart {
  paint(): boolean {
    return true;
  }
}
