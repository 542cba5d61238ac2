/*
 * Stores texts as files below the host's user data folder, turning a callback API into promises.
 * Every file operation goes through `ask`, which reports failure as a value, so each method
 * decides whether a failure throws, counts as absence or is ignored. `replaceText` builds on the
 * other methods: it writes and verifies a temporary file, then renames it into place, or writes
 * the target directly when renaming isn't possible.
 */
import {
  getParentDirectory,
  getTemporaryPath,
  normalizeStoragePath,
  type TextStorageDriver,
} from './TextStorageDriver';

interface Answer<T = unknown> {
  success(result: T): void;
  fail(error?: unknown): void;
}

/** The part of a mini-game host's file system that saves need; every call answers through callbacks. */
export interface MiniGameFileSystem {
  access(request: { path: string } & Answer): void;
  readFile(request: { filePath: string; encoding: 'utf8' } & Answer<{ data: string }>): void;
  writeFile(request: { filePath: string; data: string; encoding: 'utf8' } & Answer): void;
  unlink(request: { filePath: string } & Answer): void;
  rename?(request: { oldPath: string; newPath: string } & Answer): void;
  mkdir(request: { dirPath: string; recursive: boolean } & Answer): void;
}

export interface MiniGameHost {
  getFileSystemManager?(): MiniGameFileSystem | undefined;
  env?: { USER_DATA_PATH?: string };
}

type Outcome<T> = { ok: true; result: T } | { ok: false; error: unknown };

/**
 * Never rejects: the failure callback and an exception thrown by the call itself both become `ok:
 * false`. The first answer counts, and without an answer the promise stays pending.
 */
function ask<T>(call: (answer: Answer<T>) => void): Promise<Outcome<T>> {
  return new Promise(resolve => {
    try {
      call({
        success: result => resolve({ ok: true, result }),
        fail: error => resolve({ ok: false, error }),
      });
    } catch (error) {
      resolve({ ok: false, error });
    }
  });
}

/**
 * `JSON.stringify` gives undefined for undefined, as when a host calls `fail` without an argument;
 * the message is then empty.
 */
function describeHostError(error: unknown): string {
  if (error instanceof Error) return error.message;
  return typeof error === 'string' ? error : (JSON.stringify(error) ?? '');
}

export class MiniGameFileTextDriver implements TextStorageDriver {
  private readonly files: MiniGameFileSystem;
  private readonly rootPath: string;

  constructor(
    readonly name: 'wechat-file' | 'bytedance-file',
    host: MiniGameHost,
  ) {
    const files = host.getFileSystemManager?.();
    const userPath = host.env?.USER_DATA_PATH;
    if (!files || !userPath) throw new Error(`${name} 文件系统不可用`);
    this.files = files;
    this.rootPath = `${userPath}/vorelune2_saves`;
  }

  async readText(path: string): Promise<string | null> {
    if (!(await this.exists(path))) return null;
    const filePath = this.getFullPath(path);
    const read = await ask<{ data: string }>(answer =>
      this.files.readFile({ filePath, encoding: 'utf8', ...answer }),
    );
    if (!read.ok) throw new Error(`读取存档失败: ${filePath}`);
    return read.result.data;
  }

  async writeText(path: string, text: string): Promise<void> {
    const filePath = this.getFullPath(path);
    // A folder that exists already counts as a failure on some hosts; the write shows whether it matters.
    await ask(answer =>
      this.files.mkdir({ dirPath: getParentDirectory(filePath), recursive: true, ...answer }),
    );
    const written = await ask(answer =>
      this.files.writeFile({ filePath, data: text, encoding: 'utf8', ...answer }),
    );
    if (!written.ok) throw new Error(`写入存档失败: ${filePath}; ${describeHostError(written.error)}`);
  }

  async replaceText(path: string, text: string): Promise<void> {
    const temporary = getTemporaryPath(path);
    await this.writeText(temporary, text);
    // The old file isn't touched until the copy has been read back and found equal.
    if ((await this.readText(temporary)) !== text) {
      throw new Error(`存档临时文件校验失败: ${this.getFullPath(temporary)}`);
    }
    // The first rename may fail because the target exists, so the target is deleted and the rename
    // tried again. From that deletion on, the verified temporary file holds the new text.
    if (this.files.rename) {
      if (await this.tryRename(temporary, path)) return;
      await this.delete(path);
      if (await this.tryRename(temporary, path)) return;
    }
    // The temporary file is deleted only after the target has been written and read back, so an
    // error thrown here leaves it in place.
    await this.writeText(path, text);
    if ((await this.readText(path)) !== text) throw new Error(`提交存档失败: ${this.getFullPath(path)}`);
    await this.delete(temporary);
  }

  async delete(path: string): Promise<void> {
    if (!(await this.exists(path))) return;
    await ask(answer => this.files.unlink({ filePath: this.getFullPath(path), ...answer }));
  }

  async exists(path: string): Promise<boolean> {
    return (await ask(answer => this.files.access({ path: this.getFullPath(path), ...answer }))).ok;
  }

  private async tryRename(from: string, to: string): Promise<boolean> {
    // Call this only when the host has `rename`: without it the optional call does nothing, no
    // callback runs and the promise never settles.
    const renamed = await ask(answer =>
      this.files.rename?.({ oldPath: this.getFullPath(from), newPath: this.getFullPath(to), ...answer }),
    );
    return renamed.ok;
  }

  private getFullPath(path: string): string {
    return `${this.rootPath}/${normalizeStoragePath(path)}`;
  }
}
