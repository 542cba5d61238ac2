import type { GameNode } from '../../engine';

/** Sets nodes side by side with equal gaps, the first and the last at the ends of the row. */
export function spreadInRow(nodes: readonly GameNode[], width: number): void {
  const taken = nodes.reduce((sum, node) => sum + node.width, 0);
  const gap = Math.max(0, (width - taken) / Math.max(1, nodes.length - 1));
  let left = -width / 2;
  for (const node of nodes) {
    node.x = left + node.width / 2;
    left += node.width + gap;
  }
}
