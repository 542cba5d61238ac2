import type { GameSave } from '../../src/core/save/GameSave';

export interface Violation {
  problem: string;
  /** The part of the game's state that is wrong. */
  record: unknown;
}

/** Something that must be true of every game between two months. A check only reads. */
export interface Invariant {
  name: string;
  /** Too slow to run every month, so it runs only when asked for. */
  isSlow?: boolean;
  check(save: GameSave): Iterable<Violation>;
}

/** One violation for each named condition that is false. */
export function* requireAll(record: unknown, conditions: Record<string, boolean>): Generator<Violation> {
  for (const condition in conditions) {
    if (!conditions[condition]) yield { problem: `expected: ${condition}`, record };
  }
}

export function isBetween(value: unknown, min: number, max = Number.MAX_SAFE_INTEGER): boolean {
  return typeof value === 'number' && value >= min && value <= max;
}

export function isWhole(value: unknown, min = 0, max = Number.MAX_SAFE_INTEGER): boolean {
  return Number.isInteger(value) && isBetween(value, min, max);
}

export function* requireUnique<Entry>(
  entries: Iterable<Entry>,
  what: string,
  getKey: (entry: Entry) => unknown,
): Generator<Violation> {
  const seen = new Set<unknown>();
  for (const entry of entries) {
    const key = getKey(entry);
    if (seen.has(key)) yield { problem: `the ${what} ${key} occurs twice`, record: entry };
    seen.add(key);
  }
}

function isStorable(value: unknown, isInList: boolean): boolean {
  if (typeof value === 'number') return Number.isFinite(value);
  // JSON drops an undefined field, which reads back as undefined; in a list it becomes null.
  if (value === undefined) return !isInList;
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return true;
  return Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype;
}

/** Tells only whether there is anything to find, which is several times faster than keeping track of the path. */
function holdsOnlyStorable(holder: object): boolean {
  const isList = Array.isArray(holder);
  for (const value of isList ? holder : Object.values(holder)) {
    if (!isStorable(value, isList)) return false;
    if (typeof value === 'object' && value && !holdsOnlyStorable(value)) return false;
  }
  return true;
}

/** Finds values that would not survive being written as JSON: NaN, infinities, gaps in lists, maps and sets. */
export function findUnstorableValues(holder: object, path: string): Violation[] {
  if (holdsOnlyStorable(holder)) return [];
  const isList = Array.isArray(holder);
  return [...(isList ? holder.entries() : Object.entries(holder))].flatMap(([key, value]) => {
    if (!isStorable(value, isList)) return { problem: `${path}.${key} is ${String(value)}`, record: holder };
    return typeof value === 'object' && value ? findUnstorableValues(value, `${path}.${key}`) : [];
  });
}
