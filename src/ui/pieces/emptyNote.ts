import type { GameNode } from '../../engine';
import { column } from '../layout/stack';
import { palette } from '../palette';
import { text } from '../text';
import { picture } from './picture';

const SIDE_MARGIN = 40;
const VIGNETTE = { name: 'Vignette', width: 480, height: 315, opacity: 170 };
/** A lower or narrower place has room for the sentence only. */
const LEAST_SIDE_FOR_VIGNETTE = 560;

/** A faint landscape for a large part of a page that has nothing on it. */
export function vignette(parent: GameNode): GameNode {
  return picture(parent, 'textures/common/empty_vignette', VIGNETTE).node;
}

/** The sentence that stands in the middle of a place where a list would be, under a vignette if the place is large. */
export function emptyNote(parent: GameNode, sentence: string): GameNode {
  const isLarge = Math.min(parent.width, parent.height) >= LEAST_SIDE_FOR_VIGNETTE;
  return column(parent, { name: 'EmptyNote', height: 0, padding: { x: SIDE_MARGIN }, gap: 12 }, [
    isLarge && vignette,
    slot => text(slot, sentence, { wrap: true, color: palette.inkSoft }),
  ]);
}
