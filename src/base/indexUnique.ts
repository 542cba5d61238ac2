/** Entries by what tells them apart. One that stands twice stops the load; `complaint` says what it is. */
export function indexUnique<Entry>(
  entries: readonly Entry[],
  getKey: (entry: Entry) => string,
  complaint: string,
): ReadonlyMap<string, Entry> {
  const index = new Map<string, Entry>();
  for (const entry of entries) {
    const key = getKey(entry);
    if (index.has(key)) throw new Error(`${complaint}：${key}`);
    index.set(key, entry);
  }
  return index;
}
