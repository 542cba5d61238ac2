import { Time } from '../engine/Time';
import { normalizeStoragePath, type TextStorageDriver } from './TextStorageDriver';

const DATABASE_NAME = 'vorelune2_save_db';
const DATABASE_VERSION = 1;
const STORE_NAME = 'files';
/**
 * Browsers take small records along with the order to store them, and fetch large ones from the page afterwards: too
 * late when the page is gone. 30,000 characters are 60 kB at most; the line lies at 64 kB.
 */
const PART_CHARACTERS = 30_000;

interface StoredFile {
  path: string;
  content: string;
  updatedAt: number;
}

/** The record of a path and those of its further parts, in their order. */
function recordsOf(path: string): IDBKeyRange {
  const first = normalizeStoragePath(path);
  return IDBKeyRange.bound(first, `${first}#\uffff`);
}

function putText(store: IDBObjectStore, path: string, text: string, partLength = text.length): IDBRequest {
  const key = normalizeStoragePath(path);
  const updatedAt = Time.wallNow();
  store.delete(recordsOf(path));
  const request = store.put({ path: key, content: text.slice(0, partLength), updatedAt });
  for (let start = partLength; start < text.length; start += partLength) {
    const part = String(start / partLength).padStart(6, '0');
    store.put({ path: `${key}#${part}`, content: text.slice(start, start + partLength), updatedAt });
  }
  return request;
}

/** Texts in the browser's own database: one record a path, and more only for what was written in the last moment. */
export class IndexedDbTextDriver implements TextStorageDriver {
  readonly name = 'indexed-db';
  private connection: Promise<IDBDatabase> | null = null;
  private openedDb: IDBDatabase | null = null;

  constructor(private readonly factory: IDBFactory = indexedDB) {}

  async readText(path: string): Promise<string | null> {
    const records = await this.withStore<StoredFile[]>('readonly', store => store.getAll(recordsOf(path)));
    return records.length > 0 ? records.map(({ content }) => content).join('') : null;
  }

  async writeText(path: string, text: string): Promise<void> {
    await this.withStore('readwrite', store => putText(store, path, text));
  }

  /** A transaction that its page has committed is carried out by the browser, with or without the page. */
  writeTextOnLeaving(path: string, text: string): void {
    const transaction = this.openedDb?.transaction(STORE_NAME, 'readwrite');
    if (!transaction) return;
    putText(transaction.objectStore(STORE_NAME), path, text, PART_CHARACTERS);
    transaction.commit();
  }

  /** One put is atomic by itself: a transaction that is cut short leaves the old record. */
  async replaceText(path: string, text: string): Promise<void> {
    await this.writeText(path, text);
  }

  async delete(path: string): Promise<void> {
    await this.withStore('readwrite', store => store.delete(recordsOf(path)));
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
        this.openedDb = db;
        resolve(db);
      };
    });
    this.connection = connection;
    connection.catch(() => this.forget(connection));
    return connection;
  }

  private forget(connection: Promise<IDBDatabase>): void {
    if (this.connection !== connection) return;
    this.connection = null;
    this.openedDb = null;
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
