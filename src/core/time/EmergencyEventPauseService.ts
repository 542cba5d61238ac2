import { GameTimeService } from './GameTimeService';

/** Holds the clock while the player reads of an emergency, such as the death of a member. */
export class EmergencyEventPauseService {
  /** Returns what gives the hold back; it does so once, and never to the clock of another game. */
  static acquire(): () => void {
    return GameTimeService.acquirePause();
  }
}
