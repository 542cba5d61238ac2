/*
 * Keeps each text in a Map that belongs to the driver instance, keyed by normalized path, so two
 * drivers share nothing. A single `set` swaps the whole text, so `replaceText` needs no temporary
 * entry.
 */
import { normalizeStoragePath, type TextStorageDriver } from './TextStorageDriver';

/** Keeps texts in memory until the page closes. Used in tests and on platforms without storage. */
export class MemoryTextDriver implements TextStorageDriver {
  readonly name = 'memory';
  private readonly texts = new Map<string, string>();

  async readText(path: string): Promise<string | null> {
    // A stored empty text passes through; only an absent key becomes null.
    return this.texts.get(normalizeStoragePath(path)) ?? null;
  }

  async writeText(path: string, text: string): Promise<void> {
    this.texts.set(normalizeStoragePath(path), text);
  }

  async replaceText(path: string, text: string): Promise<void> {
    await this.writeText(path, text);
  }

  async delete(path: string): Promise<void> {
    this.texts.delete(normalizeStoragePath(path));
  }

  async exists(path: string): Promise<boolean> {
    return this.texts.has(normalizeStoragePath(path));
  }
}
