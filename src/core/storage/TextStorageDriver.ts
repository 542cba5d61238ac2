/** A few megabytes that are read and written synchronously, even while the page is closing. */
export type NoteStore = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

/** A small store of whole texts, keyed by relative path. It doesn't interpret them. */
export interface TextStorageDriver {
  readonly name: 'native-file' | 'wechat-file' | 'bytedance-file' | 'indexed-db' | 'memory';
  /** The stored text, or null when nothing is stored under the path. */
  readText(path: string): Promise<string | null>;
  writeText(path: string, text: string): Promise<void>;
  /** Replaces the whole text. A failure leaves the old text or a verified copy in "<path>.tmp". */
  replaceText(path: string, text: string): Promise<void>;
  /**
   * Replaces the text and keeps the current one, which the caller has read, as the backup; without a path for it, the
   * backup stays as it is. Returns false, and changes nothing, when the store sees that another window has replaced the
   * text since. Only stores that can do this in one step offer it.
   */
  replaceTextWithBackup?(
    path: string,
    text: string,
    backupPath: string | null,
    previousText: string,
  ): Promise<boolean>;
  /** Offered only in a browser, where the page may close before an asynchronous write ends. */
  readonly notes?: NoteStore;
  delete(path: string): Promise<void>;
  exists(path: string): Promise<boolean>;
}

/** Normalizes a path, so that "\slots\a" and "/slots/a" name the same entry as "slots/a". */
export function normalizeStoragePath(path: string): string {
  return path.replaceAll('\\', '/').replace(/^\/+/, '');
}

export function getTemporaryPath(path: string): string {
  return `${path}.tmp`;
}

export function getBackupPath(path: string): string {
  return `${path}.bak`;
}

export function getParentDirectory(path: string): string {
  return path.slice(0, Math.max(0, path.lastIndexOf('/')));
}
