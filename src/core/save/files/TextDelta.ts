import { FrameSlices } from '../../time/FrameSlices';
import { type EncodedText, isInsideCharacter } from './SaveText';

/**
 * A text described by another one: each step is new text, or a range `[start, length]` of the base's bytes. A bare
 * length is a range that starts at the first comma after the previous range.
 */
export type TextDelta = (string | number | [start: number, length: number])[];

/** The shortest run that is looked up in the base. Shorter ones occur in every person of a roster. */
const BLOCK_BYTES = 128;
const HASH_FACTOR = 0x01000193;
const TABLE_BITS = 19;
const BLOCKS_PER_STEP = 512;
const COMMA = 0x2c;
const QUOTE = 0x22;
/** A shorter run after a changed number is no evidence that the same property follows. */
const MIN_RESUMED_BYTES = 6;

function hashBlock(bytes: Uint8Array, start: number): number {
  let hash = 0;
  for (let i = start; i < start + BLOCK_BYTES; i++) hash = (Math.imul(hash, HASH_FACTOR) + bytes[i]) | 0;
  return hash;
}

function bucketOf(hash: number): number {
  return Math.imul(hash, 0x9e3779b1) >>> (32 - TABLE_BITS);
}

/** A stored text, indexed ahead of time so that a closing page only has to compare against it. */
export class DeltaBase {
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** The offset of a block by its hash. A collision only makes the delta longer. */
  private readonly offsets: Int32Array<ArrayBuffer>;
  /** Null once it is done. */
  private preparation: Generator<void> | null;

  constructor({ bytes, offsets }: EncodedText) {
    this.bytes = bytes;
    this.offsets = offsets ?? new Int32Array(1 << TABLE_BITS).fill(-1);
    this.preparation = offsets ? null : this.prepare();
  }

  async prepareInSlices(): Promise<void> {
    const slices = new FrameSlices();
    while (this.prepareStep()) if (slices.isSpent) await slices.rest();
  }

  /** Finishes the preparation at once if it is still under way. */
  getOffsets(): Int32Array<ArrayBuffer> {
    while (this.prepareStep());
    return this.offsets;
  }

  /** Returns whether there is more to do. */
  private prepareStep(): boolean {
    if (this.preparation?.next().done) this.preparation = null;
    return this.preparation !== null;
  }

  private *prepare(): Generator<void> {
    const { length } = this.bytes;
    for (let start = 0; start < length; start += BLOCKS_PER_STEP * BLOCK_BYTES) {
      this.indexBlocks(start, Math.min(length, start + BLOCKS_PER_STEP * BLOCK_BYTES));
      yield;
    }
  }

  private indexBlocks(from: number, to: number): void {
    for (let start = from; start + BLOCK_BYTES <= to; start += BLOCK_BYTES) {
      this.offsets[bucketOf(hashBlock(this.bytes, start))] = start;
    }
  }
}

function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
}

/** Compares four bytes at a time, because nearly the whole text passes through here. */
function countEqualBytes(base: DataView, baseStart: number, text: DataView, textStart: number): number {
  const most = Math.min(base.byteLength - baseStart, text.byteLength - textStart);
  let count = 0;
  while (
    count + 4 <= most &&
    base.getInt32(baseStart + count, true) === text.getInt32(textStart + count, true)
  )
    count += 4;
  while (count < most && base.getUint8(baseStart + count) === text.getUint8(textStart + count)) count++;
  return count;
}

/** The offset of the next comma, or -1 if a string comes first: a changed string may mean another record. */
function findEndOfNumber(bytes: Uint8Array, from: number): number {
  for (let at = from; at < bytes.length && bytes[at] !== QUOTE; at++) if (bytes[at] === COMMA) return at;
  return -1;
}

/**
 * Compares two UTF-8 texts with a rolling hash, as rsync does, so it finds every change, and what has only moved costs
 * one range. After a changed number it resumes at the next property, because each year changes a dozen numbers in each
 * of thousands of people, and `localStorage` is small. The deltas of a text's parts can be concatenated.
 */
export function createTextDelta(base: DeltaBase, text: Uint8Array): TextDelta {
  const offsets = base.getOffsets();
  const [baseView, textView] = [viewOf(base.bytes), viewOf(text)];
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  let oldestWeight = 1;
  for (let i = 0; i < BLOCK_BYTES; i++) oldestWeight = Math.imul(oldestWeight, HASH_FACTOR);

  const delta: TextDelta = [];
  let described = 0;
  let hash = hashBlock(text, 0);
  for (let at = 0; at + BLOCK_BYTES <= text.length; ) {
    const found = offsets[bucketOf(hash)];
    const length = found < 0 ? 0 : countEqualBytes(baseView, found, textView, at);
    if (length < BLOCK_BYTES) {
      hash = (Math.imul(hash, HASH_FACTOR) - Math.imul(text[at], oldestWeight) + text[at + BLOCK_BYTES]) | 0;
      at++;
      continue;
    }
    const shift = found - at;
    let start = at;
    let end = at + length;
    while (start > described && text[start - 1] === base.bytes[start - 1 + shift]) start--;
    // New text is stored as strings, so ranges must not split a character.
    while (isInsideCharacter(text, start)) start++;
    while (isInsideCharacter(text, end)) end--;
    if (start > described) delta.push(decoder.decode(text.subarray(described, start)));
    delta.push([start + shift, end - start]);
    for (let baseEnd = end + shift; ; ) {
      const resumed = findEndOfNumber(text, end);
      const baseResumed = findEndOfNumber(base.bytes, baseEnd);
      if (resumed < 0 || baseResumed < 0) break;
      let count = countEqualBytes(baseView, baseResumed, textView, resumed);
      while (isInsideCharacter(text, resumed + count)) count--;
      if (count < MIN_RESUMED_BYTES) break;
      delta.push(decoder.decode(text.subarray(end, resumed)), count);
      end = resumed + count;
      baseEnd = baseResumed + count;
    }
    at = described = end;
    hash = hashBlock(text, at);
  }
  if (described < text.length) delta.push(decoder.decode(text.subarray(described)));
  return delta;
}

export function applyTextDelta(base: Uint8Array, delta: TextDelta): string {
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  let end = 0;
  return delta
    .map(step => {
      if (typeof step === 'string') return step;
      const [start, length] = typeof step === 'number' ? [base.indexOf(COMMA, end), step] : step;
      end = start + length;
      return decoder.decode(base.subarray(start, end));
    })
    .join('');
}
