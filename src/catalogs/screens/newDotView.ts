import type { GameNode } from '../../engine';
import { palette, pin, shape } from '../../ui';

const NAME = 'NewDot';

/** The red dot on what the player has not looked at yet. */
export function newDotView(card: GameNode): void {
  const dot = shape(
    card,
    drawing => drawing.circle(0, 0, 10).fill(palette.cinnabar).stroke(palette.paper, 3),
    0,
    0,
    NAME,
  );
  pin(dot.node, { top: 20, right: 20 });
}

export function dropNewDot(card: GameNode): void {
  card.getChild(NAME)?.destroy();
}
