import { mkdirSync, renameSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';

/** Other builds may run at the same time, and games read along: no one must ever see half a file. */
export function replaceFile(target: string, write: (file: string) => void): void {
  mkdirSync(dirname(target), { recursive: true });
  const draft = `${target}.${process.pid}`;
  write(draft);
  renameSync(draft, target);
  rmSync(draft, { force: true });
}
