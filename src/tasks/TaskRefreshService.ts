// Not built yet: the yearly commissions on the board; until then it stays empty.

export class TaskRefreshService {
  static ensureStarted(): void {}

  /** The player has met other forces, or the land around the sect has changed: others may post commissions now. */
  static notifyKnownSourcesChanged(): void {}
}
