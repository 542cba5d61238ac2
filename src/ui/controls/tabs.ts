import type { Color, GameNode } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { type PlateName, plate, setPlate } from '../pieces/plate';
import { type TextStyleName, text } from '../text';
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

/** The plates of the chosen tab and of the others, and what precedes the chosen label. */
const TAB_LOOKS = {
  ink: { chosen: 'dark', other: 'light', mark: '' },
  paper: { chosen: 'light', other: 'dark', mark: '' },
  jade: { chosen: 'action', other: 'dark', mark: '' },
  /** For the values of a setting. */
  ticked: { chosen: 'dark', other: 'light', mark: '✓ ' },
} as const satisfies Record<string, { chosen: PlateName; other: PlateName; mark: string }>;

export interface TabsStyle extends Place {
  gap?: number;
  style?: TextStyleName;
  look?: keyof typeof TAB_LOOKS;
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
  const { width = slotWidth(parent, 800), height = 72, gap = 12, style = 'label' } = options;
  const look = TAB_LOOKS[options.look ?? 'ink'];
  const node = addPiece(parent, 'Tabs', options, width, height);
  const tabWidth = (width - gap * (items.length - 1)) / items.length;
  let current = chosen;
  let isEnabled = true;
  const cells = items.map((item, index) => {
    const x = (tabWidth - width) / 2 + index * (tabWidth + gap);
    const cell = addPiece(node, item.name ?? `Tab_${item.id}`, { x }, tabWidth, height);
    const ground = plate(cell, look.other, tabWidth, height);
    const label = text(cell, item.label, { style, width: tabWidth - 20, bold: !look.mark });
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
      const kind = item.id === id ? look.chosen : look.other;
      setPlate(ground, kind, tabWidth, height);
      label.text = item.id === id ? look.mark + item.label : item.label;
      label.color = kind === 'light' ? (item.color ?? palette.ink) : palette.parchment;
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
