import { GameNode, type Label, type Sprite } from '../../engine';
import type { Place } from '../layout/Place';
import { palette } from '../palette';
import { type PlateName, plate } from '../pieces/plate';
import { text } from '../text';
import { FINGER_HEIGHT, onTap, type TapRule } from './tap';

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
  /** Less than a finger's only where another button stands close above or below. */
  tapHeight?: number;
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
  const { width = 240, height = 92, tapHeight = FINGER_HEIGHT, kind = 'primary' } = style;
  const node = parent.addChild(new GameNode(style.name ?? 'Button'));
  node.setPosition(style.x ?? 0, style.y ?? 0).setSize(width, Math.max(height, tapHeight));
  const ground: Sprite = plate(node, KINDS[kind].plate, width, height);
  const label = text(node, caption, {
    width: width - 36,
    size: style.size ?? Math.round(Math.min(38, height * 0.42)),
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
