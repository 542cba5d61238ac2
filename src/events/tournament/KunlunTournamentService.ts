// Not built yet: the tournament on Kunlun; until then it is never held.

export class KunlunTournamentService {
  static ensureStarted(): void {}

  /** The tournament's popups wait while `isBlocking` holds. Returns what removes the check. */
  static registerArrivalPopupBlocker(_isBlocking: () => boolean): () => void {
    return () => {};
  }
}
