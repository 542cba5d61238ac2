import { callGuarded } from './guard';

/** The listeners of one service, called in registration order. Exceptions are caught per listener. */
export class ListenerSet<Event = void> {
  private readonly entries = new Set<{ readonly listener: (event: Event) => void }>();

  constructor(private readonly owner: string) {}

  /** Returns an unsubscribe function. */
  add(listener: (event: Event) => void): () => void {
    const entry = { listener };
    this.entries.add(entry);
    return () => {
      this.entries.delete(entry);
    };
  }

  notify(event: Event): void {
    for (const entry of [...this.entries]) {
      // An earlier listener may have removed this one, for instance by closing its panel.
      if (this.entries.has(entry)) callGuarded(this.owner, entry.listener, event);
    }
  }
}
