/** One object store in its own database, opened lazily and reopened after it was closed. */
export class IndexedDbStore {
  private connection: Promise<IDBDatabase> | null = null;

  constructor(
    private readonly factory: IDBFactory,
    private readonly databaseName: string,
    private readonly storeName: string,
    private readonly options?: IDBObjectStoreParameters,
  ) {}

  /** Resolves with the transaction, not the request, because a full disk is reported only on commit. */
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

  private async beginTransaction(mode: IDBTransactionMode): Promise<IDBObjectStore> {
    const connection = this.open();
    const db = await connection;
    try {
      return this.begin(db, mode);
    } catch {
      // The browser may close a connection silently, so retry once with a new one.
      this.forget(connection);
      return this.begin(await this.open(), mode);
    }
  }

  private begin(db: IDBDatabase, mode: IDBTransactionMode): IDBObjectStore {
    // With strict durability the transaction completes only after the data is flushed to disk.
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
}
