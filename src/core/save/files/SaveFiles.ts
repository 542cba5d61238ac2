import { isPlainObject } from '../../../base/fields';
import { toWholeNumber } from '../../../base/rounding';
import { createTextDriver } from '../../storage/PlatformStorage';
import { getBackupPath, getTemporaryPath, type TextStorageDriver } from '../../storage/TextStorageDriver';
import type { GameSave } from '../GameSave';
import { GAME_SAVE_SCHEMA_VERSION } from '../saveVersions';
import { foldDelta } from './foldDelta';
import { ProgressNote } from './ProgressNote';
import { CandidateReader, companionsOf, readSlotFiles, type StoredSlot } from './readSlotFiles';
import { readStoredText } from './readStoredText';
import {
  getSavePath,
  getSlotId,
  INDEX_PATH,
  LEGACY_SLOT_PATH,
  parseIndexContent,
  parseSaveContent,
  type SaveSummary,
  type SlotIndex,
  summarizeSave,
} from './SaveSlots';
import { decodeText, type EncodedText, serializeSaveText } from './SaveText';
import { SaveWorkerClient, type SaveWriterThread } from './SaveWorkerClient';
import { createRandomId, SlotNotes } from './SlotNotes';
import { SlotSession, type SlotWrite } from './SlotSession';
import { readReplaceableText, type StoreOptions, storeText } from './storeText';

interface Waiter {
  resolve: () => void;
  reject: (error: unknown) => void;
}

interface QueuedWrite {
  kind: 'write';
  path: string;
  content: string | EncodedText;
  options: StoreOptions;
  waiters: Waiter[];
}

interface QueuedAction {
  kind: 'action';
  action: () => Promise<void>;
  waiters: Waiter[];
}

interface RecoverySource {
  sourcePath: string;
  slotId: string;
}

/**
 * The files behind the slots. Each has a temporary file and a backup as companions, and the best valid one is read, so
 * an interrupted write loses at most that write. All file changes go through one queue.
 */
export class SaveFiles {
  private driver: TextStorageDriver | null = null;
  private writer: SaveWorkerClient | null = null;
  private index: SlotIndex | null = null;
  private indexNeedsWrite = false;
  /** By main path: the companion that the running game was loaded from and that must outlive the next write. */
  private readonly recoverySources = new Map<string, RecoverySource>();
  private readonly windowId = createRandomId();
  private readonly sessions = new Map<string, SlotSession>();
  private readonly queue: (QueuedWrite | QueuedAction)[] = [];
  private drain: Promise<void> | null = null;

  constructor(
    private readonly createDriver: () => TextStorageDriver = createTextDriver,
    private readonly startWriterThread?: () => SaveWriterThread,
  ) {}

  getDriver(): TextStorageDriver {
    if (!this.driver) {
      this.driver = this.createDriver();
      console.info(`[GameSaveService] 使用存储驱动: ${this.driver.name}`);
      const hasWorkers = this.driver.name === 'indexed-db' && typeof Worker !== 'undefined';
      if (hasWorkers || this.startWriterThread) this.writer = new SaveWorkerClient(this.startWriterThread);
    }
    return this.driver;
  }

  // Slots

  /** The newest whole state of a slot, or null when it is empty. */
  async readSlot(slotId: string): Promise<StoredSlot | null> {
    await this.waitForStorageIdle();
    const notes = this.notesOf(slotId);
    // Read before the files: a write in between then makes this window out of date instead of going unnoticed.
    const writeToken = notes.read('writeToken');
    try {
      return await readSlotFiles(this.getDriver(), slotId, notes.read('delta'), writeToken);
    } catch (error) {
      // The slot list must show the failure too.
      notes.remove('summary');
      throw error;
    }
  }

  /** Reads the slot's files only when no summary of them has been noted yet. */
  async readSummary(slotId: string): Promise<SaveSummary | null> {
    await this.waitForStorageIdle();
    const notes = this.notesOf(slotId);
    const noted = notes.read('summary');
    if (isPlainObject(noted?.setup) && (await this.getDriver().exists(getSavePath(slotId)))) return noted;
    const stored = await this.readSlot(slotId);
    if (!stored) return null;
    const summary = summarizeSave(stored.record);
    notes.write('summary', summary);
    return summary;
  }

  /**
   * Records what the game that is about to be played was read from; null for a new game in an empty slot. Later writes
   * replace only that, and a companion file that it came from is kept until a valid main file is written.
   */
  beginSession(slotId: string, stored: StoredSlot | null): void {
    for (const session of this.sessions.values()) session.dropBase();
    const notes = this.notesOf(slotId);
    const nothing = { writeToken: notes.read('writeToken'), mainMark: null, text: null, storedAt: null };
    this.sessions.set(slotId, new SlotSession(notes, stored?.sighting ?? nothing));
    const path = getSavePath(slotId);
    if (!stored || stored.sourcePath === path) this.recoverySources.delete(path);
    else this.recoverySources.set(path, { sourcePath: stored.sourcePath, slotId });
  }

  /** Rejects with a `SaveLoadError` when another window has written the slot since this one last read or wrote it. */
  async writeSlot(slotId: string, write: SlotWrite): Promise<void> {
    const session = this.sessions.get(slotId);
    if (session) await this.storeSlot(slotId, session, write);
    else await this.overwriteSlot(slotId, write);
  }

  /** Replaces whatever the slot holds, for a game that the player has chosen to put there. */
  async overwriteSlot(slotId: string, write: SlotWrite): Promise<void> {
    const session = new SlotSession(this.notesOf(slotId));
    await this.storeSlot(slotId, session, write);
    this.sessions.set(slotId, session);
    // The replaced game may have started from the same state.
    await this.progressOf(slotId).delete();
  }

  /** Bypasses the queue, because the page may be about to close. Returns false when that isn't possible. */
  writeOnLeaving(record: SaveSummary): boolean {
    return this.sessions.get(record.slotId)?.writeOnLeaving(record) ?? false;
  }

  /** Notes how far the running game has got, for the case that its page ends without saving. */
  async noteProgress({ slotId, persistenceRevision }: GameSave, totalMonths: number): Promise<void> {
    const storedAt = this.getStoredAt(slotId);
    if (storedAt === null) return;
    const session = this.sessions.get(slotId);
    const notes = this.notesOf(slotId);
    // It may still tell how far the game had got when it was played before.
    notes.remove('unsaved');
    if (await this.progressOf(slotId).write({ storedAt, totalMonths })) return;
    // The slot may hold another game by now.
    if (this.sessions.get(slotId) !== session) return;
    // The next successful save has at least this revision, and so makes the note obsolete.
    notes.write('unsaved', { revision: toWholeNumber(persistenceRevision) + 1, totalMonths });
  }

  /** When the newest stored state of a slot that is being played was saved; null when there is none. */
  getStoredAt(slotId: string): number | null {
    return this.sessions.get(slotId)?.storedAt ?? null;
  }

  /** The length of the delta in which a closed page has left the newest state of a slot; 0 when the file holds it. */
  getDeltaLength(slotId: string): number {
    return this.notesOf(slotId).readText('delta')?.length ?? 0;
  }

  /** Writes such a state into the slot's file. Must run inside a queued action, and not for the running game. */
  async foldDelta(slotId: string): Promise<void> {
    const notes = this.notesOf(slotId);
    const delta = notes.readText('delta');
    if (delta === null) return;
    notes.renewWriteToken();
    const isFolded =
      (await this.writer?.fold(slotId, delta)) ?? (await foldDelta(this.getDriver(), slotId, delta));
    // As after every write, for a window that has read the slot meanwhile. One that has also written it plays on.
    if (!notes.isWrittenElsewhereSince(null)) notes.renewWriteToken();
    if (isFolded && notes.readText('delta') === delta) notes.remove('delta');
  }

  /** The months that were played after the stored state and are lost, because their page ended without saving. */
  async countLostMonths(slotId: string, { record, sighting }: StoredSlot): Promise<number> {
    const { time } = record as unknown as SaveSummary;
    const progress = await this.progressOf(slotId).read();
    const unsaved = this.notesOf(slotId).read('unsaved');
    // Otherwise the slot holds another state by now, such as a new game.
    const isAfterState = progress?.storedAt === sighting.storedAt;
    const isUnsaved = toWholeNumber(unsaved?.revision) > toWholeNumber(record.persistenceRevision);
    const reached = Math.max(
      toWholeNumber(isAfterState && progress.totalMonths),
      toWholeNumber(isUnsaved && unsaved?.totalMonths),
    );
    return Math.max(0, reached - toWholeNumber(time?.totalMonths));
  }

  /** Deletes a slot and everything that it could be restored from. Must run inside a queued action. */
  async deleteSlotFiles(slotId: string): Promise<void> {
    const driver = this.getDriver();
    const notes = this.notesOf(slotId);
    const families = [getSavePath(slotId), ...(slotId === getSlotId(1) ? [LEGACY_SLOT_PATH] : [])];
    notes.remove('summary');
    // Delete the main file last, so that an interruption leaves the current game rather than an older backup.
    for (const path of families.flatMap(companionsOf).reverse()) await driver.delete(path);
    notes.remove('delta');
    notes.remove('unsaved');
    await this.progressOf(slotId).delete();
    notes.renewWriteToken();
    this.sessions.delete(slotId);
    this.recoverySources.delete(getSavePath(slotId));
  }

  private storeSlot(slotId: string, session: SlotSession, write: SlotWrite): Promise<void> {
    const isValidWithoutChecksum = (text: string) => parseSaveContent(text, slotId) !== null;
    return session.write(write, ownMarks =>
      this.enqueueStorageWrite(getSavePath(slotId), write.text, {
        keepsBackup: true,
        ownMarks,
        isValidWithoutChecksum,
      }),
    );
  }

  private notesOf(slotId: string): SlotNotes {
    return new SlotNotes(this.getDriver().notes, slotId, this.windowId);
  }

  private progressOf(slotId: string): ProgressNote {
    return new ProgressNote(this.getDriver(), slotId);
  }

  // The slot index

  async loadIndex(): Promise<SlotIndex> {
    if (this.index) return this.index;
    await this.waitForStorageIdle();
    const best = await new CandidateReader(this.getDriver()).readBest(INDEX_PATH, parseIndexContent);
    // A concurrent call may have loaded it meanwhile; two index objects would overwrite each other.
    if (this.index) return this.index;
    this.index = { recentSlotId: null, ...best?.value, schemaVersion: GAME_SAVE_SCHEMA_VERSION };
    if (best && best.sourcePath !== INDEX_PATH) {
      this.indexNeedsWrite = true;
      console.warn(`[GameSaveService] 存档索引已从 ${best.sourcePath} 读取。`);
    }
    return this.index;
  }

  async writeIndex(index: SlotIndex): Promise<void> {
    this.indexNeedsWrite = true;
    index.schemaVersion = GAME_SAVE_SCHEMA_VERSION;
    index.persistenceRevision = toWholeNumber(index.persistenceRevision) + 1;
    const isValidWithoutChecksum = (text: string) => parseIndexContent(text) !== null;
    await this.enqueueStorageWrite(INDEX_PATH, serializeSaveText(index), {
      keepsBackup: true,
      isValidWithoutChecksum,
    });
    this.index = index;
    this.indexNeedsWrite = false;
  }

  /** The next `markRecentSlot` writes the index even if its slot is recent already. */
  markIndexChanged(): void {
    this.indexNeedsWrite = true;
  }

  /** The recent slot is only a convenience, so failing to store it is not an error. */
  async markRecentSlot(slotId: string | null): Promise<void> {
    try {
      const index = await this.loadIndex();
      if (index.recentSlotId === slotId && !this.indexNeedsWrite) return;
      index.recentSlotId = slotId;
      await this.writeIndex(index);
    } catch (error) {
      console.warn('[GameSaveService] 最近槽位索引未写入，后续保存重试。', error);
    }
  }

  /** Another window may have written since. */
  forgetIndex(): void {
    this.index = null;
    this.indexNeedsWrite = false;
  }

  // Writing

  /** Resolves when the text is stored. Replaces a pending write to the same path at the end of the queue. */
  enqueueStorageWrite(path: string, content: string | EncodedText, options: StoreOptions): Promise<void> {
    return new Promise((resolve, reject) => {
      const waiter = { resolve, reject };
      const last = this.queue.at(-1);
      if (last?.kind === 'write' && last.path === path && last.options.keepsBackup === options.keepsBackup) {
        Object.assign(last, { content, options });
        last.waiters.push(waiter);
      } else {
        this.queue.push({ kind: 'write', path, content, options, waiters: [waiter] });
      }
      this.ensureStorageDrainStarted();
    });
  }

  enqueueStorageAction(action: () => Promise<void>): Promise<void> {
    return new Promise((resolve, reject) => {
      this.queue.push({ kind: 'action', action, waiters: [{ resolve, reject }] });
      this.ensureStorageDrainStarted();
    });
  }

  async waitForStorageIdle(): Promise<void> {
    this.getDriver();
    while (this.drain) await this.drain;
  }

  private ensureStorageDrainStarted(): void {
    if (this.drain) return;
    this.drain = this.drainStorageQueue().finally(() => {
      this.drain = null;
      if (this.queue.length > 0) this.ensureStorageDrainStarted();
    });
  }

  private async drainStorageQueue(): Promise<void> {
    // Writes requested in the same tick share one turn.
    await null;
    for (let item = this.queue.shift(); item; item = this.queue.shift()) {
      try {
        await (item.kind === 'action' ? item.action() : this.storeSafely(item));
        for (const waiter of item.waiters) waiter.resolve();
      } catch (error) {
        for (const waiter of item.waiters) waiter.reject(error);
      }
    }
  }

  private async storeSafely(item: QueuedWrite): Promise<void> {
    const { path, content, options } = item;
    const driver = this.getDriver();
    const recovery = this.recoverySources.get(path);
    if (typeof content !== 'string' && !recovery && this.writer) {
      const outcome = await this.writer.store(path, content, options);
      if (outcome === 'stored') return;
    }
    const text = typeof content === 'string' ? content : decodeText(content);
    if (recovery) await this.storeAfterRecovery(path, text, options, recovery);
    else await storeText(driver, path, text, options);
  }

  /** Stores a text after a recovery: the file that the game was loaded from becomes the backup, not the main file. */
  private async storeAfterRecovery(
    path: string,
    text: string,
    options: StoreOptions,
    recovery: RecoverySource,
  ): Promise<void> {
    const driver = this.getDriver();
    const current = await readReplaceableText(driver, path, options);
    if (current === text) {
      await driver.delete(getTemporaryPath(path));
    } else {
      await this.keepRecoverySource(path, recovery);
      await driver.replaceText(path, text);
    }
    this.recoverySources.delete(path);
  }

  private async keepRecoverySource(path: string, { sourcePath, slotId }: RecoverySource): Promise<void> {
    const isLegacy = sourcePath.startsWith(LEGACY_SLOT_PATH);
    // A backup stays where it is; only what the next write removes or never reads again is copied.
    if (!isLegacy && sourcePath !== getTemporaryPath(path)) return;
    const driver = this.getDriver();
    const source = await readStoredText(driver, sourcePath).catch(() => null);
    const record = source === null ? null : parseSaveContent(source, slotId, isLegacy);
    if (source === null || !record) throw new Error('恢复来源暂时无法读取，已停止覆盖存档');
    if (isLegacy) record.slotId = slotId;
    await driver.replaceText(getBackupPath(path), isLegacy ? serializeSaveText(record) : source);
    // The main file is older than the game that was loaded, and would win over the backup if the next step is cut short.
    await driver.delete(path);
    this.recoverySources.set(path, { sourcePath: getBackupPath(path), slotId });
  }
}
