import { getBackupPath, getTemporaryPath, type TextStorageDriver } from '../../storage/TextStorageDriver';
import { judgeTrailer } from './SaveText';

async function readCurrentText(driver: TextStorageDriver, path: string): Promise<string | null> {
  try {
    return await driver.readText(path);
  } catch (error) {
    // Browsers can lose large values; a file that cannot be read must not stop every later save.
    console.warn(`[GameSaveService] 现有文件无法读取，按损坏处理: ${path}`, error);
    return null;
  }
}

/**
 * Puts a text in the place of the current one and keeps the current one as the backup if it is sound. Backup and main
 * file change one after the other, so that one of them is whole at every moment.
 */
export async function commitText(
  driver: TextStorageDriver,
  path: string,
  text: string,
  keepsBackup: boolean,
  isValidWithoutChecksum: (text: string) => boolean,
): Promise<void> {
  const current = await readCurrentText(driver, path);
  if (current === text) {
    await driver.delete(getTemporaryPath(path));
    return;
  }
  if (!current || !keepsBackup || !isSound(current, isValidWithoutChecksum)) {
    await driver.replaceText(path, text);
    return;
  }
  if (driver.replaceTextWithBackup) {
    await driver.replaceTextWithBackup(path, text, getBackupPath(path), current);
    return;
  }
  await driver.replaceText(getBackupPath(path), current);
  await driver.replaceText(path, text);
}

function isSound(text: string, isValidWithoutChecksum: (text: string) => boolean): boolean {
  const verdict = judgeTrailer(text);
  return verdict === 'none' ? isValidWithoutChecksum(text) : verdict === 'valid';
}
