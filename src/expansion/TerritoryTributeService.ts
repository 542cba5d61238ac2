// Not built yet: the tributes of the territory; until then it sends none.

export class TerritoryTributeService {
  static ensureStarted(): void {}

  /** The tribute of the last settled month and the population that paid it. */
  static getLastTribute(): { lingShi: number; population: number } {
    return { lingShi: 0, population: 0 };
  }
}
