/**
 * Wraps a service's start so that it runs on the first call only: `static readonly ensureStarted = once(() => ...)`.
 * A call from inside `start` returns at once, so services may start each other.
 */
export function once(start: () => void): () => void {
  let hasRun = false;
  return () => {
    if (hasRun) return;
    hasRun = true;
    start();
  };
}
