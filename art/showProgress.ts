const WIDTH = 24;

/** One line that is written over and over; gone when all is done. Whoever keeps a log gets none. */
export function showProgress(what: string, done: number, total: number): void {
  if (!process.stdout.isTTY) return;
  const filled = Math.round((WIDTH * done) / total);
  const bar = '█'.repeat(filled) + '░'.repeat(WIDTH - filled);
  process.stdout.write(done < total ? `\r${bar} ${done} of ${total} ${what} ` : '\r\x1b[K');
}
