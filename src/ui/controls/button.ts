import { clamp } from '../../base/rounding';
import type { GameNode, Label, Sprite } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { picture } from '../pieces/picture';
import { type PlateName, plate } from '../pieces/plate';
import { TEXT_STYLES, text } from '../text';
import { onTap, type TapRule } from './tap';

const KINDS = {
  primary: { plate: 'dark', color: palette.parchment },
  plain: { plate: 'light', color: palette.ink },
  danger: { plate: 'dark', color: 0xf2b49a },
  /** Used on the world map, for peaceful and for warlike orders. */
  jade: { plate: 'jade', color: palette.paper },
  cinnabar: { plate: 'cinnabar', color: palette.paper },
  /** Used in the main menu. */
  menu: { plate: 'menu', color: palette.ink },
  /** A small wooden button, for rows of several. */
  plaque: { plate: 'title', color: palette.parchment },
} as const satisfies Record<string, { plate: PlateName; color: number }>;

/** A disabled button fades into the page. Darkening it would make a light one look chosen. */
const DISABLED = { tint: 0xdcdcdc, groundOpacity: 135, inkOpacity: 135, lightOpacity: 235 };
const PRESSED_SCALE = 0.96;
const NOTE_SIZE = 22;
const ICON_SIZE = 52;

export interface ButtonStyle extends Place, TapRule {
  kind?: keyof typeof KINDS;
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
  /** A disabled button is dimmed but stays tappable, so that the screen can say why the action is refused. */
  setEnabled(enabled: boolean): void;
}

export function button(
  parent: GameNode,
  caption: string,
  action: () => void,
  style: ButtonStyle = {},
): Button {
  const { width = slotWidth(parent, 240), height = 92, kind = 'primary' } = style;
  const node = addPiece(parent, style.name ?? 'Button', style, width, height);
  const ground: Sprite = plate(node, KINDS[kind].plate, width, height);
  const { note, icon } = style;
  const { color } = KINDS[kind];
  const iconSize = icon ? Math.min(ICON_SIZE, height - 28) : 0;
  if (icon) picture(node, icon, { x: 18 + (iconSize - width) / 2, width: iconSize, height: iconSize });
  const line = { x: iconSize / 2, width: width - 36 - iconSize, color };
  const size = style.size ?? clamp(Math.round(height * (note ? 0.3 : 0.42)), TEXT_STYLES.caption.size, 38);
  const label = text(node, caption, { ...line, y: note ? NOTE_SIZE * 0.65 : 0, size, bold: true });
  const noteLabel = note ? text(node, note, { ...line, y: -size * 0.62, size: NOTE_SIZE }) : null;
  onTap(node, action, style);
  sinkWhilePressed(node);
  const made: Button = {
    node,
    label,
    setLabel: value => {
      label.text = value;
    },
    setEnabled: enabled => {
      ground.tint = enabled ? palette.white : DISABLED.tint;
      ground.node.opacity = enabled ? 255 : DISABLED.groundOpacity;
      label.node.opacity = enabled
        ? 255
        : color === palette.ink
          ? DISABLED.inkOpacity
          : DISABLED.lightOpacity;
      if (noteLabel) noteLabel.node.opacity = label.node.opacity;
    },
  };
  made.setEnabled(style.enabled ?? true);
  return made;
}

/** Scales a control down slightly while it is pressed. */
export function sinkWhilePressed(node: GameNode): void {
  const release = () => node.setScale(1);
  node.on('pressStart', () => node.setScale(PRESSED_SCALE));
  node.on('pressEnd', release);
  node.on('pressCancel', release);
}
