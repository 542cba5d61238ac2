import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';

/** Runs before the first browser test. The build draws every picture, so the development server has none left to draw. */
export function setup(): void {
  const build = fileURLToPath(new URL('../tools/build.mjs', import.meta.url));
  execFileSync(process.execPath, [build], { stdio: 'inherit' });
}
