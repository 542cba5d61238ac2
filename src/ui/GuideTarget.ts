import { type GameNode, SceneDirector, ScrollView } from '../engine';

/** What a panel tells the main quest's guide to point at. */
export interface GuideTarget {
  node: GameNode | null;
  /** Empty while the guide keeps silent. */
  hint: string;
  /** The guide lets the player act freely. */
  free?: boolean;
  /** Set when no tap helps and time has to pass. Answers whether the wait goes on. */
  waiting?: () => boolean;
}

/** A panel in which a step of the main quest is done. */
export interface GuidedPanel {
  getMainQuestGuideTarget(): GuideTarget;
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

const REVEAL_MARGIN = 4;

/** How far a span must move to lie within the view: positive when it sticks out beyond the view's far end. */
function getOvershoot(start: number, length: number, viewStart: number, viewLength: number): number {
  const [before, beyond] = [viewStart - start, start + length - viewStart - viewLength];
  if (length >= viewLength - 2 * REVEAL_MARGIN) return 0;
  if (before > 0) return -before - REVEAL_MARGIN;
  return beyond > 0 ? beyond + REVEAL_MARGIN : 0;
}

/** Scrolls every list around the node just far enough to show it. Null when the node is gone, perhaps by that. */
export function revealGuideNode(node: GameNode | null): GameNode | null {
  for (let above = node?.parent; above && node?.isValid; above = above.parent) {
    const view = above.getComponent(ScrollView);
    if (!view) continue;
    const viewport = view.content.parent!;
    const [own, shown] = [node.worldBounds(), viewport.worldBounds()];
    const scale = shown.width / viewport.width;
    const right = view.horizontal ? getOvershoot(own.x, own.width, shown.x, shown.width) / scale : 0;
    const up = view.vertical ? getOvershoot(own.y, own.height, shown.y, shown.height) / scale : 0;
    const { x, y } = view.getOffset();
    if (Math.abs(right) + Math.abs(up) > 1) view.scrollTo({ x: x + right, y: y - up });
  }
  return node?.isValid ? node : null;
}

/** Looks in the popups, the front one first. They hang on the scene, not under the panel that opened them. */
export function findInPopups(wanted: Parameters<typeof findGuideNode>[1]): GameNode | null {
  for (const layer of SceneDirector.scene?.children.toReversed() ?? []) {
    const found = layer.name === 'Popup' && findGuideNode(layer, wanted);
    if (found) return found;
  }
  return null;
}

/** For what the player does without the guide, such as answering a question. */
export const SILENCE: GuideTarget = { node: null, hint: '', free: true };

export function waitWhile(waiting: () => boolean, hint: string): GuideTarget {
  return { node: null, hint, free: true, waiting };
}
