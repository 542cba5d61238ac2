import { fnv1a32, fnv1a32Utf8 } from '../../../base/random';

export const CHECKSUM_KEY = 'persistenceChecksum';
const TRAILER_START = `,"${CHECKSUM_KEY}":"`;
const TRAILER_END = '"}';
const CHECKSUM_LENGTH = 8;
/**
 * Browsers take records of up to 64 kB along with the order to store them, and fetch larger ones from the page
 * afterwards, when it may be gone.
 */
export const PART_BYTES = 60_000;
/** The most that UTF-8 needs for one UTF-16 unit. */
const BYTES_PER_UNIT = 3;

/**
 * A long text in parts, as UTF-8. Strings of ten megabytes would be copied about by the garbage collector and joined in
 * one go; bytes lie outside its reach until whoever stores them wants the text.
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

/** The text of a record as it is stored; the record is given the checksum that the text carries. */
export function serializeSaveText(record: object): string {
  const json = toJsonWithoutChecksum(record);
  const checksum = getTextChecksum(json);
  (record as Checksummed).persistenceChecksum = checksum;
  return json.slice(0, -1) + TRAILER_START + checksum + TRAILER_END;
}

/** What a piece of text looked like: enough to tell whether it has changed. */
export class TextLook {
  byteCount = 0;
  hash = 0;

  isSameAs(other: TextLook | undefined): boolean {
    return other?.byteCount === this.byteCount && other.hash === this.hash;
  }
}

/** Makes the stored text of a record out of its JSON text, which comes piece by piece and without the last brace. */
export class SaveTextEncoder {
  private static readonly encoder = new TextEncoder();
  private readonly parts: Uint8Array[] = [];
  private room = new Uint8Array(PART_BYTES);
  private used = 0;
  private hash = fnv1a32('');
  private isDropped = false;

  /** `look` notes what the text looks like. */
  add(text: string, look?: TextLook): void {
    const start = this.encode(text);
    if (!this.isDropped) this.hash = fnv1a32Utf8(this.room, start, this.used, this.hash);
    if (!look) return;
    look.byteCount += this.used - start;
    look.hash = fnv1a32Utf8(this.room, start, this.used, look.hash);
  }

  /** Only looks are wanted from now on. */
  dropText(): void {
    this.isDropped = true;
    this.parts.length = 0;
  }

  /** As `serializeSaveText`, the record is given its checksum. */
  finish(record: Checksummed, tail: string): EncodedText {
    this.add(tail);
    record.persistenceChecksum = formatChecksum(fnv1a32('}', this.hash));
    this.encode(TRAILER_START + record.persistenceChecksum + TRAILER_END);
    this.closePart();
    return this.parts;
  }

  /** Returns where in the room the text begins; it ends where the used part ends. */
  private encode(text: string): number {
    const mostBytes = text.length * BYTES_PER_UNIT;
    if (this.room.length - this.used < mostBytes) {
      this.closePart();
      if (this.room.length < mostBytes) this.room = new Uint8Array(mostBytes);
    }
    const start = this.used;
    this.used += SaveTextEncoder.encoder.encodeInto(text, this.room.subarray(start)).written;
    return start;
  }

  private closePart(): void {
    if (!this.isDropped) this.parts.push(this.room.slice(0, this.used));
    this.used = 0;
  }
}

export function decodeText(parts: EncodedText): string {
  const decoder = new TextDecoder();
  // A character may begin in one part and end in the next.
  return parts.map(part => decoder.decode(part, { stream: true })).join('');
}

/** Judges a stored text by its last member alone, without parsing it. */
export function judgeTrailer(text: string): TrailerVerdict {
  const start = text.lastIndexOf(TRAILER_START);
  if (start < 0) return 'none';
  const checksum = text.slice(start + TRAILER_START.length, -TRAILER_END.length);
  const isWellFormed = /^[0-9a-f]{8}$/.test(checksum) && text.endsWith(TRAILER_END);
  if (!isWellFormed) return 'invalid';
  return formatChecksum(fnv1a32('}', fnv1a32(text.slice(0, start)))) === checksum ? 'valid' : 'invalid';
}

/** The object that a stored text holds, or null when it is none or does not match its checksum. */
export function parseCheckedObject(text: string): Record<string, unknown> | null {
  let record: unknown;
  try {
    record = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isPlainObject(record)) return null;
  if (!(CHECKSUM_KEY in record)) return record;
  // Hashing the text as it stands spares writing ten megabytes anew; texts in another spelling take the long way.
  if (judgeTrailer(text) === 'valid') return record;
  return record[CHECKSUM_KEY] === getTextChecksum(toJsonWithoutChecksum(record)) ? record : null;
}

export function isPlainObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
