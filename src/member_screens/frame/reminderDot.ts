import type { GameNode } from '../../engine';
import { palette, picture, pin } from '../../ui';

const REMINDER_DOT = 'textures/common/member_reminder_dot';
const SIZE = 32;

/** Marks the top right corner of an avatar or a tab: somebody waits for a breakthrough. */
export function reminderDot(parent: GameNode, name: string, inset: number): void {
  const { node } = picture(parent, REMINDER_DOT, {
    name,
    width: SIZE,
    height: SIZE,
    fallback: drawing => drawing.circle(0, 0, 11).fill(palette.cinnabar).stroke(palette.paper, 3),
  });
  pin(node, { top: inset, right: inset });
}
