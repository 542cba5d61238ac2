import { IndexedDbTextDriver } from './IndexedDbTextDriver';
import { MemoryTextDriver } from './MemoryTextDriver';
import { MiniGameFileTextDriver, type MiniGameHost } from './MiniGameFileTextDriver';
import { NativeFileTextDriver, type NativeFileUtilities } from './NativeFileTextDriver';
import type { TextStorageDriver } from './TextStorageDriver';

export type { NativeFileUtilities } from './NativeFileTextDriver';
export type { TextStorageDriver } from './TextStorageDriver';

interface Hosts {
  wx?: MiniGameHost;
  tt?: MiniGameHost;
  indexedDB?: IDBFactory;
  window?: { localStorage?: unknown };
}

/**
 * Some browsers offer the database and refuse its use (blocked site data, foreign frames). That shows at the first call,
 * or only in its answer: then the smaller store, which falls under the same ban, refuses at once.
 */
function findUsableDatabase(): IDBFactory | null {
  try {
    const { indexedDB: factory, window: page } = globalThis as Hosts;
    factory?.deleteDatabase('vorelune2_probe');
    void page?.localStorage;
    return factory ?? null;
  } catch {
    return null;
  }
}

/** What the platform brings along; set by a shell that has real files (the Android application, a tool) before the game starts. */
export const PlatformStorage: { nativeFiles: NativeFileUtilities | null } = { nativeFiles: null };

/** A new driver for the best store that this place offers. */
export function createTextDriver(): TextStorageDriver {
  const { wx, tt } = globalThis as Hosts;
  if (wx?.getFileSystemManager) return new MiniGameFileTextDriver('wechat-file', wx);
  if (tt?.getFileSystemManager) return new MiniGameFileTextDriver('bytedance-file', tt);
  if (PlatformStorage.nativeFiles) return new NativeFileTextDriver(PlatformStorage.nativeFiles);
  const database = findUsableDatabase();
  if (database) return new IndexedDbTextDriver(database);
  console.warn('[PlatformStorage] 当前环境没有可持久化的大容量存储，临时使用内存存储。');
  return new MemoryTextDriver();
}

let isPersistenceRequested = false;

/** Asks the browser, once in the life of the page, not to clear the saves when the disk runs low. */
export async function requestPersistentStorage(): Promise<void> {
  if (isPersistenceRequested) return;
  isPersistenceRequested = true;
  try {
    await globalThis.navigator?.storage?.persist?.();
  } catch (error) {
    console.warn('[PlatformStorage] 浏览器未答应长期保留存档。', error);
  }
}
