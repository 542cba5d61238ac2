import { Component, type GameNode, Input } from '../../engine';

/** Marks a bar of the hub. Beside a window that leaves the scene in view, its buttons need only one tap. */
export class StaysInReach extends Component {}

/** Marks the time control, whose buttons need only one tap beside a window that a tap closes. */
export class AlwaysInReach extends Component {}

type Mark = typeof StaysInReach | typeof AlwaysInReach;

function isMarked(node: GameNode | null, mark: Mark): boolean {
  return node !== null && (node.getComponent(mark) !== null || isMarked(node.parent, mark));
}

/** Hands a press on `cover` to what is marked behind it, if that lies at this point, and closes the window first. */
export function letPressesThrough(
  cover: GameNode,
  close: () => void,
  mark: Mark = StaysInReach,
  mayClose = () => true,
): void {
  cover.on(
    'pressStart',
    event => {
      if (!mayClose()) return;
      const { x, y, id } = event;
      cover.active = false;
      if (!isMarked(Input.nodeAt(x, y), mark)) {
        cover.active = true;
        return;
      }
      event.stop();
      close();
      Input.press(x, y, id);
    },
    { capture: true },
  );
}
