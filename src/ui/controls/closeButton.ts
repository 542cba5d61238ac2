import { GameNode } from '../../engine';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { sinkWhilePressed } from './button';
import { onTap } from './tap';

const RADIUS = 34;
const ARM = 12;

/** The close button at the top right of a panel or popup. `scale` shrinks its drawing, not its tap area. */
export function closeButton(parent: GameNode, close: () => void, x: number, y: number, scale = 1): GameNode {
  const node = parent.addChild(new GameNode('CloseButton')).setPosition(x, y).setSize(96, 96);
  shape(node, drawing =>
    drawing
      .circle(0, 0, RADIUS)
      .fill(palette.inkDeep)
      .stroke(palette.gold, 3)
      .moveTo(-ARM, -ARM)
      .lineTo(ARM, ARM)
      .moveTo(-ARM, ARM)
      .lineTo(ARM, -ARM)
      .stroke(palette.parchment, 5),
  ).node.setScale(scale);
  onTap(node, close);
  sinkWhilePressed(node);
  return node;
}
