// Not built yet: the stewards of the halls; until then no hall has one.

export class SectStewardService {
  static ensureStarted(): void {}
}
