import { type GameNode, Input } from '../../engine';
import { onTap } from './tap';

interface OpenWindow {
  readonly close: () => void;
  /** The window reaches down to the lower edge of the screen. */
  readonly isAtBottom: boolean;
}

const windows = new Map<GameNode, OpenWindow>();
let listens = false;

/** The node behind a popup. A tap on it closes the popup, and so does Escape if the popup is the frontmost. */
export function backdrop(node: GameNode, close: () => void, { isAtBottom = false } = {}): void {
  onTap(node, close, { sound: false, isControl: false });
  // A destroyed window would keep its whole scene in memory.
  for (const known of windows.keys()) if (!known.isValid) windows.delete(known);
  windows.set(node, { close, isAtBottom });
  if (listens) return;
  listens = true;
  Input.on('keyDown', ({ key }) => key === 'Escape' && closeFrontWindow());
}

function listShownWindows(): OpenWindow[] {
  return [...windows].flatMap(([node, shown]) => (node.isValid && node.activeInHierarchy ? shown : []));
}

/** Whether a panel, a popup or anything else with a backdrop is showing. */
export function isWindowOpen(): boolean {
  return listShownWindows().length > 0;
}

export function isWindowAtBottom(): boolean {
  return listShownWindows().some(({ isAtBottom }) => isAtBottom);
}

function closeFrontWindow(): void {
  let front: GameNode | null = null;
  for (const node of windows.keys()) {
    if (node.isValid && node.activeInHierarchy && (!front || isInFront(node, front))) front = node;
  }
  if (front) windows.get(front)!.close();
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
