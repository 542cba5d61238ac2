import { toWholeNumber } from '../../base/rounding';
import { PlatformStorage } from '../storage/PlatformStorage';
import type { SaveFiles } from './files/SaveFiles';
import {
  getSavePath,
  isKnownSlotId,
  parseSaveContent,
  type StoredSave,
  summarizeSave,
} from './files/SaveSlots';
import { getTextChecksum, serializeSaveText } from './files/SaveText';
import type { GameSave } from './GameSave';
import { migrateSave } from './migration/SaveMigration';

/** What the uploader needs to upload a slot's file and describe the cloud archive. */
export interface CloudSaveExportInfo {
  slotId: string;
  absolutePath: string;
  /** Covers the whole file, so that the native side can verify that it read the same text. */
  sourceChecksum: string;
  schemaVersion: number;
  persistenceRevision: number;
  persistenceChecksum: string;
  updatedAt: number;
  sectName: string;
  rulerName: string;
  totalMonths: number;
}

/** What the transfer needs of the service that owns the slots. */
export interface SlotOwner {
  readSave(slotId: string): Promise<GameSave | null>;
  /** Invalidates the cached slot list when a slot's files change. */
  forgetSlotList(): void;
  /** If the running game uses the same slot, replaces it and the clock with the imported record. */
  replaceRunningSave(save: GameSave): void;
}

interface StoredText {
  text: string;
  record: StoredSave;
}

function assertKnownSlot(slotId: string): void {
  if (!isKnownSlotId(slotId)) throw new Error('云存档槽位无效');
}

/** Exports verified slot files to the cloud and imports validated archives. Error messages are shown to the player. */
export class CloudSaveTransfer {
  constructor(
    private readonly files: SaveFiles,
    private readonly slots: SlotOwner,
  ) {}

  async prepareExport(slotId: string): Promise<CloudSaveExportInfo> {
    assertKnownSlot(slotId);
    const { nativeFiles } = PlatformStorage;
    if (!nativeFiles) throw new Error('云存档只支持 Android 游戏包');
    const { text, record } = (await this.readMainFile(slotId)) ?? (await this.repairMainFile(slotId));
    if (!nativeFiles.writablePath) throw new Error('无法读取 Android 存档路径');

    const root = nativeFiles.writablePath.replaceAll('\\', '/').replace(/\/+$/, '');
    const { setup, time, persistenceChecksum } = record as unknown as Partial<GameSave>;
    return {
      slotId,
      absolutePath: `${root}/saves/${getSavePath(slotId)}`,
      sourceChecksum: getTextChecksum(text),
      schemaVersion: toWholeNumber(record.schemaVersion),
      persistenceRevision: toWholeNumber(record.persistenceRevision),
      persistenceChecksum: persistenceChecksum ?? '',
      updatedAt: record.updatedAt,
      sectName: setup?.sectName ?? '',
      rulerName: setup?.rulerName ?? '',
      totalMonths: toWholeNumber(time?.totalMonths),
    };
  }

  async importFromNativePath(slotId: string, path: string): Promise<GameSave> {
    assertKnownSlot(slotId);
    if (!PlatformStorage.nativeFiles) throw new Error('无法读取下载的云存档');
    const text = PlatformStorage.nativeFiles.readText(path);
    if (!text) throw new Error('下载的云存档为空');
    return this.importContent(slotId, text);
  }

  /** Nothing is written before the text has passed every check and the migration. */
  async importContent(slotId: string, text: string): Promise<GameSave> {
    assertKnownSlot(slotId);
    const stored = parseSaveContent(text, slotId);
    if (!stored) throw new Error('云存档损坏、校验失败或槽位不匹配');
    const { save, shouldPersistMigration } = migrateSave(stored, slotId);
    save.slotId = slotId;
    if (shouldPersistMigration) save.persistenceRevision = toWholeNumber(save.persistenceRevision) + 1;

    this.slots.forgetSlotList();
    await this.writeMainFile(save);
    this.slots.forgetSlotList();
    this.slots.replaceRunningSave(save);
    return save;
  }

  private async readMainFile(slotId: string): Promise<StoredText | null> {
    await this.files.waitForStorageIdle();
    const text = (await this.files.getDriver().readText(getSavePath(slotId))) ?? '';
    const record = parseSaveContent(text, slotId);
    return record && { text, record };
  }

  /**
   * The native side reads the main file directly, so it must be valid even when the game was loaded from a companion.
   */
  private async repairMainFile(slotId: string): Promise<StoredText> {
    const save = await this.slots.readSave(slotId);
    if (!save) throw new Error('本地存档不存在');
    return { text: await this.writeMainFile(save), record: save as unknown as StoredSave };
  }

  private async writeMainFile(save: GameSave): Promise<string> {
    const text = serializeSaveText(save);
    const revision = toWholeNumber(save.persistenceRevision);
    await this.files.overwriteSlot(save.slotId, { text, revision, summary: summarizeSave(save) });
    return text;
  }
}
