import type { TextStorageDriver } from '../../storage/TextStorageDriver';
import { SaveLoadError } from '../SaveLoadError';

const ATTEMPTS = 3;
const RETRY_DELAY_MS = 80;
/** How browsers report a large value whose file on the disk is gone for good. */
const LOST_VALUE_ERRORS = ['NotReadableError', 'NotFoundError'];

/**
 * Reads a file, with retries; null when it doesn't exist. A file that still can't be read may be intact, so this throws
 * and the caller neither falls back to an older file nor overwrites it. A lost value reads as an empty, damaged file.
 */
export async function readStoredText(driver: TextStorageDriver, path: string): Promise<string | null> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await driver.readText(path);
    } catch (error) {
      console.warn(`[GameSaveService] 读取存储候选失败: ${path}`, error);
      if (attempt === ATTEMPTS) {
        if (LOST_VALUE_ERRORS.includes((error as Error | null)?.name ?? '')) return '';
        throw new SaveLoadError('存档暂时无法读取，原文件已保留，请稍后重试。', { cause: error });
      }
    }
    await new Promise(resolve => setTimeout(resolve, RETRY_DELAY_MS * attempt));
  }
}
