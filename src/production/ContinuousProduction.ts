// Not built yet: continuous production; until then it reserves no member.
import { getCurrentSave } from '../core/save/currentSave';

export type ContinuousWorkKind = 'alchemy' | 'refining' | 'talisman' | 'formation' | 'garden';

/** Why the member can't leave a workplace other than the named one; null when nothing prevents it. */
export function getContinuousProductionReservation(
  _rosterIndex: number | null,
  _exceptKind?: ContinuousWorkKind,
  _exceptSlotId?: string,
): string | null {
  return null;
}

/** Ends all continuous work of a member. */
export function releaseContinuousProductionForTransfer(_rosterIndex: number | null): void {}

/** Whether the player has stopped the member's work. */
export function isMemberAutonomyPaused(rosterIndex: number | null): boolean {
  return rosterIndex !== null && getCurrentSave()?.sect.memberAutonomyPaused?.[rosterIndex] === true;
}
