import type { TextStorageDriver } from '../../storage/TextStorageDriver';
import { readSlotFiles } from './readSlotFiles';
import { getSavePath } from './SaveSlots';
import { storeText } from './storeText';

/**
 * Writes the state that a `LeavingDelta`, given as JSON, describes into the slot's file. Returns whether the delta has
 * become obsolete. Otherwise a file is missing or damaged, and the next load has to tell the player.
 */
export async function foldDelta(driver: TextStorageDriver, slotId: string, delta: string): Promise<boolean> {
  const stored = await readSlotFiles(driver, slotId, JSON.parse(delta), null);
  // Nothing is left that it could build on, such as after the browser has evicted the database alone.
  if (!stored) return true;
  const { mainMark } = stored.sighting;
  if (stored.isRecovered || !mainMark) return false;
  const { rebuiltText, sourcePath } = stored;
  if (rebuiltText === null) return true;
  const path = getSavePath(slotId);
  await storeText(driver, path, rebuiltText, {
    // A backup that the delta builds on must stay: another window may have left a newer delta that does so, too.
    keepsBackup: sourcePath === path,
    mustExist: true,
    ownMarks: [mainMark],
    isValidWithoutChecksum: () => true,
  });
  return true;
}
