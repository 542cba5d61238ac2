import type { Graphics } from '../engine/drawing/Graphics';
import type { GameNode } from '../engine/GameNode';

type Painter = (drawing: Graphics) => void;

/**
 * Paints the vector drawings of one screen.
 *
 * Drawings are painted at once, shown or hidden, and the engine keeps what was painted through a lost drawing
 * context. So nothing has to be remembered, replayed or forgotten here; those calls stay for the screens that
 * announce when they show or drop a part.
 */
export class NativeGraphicsReplayRegistry {
  register(drawing: Graphics, painter: Painter): Graphics {
    this.update(drawing, painter);
    return drawing;
  }

  /** Paints anew, with another painter. */
  update(drawing: Graphics, painter: Painter): void {
    if (!drawing.isValid) return;
    drawing.clear();
    painter(drawing);
  }

  replayActive(): void {}

  replaySubtree(_node: GameNode): void {}

  forgetSubtree(_node: GameNode): void {}

  clear(): void {}
}

/** Removes and destroys every child, before a list is rebuilt. */
export function destroyNodeChildren(node: GameNode): void {
  node.destroyChildren();
}
