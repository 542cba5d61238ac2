import type { Color, GameNode } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { plate, setPlate } from '../pieces/plate';
import { type TextStyleName, text } from '../text';
import { BUTTON_HEIGHT } from './button';
import { onTap } from './tap';

export interface TabItem<Id extends string> {
  readonly id: Id;
  readonly label: string;
  /** The node's name; `Tab_<id>` by default. */
  readonly name?: string;
  /** The label's colour on a light plate; ink by default. */
  readonly color?: Color;
}

export interface Tabs<Id extends string> {
  readonly node: GameNode;
  /** Marks another tab without calling `choose`. */
  show(id: Id): void;
  /** Disabled tabs are dimmed and ignore taps. */
  setEnabled(enabled: boolean): void;
}

export interface TabsStyle extends Place {
  gap?: number;
  style?: TextStyleName;
  /** Ticks the chosen label, for the values of a setting. */
  isTicked?: boolean;
  /** Called for a tap on the tab that is already chosen. */
  onChosenAgain?: () => void;
}

/** A row of options of equal width, one of them chosen. */
export function tabs<Id extends string>(
  parent: GameNode,
  items: readonly TabItem<Id>[],
  chosen: Id,
  choose: (id: Id) => void,
  options: TabsStyle = {},
): Tabs<Id> {
  const {
    width = slotWidth(parent, 800),
    height = BUTTON_HEIGHT,
    gap = 12,
    style = 'label',
    isTicked,
  } = options;
  const node = addPiece(parent, 'Tabs', options, width, height);
  const tabWidth = (width - gap * (items.length - 1)) / items.length;
  let current = chosen;
  let isEnabled = true;
  const cells = items.map((item, index) => {
    const x = (tabWidth - width) / 2 + index * (tabWidth + gap);
    const cell = addPiece(node, item.name ?? `Tab_${item.id}`, { x }, tabWidth, height);
    const ground = plate(cell, 'light', tabWidth, height);
    const label = text(cell, item.label, { style, width: tabWidth - 20, bold: !isTicked });
    onTap(cell, () => {
      if (!isEnabled) return;
      if (item.id === current) return options.onChosenAgain?.();
      show(item.id);
      choose(item.id);
    });
    return { item, ground, label };
  });
  const show = (id: Id) => {
    current = id;
    for (const { item, ground, label } of cells) {
      const isChosen = item.id === id;
      setPlate(ground, isChosen ? 'chosen' : 'light', tabWidth, height);
      label.text = isChosen && isTicked ? `✓ ${item.label}` : item.label;
      label.color = isChosen ? palette.paper : (item.color ?? palette.ink);
    }
  };
  show(chosen);
  return {
    node,
    show,
    setEnabled: enabled => {
      isEnabled = enabled;
      node.opacity = enabled ? 255 : 120;
    },
  };
}
