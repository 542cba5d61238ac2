/*
 * Runs one shared set of cases against each kind of driver, then tests what is particular to
 * IndexedDB and to the choice of a driver. The stores are fakes held in memory, and variants
 * without renaming lead the file drivers into their fallback paths. Drivers opened from one store
 * entry share its files or database, so a case can reopen the store and look for what an earlier
 * driver wrote.
 */
import { IDBObjectStore as FakeObjectStore, IDBFactory } from 'fake-indexeddb';
import { describe, expect, it, vi } from 'vitest';
import { FakeNativeFiles } from '../../testing/fakes/FakeNativeFiles';
import { type StoreUnderTest, storageDriverCases } from '../../testing/fakes/storageDriverCases';
import { IndexedDbTextDriver } from './IndexedDbTextDriver';
import { MemoryTextDriver } from './MemoryTextDriver';
import { type MiniGameFileSystem, MiniGameFileTextDriver } from './MiniGameFileTextDriver';
import { NativeFileTextDriver } from './NativeFileTextDriver';
import { createTextDriver } from './PlatformStorage';

/**
 * A host whose files live in a Map that every driver opened on it shares. Callbacks run
 * synchronously, before the file call returns.
 */
function createMiniGameHost({ canRename = true } = {}) {
  const files = new Map<string, string>();
  const fs: MiniGameFileSystem = {
    access: ({ path, success, fail }) => (files.has(path) ? success(null) : fail()),
    readFile: ({ filePath, success }) => success({ data: files.get(filePath) ?? '' }),
    writeFile: ({ filePath, data, success }) => success(files.set(filePath, data)),
    unlink: ({ filePath, success }) => success(files.delete(filePath)),
    // Always fails, as for a folder that exists, so writes succeed only if the driver ignores the
    // outcome of `mkdir`.
    mkdir: ({ fail }) => fail('exists'),
    rename: canRename
      ? ({ oldPath, newPath, success }) => {
          // The target is overwritten without complaint, so the driver's first rename succeeds and
          // its delete-and-retry step isn't reached.
          files.set(newPath, files.get(oldPath)!);
          success(files.delete(oldPath));
        }
      : undefined,
  };
  return { getFileSystemManager: () => fs, env: { USER_DATA_PATH: 'wxfile://usr' } };
}

/**
 * `reopen` is the same function as `open`: it makes a new driver, while the files or the factory
 * captured by the closure stay.
 */
function twice(
  open: () => MemoryTextDriver | NativeFileTextDriver | IndexedDbTextDriver | MiniGameFileTextDriver,
) {
  return { open, reopen: open };
}

const stores: Record<string, () => StoreUnderTest> = {
  // Has no `reopen`, because a new memory driver starts with an empty Map.
  memory: () => ({ open: () => new MemoryTextDriver() }),
  'native files': () => {
    const files = new FakeNativeFiles();
    return twice(() => new NativeFileTextDriver(files));
  },
  'native files that never rename': () => {
    const files = new FakeNativeFiles();
    files.beforeChange = kind => ({ share: kind === 'rename' ? 0 : 1 });
    return twice(() => new NativeFileTextDriver(files));
  },
  'mini-game files': () => {
    const host = createMiniGameHost();
    return twice(() => new MiniGameFileTextDriver('wechat-file', host));
  },
  'mini-game files without rename': () => {
    // With `rename` undefined, `replaceText` must write the target directly and verify it.
    const host = createMiniGameHost({ canRename: false });
    return twice(() => new MiniGameFileTextDriver('bytedance-file', host));
  },
  IndexedDB: () => {
    const factory = new IDBFactory();
    return twice(() => new IndexedDbTextDriver(factory));
  },
};

// `createStore` is called inside each case, so no case sees texts left by another.
describe.each(Object.entries(stores))('%s', (_, createStore) => {
  it.each(storageDriverCases())('$name', ({ run }) => run(createStore()));
});

describe('IndexedDbTextDriver', () => {
  it('reports a write as failed when its transaction is aborted after the request succeeded', async () => {
    const driver = new IndexedDbTextDriver(new IDBFactory());
    await driver.writeText('a', 'old');
    // The real `put` is taken before the spy replaces it, and the mock is a `function` so that
    // `this` is the object store. It applies to one call, the write of "new".
    const { put } = FakeObjectStore.prototype;
    vi.spyOn(FakeObjectStore.prototype, 'put').mockImplementationOnce(function (this: IDBObjectStore, value) {
      const request: IDBRequest = put.call(this, value);
      // Aborting in the success event undoes a put that has already succeeded. The driver must
      // therefore wait for the transaction, not just for the request.
      request.addEventListener('success', () => this.transaction.abort());
      return request;
    });
    await expect(driver.writeText('a', 'new')).rejects.toThrow();
    expect(await driver.readText('a')).toBe('old');
  });

  it('reopens after a failed open and after its connection was closed', async () => {
    const factory = new IDBFactory();
    // Only the first open throws; later ones reach the real factory through the spy. The write
    // below passes only if the failed attempt isn't kept.
    const open = vi.spyOn(factory, 'open').mockImplementationOnce(() => {
      throw new Error('denied for now');
    });
    const driver = new IndexedDbTextDriver(factory);
    await expect(driver.readText('a')).rejects.toThrow('denied for now');
    await driver.writeText('a', 'kept');
    // The last recorded open returned the request whose result is the connection in use. Closing
    // it behind the driver's back makes further transactions on it fail, so the read has to open a
    // new one.
    (open.mock.results.at(-1)!.value as IDBOpenDBRequest).result.close();
    expect(await driver.readText('a')).toBe('kept');
  });
});

describe('createTextDriver', () => {
  // The stubs add up, and each new one outranks those before it: IndexedDB over memory, `tt` over
  // IndexedDB, `wx` over `tt`.
  it('uses the first available store, and fails rather than lose saves on a broken host', () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    expect(createTextDriver().name).toBe('memory');
    vi.stubGlobal('indexedDB', new IDBFactory());
    expect(createTextDriver().name).toBe('indexed-db');
    vi.stubGlobal('tt', createMiniGameHost());
    expect(createTextDriver().name).toBe('bytedance-file');
    // The function exists, which is enough to select this host, but it returns no file system. The
    // constructor then throws, although `tt` and IndexedDB are still there.
    vi.stubGlobal('wx', { getFileSystemManager: () => undefined });
    expect(createTextDriver).toThrow('wechat-file 文件系统不可用');
    vi.unstubAllGlobals();
  });

  const refuse = () => {
    throw new DOMException('denied', 'SecurityError');
  };
  // In the first case deleting the obsolete database throws. In the second that call goes through
  // and reading `localStorage` throws instead, so both probes are needed to end up with the memory
  // driver.
  it.each([
    ['at once', { indexedDB: { deleteDatabase: refuse } }],
    [
      'later',
      { indexedDB: new IDBFactory(), window: Object.defineProperty({}, 'localStorage', { get: refuse }) },
    ],
  ])('falls back to memory when the browser offers its database and refuses the use %s', (_, page) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    for (const [name, value] of Object.entries(page)) vi.stubGlobal(name, value);
    expect(createTextDriver().name).toBe('memory');
    vi.unstubAllGlobals();
  });
});
