// Not built yet: buildings in the territory; until then there are no spirit-vein mines.

export class WorldTerritoryBuildingService {
  static ensureStarted(): void {}

  /** The income of the completed mines in the territory. */
  static getTotalMonthlyLingShiIncome(): number {
    return 0;
  }

  /** What the mines have earned in the last `months` months, each since its completion. */
  static getLingShiIncomeForElapsedMonths(_months: number): number {
    return 0;
  }
}
