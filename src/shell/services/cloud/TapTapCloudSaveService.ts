import { type ActionResult, refuse, succeed } from '../../../base/ActionResult';
import { GameSaveService } from '../../../core/save/GameSaveService';
import { NativeApplication } from '../native/NativeBridge';
import { CloudAccount, removeTemporaryFile } from './CloudAccount';
import {
  type CloudArchiveEntry,
  findNewestArchive,
  findSlotNumber,
  getArchiveUpdatedAt,
  isPart,
  listCompleteArchives,
} from './CloudArchive';
import { downloadArchive } from './CloudDownload';
import { uploadArchive } from './CloudUpload';

export type CloudResult = ActionResult<{
  /** Shown to the player. */
  message: string;
  archive?: CloudArchiveEntry;
  /** When the restored game was written. */
  importedUpdatedAt?: number;
}>;

function requireSlotNumber(slotId: string): number {
  const number = findSlotNumber(slotId);
  if (!number) throw new Error('云存档槽位无效');
  return number;
}

/** Converts an exception into a failed result with a message. */
async function answerFor(action: string, work: () => Promise<CloudResult>): Promise<CloudResult> {
  try {
    return await work();
  } catch (error) {
    console.warn(`[TapTapCloudSaveService] ${action}云存档失败`, error);
    const message = error instanceof Error ? error.message : '';
    return refuse(message || `云存档${action}失败`);
  }
}

/** Copies of the six slots in the player's cloud, for the Android application only. */
export class TapTapCloudSaveService {
  private static lastOperation: Promise<unknown> = Promise.resolve();

  static isSupported(): boolean {
    return NativeApplication.isAndroid;
  }

  static getArchiveForSlot(archives: readonly CloudArchiveEntry[], slotId: string): CloudArchiveEntry | null {
    return findNewestArchive(archives, slotId);
  }

  static getArchiveUpdatedAt(archive: CloudArchiveEntry | null | undefined): number {
    return getArchiveUpdatedAt(archive);
  }

  /** Rejects with an error whose message is for the player. */
  static listCloudArchives(): Promise<CloudArchiveEntry[]> {
    return TapTapCloudSaveService.inTurn(async () => {
      const account = await CloudAccount.open();
      return listCompleteArchives(await account.listEntries());
    });
  }

  /** The archive that was there before stays as a backup. */
  static uploadSlot(slotId: string): Promise<CloudResult> {
    return TapTapCloudSaveService.inTurn(() =>
      answerFor('上传', async () => {
        const account = await CloudAccount.open();
        const slotNumber = requireSlotNumber(slotId);
        const { archive, isOldOneGone } = await uploadArchive(account, slotId);
        const leftover = isOldOneGone ? '' : '；旧备份清理未完成，仍占用云端空间';
        return succeed({ message: `存档${slotNumber}已上传到云端${leftover}`, archive });
      }),
    );
  }

  /** Replaces the local save with an archive, by default the slot's newest. */
  static downloadSlot(slotId: string, wanted?: CloudArchiveEntry | null): Promise<CloudResult> {
    return TapTapCloudSaveService.inTurn(() =>
      answerFor('下载', async () => {
        const account = await CloudAccount.open();
        const slotNumber = requireSlotNumber(slotId);
        const archive =
          wanted ?? findNewestArchive(listCompleteArchives(await account.listEntries()), slotId);
        if (!archive?.uuid || !archive.fileId) {
          return refuse(`存档${slotNumber}没有云端备份`);
        }
        if (archive.slotId !== slotId) throw new Error('云档槽位不匹配');
        const path = await downloadArchive(account, archive);
        try {
          if (typeof path !== 'string' || !path) throw new Error('下载的云档临时文件不存在');
          account.ensureSame();
          const save = await GameSaveService.importCloudSaveFromNativePath(slotId, path);
          const message = `存档${slotNumber}已从云端恢复`;
          return succeed({ message, archive, importedUpdatedAt: save.updatedAt });
        } finally {
          removeTemporaryFile(path);
        }
      }),
    );
  }

  /** Deletes every cloud file of the slot, those of broken uploads too; the local save stays. */
  static deleteSlot(slotId: string): Promise<CloudResult> {
    return TapTapCloudSaveService.inTurn(() =>
      answerFor('删除', async () => {
        const slotNumber = requireSlotNumber(slotId);
        const account = await CloudAccount.open();
        const files = (await account.listEntries()).filter(entry => entry.slotId === slotId);
        if (files.some(file => !file.uuid)) {
          return refuse('云存档信息无效，请刷新后重试');
        }
        // Parts are deleted last, so that no manifest ever names a missing part.
        const order = [...files.filter(file => !isPart(file)), ...files.filter(isPart)];
        for (const { uuid } of order) await account.deleteFile(uuid);
        return succeed({ message: `存档${slotNumber}的云端备份已删除，本地存档保留` });
      }),
    );
  }

  /** Serialises operations, because an upload must not clean up files that another operation has just listed. */
  private static inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const operation = TapTapCloudSaveService.lastOperation.then(work);
    TapTapCloudSaveService.lastOperation = operation.catch(() => {});
    return operation;
  }
}
