import { mkdirSync, renameSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';

/** Writes atomically, because other builds or a running game may read the file at the same time. */
export function replaceFile(target: string, write: (file: string) => void): void {
  mkdirSync(dirname(target), { recursive: true });
  const draft = `${target}.${process.pid}`;
  write(draft);
  renameSync(draft, target);
  rmSync(draft, { force: true });
}
