import type { GameNode } from '../GameNode';

/**
 * How a renderer learns what changed.
 *
 * It keeps its own object for each node it has drawn in `node.mirror`. Only such nodes report changes, so a
 * tree that was never drawn (a new panel, a test in Node) costs nothing: when the renderer meets a child
 * without a mirror it reads the whole subtree once. It may leave hidden subtrees unread until they are
 * shown: showing a node without a mirror reports `Change.Children` of its parent.
 */
export const Change = {
  /** Position, angle or scale. */
  Transform: 1,
  /** Active or opacity. */
  Look: 2,
  /** Children were added, removed, put in another order, or shown for the first time. */
  Children: 4,
  /** Size or anchor: what is stretched, sliced or clipped by the node's size. */
  Size: 8,
  /** A drawn component was added, removed, enabled, disabled or changed; `Drawn.revision` says which. */
  Drawing: 16,
} as const;

export interface Renderer {
  /**
   * Draws one frame. `changed` holds each mirrored node with something in `node.changes` once, in the order
   * of the first change; `released` holds the mirrors of destroyed nodes. The engine empties both lists and
   * the change bits afterwards.
   */
  render(root: GameNode, changed: readonly GameNode[], released: readonly object[]): void;
}

const changed: GameNode[] = [];
const released: object[] = [];

/** For the setters of the scene graph: notes a change of a node that has been drawn before. */
export function noteChange(node: GameNode, change: number): void {
  if (node.mirror === null) return;
  if (node.changes === 0) changed.push(node);
  node.changes |= change;
}

/** Notes that a destroyed node's mirror may go. */
export function noteRelease(node: GameNode): void {
  if (node.mirror === null) return;
  released.push(node.mirror);
  node.mirror = null;
}

/** Hands everything noted since the last frame to the renderer. */
export function renderChanges(renderer: Renderer, root: GameNode): void {
  try {
    renderer.render(root, changed, released);
  } finally {
    for (const node of changed) node.changes = 0;
    changed.length = 0;
    released.length = 0;
  }
}
