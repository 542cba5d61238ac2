// Not built yet: the work of the alchemy room; until then no furnace burns.

export class AlchemyProductionService {
  static ensureStarted(): void {}
}
