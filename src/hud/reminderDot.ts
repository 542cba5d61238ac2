import type { GameNode, Graphics } from '../engine';
import { picture } from '../ui';

interface Place {
  readonly name: string;
  readonly x: number;
  readonly y: number;
  readonly size?: number;
}

const drawDot = (drawing: Graphics) => drawing.circle(0, 0, 12).fill(0xcd392a).stroke(0xffefd3, 2);

/** The red dot that says that something waits for the player. It is hidden at first. */
export function reminderDot(parent: GameNode, { size = 34, ...place }: Place): GameNode {
  const { node } = picture(parent, 'textures/common/member_reminder_dot', {
    ...place,
    width: size,
    height: size,
    fallback: drawDot,
  });
  node.active = false;
  return node;
}
