import { GameNode, Graphics } from '../engine';
import { palette } from '../ui';

/** Posts at both ends of a bar, for windows in which it doesn't reach from edge to edge. */
export function addBarEnds(bar: GameNode, width: number, height: number): GameNode {
  const ends = bar.addChild(new GameNode('Ends'));
  const drawing = ends.addComponent(Graphics);
  for (const x of [-width / 2, width / 2]) {
    drawing
      .rect(x - 5, -height / 2 + 2, 10, height)
      .fill(palette.gold)
      .stroke(palette.bark, 2);
  }
  return ends;
}
