// Not built yet: how the people of other forces grow, age and die; until then they stay as they are.

export class WorldNpcEvolutionService {
  static ensureStarted(): void {}
}
