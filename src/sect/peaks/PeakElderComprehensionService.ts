// Not built yet: what elders comprehend of the collected scriptures; until then nothing.

export class PeakElderComprehensionService {
  static ensureStarted(): void {}
}
