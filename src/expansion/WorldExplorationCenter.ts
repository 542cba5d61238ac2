// Not built yet: explorations of the world; until then nobody finds anything beyond what the sect knows at its founding.

export interface ExplorationResult {
  readonly cellId: string;
  readonly cellName: string;
  readonly newlyRevealedCellIds: readonly string[];
  readonly newlyScoutedCellIds: readonly string[];
}

export class WorldExplorationCenter {
  static onCellExplored(_listener: (result: ExplorationResult) => void): () => void {
    return () => {};
  }

  /** Looks around the places that were explored while no land was loaded; the cells seen from there. */
  static resolvePendingScoutFrontiers(): string[] {
    return [];
  }

  /** Sees to it that every cell beside an explored one has been seen. */
  static repairRevealedCellFrontiers(): string[] {
    return [];
  }
}
