import { type GameNode, Input, type PointerInput, Time } from '../../engine';
import { GameAudioService } from '../../shell/GameAudioService';

/** What a finger needs: a control that looks lower still takes its taps from so much height. */
export const FINGER_HEIGHT = 88;

export interface TapRule {
  /** How far the finger may wander before the press counts as a drag. */
  moveLimit?: number;
  /** A second tap on the same control within this time is a slip. */
  gapMs?: number;
  sound?: boolean;
  /** Whether a mouse shows that there is something to press. */
  isControl?: boolean;
}

/**
 * The one tap rule of all screens: the innermost control under the finger acts, once, when it is released
 * where it was pressed. Returns what removes the control.
 */
export function onTap(node: GameNode, action: (event: PointerInput) => void, rule: TapRule = {}): () => void {
  const { moveLimit = 12, gapMs = 260, sound = true, isControl = true } = rule;
  if (isControl) Input.addControl(node);
  let pressed = false;
  let lastTapAt = Number.NEGATIVE_INFINITY;
  const removers = [
    node.on('pressStart', (event: PointerInput) => {
      pressed = true;
      event.stop();
    }),
    node.on('pressMove', (event: PointerInput) => {
      const dx = event.x - event.startX;
      const dy = event.y - event.startY;
      if (dx * dx + dy * dy > moveLimit * moveLimit) pressed = false;
    }),
    node.on('pressCancel', () => {
      pressed = false;
    }),
    node.on('pressEnd', (event: PointerInput) => {
      event.stop();
      if (!pressed) return;
      pressed = false;
      const now = Time.now();
      if (now - lastTapAt < gapMs) return;
      lastTapAt = now;
      if (sound) GameAudioService.playUiClickActionFeedback(node);
      action(event);
    }),
  ];
  return () => {
    for (const remove of removers) remove();
  };
}
