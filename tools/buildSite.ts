/*
 * Builds the complete static site in `dist/`: first the pictures and the world map, then the page,
 * then the assets beside it. The order is fixed, because the page build empties the folder that
 * the assets are copied into. Importing the module runs the build, and a failure to draw anything
 * ends it with exit code 1.
 */
import { cpSync, mkdirSync, readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { showProgress } from '../art/showProgress';
import { Workshop } from '../art/Workshop';
import { buildPage } from './buildPage';

const root = fileURLToPath(new URL('../', import.meta.url));
const site = join(root, 'dist');

/** Copies the generated files that the manifests list, then the checked-in assets over them. */
function copyAssets(files: readonly string[]): void {
  for (const file of files) {
    const target = join(site, 'assets', file);
    mkdirSync(dirname(target), { recursive: true });
    cpSync(join(root, 'build', 'assets', file), target);
  }
  // Comes last, so that a checked-in file replaces a generated one of the same name.
  cpSync(join(root, 'assets'), join(site, 'assets'), { recursive: true });
}

function measure(folder: string): { files: number; bytes: number } {
  // The recursive listing names folders too; they are dropped below, so that they add neither to
  // the count nor to the bytes.
  const sizes = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map(name => statSync(join(folder, name)))
    .flatMap(stats => (stats.isFile() ? stats.size : []));
  return { files: sizes.length, bytes: sizes.reduce((sum, size) => sum + size, 0) };
}

/** Generates all assets first, because a static site can't draw a missing picture on demand. */
async function buildSite(): Promise<void> {
  const workshop = new Workshop();
  const problems = [
    ...(await workshop.draw(undefined, (done, total) => showProgress('pictures', done, total))),
    ...(await workshop.drawMap((done, total) => showProgress('parts of the world map', done, total))),
  ];
  // Leaves before the page is built, so an existing `dist/` stays untouched when something could
  // not be drawn. All problems are printed, not just the first.
  if (problems.length) {
    for (const problem of problems) console.error(`Not made: ${problem}`);
    process.exitCode = 1;
    return;
  }
  await buildPage(site);
  copyAssets(workshop.listFiles());
  const { files, bytes } = measure(site);
  console.log(`dist/ is ready: ${files} files, ${(bytes / 1e6).toFixed(0)} MB. Any web server can serve it.`);
}

await buildSite();
