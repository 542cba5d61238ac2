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

/** The longest list, the first one of equals; an empty one when there is none. */
export function findLargestGroup<Entry>(groups: Iterable<readonly Entry[]>): readonly Entry[] {
  let largest: readonly Entry[] = [];
  for (const group of groups) if (group.length > largest.length) largest = group;
  return largest;
}
