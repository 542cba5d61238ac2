import type { GameNode } from '../../engine';
import { palette } from '../palette';
import { shape } from './picture';

const RADIUS = 18;

/** The round mark at the start of a row that can be chosen. */
export function selectionMark(parent: GameNode, isChosen: boolean): GameNode {
  const { node } = shape(parent, drawing => {
    drawing
      .circle(0, 0, RADIUS)
      .fill(isChosen ? palette.jade : palette.paper)
      .stroke(palette.gold, 2);
    if (isChosen) drawing.moveTo(-9, 0).lineTo(-2, -7).lineTo(10, 8).stroke(palette.paper, 4);
  });
  return node.setSize(2 * RADIUS, 2 * RADIUS);
}
