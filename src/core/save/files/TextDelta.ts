import { decodeText } from './SaveText';

/** A text described by another one: each step is new text, or a range `[start, length]` of the base's bytes. */
export type TextDelta = (string | [start: number, length: number])[];

/** The shortest run that is looked up in the base. Shorter ones occur in every person of a roster. */
const BLOCK_BYTES = 128;
const HASH_FACTOR = 0x01000193;
const TABLE_BITS = 19;

function hashBlock(bytes: Uint8Array, start: number): number {
  let hash = 0;
  for (let i = start; i < start + BLOCK_BYTES; i++) hash = (Math.imul(hash, HASH_FACTOR) + bytes[i]) | 0;
  return hash;
}

function bucketOf(hash: number): number {
  return Math.imul(hash, 0x9e3779b1) >>> (32 - TABLE_BITS);
}

/** The offset of a block of the base by its hash. A collision only makes the delta longer. */
function indexBlocks(base: Uint8Array): Int32Array {
  const offsets = new Int32Array(1 << TABLE_BITS).fill(-1);
  for (let start = 0; start + BLOCK_BYTES <= base.length; start += BLOCK_BYTES) {
    offsets[bucketOf(hashBlock(base, start))] = start;
  }
  return offsets;
}

function countEqualBytes(base: Uint8Array, baseStart: number, text: Uint8Array, textStart: number): number {
  const most = Math.min(base.length - baseStart, text.length - textStart);
  let count = 0;
  while (count < most && base[baseStart + count] === text[textStart + count]) count++;
  return count;
}

function isInsideCharacter(bytes: Uint8Array, offset: number): boolean {
  return (bytes[offset] & 0xc0) === 0x80;
}

/**
 * Compares two UTF-8 texts with a rolling hash, as rsync does. It knows nothing of their structure, so it finds every
 * change, and what has only moved costs one range.
 */
export function createTextDelta(base: Uint8Array, text: Uint8Array): TextDelta {
  const offsets = indexBlocks(base);
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  let oldestWeight = 1;
  for (let i = 0; i < BLOCK_BYTES; i++) oldestWeight = Math.imul(oldestWeight, HASH_FACTOR);

  const delta: TextDelta = [];
  let described = 0;
  let hash = hashBlock(text, 0);
  for (let at = 0; at + BLOCK_BYTES <= text.length; ) {
    const found = offsets[bucketOf(hash)];
    const length = found < 0 ? 0 : countEqualBytes(base, found, text, at);
    if (length < BLOCK_BYTES) {
      hash = (Math.imul(hash, HASH_FACTOR) - Math.imul(text[at], oldestWeight) + text[at + BLOCK_BYTES]) | 0;
      at++;
      continue;
    }
    const shift = found - at;
    let start = at;
    let end = at + length;
    while (start > described && text[start - 1] === base[start - 1 + shift]) start--;
    // New text is stored as strings, so ranges must not split a character.
    while (isInsideCharacter(text, start)) start++;
    while (isInsideCharacter(text, end)) end--;
    if (start > described) delta.push(decoder.decode(text.subarray(described, start)));
    delta.push([start + shift, end - start]);
    at = described = end;
    hash = hashBlock(text, at);
  }
  delta.push(decoder.decode(text.subarray(described)));
  return delta;
}

export function applyTextDelta(base: Uint8Array, delta: TextDelta): string {
  return delta
    .map(step => (typeof step === 'string' ? step : decodeText([base.subarray(step[0], step[0] + step[1])])))
    .join('');
}
