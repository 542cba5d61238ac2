import type { GameNode } from '../../engine';
import { card, leader } from '../layout/containers';
import { column, grow, type Item, row, type StackStyle } from '../layout/stack';
import { palette } from '../palette';
import { text } from '../text';
import { picture } from './picture';

const ORNAMENT = { path: 'textures/common/embellish', width: 128, height: 32 };

function ornament(parent: GameNode, isMirrored: boolean): void {
  const frame = row(parent, { name: 'Ornament', width: ORNAMENT.width, height: ORNAMENT.height }, []);
  picture(frame, ORNAMENT.path, ORNAMENT).node.setScale(isMirrored ? -1 : 1, 1);
}

/** A centred heading between two ornaments. */
export function sectionHeading(parent: GameNode, title: string): GameNode {
  return row(parent, { name: 'SectionHeading', height: 56, gap: 20, justify: 'center' }, [
    slot => ornament(slot, false),
    slot => text(slot, title, { style: 'heading' }),
    slot => ornament(slot, true),
  ]);
}

/** A small heading on the left, followed by a line. */
export function ruledHeading(parent: GameNode, title: string): GameNode {
  return row(parent, { gap: 20 }, [
    slot => text(slot, title, { style: 'label', color: palette.accent }),
    leader(),
  ]);
}

/** A card under an ornamented heading. `height` is that of both; the rest of the style is the card's. */
export function section(
  parent: GameNode,
  title: string,
  { name = 'Section', height = parent.height, ...style }: StackStyle,
  items: readonly Item[],
): GameNode {
  const body = (slot: GameNode) => card(slot, style, items);
  return column(parent, { name, height, gap: 10 }, [
    slot => sectionHeading(slot, title),
    height ? grow(body) : body,
  ]);
}
