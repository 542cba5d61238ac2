import { clamp } from '../../base/rounding';
import type { GameNode, Label } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { picture } from '../pieces/picture';
import { type PlateName, plate, setPlate } from '../pieces/plate';
import { TEXT_STYLES, text } from '../text';
import { onTap, type TapRule } from './tap';

/** Brown acts, paper is the lesser action, cinnabar harms or attacks, and jade is what is chosen or switched on. */
const KINDS = {
  primary: { plate: 'dark', color: palette.parchment },
  plain: { plate: 'light', color: palette.ink },
  danger: { plate: 'danger', color: palette.paper },
  /** Used in the main menu. */
  menu: { plate: 'menu', color: palette.ink },
  /** A small wooden button, for rows of several. */
  plaque: { plate: 'title', color: palette.parchment },
} as const satisfies Record<string, { plate: PlateName; color: number }>;

const CHOSEN = { plate: 'chosen', color: palette.paper } as const;
const DISABLED = { plate: 'disabled', color: palette.inkSoft } as const;
/** The height of buttons and tabs by default: the least that a finger needs on a phone, in panels and popups. */
export const BUTTON_HEIGHT = 90;
const PRESSED_SCALE = 0.96;
const NOTE_SIZE = TEXT_STYLES.caption.size;
const ICON_SIZE = 52;

export interface ButtonStyle extends Place, TapRule {
  kind?: keyof typeof KINDS;
  /** Makes the button an option or a switch, which looks like a tab; `kind` is then ignored. */
  isChosen?: boolean;
  size?: number;
  enabled?: boolean;
  /** A smaller second line: the price, what is left. */
  note?: string;
  /** The path of a picture in front of the caption. */
  icon?: string;
  name?: string;
}

export interface Button {
  readonly node: GameNode;
  readonly label: Label;
  setLabel(value: string): void;
  /** A disabled button is grey but stays tappable, so that the screen can say why the action is refused. */
  setEnabled(enabled: boolean): void;
}

export function button(
  parent: GameNode,
  caption: string,
  action: () => void,
  style: ButtonStyle = {},
): Button {
  const {
    width = slotWidth(parent, 240),
    height = BUTTON_HEIGHT,
    kind = 'primary',
    isChosen,
    enabled = true,
  } = style;
  const look = isChosen ? CHOSEN : KINDS[isChosen === false ? 'plain' : kind];
  const node = addPiece(parent, style.name ?? 'Button', style, width, height);
  let shown = enabled ? look : DISABLED;
  const ground = plate(node, shown.plate, width, height);
  const { note, icon } = style;
  const iconSize = icon ? Math.min(ICON_SIZE, height - 28) : 0;
  if (icon) picture(node, icon, { x: 18 + (iconSize - width) / 2, width: iconSize, height: iconSize });
  const line = { x: iconSize / 2, width: width - 36 - iconSize, color: shown.color };
  const size = style.size ?? clamp(Math.round(height * (note ? 0.3 : 0.42)), TEXT_STYLES.caption.size, 38);
  const label = text(node, caption, { ...line, y: note ? NOTE_SIZE * 0.65 : 0, size, bold: true });
  label.spacesPair = isChosen === undefined;
  const noteLabel = note ? text(node, note, { ...line, y: -size * 0.62, size: NOTE_SIZE }) : null;
  onTap(node, action, style);
  sinkWhilePressed(node);
  return {
    node,
    label,
    setLabel: value => {
      label.text = value;
    },
    setEnabled: isEnabled => {
      const next = isEnabled ? look : DISABLED;
      if (next === shown) return;
      shown = next;
      setPlate(ground, shown.plate, width, height);
      label.color = shown.color;
      if (noteLabel) noteLabel.color = shown.color;
    },
  };
}

/** Scales a control down slightly while it is pressed. */
export function sinkWhilePressed(node: GameNode): void {
  const release = () => node.setScale(1);
  node.on('pressStart', () => node.setScale(PRESSED_SCALE));
  node.on('pressEnd', release);
  node.on('pressCancel', release);
}
