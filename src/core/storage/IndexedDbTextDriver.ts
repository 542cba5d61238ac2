/*
 * Maps each normalized path to one record in an IndexedDB object store, whose key is the record's
 * own `path` field. Each method hands `IndexedDbStore.ask` a transaction mode and a callback that
 * starts the request. Lookups and deletions normalize the path just as `createFile` does for
 * writes, so both sides meet at the same key.
 */
import { Time } from '../../engine/Time';
import { IndexedDbStore } from './IndexedDbStore';
import { type NoteStore, normalizeStoragePath, type TextStorageDriver } from './TextStorageDriver';

interface StoredFile {
  path: string;
  content: string;
  updatedAt: number;
}

function createFile(path: string, content: string): StoredFile {
  return { path: normalizeStoragePath(path), content, updatedAt: Time.wallNow() };
}

/** Stores texts in IndexedDB, one record per path. */
export class IndexedDbTextDriver implements TextStorageDriver {
  readonly name = 'indexed-db';
  private readonly files: IndexedDbStore;

  constructor(
    factory: IDBFactory = indexedDB,
    readonly notes?: NoteStore,
  ) {
    this.files = new IndexedDbStore(factory, 'vorelune2_save_db', 'files', { keyPath: 'path' });
  }

  async readText(path: string): Promise<string | null> {
    const file = await this.files.ask<StoredFile | undefined>('readonly', store =>
      store.get(normalizeStoragePath(path)),
    );
    // An empty text is returned as it is; only a missing record gives null.
    return file?.content ?? null;
  }

  async writeText(path: string, text: string): Promise<void> {
    await this.files.ask('readwrite', store => store.put(createFile(path, text)));
  }

  /** One put is atomic by itself: a transaction that is cut short leaves the old record. */
  async replaceText(path: string, text: string): Promise<void> {
    await this.writeText(path, text);
  }

  /** One transaction, because a tab may be frozen for hours between reading a file and replacing it. */
  async replaceTextWithBackup(
    path: string,
    text: string,
    backupPath: string | null,
    previousText: string,
  ): Promise<boolean> {
    let isUnchanged = false;
    await this.files.ask<StoredFile | undefined>('readwrite', store => {
      // Both puts are issued in the success handler of this read, inside the same transaction, so
      // no other write can come between the comparison and the replacement. A missing record has
      // undefined content, which never equals `previousText`: nothing is written and the result is
      // false.
      const current = store.get(normalizeStoragePath(path));
      current.onsuccess = () => {
        isUnchanged = current.result?.content === previousText;
        if (!isUnchanged) return;
        if (backupPath !== null) store.put(createFile(backupPath, previousText));
        store.put(createFile(path, text));
      };
      return current;
    });
    return isUnchanged;
  }

  async delete(path: string): Promise<void> {
    await this.files.ask('readwrite', store => store.delete(normalizeStoragePath(path)));
  }

  async exists(path: string): Promise<boolean> {
    return (await this.files.ask('readonly', store => store.count(normalizeStoragePath(path)))) > 0;
  }
}
