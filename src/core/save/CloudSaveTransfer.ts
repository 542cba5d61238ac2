import { toWholeNumber } from '../../base/rounding';
import { PlatformStorage } from '../storage/PlatformStorage';
import type { SaveFiles } from './files/SaveFiles';
import { getSavePath, isKnownSlotId, parseSaveContent, type StoredSave } from './files/SaveSlots';
import { getTextChecksum, serializeSaveText } from './files/SaveText';
import type { GameSave } from './GameSave';
import { migrateSave } from './migration/SaveMigration';

/** What the uploader needs to take a slot's file to the cloud, and how the archive is described there. */
export interface CloudSaveExportInfo {
  slotId: string;
  absolutePath: string;
  /** Of the whole file, so that the native side can prove it read the same text. */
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
  /** The files of a slot change: lists read before are out of date. */
  forgetSlotList(): void;
  /** Puts an imported record, and the clock with it, in the place of the game that runs from the same slot, if one does. */
  replaceRunningSave(save: GameSave): void;
}

interface StoredText {
  text: string;
  record: StoredSave;
}

function assertKnownSlot(slotId: string): void {
  if (!isKnownSlotId(slotId)) throw new Error('云存档槽位无效');
}

/** Takes verified slot files out to the cloud archive and checked archives in. The messages are shown to the player. */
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
    await this.writeMainFile(slotId, serializeSaveText(save));
    await this.files.forgetLastMoment(slotId);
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

  /** The native side reads the main file itself, so that one must be good even when only a companion was. */
  private async repairMainFile(slotId: string): Promise<StoredText> {
    const save = await this.slots.readSave(slotId);
    if (!save) throw new Error('本地存档不存在');
    const text = serializeSaveText(save);
    await this.writeMainFile(slotId, text);
    return { text, record: save as unknown as StoredSave };
  }

  private writeMainFile(slotId: string, text: string): Promise<void> {
    const isSaveOfSlot = (stored: string) => parseSaveContent(stored, slotId) !== null;
    return this.files.enqueueStorageWrite(getSavePath(slotId), text, isSaveOfSlot, true);
  }
}
