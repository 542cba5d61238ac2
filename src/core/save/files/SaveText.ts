import { isPlainObject } from '../../../base/fields';
import { fnv1a32, fnv1a32Utf8 } from '../../../base/random';

export const CHECKSUM_KEY = 'persistenceChecksum';
const TRAILER_START = `,"${CHECKSUM_KEY}":"`;
const TRAILER_END = '"}';
const CHECKSUM_LENGTH = 8;
/** Small enough that handing one part to the writer thread fits into a slice of a frame. */
const PART_BYTES = 60_000;
/** The most that UTF-8 needs for one UTF-16 unit. */
const BYTES_PER_UNIT = 3;

/**
 * A long text as UTF-8 chunks. A ten-megabyte string would be moved by the garbage collector and flattened in one step;
 * byte arrays stay off the heap until the text is decoded for storing.
 */
export type EncodedText = readonly Uint8Array[];

interface Checksummed {
  persistenceChecksum?: string;
}

export type TrailerVerdict = 'none' | 'invalid' | 'valid';

function formatChecksum(hash: number): string {
  return hash.toString(16).padStart(CHECKSUM_LENGTH, '0');
}

export function getTextChecksum(text: string): string {
  return formatChecksum(fnv1a32(text));
}

function toJsonWithoutChecksum(record: object): string {
  if (!isPlainObject(record)) throw new Error('存档根节点必须是 JSON 对象');
  return JSON.stringify({ ...record, [CHECKSUM_KEY]: undefined });
}

/** Serializes a record for storage, and sets the record's checksum to that of the text. */
export function serializeSaveText(record: object): string {
  const json = toJsonWithoutChecksum(record);
  const checksum = getTextChecksum(json);
  (record as Checksummed).persistenceChecksum = checksum;
  return json.slice(0, -1) + TRAILER_START + checksum + TRAILER_END;
}

/** The shift carries changes of the high bits down, which a multiplication never does. */
function mixWord(hash: number, word: number): number {
  const product = Math.imul(hash ^ word, 0x9e3779b1);
  return product ^ (product >>> 15);
}

/** A fingerprint of a piece of text, used to detect changes. */
export class TextFingerprint {
  byteCount = 0;
  hash = 0;

  /** Hashes four bytes at a time, so the result also depends on how the text is cut into pieces. */
  add(bytes: Uint8Array): void {
    const words = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
    let { hash } = this;
    let at = 0;
    for (; at + 4 <= bytes.length; at += 4) hash = mixWord(hash, words.getInt32(at, true));
    for (; at < bytes.length; at++) hash = mixWord(hash, bytes[at]);
    this.hash = hash;
    this.byteCount += bytes.length;
  }

  isSameAs(other: TextFingerprint | undefined): boolean {
    return other?.byteCount === this.byteCount && other.hash === this.hash;
  }
}

/** Builds a record's stored text from its JSON text, which is added in pieces and without the closing brace. */
export class SaveTextEncoder {
  private static readonly encoder = new TextEncoder();
  private readonly parts: Uint8Array[] = [];
  private buffer = new Uint8Array(PART_BYTES);
  private used = 0;
  private hash = fnv1a32('');
  private isDropped = false;

  /** With `onPart` the parts are not kept: each holds whole characters and is valid only during the call. */
  constructor(private readonly onPart?: (part: Uint8Array) => void) {}

  /** Also updates the fingerprint, if one is given. */
  add(text: string, fingerprint?: TextFingerprint): void {
    const start = this.encode(text);
    if (!this.isDropped) this.hash = fnv1a32Utf8(this.buffer, start, this.used, this.hash);
    fingerprint?.add(this.buffer.subarray(start, this.used));
  }

  /** Discards the text; only fingerprints are computed from now on. */
  dropText(): void {
    this.isDropped = true;
    this.parts.length = 0;
  }

  /** Sets the record's checksum, as `serializeSaveText` does. */
  finish(record: Checksummed, tail: string): EncodedText {
    this.add(tail);
    record.persistenceChecksum = formatChecksum(fnv1a32('}', this.hash));
    this.encode(TRAILER_START + record.persistenceChecksum + TRAILER_END);
    this.closePart();
    return this.parts;
  }

  /** Returns the text's start offset in the buffer; the text extends to the end of the used part. */
  private encode(text: string): number {
    const mostBytes = text.length * BYTES_PER_UNIT;
    if (this.buffer.length - this.used < mostBytes) {
      this.closePart();
      if (this.buffer.length < mostBytes) this.buffer = new Uint8Array(mostBytes);
    }
    const start = this.used;
    this.used += SaveTextEncoder.encoder.encodeInto(text, this.buffer.subarray(start)).written;
    return start;
  }

  private closePart(): void {
    if (this.onPart) this.onPart(this.buffer.subarray(0, this.used));
    else if (!this.isDropped) this.parts.push(this.buffer.slice(0, this.used));
    this.used = 0;
  }
}

export function decodeText(parts: EncodedText): string {
  const decoder = new TextDecoder();
  // A character may begin in one part and end in the next.
  return parts.map(part => decoder.decode(part, { stream: true })).join('');
}

/** Identifies one stored revision of a file by the checksum it claims, without verifying it. */
export function getTextMark(text: string | EncodedText): string {
  // The encoder never splits the trailer between two parts.
  const tail = typeof text === 'string' ? text : decodeText(text.slice(-1));
  const end = tail.length - TRAILER_END.length;
  if (tail.endsWith(TRAILER_START, end - CHECKSUM_LENGTH)) return tail.slice(end - CHECKSUM_LENGTH, end);
  return getTextChecksum(typeof text === 'string' ? text : decodeText(text));
}

/** Validates a stored text by its trailing checksum property, without parsing it. */
export function checkTrailer(text: string): TrailerVerdict {
  const start = text.lastIndexOf(TRAILER_START);
  if (start < 0) return 'none';
  const checksum = text.slice(start + TRAILER_START.length, -TRAILER_END.length);
  const isWellFormed = /^[0-9a-f]{8}$/.test(checksum) && text.endsWith(TRAILER_END);
  if (!isWellFormed) return 'invalid';
  return formatChecksum(fnv1a32('}', fnv1a32(text.slice(0, start)))) === checksum ? 'valid' : 'invalid';
}

/** Parses a stored text; null when it isn't an object or its checksum doesn't match. */
export function parseCheckedObject(text: string): Record<string, unknown> | null {
  let record: unknown;
  try {
    record = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isPlainObject(record)) return null;
  if (!(CHECKSUM_KEY in record)) return record;
  // Hashing the raw text avoids serializing ten megabytes again; differently formatted texts take the slow path.
  if (checkTrailer(text) === 'valid') return record;
  return record[CHECKSUM_KEY] === getTextChecksum(toJsonWithoutChecksum(record)) ? record : null;
}
