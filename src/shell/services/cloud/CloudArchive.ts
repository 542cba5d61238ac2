/*
 * Defines how a save is laid out as cloud files and decides which listed files can be used. A save
 * of up to PART_BYTES is a single file; a larger one is a set of parts plus a manifest. Each raw
 * listing item passes through normalizeCloudFile, which checks name, size and metadata against
 * each other and leaves slotId empty if they disagree. From those entries listCompleteArchives
 * picks the restorable archives, and findNewestArchive chooses among them for one slot. The
 * functions here share no state and don't change their arguments.
 */
import { compareIds } from '../../../base/collation';
import { isPlainObject } from '../../../base/fields';
import { MAX_SAVE_SLOT_COUNT } from '../../../core/save/files/SaveSlots';

/** The largest file of an archive. */
export const PART_BYTES = 9_000_000;
/** The account's quota, which is also the limit for one compressed save. */
export const TOTAL_BYTES = 100_000_000;
/**
 * Limits the manifest file itself; an upload in parts also reserves this much room for it.
 */
export const MANIFEST_BYTES = 65_536;
export const FILE_LIMIT = 100;

export type CloudFormat = 'gzip-single-v2' | 'gzip-manifest-v1' | 'gzip-part-v1';

/**
 * Typed as unknown so that includes accepts a metadata format that hasn't been checked yet.
 */
const CURRENT_FORMATS: readonly unknown[] = ['gzip-single-v2', 'gzip-manifest-v1', 'gzip-part-v1'];
const EARLIER_FORMAT = 'gzip-json-v1';
/**
 * Captures the slot digit, the batch id, the suffix and, for a part, its index. The suffix is s
 * for a single file, m for a manifest, or p with an index such as p0 or p12; p07 doesn't match, so
 * an index has one spelling.
 */
const CURRENT_NAME = /^vl2_s(\d)_([0-9a-f]{32})_(s|m|p(0|[1-9]\d*))$/;
const EARLIER_NAME = /^morvel_slot_(\d)$/;
/** Smaller timestamps are in seconds. */
const FIRST_MILLISECONDS = 10_000_000_000;

/** Metadata attached at upload. It is untrusted: an older version or another program may have written it. */
export interface CloudMetadata {
  readonly cloudSlot?: unknown;
  readonly slotId?: unknown;
  readonly batchId?: unknown;
  readonly compressedBytes?: unknown;
  readonly persistenceRevision?: unknown;
  readonly updatedAt?: unknown;
  readonly sectName?: unknown;
  readonly format?: unknown;
  readonly partIndex?: unknown;
  readonly partCount?: unknown;
  readonly fileBytes?: unknown;
  readonly sha256?: unknown;
}

/** One file in the cloud. */
export interface CloudArchiveEntry {
  uuid: string;
  fileId: string;
  name: string;
  summary: string;
  extra: string;
  playtime: number;
  saveSize: number;
  coverSize: number;
  createdTime: number;
  modifiedTime: number;
  /** Empty when the file can't be used. */
  slotId: string;
  metadata: CloudMetadata;
}

export function isDigest(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);
}

/**
 * Number.isInteger turns away strings, NaN and infinite values, so Infinity as the highest value
 * just means no upper limit.
 */
export function isWholeBetween(value: unknown, lowest: number, highest: number): value is number {
  return Number.isInteger(value) && (value as number) >= lowest && (value as number) <= highest;
}

/** The number in a slot id; null for anything else. */
export function findSlotNumber(slotId: unknown): number | null {
  // Text that doesn't match gives NaN, which fails both comparisons below, and any other type
  // gives 0, which is below the range.
  const number = typeof slotId === 'string' ? Number(/^slot_(\d)$/.exec(slotId)?.[1]) : 0;
  return number >= 1 && number <= MAX_SAVE_SLOT_COUNT ? number : null;
}

/**
 * 9,000,000 bytes make 1 part and 20,000,000 make 3.
 */
export function countParts(compressedBytes: number): number {
  return Math.ceil(compressedBytes / PART_BYTES);
}

/**
 * Parts are full except perhaps the last: 20,000,000 bytes give 9,000,000, 9,000,000 and 2,000,000
 * for indexes 0 to 2. The index must be below countParts, or the result is zero or negative.
 */
export function getPartBytes(compressedBytes: number, index: number): number {
  return Math.min(PART_BYTES, compressedBytes - index * PART_BYTES);
}

function parseMetadata(extra: string): CloudMetadata {
  try {
    const metadata: unknown = JSON.parse(extra);
    return isPlainObject(metadata) ? metadata : {};
  } catch {
    return {};
  }
}

/** Whether the name, size and metadata of a file in a current format are consistent. */
function isSound(name: string, saveSize: number, metadata: CloudMetadata): boolean {
  // A name that doesn't match leaves these undefined, and the batchId check below then refuses the
  // file.
  const [, slotNumber, batchId, suffix, part] = CURRENT_NAME.exec(name) ?? [];
  const { format, fileBytes, compressedBytes, partCount, partIndex } = metadata;
  const isManifest = format === 'gzip-manifest-v1';
  if (!batchId || batchId !== metadata.batchId || !findSlotNumber(metadata.cloudSlot)) return false;
  if (metadata.cloudSlot !== `slot_${slotNumber}` || !isDigest(metadata.sha256)) return false;
  if (!isWholeBetween(fileBytes, 1, isManifest ? MANIFEST_BYTES : PART_BYTES)) return false;
  if (fileBytes !== saveSize || !isWholeBetween(compressedBytes, 1, TOTAL_BYTES)) return false;
  // A single file holds the whole save, so its own size and the compressed size must agree. The
  // checks after this line concern only manifests and parts.
  if (suffix === 's') return format === 'gzip-single-v2' && compressedBytes === fileBytes;
  // A save that fits into one file must not appear as parts, and partCount must follow from the
  // compressed size.
  if (compressedBytes <= PART_BYTES || partCount !== countParts(compressedBytes)) return false;
  if (suffix === 'm') return isManifest;
  const index = Number(part);
  return (
    format === 'gzip-part-v1' &&
    partIndex === index &&
    index < countParts(compressedBytes) &&
    fileBytes === getPartBytes(compressedBytes, index)
  );
}

function findSlotId(name: string, saveSize: number, metadata: CloudMetadata): string {
  // Either a current name or a current format commits the file to the strict check. If it fails
  // there, it isn't tried as an earlier file.
  if (CURRENT_NAME.test(name) || CURRENT_FORMATS.includes(metadata.format)) {
    return isSound(name, saveSize, metadata) ? String(metadata.cloudSlot) : '';
  }
  if (metadata.format !== undefined && metadata.format !== EARLIER_FORMAT) return '';
  // For earlier files the slot in the metadata wins, and the name is the fallback: morvel_slot_2
  // gives slot_2. A name that doesn't match gives slot_undefined, which findSlotNumber refuses.
  if (findSlotNumber(metadata.slotId)) return String(metadata.slotId);
  const slotId = `slot_${EARLIER_NAME.exec(name)?.[1]}`;
  return findSlotNumber(slotId) ? slotId : '';
}

/** Accepts any value from the cloud's listing. */
export function normalizeCloudFile(file: unknown): CloudArchiveEntry {
  const source = isPlainObject(file) ? file : {};
  // A missing field or one of the wrong type becomes empty text or 0, so one bad item can't make
  // the whole listing fail.
  const textOf = (field: string) => (typeof source[field] === 'string' ? (source[field] as string) : '');
  const numberOf = (field: string) => (Number.isFinite(source[field]) ? (source[field] as number) : 0);
  const metadata = parseMetadata(textOf('extra'));
  return {
    uuid: textOf('uuid'),
    fileId: textOf('fileId'),
    name: textOf('name'),
    summary: textOf('summary'),
    extra: textOf('extra'),
    playtime: numberOf('playtime'),
    saveSize: numberOf('saveSize'),
    coverSize: numberOf('coverSize'),
    createdTime: numberOf('createdTime'),
    modifiedTime: numberOf('modifiedTime'),
    slotId: findSlotId(textOf('name'), numberOf('saveSize'), metadata),
    metadata,
  };
}

export function isPart(entry: CloudArchiveEntry): boolean {
  return entry.metadata.format === 'gzip-part-v1';
}

export function isSameBatch(a: CloudArchiveEntry, b: CloudArchiveEntry): boolean {
  return a.slotId === b.slotId && a.metadata.batchId === b.metadata.batchId;
}

/**
 * Parts with an empty slotId can't match a usable manifest, so the parts compared here have
 * already passed isSound and their indexes are in range. With the right count and no index twice,
 * every index from 0 to partCount - 1 is present.
 */
function hasAllParts(manifest: CloudArchiveEntry, entries: readonly CloudArchiveEntry[]): boolean {
  const { partCount, compressedBytes } = manifest.metadata;
  const parts = entries.filter(entry => isPart(entry) && isSameBatch(entry, manifest));
  const isOfManifest = ({ uuid, fileId, metadata }: CloudArchiveEntry) =>
    uuid && fileId && metadata.partCount === parts.length && metadata.compressedBytes === compressedBytes;
  return (
    parts.length === partCount &&
    new Set(parts.map(part => part.metadata.partIndex)).size === parts.length &&
    parts.every(isOfManifest) &&
    parts.reduce((sum, part) => sum + part.saveSize, 0) === compressedBytes
  );
}

/** The archives that can be restored, one entry each, with their total size. */
export function listCompleteArchives(entries: readonly CloudArchiveEntry[]): CloudArchiveEntry[] {
  return entries.flatMap(entry => {
    if (!entry.slotId || !entry.uuid || !entry.fileId || isPart(entry)) return [];
    if (entry.metadata.format !== 'gzip-manifest-v1') return [entry];
    // The manifest's own size says nothing about the save, so the copy carries the compressed size
    // instead.
    return hasAllParts(entry, entries)
      ? [{ ...entry, saveSize: entry.metadata.compressedBytes as number }]
      : [];
  });
}

/** When the archived game was written, in milliseconds; 0 when unknown. */
export function getArchiveUpdatedAt(entry: CloudArchiveEntry | null | undefined): number {
  if (!entry) return 0;
  const { updatedAt } = entry.metadata;
  if (Number.isFinite(updatedAt) && (updatedAt as number) > 0) return updatedAt as number;
  // Without updatedAt the cloud's time is used, in either unit: 1,700,000,000 is taken as seconds
  // and becomes 1,700,000,000,000.
  const time = entry.modifiedTime;
  if (!(time > 0)) return 0;
  return time < FIRST_MILLISECONDS ? time * 1000 : time;
}

function getRevision({ metadata }: CloudArchiveEntry): number {
  return Number.isFinite(metadata.persistenceRevision) ? (metadata.persistenceRevision as number) : 0;
}

export function findNewestArchive(
  archives: readonly CloudArchiveEntry[],
  slotId: string,
): CloudArchiveEntry | null {
  // The filter makes a new array, so the sort leaves the caller's list alone. Each later
  // comparison counts only when the earlier ones give 0, and the uuid settles full ties.
  const ofSlot = archives.filter(archive => archive.slotId === slotId);
  ofSlot.sort(
    (a, b) =>
      getArchiveUpdatedAt(b) - getArchiveUpdatedAt(a) ||
      getRevision(b) - getRevision(a) ||
      b.modifiedTime - a.modifiedTime ||
      compareIds(b.uuid, a.uuid),
  );
  return ofSlot[0] ?? null;
}
