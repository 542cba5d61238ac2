import type { Container } from 'pixi.js';
import type { Drawn } from '../../drawing/Drawn';
import type { BatchElement } from '../BatchElement';
import type { NodeView } from '../NodeView';
import type { RenderContext } from '../RenderContext';

export const NO_ELEMENTS: readonly BatchElement[] = [];

/** What one drawn component has become on the screen. */
export abstract class DrawnPart<C extends Drawn = Drawn> {
  elements: readonly BatchElement[] = NO_ELEMENTS;
  /** Drawn by the library itself, above the elements and below the node's children. */
  object: Container | null = null;
  /** Of the component when it was last painted. */
  revision = 0;
  wasEnabled = true;
  /** The part's place in `SizedParts`, or -1. */
  sizedIndex = -1;

  constructor(
    readonly component: C,
    readonly view: NodeView,
    readonly context: RenderContext,
  ) {}

  /** Paints anew. False when triangles were added or removed, true when they only changed. */
  abstract paint(): boolean;

  /** The node is seen larger or smaller than when it was painted, and has come to rest. True: paint again. */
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
