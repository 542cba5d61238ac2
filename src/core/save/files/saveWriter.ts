import type { TextStorageDriver } from '../../storage/TextStorageDriver';
import { SaveLoadError } from '../SaveLoadError';
import { decodeText } from './SaveText';
import { type StoreOptions, storeText } from './storeText';

export type WriterOptions = Pick<StoreOptions, 'keepsBackup' | 'ownMarks'>;

/** The main thread sends the text in parts, then the command to store it. */
export type SaveWriterRequest = { part: Uint8Array } | ({ id: number; path: string } & WriterOptions);
export interface SaveWriterAnswer {
  id: number;
  error?: string;
  /** The error's message is meant for the player. */
  isForPlayer?: boolean;
  /** The current file has no checksum, so only the main thread can validate it. */
  needsValidation?: boolean;
}

/** Some of the browser's errors carry a name and no message. */
function describeError(error: unknown): string {
  return error instanceof Error ? error.message || error.name : String(error);
}

/** Stores texts on a worker thread, because joining, checking and copying ten megabytes would block several frames. */
export function createSaveWriter(
  driver: TextStorageDriver,
  answer: (message: SaveWriterAnswer) => void,
): (request: SaveWriterRequest) => Promise<void> {
  let parts: Uint8Array[] = [];
  return async request => {
    if ('part' in request) {
      parts.push(request.part);
      return;
    }
    const { id, path, ...options } = request;
    const text = parts;
    parts = [];
    let needsValidation = false;
    const isValidWithoutChecksum = () => {
      needsValidation = true;
      throw new Error('needs validation');
    };
    try {
      await storeText(driver, path, decodeText(text), { ...options, isValidWithoutChecksum });
      answer({ id });
    } catch (error) {
      answer({
        id,
        needsValidation,
        error: describeError(error),
        isForPlayer: error instanceof SaveLoadError,
      });
    }
  };
}
