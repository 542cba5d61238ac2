import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, extname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { atlasGroup, belongsInAtlas, planAtlases } from './atlases';
import { familyModule, sourcesOf } from './families';
import { type Picture, readPictures } from './pictures';
import { runJobs } from './pool';
import { drawSheet } from './sheet';
import type { Job } from './worker';

/** What the game knows of a picture, sound or font before it loads it: see `build/assets/<bundle>/manifest.json`. */
interface ManifestEntry {
  w: number;
  h: number;
  insets?: number[];
  url?: string;
  atlas?: string;
  x?: number;
  y?: number;
}

const root = fileURLToPath(new URL('../build/', import.meta.url));
const made = `${root}art/`;
const assets = `${root}assets/`;

const digest = (text: string) => createHash('sha1').update(text).digest('hex').slice(0, 16);

/** One digest for all that draws a family. */
function familyDigests(pictures: Picture[]): Map<string, string> {
  const shared = ['./worker.ts'].map(name => readFileSync(new URL(name, import.meta.url), 'utf8')).join('');
  const digests = new Map<string, string>();
  for (const { family } of pictures) {
    if (digests.has(family)) continue;
    const sources = [...sourcesOf(familyModule(family))];
    if (sources.length)
      digests.set(family, digest(shared + sources.map(file => readFileSync(file, 'utf8')).join('\0')));
  }
  return digests;
}

function findMade(): Map<string, string> {
  mkdirSync(made, { recursive: true });
  const files = readdirSync(made).filter(name => /^\w+\.\w+$/.test(name));
  return new Map(files.map(name => [name.slice(0, -extname(name).length), made + name]));
}

/** Draws what is missing; answers where each job's file lies, by its name without extension. */
async function bringUpToDate(
  jobs: (Job & { title: string })[],
  problems: string[],
): Promise<Map<string, string>> {
  const files = findMade();
  const missing = jobs.filter(job => !files.has(job.file.slice(made.length)));
  let done = 0;
  await runJobs(missing, (job, { file, error }) => {
    if (file) files.set(job.file.slice(made.length), file);
    if (error) problems.push(`${job.title}: ${error}`);
    done++;
    if (process.stdout.isTTY)
      process.stdout.write(`\r${done}/${missing.length} ${job.title.slice(-60).padEnd(60)}`);
  });
  if (missing.length && process.stdout.isTTY) process.stdout.write(`\r${' '.repeat(80)}\r`);
  return files;
}

function publish(from: string, to: string): void {
  const target = assets + to;
  if (
    existsSync(target) &&
    statSync(target).mtimeMs >= statSync(from).mtimeMs &&
    statSync(target).size === statSync(from).size
  )
    return;
  mkdirSync(dirname(target), { recursive: true });
  copyFileSync(from, `${target}.${process.pid}`);
  renameSync(`${target}.${process.pid}`, target);
}

async function build(wanted: (picture: Picture) => boolean): Promise<void> {
  const started = Date.now();
  const pictures = readPictures();
  const digests = familyDigests(pictures);
  const problems: string[] = [];
  const undrawn = new Map<string, number>();
  const jobs: (Job & { title: string; picture: Picture; raw: boolean })[] = [];
  for (const picture of pictures) {
    const source = digests.get(picture.family);
    if (!source) {
      undrawn.set(picture.family, (undrawn.get(picture.family) ?? 0) + 1);
      continue;
    }
    jobs.push({
      title: picture.path,
      picture,
      raw: belongsInAtlas(picture),
      file: made + digest(source + JSON.stringify(picture)),
    });
  }
  // Fonts, sounds and the largest pictures take longest: they begin first, so that no core waits at the end.
  const cost = ({ picture }: { picture: Picture }) =>
    picture.width * picture.height || Number.POSITIVE_INFINITY;
  const files = await bringUpToDate(
    jobs.filter(job => wanted(job.picture)).sort((a, b) => (cost(a) === cost(b) ? 0 : cost(b) - cost(a))),
    problems,
  );

  const manifests: Record<string, Record<string, ManifestEntry>> = {};
  const groups = new Map<string, { picture: Picture; file: string }[]>();
  for (const { picture, raw, file: name } of jobs) {
    const file = files.get(name.slice(made.length));
    if (!file) continue;
    const entry: ManifestEntry = { w: picture.width, h: picture.height };
    if (picture.insets) entry.insets = picture.insets;
    (manifests[picture.bundle] ??= {})[picture.path] = entry;
    if (raw) {
      const group = atlasGroup(picture);
      groups.set(group, [...(groups.get(group) ?? []), { picture, file }]);
    } else {
      entry.url = picture.path + extname(file);
      publish(file, `${picture.bundle}/${entry.url}`);
    }
  }
  const plans = [...groups].flatMap(([group, members]) => planAtlases(group, members));
  const atlasJobs = plans.map(atlas => ({
    title: atlas.name,
    atlas,
    file: made + digest(JSON.stringify(atlas)),
  }));
  const atlasFiles = await bringUpToDate(atlasJobs, problems);
  for (const { atlas, file: name } of atlasJobs) {
    const file = atlasFiles.get(name.slice(made.length));
    if (!file) continue;
    const [bundle, ...rest] = atlas.name.split('/');
    const url = rest.join('/') + extname(file);
    publish(file, `${bundle}/${url}`);
    for (const { path, x, y } of atlas.members) Object.assign(manifests[bundle][path], { atlas: url, x, y });
  }
  for (const [bundle, entries] of Object.entries(manifests)) {
    writeFileSync(`${assets}${bundle}/manifest.json`, `${JSON.stringify(entries, null, 1)}\n`);
  }
  forgetOld(new Set([...jobs, ...atlasJobs].map(job => job.file.slice(made.length))));

  for (const problem of problems) console.log(`  not made: ${problem}`);
  if (undrawn.size)
    console.log(
      `  families without a drawer: ${[...undrawn].map(([family, count]) => `${family} ${count}`).join(', ')}`,
    );
  const ready = Object.values(manifests).reduce((sum, entries) => sum + Object.keys(entries).length, 0);
  console.log(
    `${ready} of ${pictures.length} pictures, sounds and fonts ready (${((Date.now() - started) / 1000).toFixed(1)} s)`,
  );
}

/** Old versions go after a day: until then, going back to an earlier drawing costs nothing. */
function forgetOld(inUse: Set<string>): void {
  for (const name of readdirSync(made)) {
    const old = Date.now() - statSync(made + name).mtimeMs > 24 * 3600 * 1000;
    if (old && !inUse.has(name.split('.')[0])) rmSync(made + name, { force: true });
  }
}

const [option, value, file] = process.argv.slice(2);
if (option === '--sheet') await drawSheet(value, file);
else if (option === '--family') await build(picture => picture.family === value);
else if (option === '--only') await build(picture => picture.path.endsWith(value));
else await build(() => true);
