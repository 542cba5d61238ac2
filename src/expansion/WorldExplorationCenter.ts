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

  /** Reveals the neighbours of cells that were explored while no map was loaded, and returns the revealed cells. */
  static resolvePendingScoutFrontiers(): string[] {
    return [];
  }

  /** Ensures that every cell next to an explored one is revealed. */
  static repairRevealedCellFrontiers(): string[] {
    return [];
  }
}
