// Not built yet: the books of income and expense; until then nothing is entered.

export class EconomyLedgerService {
  static ensureStarted(): void {}
}
