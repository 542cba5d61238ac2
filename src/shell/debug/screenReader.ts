import {
  centerOf,
  type GameNode,
  Input,
  Label,
  Mask,
  type Point,
  SceneDirector,
  ScrollView,
  View,
} from '../../engine';

/** The active nodes of a subtree in drawing order, its root included. */
export function shownNodes(root: GameNode = SceneDirector.root): GameNode[] {
  const nodes: GameNode[] = [];
  const visit = (node: GameNode) => {
    if (!node.active) return;
    nodes.push(node);
    node.children.forEach(visit);
  };
  visit(root);
  return nodes;
}

function textOf(node: GameNode): string {
  return node.getComponent(Label)?.text ?? '';
}

/** Every text of a subtree, from back to front. */
export function texts(root?: GameNode): string[] {
  return shownNodes(root).flatMap(node => textOf(node) || []);
}

/** Best matches first: labels with exactly this text, nodes with this name, labels that contain the text. */
function findNodes(textOrName: string): GameNode[] {
  const nodes = shownNodes();
  return [
    ...nodes.filter(node => textOf(node) === textOrName),
    ...nodes.filter(node => node.name === textOrName),
    ...nodes.filter(node => textOf(node) !== textOrName && textOf(node).includes(textOrName)),
  ];
}

export function isOnScreen({ x, y }: Point): boolean {
  return Math.abs(x) <= View.visibleWidth / 2 && Math.abs(y) <= View.visibleHeight / 2;
}

function isClipped(node: GameNode, point: Point): boolean {
  for (let above = node.parent; above; above = above.parent) {
    const { x, y } = above.toLocal(point.x, point.y);
    if (above.getComponent(Mask)?.lets(x, y) === false) return true;
  }
  return false;
}

/** Whether a tap on the node's centre reaches the node, a descendant, or the control that contains it. */
export function isReachable(node: GameNode): boolean {
  const center = centerOf(node);
  const hit = isOnScreen(center) && !isClipped(node, center) ? Input.nodeAt(center.x, center.y) : null;
  return hit !== null && (hit === node || hit.isDescendantOf(node) || node.isDescendantOf(hit));
}

/** Centres the node in every scroll view above it, as far as each can scroll. */
function scrollIntoView(node: GameNode): void {
  for (let above = node.parent; above; above = above.parent) {
    const view = above.getComponent(ScrollView);
    if (!view) continue;
    const viewport = view.content.parent ?? above;
    const center = centerOf(node);
    const { x, y } = viewport.toLocal(center.x, center.y);
    const offset = view.getOffset();
    view.scrollTo({
      x: offset.x + x - viewport.width * (0.5 - viewport.anchorX),
      y: offset.y - y + viewport.height * (0.5 - viewport.anchorY),
    });
  }
}

/** The first of the nodes that a tap can reach. Scrolls only when none is reachable as it is. */
export function firstReachable(nodes: readonly GameNode[]): GameNode | undefined {
  return (
    nodes.find(isReachable) ??
    nodes.find(node => {
      scrollIntoView(node);
      return isReachable(node);
    })
  );
}

/** The best match that a tap can reach, scrolled into view if necessary. Throws when there is none. */
export function findReachable(textOrName: string): GameNode {
  const found = findNodes(textOrName);
  if (!found[0]) throw new Error(`no shown node has the text or name "${textOrName}"`);
  const target = firstReachable(found);
  if (target) return target;
  const { x, y } = centerOf(found[0]);
  throw new Error(`"${textOrName}" is shown, but "${Input.nodeAt(x, y)?.name ?? 'nothing'}" takes its taps`);
}

/** Names from the scene or layer down to the node, for messages. */
export function pathOf(node: GameNode): string {
  const names: string[] = [];
  for (let above = node; above.parent?.parent; above = above.parent) names.unshift(above.name || '?');
  return names.join('/');
}
