// Not built yet: work that goes on by itself; until then it holds nobody.

export type ContinuousWorkKind = 'alchemy' | 'refining' | 'talisman' | 'formation' | 'garden';

/** Why the member can't leave his workplace, but for the one named; null when he can. */
export function getContinuousProductionReservation(
  _rosterIndex: number | null,
  _exceptKind?: ContinuousWorkKind,
  _exceptSlotId?: string,
): string | null {
  return null;
}

/** Ends all continuous work of a member. */
export function releaseContinuousProductionForTransfer(_rosterIndex: number | null): void {}
