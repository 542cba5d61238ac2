import { decodeText, type EncodedText, PART_BYTES } from '../save/files/SaveText';
import { IndexedDbStore } from './IndexedDbStore';

interface Part {
  revision: number;
  bytes: Uint8Array;
}

/** All parts of one text: the list that ends with a list comes after every list that ends with a number. */
function partsOf(path: string): IDBKeyRange {
  return IDBKeyRange.bound([path], [path, []]);
}

/**
 * Holds the newer states of files whose page was left: each counts as long as it is newer than the file itself. It has a
 * database of its own: among the files a text would wait for a write that is under way, and the page has no time to wait.
 */
export class LastMomentStore {
  private readonly parts: IndexedDbStore;

  constructor(factory: IDBFactory) {
    this.parts = new IndexedDbStore(factory, 'vorelune2_last_moment', 'parts');
  }

  /** Possible only after a `read`: while the page is being left is too late to open anything. */
  write(path: string, text: EncodedText, revision: number): boolean {
    return this.parts.writeAtOnce(store => {
      store.delete(partsOf(path));
      let count = 0;
      for (const part of text) {
        for (let start = 0; start < part.length; start += PART_BYTES) {
          store.put({ revision, bytes: part.slice(start, start + PART_BYTES) }, [path, count++]);
        }
      }
    });
  }

  /** Null when nothing newer than the given revision is there. */
  async read(path: string, revision: number): Promise<string | null> {
    const first = await this.parts.ask<Part | undefined>('readonly', store => store.get([path, 0]));
    if (!first || first.revision <= revision) return null;
    const parts = await this.parts.ask<Part[]>('readonly', store => store.getAll(partsOf(path)));
    return decodeText(parts.map(({ bytes }) => bytes));
  }

  async delete(path: string): Promise<void> {
    await this.parts.ask('readwrite', store => store.delete(partsOf(path)));
  }
}
