/** What was taken off a list and put back stands at its end. */
function ignoreOrder(_key: string, value: unknown): unknown {
  return Array.isArray(value) ? value.toSorted() : value;
}

/**
 * Returns a function that tells whether the player has changed what `read` gives since now. `read` returns plain data,
 * as it would be stored: a `Set` needs to be spread, and a member is given by id. The order of a list doesn't count.
 */
export function watchChoices(read: () => unknown): () => boolean {
  const write = () => JSON.stringify(read(), ignoreOrder);
  const before = write();
  return () => write() !== before;
}
