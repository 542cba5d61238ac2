import type { TextStorageDriver } from '../../storage/TextStorageDriver';
import { commitText } from './SaveCommit';
import { decodeText } from './SaveText';

/** What the game sends: the text part by part, then the order to store it. */
export type SaveWriterRequest = { part: Uint8Array } | { id: number; path: string; keepsBackup: boolean };
/** `needsJudge`: the current file carries no checksum, and only the game can tell whether it is worth keeping. */
export type SaveWriterAnswer = { id: number; error?: string; needsJudge?: boolean };

/** Some of the browser's errors carry a name and no message. */
function describeError(error: unknown): string {
  return error instanceof Error ? error.message || error.name : String(error);
}

/** Stores texts on a thread of its own: joining, checking and copying ten megabytes would hold several frames. */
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
    const { id, path, keepsBackup } = request;
    const text = parts;
    parts = [];
    let needsJudge = false;
    try {
      await commitText(driver, path, decodeText(text), keepsBackup, () => {
        needsJudge = true;
        throw new Error('needs judge');
      });
      answer({ id });
    } catch (error) {
      answer({ id, needsJudge, error: describeError(error) });
    }
  };
}
