// Not built yet: the growth of the herb garden; until then nothing ripens.

export class HerbGardenProductionService {
  static ensureStarted(): void {}
}
