import { isPlainObject } from '../../../base/fields';
import { fnv1a32, fnv1a32Utf8 } from '../../../base/random';

export const CHECKSUM_KEY = 'persistenceChecksum';
const TRAILER_START = `,"${CHECKSUM_KEY}":"`;
const TRAILER_END = '"}';
const CHECKSUM_LENGTH = 8;
const TRAILER_LENGTH = TRAILER_START.length + CHECKSUM_LENGTH + TRAILER_END.length;
/** The most that UTF-8 needs for one UTF-16 unit. */
const BYTES_PER_UNIT = 3;

/**
 * A long text in UTF-8, outside the garbage collector's heap. The writer thread borrows the bytes while it stores them.
 */
export class EncodedText {
  /** The index of the text's blocks, once the writer thread has made it; see `DeltaBase`. */
  offsets?: Int32Array<ArrayBuffer>;

  constructor(public bytes: Uint8Array<ArrayBuffer>) {}
}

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

/**
 * The buffers of earlier texts, by their size. Allocating and freeing tens of megabytes for every save would delay
 * frames.
 */
const spareBuffers = new Map<number, ArrayBuffer[]>();
const MAX_SPARE_BUFFERS = 2;

function takeBuffer(bytes: number): ArrayBuffer {
  const spare = spareBuffers.get(bytes)?.pop();
  // From now on, buffers of this size are kept.
  if (!spareBuffers.has(bytes)) spareBuffers.set(bytes, []);
  return spare ?? new ArrayBuffer(bytes);
}

/** Passes the buffer on to a later text. Nothing may refer to these bytes any more. */
export function recycleBytes({ buffer }: Uint8Array<ArrayBuffer>): void {
  const spare = spareBuffers.get(buffer.byteLength);
  if (spare && spare.length < MAX_SPARE_BUFFERS) spare.push(buffer);
}

/** Encodes text that is added in pieces into one buffer, which grows when `capacity` isn't enough. */
export class TextBuilder {
  private static readonly encoder = new TextEncoder();
  length = 0;
  private buffer: ArrayBuffer;

  constructor(capacity: number) {
    this.buffer = takeBuffer(capacity);
  }

  /** Valid until more is added. */
  get bytes(): Uint8Array<ArrayBuffer> {
    return new Uint8Array(this.buffer, 0, this.length);
  }

  add(text: string): void {
    this.makeRoom(text.length * BYTES_PER_UNIT);
    this.length += TextBuilder.encoder.encodeInto(text, new Uint8Array(this.buffer, this.length)).written;
  }

  addBytes(bytes: Uint8Array): void {
    this.makeRoom(bytes.length);
    new Uint8Array(this.buffer).set(bytes, this.length);
    this.length += bytes.length;
  }

  /** Replaces the first `length` bytes. */
  replaceStart(length: number, bytes: Uint8Array): void {
    const shift = bytes.length - length;
    if (shift > 0) this.makeRoom(shift);
    const all = new Uint8Array(this.buffer);
    if (shift !== 0) all.copyWithin(bytes.length, length, this.length);
    all.set(bytes);
    this.length += shift;
  }

  private makeRoom(bytes: number): void {
    if (this.buffer.byteLength - this.length >= bytes) return;
    const larger = new Uint8Array(2 * (this.length + bytes));
    larger.set(this.bytes);
    this.buffer = larger.buffer;
  }
}

/** Computes the checksum of a record's JSON text, which is added in parts and without the closing brace. */
export class TextChecksum {
  private hash = fnv1a32('');

  /** A part must hold whole characters. */
  add(part: Uint8Array): void {
    this.hash = fnv1a32Utf8(part, 0, part.length, this.hash);
  }

  /** Sets the record's checksum, as `serializeSaveText` does. Returns the end of the stored text. */
  finish(record: Checksummed): string {
    record.persistenceChecksum = formatChecksum(fnv1a32('}', this.hash));
    return TRAILER_START + record.persistenceChecksum + TRAILER_END;
  }
}

/** Whether the offset divides a character of a UTF-8 text. */
export function isInsideCharacter(bytes: Uint8Array, offset: number): boolean {
  return (bytes[offset] & 0xc0) === 0x80;
}

export function decodeText({ bytes }: EncodedText): string {
  return new TextDecoder().decode(bytes);
}

/** Identifies one stored revision of a file by the checksum it claims, without verifying it. */
export function getTextMark(text: string | EncodedText): string {
  const tail =
    typeof text === 'string' ? text : new TextDecoder().decode(text.bytes.subarray(-TRAILER_LENGTH));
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
