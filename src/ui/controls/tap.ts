import { ListenerSet } from '../../base/ListenerSet';
import { type GameNode, Input, type PointerInput, startTimer, Time } from '../../engine';
import { carryOver } from '../rebuild';

/** The smallest side of a tap area, however small the control is drawn: 36 pixels on a phone that is 390 wide. */
export const FINGER_HEIGHT = 100;

const HOLD_SECONDS = 0.5;

/** Reports the control of every accepted tap that should click; the audio service listens. */
export const audibleTaps = new ListenerSet<GameNode>('onTap');

export function widenForFinger(node: GameNode): void {
  node.minTapWidth = FINGER_HEIGHT;
  node.minTapHeight = FINGER_HEIGHT;
}

export interface TapRule {
  /** How far the finger may wander before the press counts as a drag. */
  moveLimit?: number;
  /** A second tap on the same control within this time is ignored. */
  gapMs?: number;
  sound?: boolean;
  /** Whether the mouse cursor becomes a pointer over the node. */
  isControl?: boolean;
  /** Called in place of the action when the finger rests on the node for half a second. */
  onHold?: () => void;
}

/**
 * The one tap rule of all screens: the innermost control under the finger acts, once, when it is released
 * where it was pressed. Returns what removes the control.
 */
export function onTap(node: GameNode, action: (event: PointerInput) => void, rule: TapRule = {}): () => void {
  const { moveLimit = 12, gapMs = 260, sound = true, isControl = true, onHold } = rule;
  if (isControl) {
    Input.addControl(node);
    widenForFinger(node);
  }
  let pressed = false;
  // Carried over, or a double tap would act twice whenever the first tap rebuilds the screen.
  let lastTapAt: number = carryOver(node, 'tap', () => lastTapAt) ?? Number.NEGATIVE_INFINITY;
  let cancelHold: (() => void) | undefined;
  const hold = () => {
    if (!pressed || !node.activeInHierarchy) return;
    pressed = false;
    if (sound) audibleTaps.notify(node);
    onHold?.();
  };
  const removers = [
    node.on('pressStart', event => {
      pressed = true;
      cancelHold?.();
      if (onHold) cancelHold = startTimer(hold, HOLD_SECONDS);
      event.stop();
    }),
    node.on('pressMove', event => {
      const dx = event.x - event.startX;
      const dy = event.y - event.startY;
      if (dx * dx + dy * dy > moveLimit * moveLimit) pressed = false;
    }),
    node.on('pressCancel', () => {
      pressed = false;
    }),
    node.on('pressEnd', event => {
      event.stop();
      if (!pressed) return;
      pressed = false;
      const now = Time.now();
      if (now - lastTapAt < gapMs) return;
      lastTapAt = now;
      if (sound) audibleTaps.notify(node);
      action(event);
    }),
  ];
  return () => {
    for (const remove of removers) remove();
  };
}
