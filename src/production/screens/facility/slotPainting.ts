import type { GameNode } from '../../../engine';
import { addPiece, picture } from '../../../ui';
import type { Paintings } from './FacilityScreen';
import type { SlotState } from './SlotView';
import { playWorkEffect } from './workEffect';

const OPACITIES: Readonly<Partial<Record<SlotState, number>>> = { building: 178, empty: 70, locked: 50 };

/** A furnace, desk or field in a square: faint until it is built, and animated while it works. */
export function slotPainting(
  parent: GameNode,
  { getPath, size, workEffect }: Paintings,
  level: number,
  side: number,
  state: SlotState = 'idle',
): GameNode {
  const node = addPiece(parent, 'SlotPainting', {}, side, side);
  const painting = picture(node, getPath(level, state === 'working'), {
    width: side * size.width,
    height: side * size.height,
    opacity: OPACITIES[state],
    greyscale: state === 'locked',
  });
  if (state === 'working' && workEffect) playWorkEffect(painting.node, workEffect);
  return node;
}
