import type { GameNode } from '../engine';

/** What a panel tells the main quest's guide to point at. */
export interface GuideTarget {
  node: GameNode | null;
  hint: string;
  /** The guide lets the player act freely. */
  free?: boolean;
}

/** The first shown node that has this name or passes this test, depth first and starting with `root`. */
export function findGuideNode(
  root: GameNode | null,
  wanted: string | ((node: GameNode) => boolean),
): GameNode | null {
  if (!root?.isValid || !root.activeInHierarchy) return null;
  if (typeof wanted === 'string' ? root.name === wanted : wanted(root)) return root;
  for (const child of root.children) {
    const found = findGuideNode(child, wanted);
    if (found) return found;
  }
  return null;
}
