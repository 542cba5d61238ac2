/*
 * Lays out equally wide cells and keeps the current option in a closure that the tap handlers and
 * the returned methods share. A tap on another option first moves the mark and then tells the
 * screen, while `show` called from outside moves the mark silently.
 */
import { GameNode } from '../../engine';
import type { Place } from '../layout/Place';
import { palette } from '../palette';
import { plate, setPlate } from '../pieces/plate';
import { text } from '../text';
import { FINGER_HEIGHT, onTap } from './tap';

export interface Choice<Id extends string> {
  readonly node: GameNode;
  /** Marks another option without telling the screen. */
  show(id: Id): void;
  /** Options that can't be used look spent and take no taps. */
  setEnabled(enabled: boolean): void;
}

export interface ChoiceStyle extends Place {
  gap?: number;
  size?: number;
}

/** A few options in a row, one of them ticked. */
export function choice<Id extends string>(
  parent: GameNode,
  options: readonly { id: Id; label: string }[],
  chosen: Id,
  choose: (id: Id) => void,
  style: ChoiceStyle = {},
): Choice<Id> {
  const { width = 500, height = 60, gap = 12, size = 26 } = style;
  const node = parent.addChild(new GameNode('Choice')).setPosition(style.x ?? 0, style.y ?? 0);
  node.setSize(width, height);
  // Three options in the default 500 with gaps of 12 get (500 - 24) / 3, about 158.7 each.
  const cellWidth = (width - gap * (options.length - 1)) / options.length;
  let current = chosen;
  let usable = true;
  const cells = options.map(({ id, label }, index) => {
    const cell = node.addChild(new GameNode(`Option_${id}`));
    cell.setPosition(-width / 2 + cellWidth / 2 + index * (cellWidth + gap), 0);
    // The tap area takes in half the gap on either side, so neighbours meet without a dead strip,
    // and it is never lower than a finger needs. The plate keeps the smaller drawn size.
    cell.setSize(cellWidth + gap, Math.max(height, FINGER_HEIGHT));
    const ground = plate(cell, 'light', cellWidth, height);
    const caption = text(cell, label, { size, width: cellWidth - 20 });
    onTap(cell, () => {
      // A tap on the option already ticked is dropped, so `choose` runs only for a change.
      if (!usable || id === current) return;
      show(id);
      choose(id);
    });
    return { id, label, ground, caption };
  });
  const show = (id: Id) => {
    current = id;
    for (const { id: own, label, ground, caption } of cells) {
      const isChosen = own === id;
      setPlate(ground, isChosen ? 'dark' : 'light', cellWidth, height);
      caption.text = isChosen ? `✓ ${label}` : label;
      caption.color = isChosen ? palette.parchment : palette.ink;
    }
  };
  // The cells start out unmarked; this ticks the first choice, or none if no option has that id.
  show(chosen);
  return {
    node,
    show,
    setEnabled: enabled => {
      // Only taps are held back; `show` still moves the mark while disabled.
      usable = enabled;
      node.opacity = enabled ? 255 : 120;
    },
  };
}
