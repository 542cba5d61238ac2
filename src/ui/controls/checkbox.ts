/*
 * Builds a row of a drawn box and a caption, and redraws the box whenever the state changes. A tap
 * flips the state and reports it, while the returned `set` only redraws.
 */
import type { GameNode, Graphics } from '../../engine';
import { fixed, row } from '../layout/stack';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { text } from '../text';
import { sinkWhilePressed } from './button';
import { onTap } from './tap';
import type { Toggle } from './toggle';

const SIDE = 36;

/** A checkbox with its caption; the whole line takes the tap. */
export function checkbox(
  parent: GameNode,
  caption: string,
  on: boolean,
  change: (on: boolean) => void,
): Toggle {
  // Filled in by the slot builder while the row is made, which must happen before `set` first
  // draws.
  let box: Graphics;
  const node = row(parent, { name: 'Checkbox', width: 0, height: 52, gap: 10 }, [
    fixed(SIDE, slot => (box = shape(slot, () => {}))),
    slot => text(slot, caption, { style: 'detail', color: palette.ink }),
  ]);
  let state = on;
  const set = (value: boolean) => {
    state = value;
    // Clearing first is what removes the old tick when the box is switched off.
    box
      .clear()
      .roundRect(-SIDE / 2, -SIDE / 2, SIDE, SIDE, 6)
      .fill(palette.paper)
      .stroke(palette.gold, 3);
    if (state) box.moveTo(-11, 1).lineTo(-3, -9).lineTo(13, 12).stroke(palette.cinnabar, 6);
  };
  set(on);
  onTap(node, () => {
    set(!state);
    // `set` has already flipped the state, so this passes the new value.
    change(state);
  });
  sinkWhilePressed(node);
  return { node, set };
}
