import { perSave } from '../save/currentSave';
import { GameTimeService } from './GameTimeService';

/**
 * A pause that follows a state: call the result with whether the clock must stand, as often as you like. Loading a game
 * drops every pause, so the handle is kept for each loaded game.
 */
export function createPauseSwitch(owner: string): (isHeld: boolean) => void {
  const getPause = perSave((): { release?: () => void } => ({}));
  return isHeld => {
    const pause = getPause();
    if (isHeld) {
      pause.release ??= GameTimeService.acquirePause(owner);
    } else {
      pause.release?.();
      pause.release = undefined;
    }
  };
}
