import { GameNode } from '../engine';
import { button, plate, text } from '../ui';

const WIDTH = 620;
const HEIGHT = 300;

/** Says that something of the map is missing and offers to try again. The scene around it stays usable. */
export function showLoadFailure(parent: GameNode, message: string, retry: () => void): void {
  parent.getChild('LoadFailure')?.destroy();
  const node = parent.addChild(new GameNode('LoadFailure'));
  plate(node, 'card', WIDTH, HEIGHT);
  text(node, message, { y: 70, width: WIDTH - 80, size: 38, bold: true });
  text(node, '或许是网络一时不畅', { y: 14, width: WIDTH - 80, size: 27 });
  const tryAgain = () => {
    node.destroy();
    retry();
  };
  button(node, '再试一次', tryAgain, { y: -75, width: 260 });
}
