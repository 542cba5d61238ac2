// Not built yet: the work of the refining room; until then no weapon is made.

export class RefiningProductionService {
  static ensureStarted(): void {}
}
