// Not built yet: the tributes of vassals; until then they send none.

export class VassalTributeService {
  static ensureStarted(): void {}

  static getMonthlyTribute(): number {
    return 0;
  }

  static getLastMonthlyTribute(): number {
    return 0;
  }
}
