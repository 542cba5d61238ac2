/*
 * Uploads one slot's save as a new cloud archive while keeping the newest complete one as a
 * backup. The native side prepares the compressed parts, room is checked against the current
 * listing, and each file is sent and read back before the next. A save in several parts becomes an
 * archive only with its final manifest. Once the account is confirmed unchanged, older archives of
 * the slot are removed. CloudUpload collects uploaded uuids and temporary paths as it goes, and
 * uploadArchive uses them to clean up after a failure.
 */
import { isPlainObject } from '../../../base/fields';
import type { CloudSaveExportInfo } from '../../../core/save/CloudSaveTransfer';
import { GameSaveService } from '../../../core/save/GameSaveService';
import { formatMonth } from '../../../core/time/calendar';
import { type CloudAccount, type LocalFile, removeTemporaryFile } from './CloudAccount';
import {
  type CloudArchiveEntry,
  type CloudFormat,
  countParts,
  FILE_LIMIT,
  findNewestArchive,
  findSlotNumber,
  getPartBytes,
  isDigest,
  isPart,
  isSameBatch,
  isWholeBetween,
  listCompleteArchives,
  MANIFEST_BYTES,
  normalizeCloudFile,
  TOTAL_BYTES,
} from './CloudArchive';

/** The compressed save, split into parts of the allowed size. */
interface PreparedSave {
  batchId: string;
  sha256: string;
  compressedBytes: number;
  parts: LocalFile[];
}

/**
 * Passing the same number as most and least demands an exact size, as isPreparedSave does for
 * parts.
 */
function isLocalFile(file: unknown, mostBytes: number, leastBytes = 1): file is LocalFile {
  return (
    isPlainObject(file) &&
    typeof file.path === 'string' &&
    file.path !== '' &&
    isWholeBetween(file.bytes, leastBytes, mostBytes) &&
    isDigest(file.sha256)
  );
}

/**
 * The part sizes must be just what getPartBytes gives, because the same rule decides later whether
 * the uploaded files are sound.
 */
function isPreparedSave(prepared: unknown): prepared is PreparedSave {
  if (!isPlainObject(prepared)) return false;
  const { batchId, sha256, compressedBytes, parts } = prepared;
  if (typeof batchId !== 'string' || !/^[0-9a-f]{32}$/.test(batchId) || !isDigest(sha256)) return false;
  if (!isWholeBetween(compressedBytes, 1, TOTAL_BYTES) || !Array.isArray(parts)) return false;
  return (
    parts.length === countParts(compressedBytes) &&
    parts.every((part, index) => {
      const bytes = getPartBytes(compressedBytes, index);
      return isLocalFile(part, bytes, bytes);
    })
  );
}

/** The old archive stays beside the new one, so there must be room for both. */
function ensureRoom(files: readonly unknown[], newFiles: number, newBytes: number): void {
  // Counts files of every slot, since the quota belongs to the account. With 60,000,000 bytes
  // stored, a new save of 41,000,000 is refused; with 96 files stored, 4 more fit and 5 don't.
  let bytes = newBytes;
  for (const file of files) {
    const { saveSize, coverSize = 0 } = isPlainObject(file) ? file : {};
    // A missing or null cover counts as 0, but an unknown file size stops the upload, as the sum
    // would then be too low.
    if (!isWholeBetween(saveSize, 0, Infinity) || !isWholeBetween(coverSize ?? 0, 0, Infinity)) {
      throw new Error('无法确认云端剩余空间，已有云档保留');
    }
    bytes += saveSize + ((coverSize as number | null) ?? 0);
  }
  if (files.length + newFiles > FILE_LIMIT || bytes > TOTAL_BYTES) {
    throw new Error('云端剩余空间或文件数量不足，无法保留旧备份并上传新档；本地及已有云档均保留');
  }
}

/** One upload of one slot: its files share a name, a summary and a description. */
class CloudUpload {
  /** Uploaded files that are useless unless the whole upload completes. */
  readonly looseUuids: string[] = [];
  /**
   * May hold values that aren't paths; removeTemporaryFile ignores them.
   */
  readonly temporaryPaths: unknown[] = [];
  /** Once set, a failure no longer deletes the uploaded files. */
  isCommitted = false;

  constructor(
    private readonly account: CloudAccount,
    private readonly info: CloudSaveExportInfo,
  ) {}

  private get slotNumber(): number {
    return findSlotNumber(this.info.slotId)!;
  }

  async run(): Promise<{ archive: CloudArchiveEntry; isOldOneGone: boolean }> {
    const save = await this.prepare();
    const { parts, compressedBytes } = save;
    // Listed before the upload, so the new files aren't in entries and removeOlder can't delete
    // them.
    const files = await this.account.listFiles();
    const entries = files.map(normalizeCloudFile);
    const previous = findNewestArchive(listCompleteArchives(entries), this.info.slotId);
    const isMultiPart = parts.length > 1;
    // The manifest doesn't exist yet, so its largest allowed size is reserved. A save in 3 parts
    // needs room for 4 files.
    ensureRoom(
      files,
      parts.length + (isMultiPart ? 1 : 0),
      compressedBytes + (isMultiPart ? MANIFEST_BYTES : 0),
    );
    const archive = isMultiPart ? await this.sendParts(save) : await this.sendWhole(save);
    // Must come before removeOlder, so that nothing is deleted after a switch of account.
    this.account.ensureSame();
    const isOldOneGone = await this.removeOlder(entries, previous);
    return { archive: { ...archive, saveSize: compressedBytes }, isOldOneGone };
  }

  private async prepare(): Promise<PreparedSave> {
    const { slotId, absolutePath: sourcePath, sourceChecksum } = this.info;
    const order = JSON.stringify({ sourcePath, sourceChecksum });
    const { prepared } = await this.account.demand(
      '准备云档副本失败',
      'cloudFileOperation',
      slotId,
      'prepare',
      order,
    );
    // The paths are noted before the answer is checked, so that files of a rejected answer are
    // deleted too.
    const parts = isPlainObject(prepared) && Array.isArray(prepared.parts) ? prepared.parts : [];
    this.temporaryPaths.push(...parts.map(part => isPlainObject(part) && part.path));
    if (!isPreparedSave(prepared)) throw new Error('云档副本不完整，已有存档保留');
    return prepared;
  }

  private async sendWhole(save: PreparedSave): Promise<CloudArchiveEntry> {
    // A single file is a complete archive by itself, so it is kept even if reading it back fails.
    this.isCommitted = true;
    return this.send(save, save.parts[0]!, 's', { format: 'gzip-single-v2' });
  }

  /** The manifest comes last: without it the parts are no archive. */
  private async sendParts(save: PreparedSave): Promise<CloudArchiveEntry> {
    const { slotId } = this.info;
    const { batchId, compressedBytes, sha256 } = save;
    const partCount = save.parts.length;
    const parts: object[] = [];
    // The parts go first because the manifest needs the uuid and fileId that the cloud gives each
    // of them.
    for (const [index, part] of save.parts.entries()) {
      const fields = { format: 'gzip-part-v1', partIndex: index, partCount } as const;
      const { uuid, fileId } = await this.send(save, part, `p${index}`, fields);
      parts.push({ index, uuid, fileId, bytes: part.bytes, sha256: part.sha256 });
    }
    const format = 'gzip-manifest-v1';
    const text = JSON.stringify({ format, slotId, batchId, compressedBytes, sha256, parts });
    const { file } = await this.account.demand(
      '生成云档目录失败',
      'cloudFileOperation',
      slotId,
      'manifest',
      JSON.stringify({ text }),
    );
    this.temporaryPaths.push(isPlainObject(file) && file.path);
    if (!isLocalFile(file, MANIFEST_BYTES)) throw new Error('云档目录无效，上一份云档保留');
    // Set before the manifest is sent: from then on it may already exist in the cloud, and
    // deleting its parts would break the archive.
    this.isCommitted = true;
    return this.send(save, file, 'm', { format, partCount });
  }

  /** Uploads one file and downloads it again to verify it. */
  private async send(
    { batchId, compressedBytes }: PreparedSave,
    file: LocalFile,
    suffix: string,
    fields: { format: CloudFormat; partIndex?: number; partCount?: number },
  ): Promise<CloudArchiveEntry> {
    // The local path and the source checksum are left out of what describes the upload.
    const { slotId, absolutePath: _path, sourceChecksum: _checksum, ...about } = this.info;
    const name = `vl2_s${this.slotNumber}_${batchId}_${suffix}`;
    const { bytes, sha256 } = file;
    // The field names matter to isSound, which reads the slot from cloudSlot. compressedBytes is
    // for the whole save, while fileBytes and sha256 are for this file; for part 2 of 20,000,000
    // bytes they differ as 20,000,000 and 2,000,000.
    const metadata = {
      cloudSlot: slotId,
      batchId,
      compressedBytes,
      schemaVersion: about.schemaVersion,
      persistenceRevision: about.persistenceRevision,
      persistenceChecksum: about.persistenceChecksum,
      updatedAt: about.updatedAt,
      sectName: about.sectName,
      rulerName: about.rulerName,
      totalMonths: about.totalMonths,
      ...fields,
      fileBytes: bytes,
      sha256,
    };
    const sectName = about.sectName.trim() || `存档${this.slotNumber}`;
    const summary = `${sectName} · ${formatMonth(about.totalMonths)}`;
    const answer = await this.account.demand(
      '云档文件上传失败',
      'uploadCloudFile',
      name,
      summary,
      JSON.stringify(metadata),
      file.path,
    );
    if (!answer.archive) throw new Error('云档上传结果不完整，旧备份保留');
    const sent = normalizeCloudFile(answer.archive);
    // Noted before the checks below, so that a file which fails them is still deleted if the
    // upload isn't committed.
    if (sent.uuid) this.looseUuids.push(sent.uuid);
    // The slotId is empty when the returned name, size and metadata disagree, so this comparison
    // covers the checks of isSound as well.
    const isRight = sent.slotId === slotId && sent.name === name && sent.saveSize === bytes;
    if (!sent.uuid || !sent.fileId || !isRight || sent.metadata.sha256 !== sha256) {
      throw new Error('云档上传结果校验失败，旧备份保留');
    }
    await this.readBack(sent, file, suffix === 'm' ? 'manifest' : 'data');
    return sent;
  }

  private async readBack(sent: CloudArchiveEntry, file: LocalFile, kind: 'manifest' | 'data'): Promise<void> {
    const failure = '云档已上传但回读校验未完成，旧备份保留';
    const { text, tempPath } = await this.account.fetchFile(sent, this.info.slotId, file, kind, failure);
    removeTemporaryFile(tempPath);
    // A manifest comes back as text and a data file as a temporary path, so what counts as a full
    // answer depends on the kind.
    if (!(kind === 'manifest' ? text : tempPath)) throw new Error('云档回读结果不完整，旧备份保留');
  }

  /** Keeps the previous newest archive as a backup; returns false when an older one could not be deleted. */
  private async removeOlder(
    entries: readonly CloudArchiveEntry[],
    kept: CloudArchiveEntry | null,
  ): Promise<boolean> {
    let isFinished = true;
    // Selects single files and manifests only; parts go with their manifest, and archives in
    // earlier formats stay. When no complete archive was found, kept is null and every such file
    // of the slot is selected.
    const older = entries.filter(
      ({ slotId, uuid, metadata }) =>
        slotId === this.info.slotId &&
        uuid !== kept?.uuid &&
        (metadata.format === 'gzip-single-v2' || metadata.format === 'gzip-manifest-v1'),
    );
    for (const archive of older) {
      try {
        // The manifest goes before its parts. If it can't be deleted, the parts stay and the
        // archive remains whole; if a part fails, what is left no longer counts as an archive.
        await this.account.deleteFile(archive.uuid);
        for (const part of entries.filter(entry => isPart(entry) && isSameBatch(entry, archive))) {
          await this.account.deleteFile(part.uuid);
        }
      } catch (error) {
        console.warn('[TapTapCloudSaveService] 旧云档批次清理未完成', error);
        // The new archive is already in place, so a failed deletion is only reported and the next
        // archive is still tried.
        isFinished = false;
      }
    }
    return isFinished;
  }
}

/** Copies a slot's file into the cloud, beside the archive that is there already. */
export async function uploadArchive(
  account: CloudAccount,
  slotId: string,
): Promise<{ archive: CloudArchiveEntry; isOldOneGone: boolean }> {
  // Stands outside the try because a failed export leaves no upload to clean up.
  const upload = new CloudUpload(account, await GameSaveService.prepareCloudSaveExport(slotId));
  try {
    return await upload.run();
  } catch (error) {
    if (!upload.isCommitted) {
      // A failed deletion is swallowed so that the remaining files are still tried and the caller
      // gets the error that ended the upload.
      for (const uuid of upload.looseUuids) await account.deleteFile(uuid).catch(() => {});
    }
    throw error;
  } finally {
    upload.temporaryPaths.forEach(removeTemporaryFile);
  }
}
