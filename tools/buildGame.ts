import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../', import.meta.url));
const folder = join(root, 'build', 'game');
/** The inputs of the build, without pictures and sounds. */
const SOURCES = ['src', 'index.html', 'vite.config.ts', 'package-lock.json'];
/** Older builds are kept this long, for servers that still use them. */
const OLD_BUILD_LIFETIME_MS = 24 * 3600 * 1000;

function hashSources(): string {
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

function removeOldBuilds(): void {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name);
    if (Date.now() - statSync(path).mtimeMs > OLD_BUILD_LIFETIME_MS) rmSync(path, { recursive: true });
  }
}

/** Returns the folder with the page and its code, without pictures. Rebuilds only when a source has changed. */
export async function buildGame(): Promise<string> {
  const outDir = join(folder, hashSources());
  // The page is written last, so its presence means that the build is complete.
  if (existsSync(join(outDir, 'index.html'))) return outDir;
  const { buildPage } = await import('./buildPage');
  await buildPage(outDir);
  removeOldBuilds();
  return outDir;
}
