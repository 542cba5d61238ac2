/** One store in a database of its own: opened when it is first needed, and anew whenever it was closed. */
export class IndexedDbStore {
  private connection: Promise<IDBDatabase> | null = null;
  /** The same connection once it is open, for those who can't wait. */
  private db: IDBDatabase | null = null;

  constructor(
    private readonly factory: IDBFactory,
    private readonly databaseName: string,
    private readonly storeName: string,
    private readonly options?: IDBObjectStoreParameters,
  ) {}

  /** Ends with the transaction, not with the request: a full disk shows only when the transaction is committed. */
  async ask<T>(mode: IDBTransactionMode, request: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    const store = await this.beginTransaction(mode);
    return new Promise<T>((resolve, reject) => {
      const { transaction } = store;
      const asked = request(store);
      const fail = () =>
        reject(transaction.error ?? asked.error ?? new Error('IndexedDB transaction aborted'));
      transaction.oncomplete = () => resolve(asked.result);
      transaction.onerror = fail;
      transaction.onabort = fail;
    });
  }

  /**
   * Writes within this very step, and says whether it could begin to. What the page has committed is carried out by the
   * browser, with or without the page.
   */
  writeAtOnce(write: (store: IDBObjectStore) => void): boolean {
    if (!this.db) return false;
    try {
      const store = this.begin(this.db, 'readwrite');
      write(store);
      store.transaction.commit();
      return true;
    } catch (error) {
      console.warn(`[IndexedDbStore] ${this.databaseName} 无法立即写入。`, error);
      return false;
    }
  }

  private async beginTransaction(mode: IDBTransactionMode): Promise<IDBObjectStore> {
    const connection = this.open();
    const db = await connection;
    try {
      return this.begin(db, mode);
    } catch {
      // The browser may close a connection without telling: one new connection is worth a try.
      this.forget(connection);
      return this.begin(await this.open(), mode);
    }
  }

  private begin(db: IDBDatabase, mode: IDBTransactionMode): IDBObjectStore {
    // Strict: the browser answers only when the text is on the disk, not when the system has promised to write it.
    return db.transaction(this.storeName, mode, { durability: 'strict' }).objectStore(this.storeName);
  }

  /** A failed or closed connection is forgotten, so that the next operation opens a new one. */
  private open(): Promise<IDBDatabase> {
    if (this.connection) return this.connection;
    const connection = new Promise<IDBDatabase>((resolve, reject) => {
      const request = this.factory.open(this.databaseName, 1);
      request.onupgradeneeded = () => request.result.createObjectStore(this.storeName, this.options);
      request.onerror = () => reject(request.error);
      request.onsuccess = () => {
        const db = request.result;
        db.onclose = () => this.forget(connection);
        db.onversionchange = () => {
          this.forget(connection);
          db.close();
        };
        this.db = db;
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
    this.db = null;
  }
}
