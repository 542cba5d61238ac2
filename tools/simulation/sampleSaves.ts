import { execFile } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

/** How many years the scripted player has played each sample. */
const SAMPLE_YEARS: Readonly<Record<string, number>> = { young: 5, middle: 60, old: 300 };

const root = fileURLToPath(new URL('../../', import.meta.url));
const folder = join(root, 'build', 'saves');

/** A new feature comes with new moves, so a sample is out of date when the player has changed since. */
function isUpToDate(file: string): boolean {
  const madeAt = statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const playerFolder = join(root, 'tools', 'player');
  return readdirSync(playerFolder).every(name => statSync(join(playerFolder, name)).mtimeMs < madeAt);
}

/** Runs in a process of its own, because the caller may have a game loaded. */
async function playSample(years: number, file: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  // Two tools may ask at once; neither must read a half-written file.
  const draft = `${file}.${process.pid}`;
  const command = ['--import', 'tsx', 'tools/simulate.ts', '--years', String(years), '--save', draft];
  await promisify(execFile)(process.execPath, command, { cwd: root });
  renameSync(draft, file);
}

/** The text of a saved game: of a file, or of the sample "young", "middle" or "old", which is cached in build/saves. */
export async function readSaveText(nameOrFile: string): Promise<string> {
  if (!Object.hasOwn(SAMPLE_YEARS, nameOrFile)) return readFileSync(nameOrFile, 'utf8');
  const years = SAMPLE_YEARS[nameOrFile];
  const file = join(folder, `${nameOrFile}.json`);
  if (!isUpToDate(file)) {
    console.log(`Playing ${years} years to make the ${nameOrFile} sect…`);
    await playSample(years, file);
  }
  return readFileSync(file, 'utf8');
}
