import type { NoteStore } from '../../storage/TextStorageDriver';
import type { SaveSummary } from './SaveSlots';
import type { TextDelta } from './TextDelta';

/** The game as it was when its page was left, described by a stored text. */
export interface LeavingDelta {
  /** Identifies the stored text; see `getTextMark`. */
  baseMark: string;
  revision: number;
  steps: TextDelta;
}

interface Notes {
  delta: LeavingDelta;
  /** How far the game had got when there was no room for its delta, or none for a `ProgressNote`. */
  unsaved: { revision: number; totalMonths: number };
  /** Lets the menu list the slot without reading its file. */
  summary: SaveSummary;
  /** Changes with every write, so that a window can tell synchronously that another one has written. */
  writeToken: string;
}

/** Not from the game's random source: two windows with the same seed must get different ids. */
export function createRandomId(): string {
  return crypto.getRandomValues(new Uint32Array(2)).join('-');
}

/** Small values kept beside the files of a slot. A slot works without any of them, so no failure is thrown. */
export class SlotNotes {
  constructor(
    private readonly store: NoteStore | undefined,
    private readonly slotId: string,
    private readonly windowId: string,
  ) {}

  get isAvailable(): boolean {
    return this.store !== undefined;
  }

  read<Name extends keyof Notes>(name: Name): Notes[Name] | null {
    return this.use(name, (store, key) => JSON.parse(store.getItem(key) ?? 'null'), null);
  }

  /** The note as it is stored, for a delta that is only passed on: parsing one takes a while. */
  readText(name: keyof Notes): string | null {
    return this.use(name, (store, key) => store.getItem(key), null);
  }

  /** Returns false when there is no room; the earlier note then stays as it was. */
  write<Name extends keyof Notes>(name: Name, value: Notes[Name]): boolean {
    const write = (store: NoteStore, key: string) => {
      store.setItem(key, JSON.stringify(value));
      return true;
    };
    return this.use(name, write, false);
  }

  remove(name: keyof Notes): void {
    this.use(name, (store, key) => store.removeItem(key), undefined);
  }

  /** Whether another window has written since the given token was read. */
  isWrittenElsewhereSince(token: string | null): boolean {
    const stored = this.read('writeToken');
    // No token at all means that the site's data was cleared, not that somebody wrote.
    return typeof stored === 'string' && stored !== token && !stored.startsWith(`${this.windowId}/`);
  }

  /** Makes every other window that has read the slot out of date. */
  renewWriteToken(): void {
    this.write('writeToken', `${this.windowId}/${createRandomId()}`);
  }

  private use<Result>(
    name: string,
    work: (store: NoteStore, key: string) => Result,
    fallback: Result,
  ): Result {
    const key = `vorelune2/${this.slotId}/${name}`;
    try {
      return this.store ? work(this.store, key) : fallback;
    } catch (error) {
      console.warn(`[GameSaveService] 存档附记无法读写: ${key}`, error);
      return fallback;
    }
  }
}
