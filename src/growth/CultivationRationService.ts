// Not built yet: the monthly stipend and what its lack does to loyalty; until then nobody is paid and nobody leaves.

export class CultivationRationService {
  static ensureStarted(): void {}
}
