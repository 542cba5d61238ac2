import { toWholeNumber } from '../../base/rounding';
import { Time } from '../../engine/Time';
import { requestPersistentStorage } from '../storage/PlatformStorage';
import { SingleWindow } from '../storage/SingleWindow';
import { FrameSlices, waitForNextDraw } from '../time/FrameSlices';
import { GameTimeService } from '../time/GameTimeService';
import { MonthHold } from '../time/MonthHold';
import { type CloudSaveExportInfo, CloudSaveTransfer } from './CloudSaveTransfer';
import { getCurrentSave, setCurrentSave } from './currentSave';
import { takeRecordSnapshot } from './files/RecordSnapshot';
import { SaveFiles } from './files/SaveFiles';
import {
  getSavePath,
  getSlotId,
  isKnownSlotId,
  parseSaveContent,
  SLOT_NUMBERS,
  type SlotIndex,
} from './files/SaveSlots';
import { isPlainObject } from './files/SaveText';
import type { GameSave } from './GameSave';
import { type MigrationResult, migrateSave } from './migration/SaveMigration';
import { assembleNewGame } from './newGame/assembleNewGame';
import {
  chooseFarmlandInheritance,
  type FarmlandInheritance,
  getFarmlandInheritanceSaveKey,
  notePendingGrant,
  settlePendingGrant,
} from './newGame/FarmlandInheritance';
import { SaveLoadError } from './SaveLoadError';

export interface SaveSlotEntry {
  slotNumber: number;
  slotId: string;
  /** As it is stored, of whatever schema; null when the slot is empty or can't be read. */
  save: GameSave | null;
  /** Why the slot can't be read, in words for the player. */
  error?: string;
}

export interface LoadOptions {
  /** Sets the clock to the loaded game; whoever loads to play asks for it. */
  syncTime?: boolean;
}

export interface PersistOptions {
  /**
   * The mutator only copies in what is kept outside the record. It runs at the very moment that is written, maybe more
   * than once, instead of once before.
   */
  atWrittenMoment?: boolean;
}

const OPEN_ELSEWHERE = '游戏已在另一个窗口中打开，请先关闭那个窗口。';
/** Short enough to be read whole on a toast. */
const NO_STORAGE = '这里无法保存，关掉后只能从头再来';

/** The games in their six slots, and the one that runs. */
export class GameSaveService {
  private static savedFiles: SaveFiles | null = null;
  private static readonly deletions = new Map<string, Promise<void>>();
  /** Raised when a slot's game is deleted or replaced, so that a write which overlapped it doesn't bring the old one back. */
  private static readonly slotGenerations = new Map<string, number>();
  private static recoveryNoticePending = false;
  private static storageNoticeGiven = false;
  private static slotsCache: SaveSlotEntry[] | null = null;
  /** Raised by everything that changes slots: a list that was begun before is out of date. */
  private static slotChanges = 0;
  private static lastWrite: Promise<unknown> = Promise.resolve();
  private static hasClaimedSaves = false;

  // The running game

  /** The record of the running game, always the same object while that game runs. */
  static getCachedCurrentSave(): GameSave | null {
    return getCurrentSave();
  }

  /** Puts another game in charge, clock and record in one step, so that no write can mix two games. */
  static replaceCurrentSave(save: GameSave | null): void {
    setCurrentSave(save);
    GameTimeService.initFromSave(save?.time, save);
  }

  /** Changes the running game (or the recent one, which it loads) without writing it. */
  static async updateCurrentSave(mutator: (save: GameSave) => void): Promise<GameSave | null> {
    const save = getCurrentSave() ?? (await GameSaveService.loadRecentSave());
    if (!save || GameSaveService.deletions.has(save.slotId)) return null;
    mutator(save);
    return save;
  }

  /** Writes the running game; null when none runs or its slot was deleted meanwhile. */
  static async persistCurrentSave(
    mutator: (save: GameSave) => void,
    { atWrittenMoment = false }: PersistOptions = {},
  ): Promise<GameSave | null> {
    const save = getCurrentSave();
    if (!save || GameSaveService.deletions.has(save.slotId)) return null;
    const generation = GameSaveService.getSlotGeneration(save.slotId);
    if (!atWrittenMoment) mutator(save);
    await GameSaveService.writeSave(save, () => {
      if (atWrittenMoment && getCurrentSave() === save) mutator(save);
    });
    if (GameSaveService.isSlotReplacedSince(save.slotId, generation)) return null;
    // Another game may have been loaded during the write: that one is the recent one then.
    if (getCurrentSave() === save) {
      await GameSaveService.files.markRecentSlot(save.slotId);
      if (GameSaveService.isSlotReplacedSince(save.slotId, generation)) return null;
    }
    return save;
  }

  /**
   * Writes the running game within this very step, for a page that may be gone before any other write would end.
   * False when that can't be done here.
   */
  static persistOnLeaving(refresh: () => void): boolean {
    const save = getCurrentSave();
    const { files } = GameSaveService;
    if (!save || GameSaveService.deletions.has(save.slotId) || !files.getDriver().lastMoment) return false;
    stampRecord(save, toWholeNumber(save.persistenceRevision) + 1, refresh);
    return files.writeOnLeaving(save);
  }

  /** Comes before everything that plays on the saves or changes them. */
  private static async claimSaves(): Promise<void> {
    if (!(await SingleWindow.claim())) throw new SaveLoadError(OPEN_ELSEWHERE);
    if (GameSaveService.hasClaimedSaves) return;
    GameSaveService.hasClaimedSaves = true;
    // Another window may have played since they were read.
    GameSaveService.files.forgetIndex();
    GameSaveService.noteSlotChange();
  }

  // Reading slots

  static getLoadErrorMessage(error: unknown, fallback: string): string {
    return error instanceof SaveLoadError ? error.message : fallback;
  }

  /** Tells once that the last load had to take an older or unfinished file. */
  static consumeRecoveryNotice(): string | null {
    const isPending = GameSaveService.recoveryNoticePending;
    GameSaveService.recoveryNoticePending = false;
    return isPending ? '检测到上次存档写入未完成或文件损坏，已自动恢复最近的有效存档。' : null;
  }

  /** Tells once that nothing can be kept here: without it, a game in memory looks like a saved one. */
  static consumeStorageNotice(): string | null {
    if (GameSaveService.storageNoticeGiven || GameSaveService.files.getDriver().name !== 'memory')
      return null;
    GameSaveService.storageNoticeGiven = true;
    return NO_STORAGE;
  }

  static async listSaveSlots(): Promise<SaveSlotEntry[]> {
    if (GameSaveService.slotsCache) return GameSaveService.slotsCache;
    const changesBefore = GameSaveService.slotChanges;
    const isOpenElsewhere = await SingleWindow.isOpenElsewhere();
    const entries: SaveSlotEntry[] = [];
    for (const slotNumber of SLOT_NUMBERS) {
      const slotId = getSlotId(slotNumber);
      try {
        if (isOpenElsewhere) throw new SaveLoadError(OPEN_ELSEWHERE);
        const save = await GameSaveService.readSave(slotId, { buildRoster: false });
        entries.push({ slotNumber, slotId, save });
      } catch (error) {
        console.warn(`[GameSaveService] ${slotId} 无法读取，保留槽位并继续列出其他存档。`, error);
        const message = GameSaveService.getLoadErrorMessage(error, '存档读取失败，原文件已保留。');
        entries.push({ slotNumber, slotId, save: null, error: message });
      }
    }
    const isComplete = entries.every(entry => entry.error === undefined);
    if (isComplete && changesBefore === GameSaveService.slotChanges) GameSaveService.slotsCache = entries;
    return entries;
  }

  static async getNextEmptySlotId(): Promise<string | null> {
    const entries = await GameSaveService.listSaveSlots();
    return entries.find(entry => !entry.save && entry.error === undefined)?.slotId ?? null;
  }

  static async readSave(
    slotId: string,
    { buildRoster = true }: { buildRoster?: boolean } = {},
  ): Promise<GameSave | null> {
    const stored = await GameSaveService.files.readSlot(slotId);
    if (!stored) return null;
    const { record, sourcePath, isLegacy } = stored;
    if (!buildRoster) return record as unknown as GameSave;

    let save: GameSave;
    try {
      ({ save } = migrateSave(record, slotId));
    } catch (error) {
      console.warn(
        `[GameSaveService] ${slotId} 存档读取或迁移失败，停止加载并保留现有存档: ${sourcePath}`,
        error,
      );
      throw new SaveLoadError(GameSaveService.getLoadErrorMessage(error, '存档资料恢复失败，原文件已保留。'));
    }
    if (sourcePath !== getSavePath(slotId)) {
      GameSaveService.files.noteRecovery(slotId, sourcePath);
      if (!isLegacy) GameSaveService.recoveryNoticePending = true;
      console.warn(`[GameSaveService] ${slotId} 已从 ${sourcePath} 载入，原文件保留至后续保存。`);
    }
    return save;
  }

  // Loading

  static async loadSaveSlot(
    slotId: string,
    { syncTime = false }: LoadOptions = {},
  ): Promise<GameSave | null> {
    await GameSaveService.prepareLoading();
    const save = await GameSaveService.readSave(slotId);
    if (!save) return null;
    await GameSaveService.files.markRecentSlot(slotId);
    GameSaveService.setLoadedSave(save, syncTime);
    return save;
  }

  /** The game that was played last; without a note of it, the one that was written last. */
  static async loadRecentSave({ syncTime = false }: LoadOptions = {}): Promise<GameSave | null> {
    await GameSaveService.prepareLoading();
    const index = await GameSaveService.files.loadIndex();
    const recent = index.recentSlotId && (await GameSaveService.readSave(index.recentSlotId));
    if (recent) {
      GameSaveService.setLoadedSave(recent, syncTime);
      return recent;
    }
    const entries = await GameSaveService.listSaveSlots();
    const newest = findNewest(entries);
    if (newest) {
      const save = await GameSaveService.readSave(newest.slotId);
      if (save) await GameSaveService.files.markRecentSlot(newest.slotId);
      GameSaveService.setLoadedSave(save, syncTime);
      return save;
    }
    if (entries.some(entry => entry.error !== undefined)) {
      throw new SaveLoadError('存档读取失败，请在载入存档中查看对应槽位。');
    }
    if (index.recentSlotId) {
      index.recentSlotId = null;
      await GameSaveService.files.writeIndex(index);
    }
    GameSaveService.setLoadedSave(null, false);
    return null;
  }

  private static async prepareLoading(): Promise<void> {
    await GameSaveService.claimSaves();
    // The game that was left a moment ago may still be on its way to its slot.
    await GameSaveService.lastWrite;
  }

  private static setLoadedSave(save: GameSave | null, syncTime: boolean): void {
    // The list holds every game whole; nobody needs it while one is played.
    GameSaveService.slotsCache = null;
    if (save && syncTime) GameSaveService.replaceCurrentSave(save);
    else setCurrentSave(save);
  }

  // Writing

  /**
   * Writes a record as it stands at one moment, without holding the game: `refresh` copies into it what is kept
   * elsewhere, at that moment. Nothing is written when the slot's game is deleted or replaced before.
   */
  static async writeSave(record: GameSave, refresh: () => void = () => {}): Promise<void> {
    if (!isPlainObject(record)) throw new Error('存档根节点必须是 JSON 对象');
    const generation = GameSaveService.getSlotGeneration(record.slotId);
    await GameSaveService.takeTurn(() => GameSaveService.writeInTurn(record, generation, refresh));
  }

  /** Everything that puts a whole game into a slot comes one after the other: no older state replaces a newer one. */
  private static takeTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = GameSaveService.lastWrite.then(work);
    GameSaveService.lastWrite = turn.catch(() => {});
    return turn;
  }

  private static async writeInTurn(record: GameSave, generation: number, refresh: () => void): Promise<void> {
    const { slotId } = record;
    await GameTimeService.waitForMonthSettlementComplete();
    if (GameSaveService.isSlotReplacedSince(slotId, generation)) return;
    await GameSaveService.claimSaves();

    const text = await GameSaveService.takeSnapshot(record, refresh);
    // Checked again after every wait: a deleted game must not come back to the disk.
    if (GameSaveService.isSlotReplacedSince(slotId, generation)) return;
    GameSaveService.noteSlotChange();
    void requestPersistentStorage();
    const isSaveOfSlot = (stored: string) => parseSaveContent(stored, slotId) !== null;
    await GameSaveService.files.enqueueStorageWrite(getSavePath(slotId), text, isSaveOfSlot, true);
    GameSaveService.noteSlotChange();
  }

  private static async takeSnapshot(record: GameSave, refresh: () => void) {
    let revision = -1;
    const hold = new MonthHold();
    const waitUntilQuiet = async () => {
      while (!hold.isQuiet) await waitForNextDraw();
    };
    const stamp = () => {
      // One number for all looks of this write, unless the page was left in between and came back.
      if (record.persistenceRevision !== revision) revision = toWholeNumber(record.persistenceRevision) + 1;
      stampRecord(record, revision, refresh);
    };
    try {
      return await takeRecordSnapshot(record, new FrameSlices(), waitUntilQuiet, stamp);
    } finally {
      hold.release();
    }
  }

  // New games

  /** Draws the people of the whole world, which takes a moment: `onProgress` hears which share of them is done. */
  static async createNewSaveFromStartSetup(
    setup: GameSave['setup'],
    preferredSlotId?: string,
    onProgress?: (share: number) => void,
  ): Promise<GameSave> {
    await GameSaveService.claimSaves();
    await GameSaveService.waitForDeletions();
    const index = await GameSaveService.files.loadIndex();
    await GameSaveService.reconcilePendingFarmlandInheritance(index);
    const slotId = await GameSaveService.findSlotForNewGame(preferredSlotId);
    const inheritance = await GameSaveService.resolveNewSaveFarmlandInheritance(index);
    const save = await assembleNewGame(setup, slotId, inheritance, onProgress);
    if (inheritance) {
      notePendingGrant(index, save, inheritance);
      await GameSaveService.files.writeIndex(index);
    }
    await GameSaveService.writeSave(save);
    if (inheritance) {
      delete index.farmlandInheritance?.pending;
      GameSaveService.files.markIndexChanged();
    }
    await GameSaveService.files.markRecentSlot(slotId);
    GameSaveService.replaceCurrentSave(save);
    return save;
  }

  private static async findSlotForNewGame(preferredSlotId?: string): Promise<string> {
    const isEmpty = async (slotId: string) =>
      (await GameSaveService.readSave(slotId, { buildRoster: false })) === null;
    if (preferredSlotId && isKnownSlotId(preferredSlotId) && (await isEmpty(preferredSlotId))) {
      return preferredSlotId;
    }
    const listed = await GameSaveService.getNextEmptySlotId();
    if (listed && (await isEmpty(listed))) return listed;
    // The list was out of date; the second one is read anew.
    GameSaveService.noteSlotChange();
    const slotId = listed && (await GameSaveService.getNextEmptySlotId());
    if (!slotId) throw new Error('SAVE_SLOTS_FULL');
    return slotId;
  }

  // Deleting

  static deleteSaveSlot(slotId: string): Promise<void> {
    const running = GameSaveService.deletions.get(slotId);
    if (running) return running;
    const deletion = GameSaveService.deleteSlot(slotId).finally(() =>
      GameSaveService.deletions.delete(slotId),
    );
    GameSaveService.deletions.set(slotId, deletion);
    return deletion;
  }

  /** A game written into a slot that is still being emptied would be removed with the old one. */
  private static async waitForDeletions(): Promise<void> {
    await Promise.allSettled(GameSaveService.deletions.values());
  }

  private static async deleteSlot(slotId: string): Promise<void> {
    await GameSaveService.claimSaves();
    const index = await GameSaveService.files.loadIndex();
    await GameSaveService.reconcilePendingFarmlandInheritance(index).catch(error => {
      // On a full disk nothing can be written, and deleting a game is the way out.
      console.warn('[GameSaveService] 灵田传承暂时无法确认，继续删除存档。', error);
    });
    GameSaveService.raiseSlotGeneration(slotId);

    const stopped = GameSaveService.stopGameOfSlot(slotId);
    GameSaveService.noteSlotChange();
    try {
      await GameSaveService.files.enqueueStorageAction(() => GameSaveService.files.deleteSlotFiles(slotId));
    } catch (error) {
      if (stopped && !getCurrentSave()) GameSaveService.replaceCurrentSave(stopped);
      throw error;
    }
    GameSaveService.noteSlotChange();
    // A damaged first write of a new game kept its grant undecided; with its files gone it has not reached anyone.
    if (index.farmlandInheritance?.pending?.targetSlotId === slotId) {
      await GameSaveService.reconcilePendingFarmlandInheritance(index);
    }
    if (index.recentSlotId === slotId) {
      index.recentSlotId = findNewest(await GameSaveService.listSaveSlots())?.slotId ?? null;
      await GameSaveService.files.writeIndex(index);
    }
    GameSaveService.stopGameOfSlot(slotId);
  }

  private static stopGameOfSlot(slotId: string): GameSave | null {
    const save = getCurrentSave();
    if (save?.slotId !== slotId) return null;
    if (GameTimeService.isClockOf(save)) save.time = GameTimeService.toSaveState();
    GameSaveService.replaceCurrentSave(null);
    return save;
  }

  static getSlotGeneration(slotId: string): number {
    return GameSaveService.slotGenerations.get(slotId) ?? 0;
  }

  private static raiseSlotGeneration(slotId: string): void {
    GameSaveService.slotGenerations.set(slotId, GameSaveService.getSlotGeneration(slotId) + 1);
  }

  private static isSlotReplacedSince(slotId: string, generation: number): boolean {
    return GameSaveService.deletions.has(slotId) || GameSaveService.getSlotGeneration(slotId) !== generation;
  }

  // Farmland left by one game to the next

  static getFarmlandInheritanceSaveKey(save: GameSave): string {
    return getFarmlandInheritanceSaveKey(save);
  }

  static async resolveNewSaveFarmlandInheritance(index: SlotIndex): Promise<FarmlandInheritance | undefined> {
    const current = getCurrentSave();
    const currentKey = current && getFarmlandInheritanceSaveKey(current);
    const saves = (await GameSaveService.listSaveSlots()).flatMap(({ save }) => save ?? []);
    return chooseFarmlandInheritance(
      index,
      // What the running game has reached since its last write counts too.
      saves.map(save => (current && getFarmlandInheritanceSaveKey(save) === currentKey ? current : save)),
    );
  }

  /** A target that can't be read now is decided later; it must not keep anyone from founding or deleting a game. */
  static async reconcilePendingFarmlandInheritance(index: SlotIndex): Promise<void> {
    const pending = index.farmlandInheritance?.pending;
    if (!pending) return;
    let target: GameSave | null;
    try {
      target = await GameSaveService.readSave(pending.targetSlotId, { buildRoster: false });
    } catch (error) {
      console.warn(`[GameSaveService] ${pending.targetSlotId} 无法读取，灵田传承留待以后确认。`, error);
      return;
    }
    await settlePendingGrant(index, target, changed => GameSaveService.files.writeIndex(changed));
  }

  // The cloud archive

  static prepareCloudSaveExport(slotId: string): Promise<CloudSaveExportInfo> {
    return GameSaveService.takeTurn(() => GameSaveService.cloud.prepareExport(slotId));
  }

  static importCloudSaveFromNativePath(slotId: string, path: string): Promise<GameSave> {
    return GameSaveService.importInTurn(cloud => cloud.importFromNativePath(slotId, path));
  }

  static importCloudSaveContent(slotId: string, text: string): Promise<GameSave> {
    return GameSaveService.importInTurn(cloud => cloud.importContent(slotId, text));
  }

  private static async importInTurn(
    runImport: (cloud: CloudSaveTransfer) => Promise<GameSave>,
  ): Promise<GameSave> {
    await GameSaveService.claimSaves();
    await GameSaveService.waitForDeletions();
    return GameSaveService.takeTurn(() => runImport(GameSaveService.cloud));
  }

  private static get cloud(): CloudSaveTransfer {
    return new CloudSaveTransfer(GameSaveService.files, {
      readSave: slotId => GameSaveService.readSave(slotId),
      forgetSlotList: GameSaveService.noteSlotChange,
      replaceRunningSave: save => {
        if (getCurrentSave()?.slotId !== save.slotId) return;
        GameSaveService.raiseSlotGeneration(save.slotId);
        GameSaveService.replaceCurrentSave(save);
      },
    });
  }

  // What other services of the saves build on

  static get files(): SaveFiles {
    return (GameSaveService.savedFiles ??= new SaveFiles());
  }

  /** Forgets everything, as if the program had just been started on these files: for tests and tools. */
  static startOver(files: SaveFiles): void {
    GameSaveService.savedFiles = files;
    GameSaveService.replaceCurrentSave(null);
    GameSaveService.noteSlotChange();
    GameSaveService.slotGenerations.clear();
    GameSaveService.recoveryNoticePending = false;
    GameSaveService.storageNoticeGiven = false;
  }

  static getSlotId(slotNumber: number): string {
    return getSlotId(slotNumber);
  }

  static isKnownSlotId(slotId: string): boolean {
    return isKnownSlotId(slotId);
  }

  static getSavePath(slotId: string): string {
    return getSavePath(slotId);
  }

  static migrateSave(record: GameSave, slotId: string, buildRoster = true): MigrationResult {
    return migrateSave(record, slotId, buildRoster);
  }

  /** Called by whoever changes a slot: the list of slots is read anew. */
  static noteSlotChange(): void {
    GameSaveService.slotChanges++;
    GameSaveService.slotsCache = null;
  }
}

/** Writes into a record what belongs to the moment at which it is saved. */
function stampRecord(record: GameSave, revision: number, refresh: () => void): void {
  refresh();
  record.updatedAt = Time.wallNow();
  // The clock may already tell another game's time.
  if (GameTimeService.isClockOf(record)) record.time = GameTimeService.toSaveState();
  record.persistenceRevision = revision;
}

function findNewest(entries: readonly SaveSlotEntry[]): SaveSlotEntry | null {
  const filled = entries.filter(entry => entry.save);
  return filled.reduce<SaveSlotEntry | null>(
    (newest, entry) => (newest && newest.save!.updatedAt >= entry.save!.updatedAt ? newest : entry),
    null,
  );
}
