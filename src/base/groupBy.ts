/** Groups entries by key, preserving the order of both keys and entries. */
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

/** Returns the longest group (the first on a tie), or an empty list if there are none. */
export function findLargestGroup<Entry>(groups: Iterable<readonly Entry[]>): readonly Entry[] {
  let largest: readonly Entry[] = [];
  for (const group of groups) if (group.length > largest.length) largest = group;
  return largest;
}
