import { clamp } from '../../base/rounding';
import type { GameNode, Label, Sprite } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { type PlateName, plate } from '../pieces/plate';
import { TEXT_STYLES, text } from '../text';
import { onTap, type TapRule } from './tap';

const KINDS = {
  primary: { plate: 'dark', color: palette.parchment },
  plain: { plate: 'light', color: palette.ink },
  danger: { plate: 'dark', color: 0xf2b49a },
  /** Of the launch menu. */
  menu: { plate: 'menu', color: palette.ink },
  /** Small and wooden, for many side by side. */
  plaque: { plate: 'title', color: palette.parchment },
} as const satisfies Record<string, { plate: PlateName; color: number }>;

const DISABLED_TINT = 0xa8a196;
const PRESSED_SCALE = 0.96;

export interface ButtonStyle extends Place, TapRule {
  kind?: keyof typeof KINDS;
  size?: number;
  enabled?: boolean;
  name?: string;
}

export interface Button {
  readonly node: GameNode;
  readonly label: Label;
  setLabel(value: string): void;
  /** A disabled button stays tappable, so that the screen can say why it refuses; it only looks spent. */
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
  const label = text(node, caption, {
    width: width - 36,
    size: style.size ?? clamp(Math.round(height * 0.42), TEXT_STYLES.caption.size, 38),
    color: KINDS[kind].color,
    bold: true,
  });
  onTap(node, action, style);
  sinkWhilePressed(node);
  const made: Button = {
    node,
    label,
    setLabel: value => {
      label.text = value;
    },
    setEnabled: enabled => {
      ground.tint = enabled ? palette.white : DISABLED_TINT;
      label.node.opacity = enabled ? 255 : 150;
    },
  };
  made.setEnabled(style.enabled ?? true);
  return made;
}

/** The small give of a pressed control. */
export function sinkWhilePressed(node: GameNode): void {
  const release = () => node.setScale(1);
  node.on('pressStart', () => node.setScale(PRESSED_SCALE));
  node.on('pressEnd', release);
  node.on('pressCancel', release);
}
