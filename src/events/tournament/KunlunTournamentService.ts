// Not built yet: the tournament on Kunlun; until then it is never held.

export class KunlunTournamentService {
  static ensureStarted(): void {}
}
