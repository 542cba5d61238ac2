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

/** Taps the middle of the first node that is called or says so. */
export function tapOn(what: string): void {
  const node = [...shownNodes(SceneDirector.root)].find(
    shown => shown.name === what || shown.getComponent(Label)?.text === what,
  );
  if (!node) throw new Error(`nothing shown is called or says "${what}"`);
  const { x, y, width, height } = node.worldBounds();
  Input.press(x + width / 2, y + height / 2);
  Input.release(x + width / 2, y + height / 2);
}
