import type { NativeFileUtilities } from '../../core/storage/NativeFileTextDriver';

/** An in-memory disk. `beforeChange` can make a change fail or simulate a power cut during a write. */
export class FakeNativeFiles implements NativeFileUtilities {
  readonly writablePath = '/device/files/';
  readonly files = new Map<string, string>();
  private readonly directories = new Set<string>();
  /** `share` is the fraction of the change that is applied, from 0 to 1; `thrown` is thrown afterwards. */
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
      // Opening a file for writing truncates it.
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
