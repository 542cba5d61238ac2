/** Entries by their key, both in the order in which they come. */
export function groupBy<Key, Entry>(
  entries: Iterable<Entry>,
  getKey: (entry: Entry) => Key,
): Map<Key, Entry[]> {
  const groups = new Map<Key, Entry[]>();
  for (const entry of entries) {
    const key = getKey(entry);
    const group = groups.get(key);
    if (group) group.push(entry);
    else groups.set(key, [entry]);
  }
  return groups;
}
