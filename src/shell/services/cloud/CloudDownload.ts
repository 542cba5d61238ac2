/*
 * Fetches an archive from the cloud and has the native side join it into one temporary file. A
 * manifest is downloaded first and checked against its own metadata and a fresh listing; a single
 * file is described as a manifest with one part, so both take the same path from there. The parts
 * are then downloaded in order and assembled, and their temporary files are deleted whether or not
 * that succeeds. An archive in any other format is left to one native call.
 */
import { isPlainObject } from '../../../base/fields';
import { type CloudAccount, type LocalFile, removeTemporaryFile } from './CloudAccount';
import {
  type CloudArchiveEntry,
  countParts,
  getPartBytes,
  isDigest,
  isWholeBetween,
  PART_BYTES,
  TOTAL_BYTES,
} from './CloudArchive';

interface ManifestPart {
  index: number;
  uuid: string;
  fileId: string;
  bytes: number;
  sha256: string;
}

/** What the native side needs to reassemble a save. */
interface Manifest {
  compressedBytes: number;
  sha256: string;
  parts: ManifestPart[];
}

/**
 * The caller works out index and bytes from the position and the compressed size, so a part out of
 * order or of another length is refused.
 */
function isManifestPart(part: unknown, index: number, bytes: number): part is ManifestPart {
  if (!isPlainObject(part)) return false;
  const isNamed = [part.uuid, part.fileId].every(id => typeof id === 'string' && id !== '');
  return isNamed && part.index === index && part.bytes === bytes && isDigest(part.sha256);
}

/**
 * Gives null for any mismatch. The manifest must agree with the metadata of its cloud file on
 * batch, compressed size and part count.
 */
function parseManifest(text: unknown, { slotId, metadata }: CloudArchiveEntry): Manifest | null {
  let manifest: unknown;
  try {
    manifest = JSON.parse(String(text));
  } catch {
    return null;
  }
  if (!isPlainObject(manifest) || manifest.format !== 'gzip-manifest-v1' || manifest.slotId !== slotId)
    return null;
  const { compressedBytes, sha256, parts } = manifest;
  if (manifest.batchId !== metadata.batchId || !isDigest(sha256) || !Array.isArray(parts)) return null;
  if (!isWholeBetween(compressedBytes, 1, TOTAL_BYTES) || compressedBytes !== metadata.compressedBytes)
    return null;
  // The count is checked against both the metadata and the size. For 20,000,000 bytes all three
  // must say 3.
  const isComplete = parts.length === metadata.partCount && parts.length === countParts(compressedBytes);
  const isRight = parts.every((part, index) =>
    isManifestPart(part, index, getPartBytes(compressedBytes, index)),
  );
  // Two indexes that name the same cloud file would give fewer uuids than parts.
  const uuids = new Set(parts.map(part => isPlainObject(part) && part.uuid));
  return isComplete && isRight && uuids.size === parts.length ? { compressedBytes, sha256, parts } : null;
}

/** Whether the cloud still lists a part just as the manifest names it. */
function isListed(
  part: ManifestPart,
  manifest: Manifest,
  archive: CloudArchiveEntry,
  entries: readonly CloudArchiveEntry[],
): boolean {
  return entries.some(
    ({ uuid, fileId, slotId, saveSize, metadata }) =>
      uuid === part.uuid &&
      fileId === part.fileId &&
      slotId === archive.slotId &&
      saveSize === part.bytes &&
      metadata.format === 'gzip-part-v1' &&
      metadata.batchId === archive.metadata.batchId &&
      metadata.partIndex === part.index &&
      metadata.partCount === manifest.parts.length &&
      metadata.compressedBytes === manifest.compressedBytes &&
      metadata.sha256 === part.sha256,
  );
}

async function fetchManifest(account: CloudAccount, archive: CloudArchiveEntry): Promise<Manifest> {
  const { fileBytes, sha256 } = archive.metadata;
  // This digest is of the manifest file; the sha256 inside the manifest is of the whole compressed
  // save.
  const file = { bytes: Number(fileBytes), sha256: String(sha256) };
  const answer = await account.fetchFile(archive, archive.slotId, file, 'manifest', '云档目录下载失败');
  // The manifest is read from the answer's text, so the temporary file can go before anything
  // below throws.
  removeTemporaryFile(answer.tempPath);
  const manifest = parseManifest(answer.text, archive);
  if (!manifest) throw new Error('云档目录不完整或版本不匹配，本地存档未覆盖');
  // Listed anew so that a part deleted since the archive was chosen is noticed before any part is
  // downloaded.
  const entries = await account.listEntries();
  if (!manifest.parts.every(part => isListed(part, manifest, archive, entries))) {
    throw new Error('云档分片缺失或批次不匹配，本地存档未覆盖');
  }
  return manifest;
}

/** Describes a single-file archive as a manifest with one part. */
function describeWhole({ uuid, fileId, metadata }: CloudArchiveEntry): Manifest {
  const { fileBytes: bytes, compressedBytes, sha256 } = metadata;
  // The one part is the whole save, so both sizes must be equal and one digest serves for both.
  if (!isWholeBetween(bytes, 1, PART_BYTES) || bytes !== compressedBytes || !isDigest(sha256)) {
    throw new Error('云档文件信息无效');
  }
  return { compressedBytes: bytes, sha256, parts: [{ index: 0, uuid, fileId, bytes, sha256 }] };
}

/** Downloads and reassembles an archive; returns the path of the temporary file with the save's text. */
export async function downloadArchive(account: CloudAccount, archive: CloudArchiveEntry): Promise<unknown> {
  const { slotId, metadata, uuid, fileId } = archive;
  const isMultiPart = metadata.format === 'gzip-manifest-v1';
  // These archives have no checked manifest data to work from, so the native side gets only the
  // ids and the slot.
  if (!isMultiPart && metadata.format !== 'gzip-single-v2') {
    return (await account.demand('云存档下载失败', 'downloadCloudArchive', uuid, fileId, slotId)).tempPath;
  }
  const manifest = isMultiPart ? await fetchManifest(account, archive) : describeWhole(archive);
  const parts: LocalFile[] = [];
  try {
    // One at a time and in index order, since the assemble order passes the files on in the order
    // of this array.
    for (const part of manifest.parts) {
      const { tempPath } = await account.fetchFile(part, slotId, part, 'data', '云档分片下载失败');
      if (typeof tempPath !== 'string' || !tempPath) throw new Error('云档分片临时文件不存在');
      parts.push({ path: tempPath, bytes: part.bytes, sha256: part.sha256 });
    }
    const { compressedBytes, sha256 } = manifest;
    const order = JSON.stringify({ parts, compressedBytes, sha256 });
    // Uses ask instead of demand because an answer marked ok but without a path must fail here
    // too.
    const answer = await account.ask('cloudFileOperation', slotId, 'assemble', order);
    if (answer.ok && answer.tempPath) return answer.tempPath;
    removeTemporaryFile(answer.tempPath);
    throw new Error(answer.message || '云档合并失败，本地存档未覆盖');
  } finally {
    // Runs after success as well as failure. If the third download fails, the first two files are
    // still deleted.
    for (const { path } of parts) removeTemporaryFile(path);
  }
}
