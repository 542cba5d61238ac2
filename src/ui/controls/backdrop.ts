import { once } from '../../base/once';
import { BlockInput, type GameNode, Input, SceneDirector, View } from '../../engine';
import { onTap } from './tap';

const windows = new Set<GameNode>();
const escapes = new Map<GameNode, () => void>();

/** Outside `onEscape`, because a listener made there would keep its first node in memory. */
const listen = once(() => {
  Input.on('keyDown', ({ key }) => key === 'Escape' && pressEscape());
});

/**
 * The node behind a popup. A tap on it closes the popup, and so does Escape if the popup is the frontmost, unless it is
 * given an action of its own. Returns a function that leaves Escape to the next one, for a popup that is fading out.
 */
export function backdrop(node: GameNode, close: () => void, escapeAction = close): () => void {
  onTap(node, close, { sound: false, isControl: false });
  forgetDestroyed(windows);
  windows.add(node);
  return onEscape(node, escapeAction);
}

/** Gives Escape to the frontmost of these nodes that is shown. Returns a function that takes the node out. */
export function onEscape(node: GameNode, act: () => void): () => void {
  forgetDestroyed(escapes);
  escapes.set(node, act);
  listen();
  return () => escapes.delete(node);
}

/** A destroyed window would keep its whole scene in memory. */
function forgetDestroyed(nodes: Set<GameNode> | Map<GameNode, unknown>): void {
  for (const node of nodes.keys()) if (!node.isValid) nodes.delete(node);
}

const isShown = (node: GameNode) => node.isValid && node.activeInHierarchy;

/** Whether a panel, a popup or anything else with a backdrop is showing. */
export function isWindowOpen(): boolean {
  return [...windows].some(isShown);
}

/** What Escape would close, one after the other. Empty while the frontmost can't be reached. */
export function listEscapable(): GameNode[] {
  const shown = [...escapes.keys()].filter(isShown).sort((a, b) => (isInFront(a, b) ? -1 : 1));
  return shown[0] && !isCovered(shown[0]) ? shown : [];
}

function pressEscape(): void {
  const [front] = listEscapable();
  if (front) escapes.get(front)!();
}

/** Whether something that holds back every tap lies over the node: an animation, a curtain, a running job. */
function isCovered(node: GameNode): boolean {
  const { visibleWidth, visibleHeight } = View;
  return SceneDirector.root.getComponentsInChildren(BlockInput).some(blocker => {
    // A backdrop in front of the frontmost window is fading out.
    if (!blocker.isRunning || windows.has(blocker.node) || !isInFront(blocker.node, node)) return false;
    const { width, height } = blocker.node.worldBounds();
    return width >= visibleWidth && height >= visibleHeight;
  });
}

/** The sibling indices from the root down to the node. */
function placeOf(node: GameNode): number[] {
  return node.parent ? [...placeOf(node.parent), node.siblingIndex] : [];
}

function isInFront(a: GameNode, b: GameNode): boolean {
  const [placesA, placesB] = [placeOf(a), placeOf(b)];
  const level = placesA.findIndex((place, i) => place !== placesB[i]);
  return level >= 0 && placesA[level]! > (placesB[level] ?? -1);
}
