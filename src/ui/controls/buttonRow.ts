import type { GameNode } from '../../engine';
import { fixed, row } from '../layout/stack';
import { type ButtonStyle, button } from './button';

const GAP = 24;
const WIDEST_BUTTON = 320;

export interface RowButton extends Pick<ButtonStyle, 'kind' | 'enabled' | 'name' | 'icon' | 'size'> {
  readonly label: string;
  /** Gets the button's place, as the anchor for a tip. */
  run(anchor: GameNode): void;
}

/** The centred buttons at the foot of a popup, all of one width. False entries are skipped. */
export function buttonRow(parent: GameNode, buttons: readonly (RowButton | false)[]): GameNode {
  const shown = buttons.filter(each => each !== false);
  const width = Math.min(WIDEST_BUTTON, (parent.width + GAP) / shown.length - GAP);
  return row(
    parent,
    { gap: GAP, justify: 'center' },
    shown.map(({ label, run, ...style }) =>
      fixed(width, slot => button(slot, label, () => run(slot), style)),
    ),
  );
}
