import { Component, type GameNode } from '../engine';

class PendingRelease extends Component {
  release: (() => void) | null = null;

  // The engine disables a component before it destroys it, so this covers both.
  protected override onDisable(): void {
    const { release } = this;
    this.release = null;
    this.destroy();
    release?.();
  }
}

/**
 * Ties a pause, a subscription or a popup to a node: `release` runs exactly once, as soon as the node or one of its
 * ancestors is hidden or destroyed, and immediately if the node isn't shown now. Returns a function that releases early.
 */
export function releaseWith(node: GameNode, release: () => void): () => void {
  if (!node.activeInHierarchy) {
    release();
    return () => {};
  }
  const pending = node.addComponent(PendingRelease);
  pending.release = release;
  return () => {
    pending.enabled = false;
  };
}
