// Not built yet: the automatic work of the peaks; until then members work only by order.

export class PeakAutoCraftService {
  static ensureStarted(): void {}
}
