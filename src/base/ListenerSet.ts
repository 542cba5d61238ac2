import { callGuarded } from './guard';

/** The listeners of one service, called in the order in which they came, each in its own guard. */
export class ListenerSet<Event = void> {
  private readonly entries = new Set<{ readonly listener: (event: Event) => void }>();

  constructor(private readonly owner: string) {}

  /** Returns what removes the listener again. */
  add(listener: (event: Event) => void): () => void {
    const entry = { listener };
    this.entries.add(entry);
    return () => {
      this.entries.delete(entry);
    };
  }

  notify(event: Event): void {
    for (const entry of [...this.entries]) {
      // An earlier one may have closed the panel that this one belongs to.
      if (this.entries.has(entry)) callGuarded(this.owner, entry.listener, event);
    }
  }
}
