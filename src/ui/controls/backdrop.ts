import { type GameNode, Input } from '../../engine';
import { onTap } from './tap';

const closers = new Map<GameNode, () => void>();
let listens = false;

/** The node behind a popup. A tap on it closes the popup, and so does Escape if the popup is the frontmost. */
export function backdrop(node: GameNode, close: () => void): void {
  onTap(node, close, { sound: false, isControl: false });
  closers.set(node, close);
  if (listens) return;
  listens = true;
  Input.on('keyDown', ({ key }) => key === 'Escape' && closeFrontWindow());
}

/** Whether a panel, a popup or anything else with a backdrop is showing. */
export function isWindowOpen(): boolean {
  return [...closers.keys()].some(node => node.isValid && node.activeInHierarchy);
}

function closeFrontWindow(): void {
  let front: GameNode | null = null;
  for (const node of closers.keys()) {
    if (!node.isValid) closers.delete(node);
    else if (node.activeInHierarchy && (!front || isInFront(node, front))) front = node;
  }
  if (front) closers.get(front)!();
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
