// Not built yet: the yearly commissions on the board; until then it stays empty.

export class TaskRefreshService {
  static ensureStarted(): void {}

  /** Call when the player meets other forces or the surrounding land changes, since new publishers may be available. */
  static notifyKnownSourcesChanged(): void {}
}
