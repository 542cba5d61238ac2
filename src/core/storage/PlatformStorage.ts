import { IndexedDbTextDriver } from './IndexedDbTextDriver';
import { MemoryTextDriver } from './MemoryTextDriver';
import { MiniGameFileTextDriver, type MiniGameHost } from './MiniGameFileTextDriver';
import { NativeFileTextDriver, type NativeFileUtilities } from './NativeFileTextDriver';
import type { NoteStore, TextStorageDriver } from './TextStorageDriver';

interface Hosts {
  wx?: MiniGameHost;
  tt?: MiniGameHost;
  indexedDB?: IDBFactory;
  window?: { localStorage?: NoteStore | null };
}

/** Earlier versions kept a whole copy of each game here. Deleting it frees that space and serves as the probe. */
const OBSOLETE_DATABASE = 'vorelune2_last_moment';

/**
 * Some browsers expose IndexedDB but deny its use (blocked site data, third-party frames). The denial may be
 * asynchronous, so local storage, which is blocked by the same setting but throws at once, is probed as well.
 */
function findUsableDatabase(): IDBFactory | null {
  try {
    const { indexedDB: factory, window: page } = globalThis as Hosts;
    factory?.deleteDatabase(OBSOLETE_DATABASE);
    void page?.localStorage;
    return factory ?? null;
  } catch {
    return null;
  }
}

/** Set before the game starts by a host that has real files (the Android application, a tool). */
export const PlatformStorage: { nativeFiles: NativeFileUtilities | null } = { nativeFiles: null };

/** Creates a driver for the best store available on this platform. */
export function createTextDriver(): TextStorageDriver {
  const { wx, tt } = globalThis as Hosts;
  if (wx?.getFileSystemManager) return new MiniGameFileTextDriver('wechat-file', wx);
  if (tt?.getFileSystemManager) return new MiniGameFileTextDriver('bytedance-file', tt);
  if (PlatformStorage.nativeFiles) return new NativeFileTextDriver(PlatformStorage.nativeFiles);
  const database = findUsableDatabase();
  if (database)
    return new IndexedDbTextDriver(database, (globalThis as Hosts).window?.localStorage ?? undefined);
  console.warn('[PlatformStorage] 当前环境没有可持久化的大容量存储，临时使用内存存储。');
  return new MemoryTextDriver();
}

let isPersistenceRequested = false;

/** Asks the browser, once per page load, not to evict the saves when the disk runs low. */
export async function requestPersistentStorage(): Promise<void> {
  if (isPersistenceRequested) return;
  isPersistenceRequested = true;
  try {
    await globalThis.navigator?.storage?.persist?.();
  } catch (error) {
    console.warn('[PlatformStorage] 浏览器未答应长期保留存档。', error);
  }
}
