import type { TextStorageDriver } from '../../storage/TextStorageDriver';

/** How far a running game has got since its newest state was stored. */
export interface Progress {
  /** When that state was saved, which identifies it. */
  storedAt: number;
  totalMonths: number;
}

/**
 * Keeps the month that a running game has reached, to tell the player what was lost if its page ends without saving.
 * It has a file of its own instead of a place among the `SlotNotes`, because Chromium writes those to the disk only
 * once a minute.
 */
export class ProgressNote {
  private readonly path: string;

  constructor(
    private readonly driver: TextStorageDriver,
    slotId: string,
  ) {
    this.path = `slots/${slotId}.progress.json`;
  }

  async read(): Promise<Progress | null> {
    try {
      return JSON.parse((await this.driver.readText(this.path)) ?? 'null');
    } catch {
      return null;
    }
  }

  /** Returns false when that isn't possible, such as on a full disk. */
  async write(progress: Progress): Promise<boolean> {
    try {
      await this.driver.writeText(this.path, JSON.stringify(progress));
      return true;
    } catch {
      return false;
    }
  }

  async delete(): Promise<void> {
    await this.driver.delete(this.path).catch(() => {});
  }
}
