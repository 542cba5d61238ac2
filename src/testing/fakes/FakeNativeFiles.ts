import type { NativeFileUtilities } from '../../core/storage/NativeFileTextDriver';

/** A disk in memory for tests. `beforeChange` may refuse a change, or cut the power in the middle of a write. */
export class FakeNativeFiles implements NativeFileUtilities {
  readonly writablePath = '/device/files/';
  readonly files = new Map<string, string>();
  private readonly directories = new Set<string>();
  /** How much of a change takes place: all of it (1), nothing (0), a part of the text; it may throw afterwards. */
  beforeChange: (kind: 'write' | 'rename' | 'remove') => { share: number; thrown?: Error } = () => ({
    share: 1,
  });

  fileExists(path: string): boolean {
    return this.files.has(path);
  }

  readText(path: string): string {
    const text = this.files.get(path);
    if (text === undefined) throw new Error(`no file: ${path}`);
    return text;
  }

  writeText(path: string, text: string): boolean {
    return this.change('write', share => {
      // A file that is opened for writing is empty first.
      this.files.set(path, text.slice(0, Math.floor(text.length * share)));
    });
  }

  removeFile(path: string): boolean {
    return this.change('remove', share => {
      if (share === 1) this.files.delete(path);
    });
  }

  renameFile(from: string, to: string): boolean {
    return this.change('rename', share => {
      if (share < 1) return;
      this.files.set(to, this.readText(from));
      this.files.delete(from);
    });
  }

  directoryExists(path: string): boolean {
    return this.directories.has(path);
  }

  createDirectory(path: string): void {
    this.directories.add(path);
  }

  private change(kind: 'write' | 'rename' | 'remove', apply: (share: number) => void): boolean {
    const { share, thrown } = this.beforeChange(kind);
    apply(share);
    if (thrown) throw thrown;
    return share === 1;
  }
}
