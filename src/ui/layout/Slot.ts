import { GameNode } from '../../engine';
import type { Place } from './Place';

export type Align = 'start' | 'center' | 'end';

/**
 * The node that a layout hands to an item to build into. While the item is built, a side of 0 is still open: the item
 * chooses it and is measured afterwards.
 */
export class Slot extends GameNode {
  /** Horizontal alignment of the texts in it. */
  align: Align = 'center';
}

/** The width that a piece takes when it is given none: its slot's, or `fallback` where there is no such width. */
export function slotWidth(parent: GameNode, fallback: number): number {
  return (parent instanceof Slot && parent.width) || fallback;
}

/** Adds the root node of a piece. */
export function addPiece(
  parent: GameNode,
  name: string,
  place: Place,
  width: number,
  height: number,
): GameNode {
  return parent
    .addChild(new GameNode(name))
    .setPosition(place.x ?? 0, place.y ?? 0)
    .setSize(width, height);
}
