/** Indexes entries by key. A duplicate key throws an error that starts with `errorMessage`. */
export function indexUnique<Entry>(
  entries: readonly Entry[],
  getKey: (entry: Entry) => string,
  errorMessage: string,
): ReadonlyMap<string, Entry> {
  const index = new Map<string, Entry>();
  for (const entry of entries) {
    const key = getKey(entry);
    if (index.has(key)) throw new Error(`${errorMessage}：${key}`);
    index.set(key, entry);
  }
  return index;
}
