/*
 * Stores texts as files in a `saves` folder through synchronous file calls. A replacement first
 * puts the new text in a verified temporary file, then renames it over the target, and writes the
 * target directly when renaming is refused. When a backup is wanted, the current file is itself
 * renamed to become the backup, so its text needn't be written again.
 */
import {
  getParentDirectory,
  getTemporaryPath,
  normalizeStoragePath,
  type TextStorageDriver,
} from './TextStorageDriver';

/** The synchronous file operations that the driver needs from a native platform. */
export interface NativeFileUtilities {
  readonly writablePath: string;
  fileExists(path: string): boolean;
  readText(path: string): string;
  /** Whether the whole text was written. */
  writeText(path: string, text: string): boolean;
  removeFile(path: string): boolean;
  renameFile(from: string, to: string): boolean;
  directoryExists(path: string): boolean;
  createDirectory(path: string): void;
}

export class NativeFileTextDriver implements TextStorageDriver {
  readonly name = 'native-file';
  readonly rootPath: string;

  constructor(private readonly files: NativeFileUtilities) {
    // "C:\game\" becomes "C:/game/saves". With one kind of separator, `getParentDirectory` can
    // find the folder by the last "/".
    this.rootPath = `${files.writablePath.replaceAll('\\', '/').replace(/\/+$/, '')}/saves`;
    this.ensureDirectory(this.rootPath);
  }

  async readText(path: string): Promise<string | null> {
    const full = this.getFullPath(path);
    return this.files.fileExists(full) ? this.files.readText(full) : null;
  }

  async writeText(path: string, text: string): Promise<void> {
    const full = this.getFullPath(path);
    this.ensureDirectory(getParentDirectory(full));
    if (!this.files.writeText(full, text)) throw new Error(`写入存档失败: ${full}`);
  }

  async replaceText(path: string, text: string): Promise<void> {
    const full = this.getFullPath(path);
    const temporary = this.writeTemporary(full, text);
    if (this.files.renameFile(temporary, full)) return;
    // Some systems refuse to rename over a file that exists.
    if (this.files.fileExists(full) && !this.files.removeFile(full))
      throw new Error(`无法替换旧存档: ${full}`);
    if (this.files.renameFile(temporary, full)) return;
    this.writeDirectly(full, text, temporary);
  }

  /**
   * Doesn't compare the stored text with `previousText`, so the result is true whenever nothing
   * throws. That text serves only to write the backup when the current file can't be renamed.
   */
  async replaceTextWithBackup(
    path: string,
    text: string,
    backupPath: string | null,
    previousText: string,
  ): Promise<true> {
    if (backupPath === null) {
      await this.replaceText(path, text);
      return true;
    }
    const full = this.getFullPath(path);
    const backup = this.getFullPath(backupPath);
    this.ensureDirectory(getParentDirectory(backup));
    // The new text is verified before the backup or the current file is touched. The branches
    // below that call `replaceText` for this path write the same temporary file anew.
    const temporary = this.writeTemporary(full, text);
    // Without a current file there is nothing to keep, so an existing backup stays as it is.
    if (!this.files.fileExists(full)) {
      await this.replaceText(path, text);
      return true;
    }
    if (this.files.fileExists(backup) && !this.files.removeFile(backup))
      throw new Error(`无法替换旧备份: ${backup}`);
    // When the move is refused, the backup is written from `previousText` first and the file
    // replaced second, so the old text is stored under the backup path before its own file
    // changes.
    if (!this.files.renameFile(full, backup)) {
      await this.replaceText(backupPath, previousText);
      await this.replaceText(path, text);
      return true;
    }
    // The move has freed the target's name, so nothing has to be removed before this rename. If it
    // fails, the old text is in the backup while the new one is written directly.
    if (!this.files.renameFile(temporary, full)) this.writeDirectly(full, text, temporary);
    return true;
  }

  async delete(path: string): Promise<void> {
    const full = this.getFullPath(path);
    if (this.files.fileExists(full) && !this.files.removeFile(full)) throw new Error(`无法删除存档: ${full}`);
  }

  async exists(path: string): Promise<boolean> {
    return this.files.fileExists(this.getFullPath(path));
  }

  private getFullPath(path: string): string {
    return `${this.rootPath}/${normalizeStoragePath(path)}`;
  }

  /** Writes the new text to a temporary file and verifies it, before the old file is touched. */
  private writeTemporary(full: string, text: string): string {
    const temporary = getTemporaryPath(full);
    this.ensureDirectory(getParentDirectory(full));
    // The result of removing a leftover isn't checked, because the write and the read-back below
    // decide whether the file is usable.
    if (this.files.fileExists(temporary)) this.files.removeFile(temporary);
    if (!this.files.writeText(temporary, text)) throw new Error(`写入存档临时文件失败: ${temporary}`);
    if (this.files.readText(temporary) !== text) throw new Error(`存档临时文件校验失败: ${temporary}`);
    return temporary;
  }

  /** The fallback when renaming fails. The verified temporary file is kept until the text has been read back. */
  private writeDirectly(full: string, text: string, temporary: string): void {
    if (!this.files.writeText(full, text) || this.files.readText(full) !== text) {
      throw new Error(`提交存档失败: ${full}`);
    }
    this.files.removeFile(temporary);
  }

  private ensureDirectory(directory: string): void {
    const path = directory.replaceAll('\\', '/').replace(/\/+$/, '');
    if (path === '' || this.files.directoryExists(path)) return;
    // Creates missing folders from the top down, since each needs its parent. The search starts at
    // index 1 to skip a leading slash: "/data/saves" gives "/data" first, then `end` is -1 and the
    // whole path is the last prefix.
    for (let end = path.indexOf('/', 1); ; end = path.indexOf('/', end + 1)) {
      const prefix = end < 0 ? path : path.slice(0, end);
      if (!this.files.directoryExists(prefix)) this.files.createDirectory(prefix);
      if (end < 0) return;
    }
  }
}
