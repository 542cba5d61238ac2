// Not built yet: the healing of injured NPCs; until then they stay as they are.

export class WorldNpcRecoveryService {
  /** Returns whether anything changed. */
  static advanceMonths(_months: number): boolean {
    return false;
  }
}
