import { toWholeNumber } from '../../../base/rounding';
import { createTextDriver } from '../../storage/PlatformStorage';
import { getBackupPath, getTemporaryPath, type TextStorageDriver } from '../../storage/TextStorageDriver';
import type { GameSave } from '../GameSave';
import { SaveLoadError } from '../SaveLoadError';
import { GAME_SAVE_SCHEMA_VERSION } from '../saveVersions';
import { encodeRecord } from './RecordSnapshot';
import { commitText } from './SaveCommit';
import {
  getSavePath,
  getSlotId,
  INDEX_PATH,
  LEGACY_SLOT_PATH,
  parseIndexContent,
  parseSaveContent,
  type SlotIndex,
  type StoredSave,
} from './SaveSlots';
import { decodeText, type EncodedText, serializeSaveText } from './SaveText';
import { SaveWorkerClient, type SaveWriterThread } from './SaveWorkerClient';

type Validator = (text: string) => boolean;

interface Waiter {
  resolve: () => void;
  reject: (error: unknown) => void;
}

interface QueuedWrite {
  kind: 'write';
  path: string;
  content: string | EncodedText;
  validator: Validator;
  preserveCurrentBackup: boolean;
  waiters: Waiter[];
}

interface QueuedAction {
  kind: 'action';
  action: () => Promise<void>;
  waiters: Waiter[];
}

interface ReadCandidate<T> {
  sourcePath: string;
  value: T;
  revision: number;
  updatedAt: number;
  /** Decides between equals: the nearer to the main file, the better. */
  priority: number;
}

interface RecoverySource {
  sourcePath: string;
  slotId: string;
}

export interface StoredSlot {
  record: StoredSave;
  sourcePath: string;
  isLegacy: boolean;
}

export interface ReadFlags {
  hasUnreadableContent: boolean;
}

function companionsOf(path: string): string[] {
  const backup = getBackupPath(path);
  return [path, getTemporaryPath(path), backup, getTemporaryPath(backup)];
}

/**
 * The files behind the slots. Each has a temporary file and a backup beside it, and the best valid one is read, so that
 * a write that is cut short anywhere costs at most that write. Everything that changes files passes through one queue.
 */
export class SaveFiles {
  private driver: TextStorageDriver | null = null;
  private writer: SaveWorkerClient | null = null;
  private index: SlotIndex | null = null;
  private indexNeedsWrite = false;
  /** By main path: the companion that the running game was loaded from and that must outlive the next write. */
  private readonly recoverySources = new Map<string, RecoverySource>();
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

  // Reading

  /** The best state of a slot, or null when it is empty. */
  async readSlot(slotId: string): Promise<StoredSlot | null> {
    await this.waitForStorageIdle();
    const flags: ReadFlags = { hasUnreadableContent: false };
    const path = getSavePath(slotId);
    const own = await this.readBest(path, text => parseSaveContent(text, slotId), flags);
    const last = await this.readLastMoment(slotId, own?.revision ?? -1);
    // Not a recovery: this is how a game usually ends, and the next write replaces the main file as always.
    if (last) return { record: last, sourcePath: path, isLegacy: false };
    if (own) {
      own.value.slotId ||= slotId;
      return { record: own.value, sourcePath: own.sourcePath, isLegacy: false };
    }
    const legacy =
      slotId === getSlotId(1) && !flags.hasUnreadableContent
        ? await this.readBest(LEGACY_SLOT_PATH, text => parseSaveContent(text, slotId, true), flags)
        : null;
    if (legacy) {
      legacy.value.slotId = slotId;
      return { record: legacy.value, sourcePath: legacy.sourcePath, isLegacy: true };
    }
    if (flags.hasUnreadableContent) throw new SaveLoadError('存档无法读取或校验未通过，现有文件已保留。');
    return null;
  }

  /** What a page wrote while it was left, if that is newer than the files. Without it a minute is lost, not the game. */
  private async readLastMoment(slotId: string, revision: number): Promise<StoredSave | null> {
    try {
      const text = await this.getDriver().lastMoment?.read(getSavePath(slotId), revision);
      return text ? parseSaveContent(text, slotId) : null;
    } catch (error) {
      console.warn(`[GameSaveService] ${slotId} 离开页面时写下的进度无法读取。`, error);
      return null;
    }
  }

  /** The backups count only when neither the main file nor its temporary file is any good, however new they are. */
  private async readBest<T extends object>(
    path: string,
    parse: (text: string) => T | null,
    flags: ReadFlags,
  ): Promise<ReadCandidate<T> | null> {
    const [best] = await this.readStoredCandidates(path, parse, false, flags);
    return best ?? (await this.readStoredCandidates(path, parse, true, flags))[0] ?? null;
  }

  /** The valid files of the main or the backup set, best first. */
  async readStoredCandidates<T extends object>(
    path: string,
    parse: (text: string) => T | null,
    backups = false,
    flags?: ReadFlags,
  ): Promise<ReadCandidate<T>[]> {
    const driver = this.getDriver();
    const candidates: ReadCandidate<T>[] = [];
    const companions = companionsOf(path);
    for (const sourcePath of backups ? companions.slice(2) : companions.slice(0, 2)) {
      try {
        const text = await driver.readText(sourcePath);
        if (text === null) continue;
        const value = parse(text);
        if (value) {
          const { persistenceRevision, updatedAt } = value as Partial<StoredSave>;
          candidates.push({
            sourcePath,
            value,
            revision: toWholeNumber(persistenceRevision),
            updatedAt: Number.isFinite(updatedAt) ? updatedAt! : 0,
            priority: -companions.indexOf(sourcePath),
          });
          continue;
        }
        console.warn(`[GameSaveService] 检测到损坏的存储文件: ${sourcePath}`);
      } catch (error) {
        console.warn(`[GameSaveService] 读取存储候选失败: ${sourcePath}`, error);
      }
      if (flags) flags.hasUnreadableContent = true;
    }
    return candidates.sort(
      (a, b) => b.revision - a.revision || b.updatedAt - a.updatedAt || b.priority - a.priority,
    );
  }

  /** A game that was loaded from a companion: that file is kept until a good main file is written. */
  noteRecovery(slotId: string, sourcePath: string): void {
    this.recoverySources.set(getSavePath(slotId), { sourcePath, slotId });
  }

  // The slot index

  async loadIndex(): Promise<SlotIndex> {
    if (this.index) return this.index;
    await this.waitForStorageIdle();
    const best = await this.readBest(INDEX_PATH, parseIndexContent, { hasUnreadableContent: false });
    // Somebody else may have loaded it meanwhile; two indexes would overwrite each other.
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
    const isIndex = (text: string) => parseIndexContent(text) !== null;
    await this.enqueueStorageWrite(INDEX_PATH, serializeSaveText(index), isIndex, true);
    this.index = index;
    this.indexNeedsWrite = false;
  }

  /** The next `markRecentSlot` writes the index even if its slot is recent already. */
  markIndexChanged(): void {
    this.indexNeedsWrite = true;
  }

  /** Which slot is recent is a convenience: not being able to note it stops nobody. */
  async markRecentSlot(slotId: string): Promise<void> {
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

  /** Ends when the text is stored. A write of the same path that still waits at the end of the queue is replaced. */
  enqueueStorageWrite(
    path: string,
    content: string | EncodedText,
    validator: Validator,
    preserveCurrentBackup: boolean,
  ): Promise<void> {
    return new Promise((resolve, reject) => {
      const waiter = { resolve, reject };
      const last = this.queue.at(-1);
      if (
        last?.kind === 'write' &&
        last.path === path &&
        last.preserveCurrentBackup === preserveCurrentBackup
      ) {
        Object.assign(last, { content, validator });
        last.waiters.push(waiter);
      } else {
        this.queue.push({
          kind: 'write',
          path,
          content,
          validator,
          preserveCurrentBackup,
          waiters: [waiter],
        });
      }
      this.ensureStorageDrainStarted();
    });
  }

  /** Past the queue, for a page that may be gone in a moment. False when that can't be done here. */
  writeOnLeaving(record: Pick<GameSave, 'slotId' | 'persistenceRevision'>): boolean {
    const path = getSavePath(record.slotId);
    const revision = toWholeNumber(record.persistenceRevision);
    return this.getDriver().lastMoment?.write(path, encodeRecord(record), revision) ?? false;
  }

  /** For a slot that gets another game, whose revisions have nothing to do with those of the old one. */
  async forgetLastMoment(slotId: string): Promise<void> {
    await this.getDriver().lastMoment?.delete(getSavePath(slotId));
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

  /** Part of a queued action: removes a slot with everything that could bring it back. */
  async deleteSlotFiles(slotId: string): Promise<void> {
    const driver = this.getDriver();
    await this.forgetLastMoment(slotId);
    const families = [getSavePath(slotId), ...(slotId === getSlotId(1) ? [LEGACY_SLOT_PATH] : [])];
    // The main file goes last: if this is cut short, the game is still there, and not an older one in its place.
    for (const path of families.flatMap(companionsOf).reverse()) await driver.delete(path);
    this.recoverySources.delete(getSavePath(slotId));
  }

  private ensureStorageDrainStarted(): void {
    if (this.drain) return;
    this.drain = this.drainStorageQueue().finally(() => {
      this.drain = null;
      if (this.queue.length > 0) this.ensureStorageDrainStarted();
    });
  }

  private async drainStorageQueue(): Promise<void> {
    // Callers that write in one step get their texts into one commit.
    await null;
    for (let item = this.queue.shift(); item; item = this.queue.shift()) {
      try {
        await (item.kind === 'action' ? item.action() : this.commitTextSafely(item));
        for (const waiter of item.waiters) waiter.resolve();
      } catch (error) {
        for (const waiter of item.waiters) waiter.reject(error);
      }
    }
  }

  private async commitTextSafely(item: QueuedWrite): Promise<void> {
    const { path, content, validator, preserveCurrentBackup } = item;
    const driver = this.getDriver();
    const recovery = this.recoverySources.get(path);
    if (typeof content !== 'string' && !recovery && this.writer) {
      const outcome = await this.writer.commit(path, content, preserveCurrentBackup);
      if (outcome === 'stored') return;
    }
    const text = typeof content === 'string' ? content : decodeText(content);
    if (recovery) await this.commitAfterRecovery(path, text, recovery);
    else await commitText(driver, path, text, preserveCurrentBackup, validator);
  }

  /** The game was not loaded from the main file: what it was loaded from becomes the backup, not what stands there. */
  private async commitAfterRecovery(path: string, text: string, recovery: RecoverySource): Promise<void> {
    const driver = this.getDriver();
    const current = await driver.readText(path).catch(() => null);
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
    const source = await driver.readText(sourcePath).catch(() => null);
    const record = source === null ? null : parseSaveContent(source, slotId, isLegacy);
    if (source === null || !record) throw new Error('恢复来源暂时无法读取，已停止覆盖存档');
    if (isLegacy) record.slotId = slotId;
    await driver.replaceText(getBackupPath(path), isLegacy ? serializeSaveText(record) : source);
    // The main file is older than the game that was loaded, and would win over the backup if the next step is cut short.
    await driver.delete(path);
    this.recoverySources.set(path, { sourcePath: getBackupPath(path), slotId });
  }
}
