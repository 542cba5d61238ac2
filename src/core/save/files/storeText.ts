import { getBackupPath, getTemporaryPath, type TextStorageDriver } from '../../storage/TextStorageDriver';
import { SaveLoadError } from '../SaveLoadError';
import { readStoredText } from './readStoredText';
import { checkTrailer, getTextMark } from './SaveText';

/** The slot holds a revision that this window has neither read nor written. */
export class StaleWriteError extends SaveLoadError {
  constructor() {
    super('存档已在另一个窗口中更新，此处的进度无法保存，请刷新页面。');
  }
}

export interface StoreOptions {
  /** Whether the current text becomes the backup. Otherwise the backup stays as it is. */
  keepsBackup: boolean;
  /** Refuses to write where no valid file is. If it is missing, another window has deleted it. */
  mustExist?: boolean;
  /** If given, a valid current file must have one of these marks; see `getTextMark`. */
  ownMarks?: readonly string[];
  isValidWithoutChecksum: (text: string) => boolean;
}

/** The text that is about to be replaced, or null when it is missing or damaged. Throws if it must be kept. */
export async function readReplaceableText(
  driver: TextStorageDriver,
  path: string,
  { ownMarks, isValidWithoutChecksum }: StoreOptions,
): Promise<string | null> {
  const current = await readStoredText(driver, path);
  if (!current) return null;
  const verdict = checkTrailer(current);
  if (verdict === 'none' ? !isValidWithoutChecksum(current) : verdict === 'invalid') return null;
  if (ownMarks && !ownMarks.includes(getTextMark(current))) throw new StaleWriteError();
  return current;
}

/**
 * Replaces the current text, keeping it as the backup if it is valid. Where the store can't do both in one step, the
 * backup and the main file are written in turn, so that one of them is always intact.
 */
export async function storeText(
  driver: TextStorageDriver,
  path: string,
  text: string,
  options: StoreOptions,
): Promise<void> {
  const current = await readReplaceableText(driver, path, options);
  if (current === text) {
    await driver.delete(getTemporaryPath(path));
  } else if (current === null) {
    if (options.mustExist) throw new StaleWriteError();
    await driver.replaceText(path, text);
  } else if (driver.replaceTextWithBackup) {
    const backupPath = options.keepsBackup ? getBackupPath(path) : null;
    const isReplaced = await driver.replaceTextWithBackup(path, text, backupPath, current);
    if (!isReplaced) throw new StaleWriteError();
  } else {
    if (options.keepsBackup) await driver.replaceText(getBackupPath(path), current);
    await driver.replaceText(path, text);
  }
}
