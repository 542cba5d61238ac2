import type { GameNode } from '../../engine';
import { palette, shape } from '../../ui';

const NAME = 'NewDot';

/** The red dot on what the player has not looked at yet. */
export function newDotView(card: GameNode, x: number, y: number): void {
  const draw = (drawing: Parameters<Parameters<typeof shape>[1]>[0]) =>
    drawing.circle(0, 0, 10).fill(palette.cinnabar).stroke(palette.paper, 3);
  shape(card, draw, x, y, NAME);
}

export function dropNewDot(card: GameNode): void {
  card.getChild(NAME)?.destroy();
}
