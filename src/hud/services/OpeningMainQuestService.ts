// Not built yet: the main quest of the first years; until then it never begins.

export class OpeningMainQuestService {
  static ensureStarted(): void {}
}
