import type { GameNode } from '../GameNode';

/**
 * Dirty flags for the renderer, which keeps its own object for each drawn node in `node.mirror`. Only mirrored nodes
 * report changes, so a tree that was never drawn (a new panel, a test in Node) costs nothing: when the renderer finds a
 * child without a mirror, it reads the whole subtree once. It may skip hidden subtrees until they are shown; showing a
 * node without a mirror reports `Change.Children` on its parent.
 */
export const Change = {
  /** Position, angle or scale. */
  Transform: 1,
  /** Active or opacity. */
  Look: 2,
  /** Children were added, removed, put in another order, or shown for the first time. */
  Children: 4,
  /** Size or anchor. Affects whatever is stretched, sliced or clipped by the node's size. */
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

/** Marks a mirrored node as dirty. Called by the scene graph's setters. */
export function noteChange(node: GameNode, change: number): void {
  if (node.mirror === null) return;
  if (node.changes === 0) changed.push(node);
  node.changes |= change;
}

/** Queues a destroyed node's mirror for release. */
export function noteRelease(node: GameNode): void {
  if (node.mirror === null) return;
  released.push(node.mirror);
  node.mirror = null;
}

/** Passes the changes since the last frame to the renderer. */
export function renderChanges(renderer: Renderer, root: GameNode): void {
  try {
    renderer.render(root, changed, released);
  } finally {
    for (const node of changed) node.changes = 0;
    changed.length = 0;
    released.length = 0;
  }
}
