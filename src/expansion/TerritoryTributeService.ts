// Not built yet: the tributes of the territory; until then it sends none.

export class TerritoryTributeService {
  static ensureStarted(): void {}
}
