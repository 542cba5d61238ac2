/*
 * Keeps texts in a map and refuses a write that would exceed `quota`.
 */
import type { NoteStore } from '../../core/storage/TextStorageDriver';

/** A browser's `localStorage`, with a quota in characters. */
export class FakeNoteStore implements NoteStore {
  readonly items = new Map<string, string>();
  quota = Number.POSITIVE_INFINITY;

  getItem(key: string): string | null {
    return this.items.get(key) ?? null;
  }

  setItem(key: string, value: string): void {
    // The old value of `key` isn't counted: with a quota of 10 and 8 characters under that key
    // alone, 10 new ones fit, while 11 throw and leave the old text.
    const others = [...this.items].reduce((sum, [name, text]) => (name === key ? sum : sum + text.length), 0);
    if (others + value.length > this.quota) throw new DOMException('full', 'QuotaExceededError');
    this.items.set(key, value);
  }

  removeItem(key: string): void {
    this.items.delete(key);
  }
}
