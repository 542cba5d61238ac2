// Not built yet: which members could break through and haven't been looked at; until then nobody is pointed out.

/** What the member screen marks with a dot; apart from it, so that the hub can ask without loading the screen. */
export class BreakthroughReminders {
  static hasUnread(): boolean {
    return false;
  }

  static onChanged(_listener: () => void): () => void {
    return () => {};
  }
}
