import { Time } from '../engine/Time';
import { LastMomentStore, type StoredFile } from './LastMomentStore';
import { normalizeStoragePath, type TextStorageDriver } from './TextStorageDriver';

const DATABASE_NAME = 'vorelune2_save_db';
const DATABASE_VERSION = 1;
const STORE_NAME = 'files';

/** Texts in the browser's own database, one record a path. */
export class IndexedDbTextDriver implements TextStorageDriver {
  readonly name = 'indexed-db';
  private connection: Promise<IDBDatabase> | null = null;
  private readonly lastMoment: LastMomentStore;

  constructor(private readonly factory: IDBFactory = indexedDB) {
    this.lastMoment = new LastMomentStore(factory);
  }

  async readText(path: string): Promise<string | null> {
    const file = await this.withStore<StoredFile | undefined>('readonly', store =>
      store.get(normalizeStoragePath(path)),
    );
    return file?.content ?? null;
  }

  async writeText(path: string, text: string): Promise<void> {
    const file = { path: normalizeStoragePath(path), content: text, updatedAt: Time.wallNow() };
    await this.withStore('readwrite', store => store.put(file));
  }

  writeTextOnLeaving(path: string, text: string): boolean {
    return this.lastMoment.write(normalizeStoragePath(path), text);
  }

  async takeOverLastMoment(): Promise<void> {
    const last = await this.lastMoment.open();
    if (!last) return;
    await this.withStore('readwrite', store => {
      const current: IDBRequest<StoredFile | undefined> = store.get(last.path);
      current.onsuccess = () => {
        // A page that came back after all may have written since.
        if (!current.result || current.result.updatedAt <= last.updatedAt) store.put(last);
      };
      return current;
    });
    this.lastMoment.clear();
  }

  /** One put is atomic by itself: a transaction that is cut short leaves the old record. */
  async replaceText(path: string, text: string): Promise<void> {
    await this.writeText(path, text);
  }

  async delete(path: string): Promise<void> {
    await this.withStore('readwrite', store => store.delete(normalizeStoragePath(path)));
  }

  async exists(path: string): Promise<boolean> {
    return (await this.withStore('readonly', store => store.count(normalizeStoragePath(path)))) > 0;
  }

  /** A failed or closed connection is forgotten, so that the next operation opens a new one. */
  private openDb(): Promise<IDBDatabase> {
    if (this.connection) return this.connection;
    const connection = new Promise<IDBDatabase>((resolve, reject) => {
      const request = this.factory.open(DATABASE_NAME, DATABASE_VERSION);
      request.onupgradeneeded = () => {
        if (!request.result.objectStoreNames.contains(STORE_NAME)) {
          request.result.createObjectStore(STORE_NAME, { keyPath: 'path' });
        }
      };
      request.onerror = () => reject(request.error);
      request.onsuccess = () => {
        const db = request.result;
        db.onclose = () => this.forget(connection);
        db.onversionchange = () => {
          this.forget(connection);
          db.close();
        };
        resolve(db);
      };
    });
    this.connection = connection;
    connection.catch(() => this.forget(connection));
    return connection;
  }

  private forget(connection: Promise<IDBDatabase>): void {
    if (this.connection === connection) this.connection = null;
  }

  private async beginTransaction(mode: IDBTransactionMode): Promise<IDBTransaction> {
    // Strict: the browser answers only when the text is on the disk, not when the system has promised to write it.
    const options: IDBTransactionOptions = { durability: 'strict' };
    const connection = this.openDb();
    const db = await connection;
    try {
      return db.transaction(STORE_NAME, mode, options);
    } catch {
      // The browser may close a connection without telling: one new connection is worth a try.
      this.forget(connection);
      return (await this.openDb()).transaction(STORE_NAME, mode, options);
    }
  }

  /** Ends with the transaction, not with the request: a full disk shows only when the transaction is committed. */
  private async withStore<T>(
    mode: IDBTransactionMode,
    ask: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> {
    const transaction = await this.beginTransaction(mode);
    return new Promise<T>((resolve, reject) => {
      const request = ask(transaction.objectStore(STORE_NAME));
      const fail = () =>
        reject(transaction.error ?? request.error ?? new Error('IndexedDB transaction aborted'));
      transaction.oncomplete = () => resolve(request.result);
      transaction.onerror = fail;
      transaction.onabort = fail;
    });
  }
}
