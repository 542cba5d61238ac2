import type { GameNode } from '../../engine';
import { fixed, grow, row } from '../layout/stack';
import { type ButtonStyle, button } from './button';

const GAP = 24;
const WIDEST_BUTTON = 320;
const BESIDE_WIDE_BUTTON = 200;

export interface RowButton
  extends Pick<ButtonStyle, 'kind' | 'isChosen' | 'enabled' | 'name' | 'icon' | 'note' | 'size' | 'height'> {
  readonly label: string;
  /** For a long label: the button takes most of the row. */
  readonly isWide?: boolean;
  /** Gets the button's place, as the anchor for a tip. */
  run(anchor: GameNode): void;
}

/** The centred buttons at the foot of a popup, all of one width. False entries are skipped. */
export function buttonRow(parent: GameNode, buttons: readonly (RowButton | false)[]): GameNode {
  const shown = buttons.filter(each => each !== false);
  const widest = shown.some(({ isWide }) => isWide) ? BESIDE_WIDE_BUTTON : WIDEST_BUTTON;
  const width = Math.min(widest, (parent.width + GAP) / shown.length - GAP);
  return row(
    parent,
    { gap: GAP, justify: 'center' },
    shown.map(({ label, run, isWide, ...style }) => {
      const build = (slot: GameNode) => button(slot, label, () => run(slot), style);
      return isWide ? grow(build) : fixed(width, build);
    }),
  );
}
