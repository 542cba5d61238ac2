import { Time } from '../engine/Time';

const DATABASE_NAME = 'vorelune2_last_moment';
const STORE_NAME = 'parts';
/**
 * Browsers take small records along with the order to store them, and fetch large ones from the page afterwards, when
 * this one is gone. 30,000 characters are 60 kB at most; the line lies at 64 kB.
 */
const PART_CHARACTERS = 30_000;

export interface StoredFile {
  path: string;
  content: string;
  updatedAt: number;
}

/**
 * Holds the one text that a page stores while it is being left, until the next page takes it over. It has a database of
 * its own: among the other files the text would wait for a write that is under way, and the page has no time to wait.
 */
export class LastMomentStore {
  private db: IDBDatabase | null = null;

  constructor(private readonly factory: IDBFactory) {}

  /** Answers with what the last page has left here. Without it nothing can be written later: then is too late to open. */
  async open(): Promise<StoredFile | null> {
    this.db ??= await this.connect();
    const parts = await new Promise<StoredFile[]>((resolve, reject) => {
      const request = this.db!.transaction(STORE_NAME).objectStore(STORE_NAME).getAll();
      request.onerror = () => reject(request.error);
      request.onsuccess = () => resolve(request.result);
    });
    return parts[0] ? { ...parts[0], content: parts.map(({ content }) => content).join('') } : null;
  }

  /** A transaction that its page has committed is carried out by the browser, with or without the page. */
  write(path: string, text: string): boolean {
    if (!this.db) return false;
    const transaction = this.db.transaction(STORE_NAME, 'readwrite');
    const store = transaction.objectStore(STORE_NAME);
    const updatedAt = Time.wallNow();
    store.clear();
    for (let start = 0; start < text.length; start += PART_CHARACTERS) {
      store.add({ path, content: text.slice(start, start + PART_CHARACTERS), updatedAt });
    }
    transaction.commit();
    return true;
  }

  clear(): void {
    this.db?.transaction(STORE_NAME, 'readwrite').objectStore(STORE_NAME).clear();
  }

  private connect(): Promise<IDBDatabase> {
    return new Promise((resolve, reject) => {
      const request = this.factory.open(DATABASE_NAME, 1);
      request.onupgradeneeded = () => request.result.createObjectStore(STORE_NAME, { autoIncrement: true });
      request.onerror = () => reject(request.error);
      request.onsuccess = () => {
        const db = request.result;
        const forget = () => {
          this.db = null;
          db.close();
        };
        db.onclose = forget;
        db.onversionchange = forget;
        resolve(db);
      };
    });
  }
}
