import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../', import.meta.url));
const folder = join(root, 'build', 'game');
/** What the program is made of, pictures and sounds left out. */
const SOURCES = ['src', 'index.html', 'vite.config.ts', 'package-lock.json'];
/** Servers that still run an older program find it for so long. */
const KEPT_MS = 24 * 3600 * 1000;

function nameVersion(): string {
  const hash = createHash('sha1');
  for (const source of SOURCES) {
    const path = join(root, source);
    const names = statSync(path).isDirectory()
      ? readdirSync(path, { recursive: true, encoding: 'utf8' }).filter(name => name.endsWith('.ts'))
      : [''];
    for (const name of names.sort()) hash.update(name).update(readFileSync(join(path, name)));
  }
  return hash.digest('hex').slice(0, 16);
}

function forgetOldVersions(): void {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name);
    if (Date.now() - statSync(path).mtimeMs > KEPT_MS) rmSync(path, { recursive: true });
  }
}

/** The folder with the page and its program, without pictures; built only when a source has changed. */
export async function buildGame(): Promise<string> {
  const outDir = join(folder, nameVersion());
  // The page is written last.
  if (existsSync(join(outDir, 'index.html'))) return outDir;
  const { buildPage } = await import('./buildPage');
  await buildPage(outDir);
  forgetOldVersions();
  return outDir;
}
