import { FrameSlices } from '../../time/FrameSlices';
import { decodeText, type EncodedText } from './SaveText';

/** A text described by another one: each step is new text, or a range `[start, length]` of the base's bytes. */
export type TextDelta = (string | [start: number, length: number])[];

/** The shortest run that is looked up in the base. Shorter ones occur in every person of a roster. */
const BLOCK_BYTES = 128;
const HASH_FACTOR = 0x01000193;
const TABLE_BITS = 19;
const BLOCKS_PER_STEP = 512;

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
  readonly bytes: Uint8Array;
  /** The offset of a block by its hash. A collision only makes the delta longer. */
  private readonly offsets = new Int32Array(1 << TABLE_BITS).fill(-1);
  private readonly preparation: Generator<void>;

  constructor(parts: EncodedText) {
    this.bytes = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
    this.preparation = this.prepare(parts);
  }

  async prepareInSlices(): Promise<void> {
    const slices = new FrameSlices();
    while (!this.preparation.next().done) if (slices.isSpent) await slices.rest();
  }

  /** Finishes the preparation at once if it is still under way. */
  getOffsets(): Int32Array {
    while (!this.preparation.next().done);
    return this.offsets;
  }

  private *prepare(parts: EncodedText): Generator<void> {
    let copied = 0;
    for (const part of parts) {
      this.bytes.set(part, copied);
      copied += part.length;
      yield;
    }
    for (let start = 0; start < copied; start += BLOCKS_PER_STEP * BLOCK_BYTES) {
      this.indexBlocks(start, Math.min(copied, start + BLOCKS_PER_STEP * BLOCK_BYTES));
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

function isInsideCharacter(bytes: Uint8Array, offset: number): boolean {
  return (bytes[offset] & 0xc0) === 0x80;
}

/**
 * Compares two UTF-8 texts with a rolling hash, as rsync does. It knows nothing of their structure, so it finds every
 * change, and what has only moved costs one range. The deltas of a text's parts can be concatenated.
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
    at = described = end;
    hash = hashBlock(text, at);
  }
  if (described < text.length) delta.push(decoder.decode(text.subarray(described)));
  return delta;
}

export function applyTextDelta(base: Uint8Array, delta: TextDelta): string {
  return delta
    .map(step => (typeof step === 'string' ? step : decodeText([base.subarray(step[0], step[0] + step[1])])))
    .join('');
}
