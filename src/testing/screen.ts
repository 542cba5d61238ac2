import { centerOf, EditBox, type GameNode, Input, Label, SceneDirector } from '../engine';
import { firstReachable, shownNodes, texts } from '../shell/debug/screenReader';
import { play } from './engine';

/** A node, the whole text of a label, or a node's name. */
export type Target = GameNode | string;

const matches = (node: GameNode, textOrName: string) =>
  node.name === textOrName || node.getComponent(Label)?.text === textOrName;

function fail(problem: string): never {
  throw new Error(`${problem}. On screen: ${texts().join(' | ')}`);
}

/** The first node with this text or name, shown or hidden. */
export function findNode(textOrName: string, root = SceneDirector.root): GameNode | null {
  if (matches(root, textOrName)) return root;
  for (const child of root.children) {
    const found = findNode(textOrName, child);
    if (found) return found;
  }
  return null;
}

/** The first shown node with this text or name. */
export function findShown(textOrName: string): GameNode | null {
  return shownNodes().find(node => matches(node, textOrName)) ?? null;
}

function getShown(target: Target): GameNode[] {
  if (typeof target !== 'string') return [target];
  const nodes = shownNodes().filter(node => matches(node, target));
  return nodes.length > 0 ? nodes : fail(`No shown node has the text or name "${target}"`);
}

function reach(target: Target): GameNode {
  const nodes = getShown(target);
  const reachable = firstReachable(nodes);
  if (reachable) return reachable;
  const { x, y } = centerOf(nodes[0]!);
  const name = typeof target === 'string' ? target : target.name;
  return fail(`A tap on "${name}" would hit "${Input.nodeAt(x, y)?.name ?? 'nothing'}"`);
}

/** Every shown text from back to front, on the whole screen or within one node. */
export function readScreen(within?: Target): string[] {
  return texts(within ? getShown(within)[0] : undefined);
}

/**
 * Taps through the real hit test, scrolling the target into view if necessary, then plays for `seconds` and returns the
 * screen. Fails when the target is missing or covered.
 */
export async function tap(target: Target, seconds?: number): Promise<string[]> {
  Input.tap(reach(target));
  await play(seconds);
  return readScreen();
}

/** Taps an edit box (by node name or placeholder), replaces its text and presses return. */
export async function typeInto(box: Target, text: string): Promise<string[]> {
  const byPlaceholder = shownNodes().find(node => node.getComponent(EditBox)?.placeholder === box);
  Input.tap(reach(byPlaceholder ?? box));
  const focused = EditBox.focused ?? fail('The tap focused no edit box');
  focused.type(text);
  focused.pressReturn();
  await play();
  return readScreen();
}
