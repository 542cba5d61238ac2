// Not built yet: the work of the talisman hall; until then no talisman is drawn.

export class TalismanProductionService {
  static ensureStarted(): void {}
}
