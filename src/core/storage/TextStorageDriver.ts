import type { LastMomentStore } from './LastMomentStore';

/** A small store of whole texts under relative paths; what the texts mean is its callers' business. */
export interface TextStorageDriver {
  readonly name: 'native-file' | 'wechat-file' | 'bytedance-file' | 'indexed-db' | 'memory';
  /** The stored text, or null when nothing is stored under the path. */
  readText(path: string): Promise<string | null>;
  writeText(path: string, text: string): Promise<void>;
  /** Afterwards the path holds the new text whole; when it fails, the old text or a verified copy in "<path>.tmp" is left. */
  replaceText(path: string, text: string): Promise<void>;
  /** Moves the current file aside instead of writing its text again. Only stores that can rename offer it. */
  replaceTextWithBackup?(path: string, text: string, backupPath: string, previousText: string): Promise<void>;
  /** For writes that are finished even if the page goes before. Only stores that can promise it offer it. */
  readonly lastMoment?: LastMomentStore;
  delete(path: string): Promise<void>;
  exists(path: string): Promise<boolean>;
}

/** One spelling for every path, so that "\slots\a" and "/slots/a" name the same entry as "slots/a". */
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
