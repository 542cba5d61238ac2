import { type GameNode, Input, Label, SceneDirector } from '../engine';

function* shownNodes(node: GameNode): Generator<GameNode> {
  if (!node.activeInHierarchy) return;
  yield node;
  for (const child of node.children) yield* shownNodes(child);
}

/** For tests of screens: every text that is shown, from back to front. */
export function readScreen(): string[] {
  return [...shownNodes(SceneDirector.root)].flatMap(node => node.getComponent(Label)?.text || []);
}

/** The first of the nodes that are shown and called or say so. */
export function findShown(what: string): GameNode | undefined {
  return [...shownNodes(SceneDirector.root)].find(
    node => node.name === what || node.getComponent(Label)?.text === what,
  );
}

/** Taps in the middle of what is called or says so. */
export function tapOn(what: string): void {
  const node = findShown(what);
  if (!node) throw new Error(`nothing is called or says "${what}"; there is ${readScreen().join(' | ')}`);
  const { x, y, width, height } = node.worldBounds();
  Input.press(x + width / 2, y + height / 2);
  Input.release(x + width / 2, y + height / 2);
}
