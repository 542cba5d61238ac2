import { SingleWindow } from '../storage/SingleWindow';
import { GameTimeService } from '../time/GameTimeService';
import { type CloudSaveExportInfo, CloudSaveTransfer } from './CloudSaveTransfer';
import { getCurrentSave } from './currentSave';
import type { SaveFiles } from './files/SaveFiles';
import { getSlotId } from './files/SaveSlots';
import type { GameSave } from './GameSave';
import { createNewSave } from './newGame/createNewSave';
import { getLoadErrorMessage } from './SaveLoadError';
import { deleteSaveSlot } from './slots/deleteSlot';
import { foldDeltas } from './slots/foldDeltas';
import { getNextEmptySlotId, listSaveSlots, type SaveSlotEntry } from './slots/listSlots';
import {
  consumeRecoveryNotice,
  type LoadOptions,
  loadRecentSave,
  loadSaveSlot,
  readSave,
} from './slots/loadSlot';
import { replaceCurrentSave, SlotStore } from './slots/SlotStore';
import { type PersistOptions, persistCurrentSave, persistOnLeaving } from './slots/writeSlot';

/** The six save slots and the running game, as the rest of the game sees them. The work is done in `slots/`. */
export class GameSaveService {
  // The running game

  /** Switches the record and the clock together. */
  static replaceCurrentSave(save: GameSave | null): void {
    replaceCurrentSave(save);
  }

  /** Changes the running game (or the recent one, which it loads) without writing it. */
  static async updateCurrentSave(mutator: (save: GameSave) => void): Promise<GameSave | null> {
    const save = getCurrentSave() ?? (await loadRecentSave());
    if (!save || SlotStore.deletions.has(save.slotId)) return null;
    mutator(save);
    return save;
  }

  /** Writes the running game; null when none runs or its slot was deleted meanwhile. */
  static persistCurrentSave(
    mutator: (save: GameSave) => void,
    options?: PersistOptions,
  ): Promise<GameSave | null> {
    return persistCurrentSave(mutator, options);
  }

  /**
   * Synchronously stores what changed since the last write, because the page may close before an asynchronous write
   * ends. Returns false when that isn't possible.
   */
  static persistOnLeaving(refresh: () => void): boolean {
    return persistOnLeaving(refresh);
  }

  /** Notes the month, so that the next load can tell how much is missing if this page ends without saving. */
  static noteProgress(): void {
    const save = getCurrentSave();
    // Without the lock, another window could take for lost what is still being played here.
    if (!save || !GameTimeService.isClockOf(save) || !SingleWindow.isLocked()) return;
    void SlotStore.files.noteProgress(save, GameTimeService.totalMonths);
  }

  /**
   * Whether the running game differs much from its file, which should then be written soon: a closing page can keep
   * only a few megabytes of changes. The other forces come to life after the first write of a new game.
   */
  static isFileOutdated(): boolean {
    const save = getCurrentSave();
    return (
      save !== null && (save.persistenceRevision === 1 || SlotStore.files.getDeltaLength(save.slotId) > 0)
    );
  }

  /** When the running game was last stored, in wall-clock milliseconds; null if it never was. */
  static getStoredAt(): number | null {
    const save = getCurrentSave();
    if (!save || GameSaveService.getStorageWarning()) return null;
    return SlotStore.files.getStoredAt(save.slotId);
  }

  /** Writes what closed pages have left of other games into their files, which makes room for this one. */
  static foldDeltas(): Promise<void> {
    return foldDeltas();
  }

  // Messages for the player

  static getLoadErrorMessage(error: unknown, fallback: string): string {
    return getLoadErrorMessage(error, fallback);
  }

  /** Returns, once, the notice that the last load fell back to an older state, or that something was lost before it. */
  static consumeRecoveryNotice(): string | null {
    return consumeRecoveryNotice();
  }

  /** The warning that there is no persistent storage, or null. Without it the game would appear to be saved. */
  static getStorageWarning(): string | null {
    return SlotStore.files.getDriver().name === 'memory' ? '浏览器不让本页存档，关掉后只能从头再来' : null;
  }

  // Slots

  static listSaveSlots(): Promise<SaveSlotEntry[]> {
    return listSaveSlots();
  }

  static getNextEmptySlotId(): Promise<string | null> {
    return getNextEmptySlotId();
  }

  static loadSaveSlot(slotId: string, options?: LoadOptions): Promise<GameSave | null> {
    return loadSaveSlot(slotId, options);
  }

  /** Loads the game that was played last or, if none is recorded, the one that was written last. */
  static loadRecentSave(options?: LoadOptions): Promise<GameSave | null> {
    return loadRecentSave(options);
  }

  /** Generates the rosters of all forces, which takes a while; `onProgress` receives the completed fraction. */
  static createNewSaveFromStartSetup(
    setup: GameSave['setup'],
    preferredSlotId?: string,
    onProgress?: (share: number) => void,
  ): Promise<GameSave> {
    return createNewSave(setup, preferredSlotId, onProgress);
  }

  static deleteSaveSlot(slotId: string): Promise<void> {
    return deleteSaveSlot(slotId);
  }

  static getSlotId(slotNumber: number): string {
    return getSlotId(slotNumber);
  }

  /** Resets all state, as if the program had just started on these files. Used by tests and tools. */
  static startOver(files: SaveFiles): void {
    SlotStore.startOver(files);
    replaceCurrentSave(null);
    consumeRecoveryNotice();
  }

  // The cloud archive

  static prepareCloudSaveExport(slotId: string): Promise<CloudSaveExportInfo> {
    return SlotStore.takeTurn(() => createCloudTransfer().prepareExport(slotId));
  }

  static importCloudSaveFromNativePath(slotId: string, path: string): Promise<GameSave> {
    return importInTurn(cloud => cloud.importFromNativePath(slotId, path));
  }

  static importCloudSaveContent(slotId: string, text: string): Promise<GameSave> {
    return importInTurn(cloud => cloud.importContent(slotId, text));
  }
}

function createCloudTransfer(): CloudSaveTransfer {
  return new CloudSaveTransfer(SlotStore.files, {
    readSave,
    forgetSlotList: SlotStore.noteChange,
    replaceRunningSave: save => {
      if (getCurrentSave()?.slotId !== save.slotId) return;
      SlotStore.raiseGeneration(save.slotId);
      replaceCurrentSave(save);
    },
  });
}

async function importInTurn(runImport: (cloud: CloudSaveTransfer) => Promise<GameSave>): Promise<GameSave> {
  await SlotStore.claim();
  await SlotStore.waitForDeletions();
  return SlotStore.takeTurn(() => runImport(createCloudTransfer()));
}
