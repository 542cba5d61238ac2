// Not built yet: the talismans given up for blessings; until then none is burnt.

export class TalismanSacrificeProductionService {
  static ensureStarted(): void {}
}
