import { Component, GameNode } from '../engine';

class Carried extends Component {
  key!: string;
  save!: () => unknown;
}

const keptAlive = new WeakSet<GameNode>();
const overlays = new WeakSet<GameNode>();
/** The rebuild in progress, with what the old pieces left for their successors. */
let current: { root: GameNode; saved: Map<string, unknown[]> } | null = null;

function pathOf(node: GameNode | null, root: GameNode): string {
  return node && node !== root ? `${pathOf(node.parent, root)}/${node.name}` : '';
}

/**
 * Destroys the children of `root` and builds them again. Scroll positions, the search box being typed in and open menus
 * survive. Panels do this on every refresh; a popup can do it with its content.
 */
export function rebuildChildren(root: GameNode, build: () => void): void {
  const saved = new Map<string, unknown[]>();
  const survivors: GameNode[] = [];
  const collect = (node: GameNode) => {
    if (overlays.has(node)) return;
    const carried = node.getComponent(Carried);
    if (carried) {
      const key = `${pathOf(node, root)}:${carried.key}`;
      saved.set(key, [...(saved.get(key) ?? []), carried.save()]);
    }
    if (keptAlive.has(node)) survivors.push(node);
    else node.children.forEach(collect);
  };
  const old = root.children;
  old.forEach(collect);
  // Survivors wait inside the shown tree, because an edit box that is hidden loses its focus.
  const parking = root.addChild(new GameNode('Parking'));
  for (const node of survivors) parking.addChild(node);
  for (const node of old) if (!overlays.has(node) && node.parent === root) node.destroy();

  const outer = current;
  current = { root, saved };
  try {
    build();
  } finally {
    current = outer;
    parking.destroy();
    for (const node of root.children) if (overlays.has(node)) node.setSiblingIndex(Infinity);
  }
}

/**
 * For kit pieces: returns what the piece at the same place in the tree saved before the rebuild in progress, and
 * registers what this one saves for the next. A node carries one value.
 */
export function carryOver<T>(node: GameNode, key: string, save: () => T): T | undefined {
  Object.assign(node.getComponent(Carried) ?? node.addComponent(Carried), { key, save });
  return current?.saved.get(`${pathOf(node, current.root)}:${key}`)?.shift() as T | undefined;
}

/** Keeps a node alive during a rebuild, for a successor that adopts it. It is destroyed if none does. */
export function keepAlive(node: GameNode): void {
  keptAlive.add(node);
}

/** Leaves a direct child of a rebuilt node untouched, and in front of the new content. */
export function keepInFront(node: GameNode): void {
  overlays.add(node);
}
