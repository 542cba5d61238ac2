/** 32-bit FNV-1a over a string's UTF-16 code units: the basis of every roll that must repeat after a reload. */
export function fnv1a32(text: string, seed = 0x811c9dc5): number {
  let hash = seed >>> 0;
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193);
  }
  return hash >>> 0;
}

/** The same hash, computed from UTF-8 bytes `start` to `end`. Many times faster on long strings. */
export function fnv1a32Utf8(bytes: Uint8Array, start: number, end: number, seed = 0x811c9dc5): number {
  let hash = seed;
  for (let i = start; i < end; ) {
    const first = bytes[i++];
    let unit = first;
    // Tested first, because most of a save's text is ASCII.
    if (first >= 0x80) {
      if (first >= 0xf0) {
        const point =
          ((first & 7) << 18) | ((bytes[i++] & 63) << 12) | ((bytes[i++] & 63) << 6) | (bytes[i++] & 63);
        // Code points outside the Basic Multilingual Plane are hashed as a surrogate pair.
        hash = Math.imul(hash ^ (0xd7c0 + (point >> 10)), 0x01000193);
        unit = 0xdc00 | (point & 0x3ff);
      } else if (first >= 0xe0) {
        unit = ((first & 15) << 12) | ((bytes[i++] & 63) << 6) | (bytes[i++] & 63);
      } else {
        unit = ((first & 31) << 6) | (bytes[i++] & 63);
      }
    }
    hash = Math.imul(hash ^ unit, 0x01000193);
  }
  return hash >>> 0;
}

/** A seeded generator of numbers in [0, 1). */
export function mulberry32(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

/** A deterministic number in [0, 1) for a key. */
export function rollByKey(key: string): number {
  return mulberry32(fnv1a32(key))();
}

/** The key's hash itself, scaled to [0, 1). Less well mixed than `rollByKey`. */
export function hashToUnit(key: string): number {
  return fnv1a32(key) / 4294967296;
}

/** The Park-Miller minimal standard generator, used when founding a sect. Its products are exact in a double. */
export function parkMiller(seed: number): () => number {
  const modulus = 2147483647;
  let state = Math.max(1, Math.floor(seed) % modulus);
  return () => {
    state = (48271 * state) % modulus;
    return state / modulus;
  };
}

/** A simple generator that a few older rolls depend on. The state advances before each number is returned. */
export function linearCongruential(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 4294967296;
  };
}

/** One step of Marsaglia's 32-bit xorshift generator. A state of 0 stays 0. */
export function stepXorshift32(state: number): number {
  let bits = state ^ (state << 13);
  bits ^= bits >>> 17;
  return (bits ^ (bits << 5)) >>> 0;
}

export function xorshift32(seed: number): () => number {
  let state = seed || 1;
  return () => {
    state = stepXorshift32(state);
    return state / 4294967296;
  };
}

/** Derives a non-zero seed from a string such as a member's id. */
export function hashSeed(text: string, start = 0): number {
  let hash = start;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) | 0;
  return hash >>> 0 || 1;
}

/** Mixes an integer so that consecutive inputs differ across all 32 bits. */
export function scramble32(value: number): number {
  let bits = value >>> 0;
  bits = Math.imul(bits ^ (bits >>> 16), 0x7feb352d);
  bits = Math.imul(bits ^ (bits >>> 15), 0x846ca68b);
  return (bits ^ (bits >>> 16)) >>> 0;
}

/** The MurmurHash3 finaliser: like `scramble32`, with other constants. */
export function murmurMix32(value: number): number {
  let bits = Math.imul(value ^ (value >>> 16), 0x85ebca6b);
  bits = Math.imul(bits ^ (bits >>> 13), 0xc2b2ae35);
  return (bits ^ (bits >>> 16)) >>> 0;
}

/** Hashes an NPC's seed with a salt for the purpose. The basis of the rolls in an NPC's life. */
export function npcHash(seed: number, salt: number): number {
  return scramble32(seed ^ Math.imul(salt + 1, 2654435761));
}

export function npcRoll(seed: number, salt: number): number {
  return npcHash(seed, salt) / 4294967296;
}

/** A random integer from `low` to `high`, inclusive. */
export function rollBetween(random: () => number, low: number, high: number): number {
  return low + Math.floor(random() * (high - low + 1));
}

/** An integer from `low` to `high`, inclusive, that is always the same for a key. */
export function rollBetweenByKey(key: string, [low, high]: readonly [low: number, high: number]): number {
  return low + (fnv1a32(key) % (high - low + 1));
}

/** Always consumes one random number. Returns undefined for an empty list. */
export function pickOne<Value>(random: () => number, list: readonly Value[]): Value | undefined {
  return list[Math.floor(random() * list.length)];
}

export interface Weighted<Value> {
  readonly value: Value;
  readonly weight: number;
}

/** Consumes one random number and scans the entries in order. If no entry has weight, picks and consumes nothing. */
export function pickWeighted<Value>(
  random: () => number,
  entries: readonly Weighted<Value>[],
): Value | undefined {
  const total = entries.reduce((sum, { weight }) => sum + Math.max(0, weight), 0);
  if (total <= 0) return undefined;
  let rest = random() * total;
  for (const { value, weight } of entries) {
    rest -= Math.max(0, weight);
    if (rest < 0) return value;
  }
  return entries.at(-1)!.value;
}

/** Picks deterministically by key and seed, as long as the list is unchanged. An empty list gives undefined. */
export function pickByKey<Value>(key: string, list: readonly Value[], seed?: number): Value | undefined {
  return list[fnv1a32(key, seed) % list.length];
}

/** Mixes three whole numbers into a seed that is never 0. */
export function mixSeed(a: number, b: number, c: number): number {
  const first = Math.imul(2654435769 ^ Math.floor(a) ^ Math.floor(b), 1664525);
  return Math.imul(first ^ Math.floor(c), 2246822519) >>> 0 || 1;
}
