const WIDTH = 24;

/** A one-line progress bar, erased on completion. Prints nothing unless stdout is a terminal. */
export function showProgress(what: string, done: number, total: number): void {
  if (!process.stdout.isTTY) return;
  const filled = Math.round((WIDTH * done) / total);
  const bar = '█'.repeat(filled) + '░'.repeat(WIDTH - filled);
  process.stdout.write(done < total ? `\r${bar} ${done} of ${total} ${what} ` : '\r\x1b[K');
}
