import type { Color, GameNode } from '../../engine';
import { row } from '../layout/stack';
import { palette } from '../palette';
import { text } from '../text';
import type { Painter } from './picture';

/** A rounded background in a light wash of the colour. */
export function wash(color: Color, alpha = 0.14, radius = 10): Painter {
  return (drawing, width, height) =>
    drawing.roundRect(-width / 2, -height / 2, width, height, radius).fill(color, alpha);
}

/** A word on a coloured chip, as wide as it needs: a rank, a role, a state. */
export function tag(parent: GameNode, word: string, color: Color = palette.accent): GameNode {
  return row(
    parent,
    { name: 'Tag', width: 0, height: 36, padding: { x: 12 }, background: wash(color, 1, 8) },
    [slot => text(slot, word, { style: 'caption', color: palette.paper })],
  );
}
