/**
 * Readers for stored data, which may be old or damaged. Each takes an unknown value and returns a valid one or its
 * fallback. None throws or modifies its input.
 */

/** A record as a file may hold it: the right field names, any values. */
export type Unchecked<Shape> = { readonly [Field in keyof Shape]?: unknown };

export function isNumber(value: unknown): value is number {
  return Number.isFinite(value);
}

export function isNumberFrom(minimum: number, value: unknown): value is number {
  return isNumber(value) && value >= minimum;
}

/** A whole number of at least 0, such as a roster index. */
export function isIndex(value: unknown): value is number {
  return Number.isInteger(value) && isNumberFrom(0, value);
}

export function isText(value: unknown): value is string {
  return typeof value === 'string';
}

/** An object of any kind, lists included. */
export function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

export function isPlainObject(value: unknown): value is Record<string, unknown> {
  return isObject(value) && !Array.isArray(value);
}

export function isOneOf<Choice>(value: unknown, choices: readonly Choice[]): value is Choice {
  return choices.includes(value as Choice);
}

export function readNumber<Fallback = number>(value: unknown, fallback: Fallback): number | Fallback {
  return isNumber(value) ? value : fallback;
}

/** Rounds down. A number below `minimum` is invalid and gives the fallback; `toWholeNumber` clamps instead. */
export function readWhole<Fallback = number>(
  value: unknown,
  fallback: Fallback,
  minimum = 0,
): number | Fallback {
  return isNumberFrom(minimum, value) ? Math.floor(value) : fallback;
}

/** An empty string also gives the fallback. */
export function readText<Fallback = string>(value: unknown, fallback: Fallback): string | Fallback {
  return typeof value === 'string' && value !== '' ? value : fallback;
}

export function readFlag(value: unknown, fallback = false): boolean {
  return typeof value === 'boolean' ? value : fallback;
}

export function readOneOf<const Choice, const Fallback = Choice>(
  value: unknown,
  choices: readonly Choice[],
  fallback: Fallback,
): Choice | Fallback {
  return isOneOf(value, choices) ? value : fallback;
}

/** Drops the items for which `readItem` gives null. */
export function readList<Item>(
  value: unknown,
  readItem: (item: unknown, index: number) => Item | null,
): Item[] {
  return Array.isArray(value) ? value.map(readItem).filter(item => item !== null) : [];
}

/** Reads the non-empty strings of a list, without duplicates. */
export function readIds(value: unknown): string[] {
  return [...new Set(readList(value, item => readText(item, null)))];
}

/** A map by id, in its stored order. Drops the entries for which `readEntry` gives null. */
export function readRecord<Entry>(
  value: unknown,
  readEntry: (entry: unknown, key: string) => Entry | null,
): Record<string, Entry> {
  const entries: [string, Entry][] = [];
  for (const [key, stored] of Object.entries(readFields(value))) {
    const entry = readEntry(stored, key);
    if (entry !== null) entries.push([key, entry]);
  }
  return Object.fromEntries(entries);
}

/** Returns the value for reading its fields, or an empty record if it is not an object. */
export function readFields<Shape = Record<string, unknown>>(value: unknown): Unchecked<Shape> {
  return isObject(value) ? value : {};
}

/** A copy without the fields that are undefined, so that it equals what a reload gives back. */
export function omitUndefined<Shape extends object>(record: Shape): Shape {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Shape;
}

/** A copy with every listed field repaired. Stored keys keep their order, unknown ones stay, missing ones are appended. */
export function readObject<Shape extends object>(
  value: unknown,
  readers: { readonly [Field in keyof Shape]-?: (value: unknown) => Shape[Field] },
): Shape {
  const result: Record<string, unknown> = Array.isArray(value) ? {} : { ...readFields(value) };
  for (const [field, read] of Object.entries<(value: unknown) => unknown>(readers)) {
    const repaired = read(result[field]);
    if (repaired === undefined) delete result[field];
    else result[field] = repaired;
  }
  return result as Shape;
}
