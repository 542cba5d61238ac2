// Not built yet: the events that become affairs; until then no affair waits for an answer.

export class AffairService {
  static ensureStarted(): void {}

  /** Whether any affair waits for the player. */
  static hasReminder(): boolean {
    return false;
  }
}
