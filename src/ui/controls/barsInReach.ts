import { Component, type GameNode, Input } from '../../engine';

/** Marks a bar of the hub. Beside a window that leaves the scene in view, its buttons need only one tap. */
export class StaysInReach extends Component {}

function isOnBar(node: GameNode | null): boolean {
  return node !== null && (node.getComponent(StaysInReach) !== null || isOnBar(node.parent));
}

/** Hands a press on `cover` to the bar behind it, if there is one at that point, and closes the window first. */
export function letPressesThroughToBars(cover: GameNode, close: () => void): void {
  cover.on(
    'pressStart',
    event => {
      const { x, y, id } = event;
      cover.active = false;
      if (!isOnBar(Input.nodeAt(x, y))) {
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
