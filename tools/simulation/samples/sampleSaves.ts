import { execFile } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

interface Sample {
  /** The script that writes the save, with its arguments up to the name of the file. */
  readonly command: readonly string[];
  /** The sample is out of date when one of these files, or a file in one of these folders, is newer. */
  readonly sources: readonly string[];
}

const scriptOf = (sect: string) => `tools/simulation/samples/${sect}Sect.ts`;

/** A sect that its own script arranges, starting from the other ones. */
const arranged = (sect: string, ...bases: string[]): Sample => ({
  command: [scriptOf(sect)],
  sources: [sect, ...bases].map(scriptOf),
});

const playedFor = (years: number): Sample => ({
  command: ['tools/simulate.ts', '--years', String(years), '--save'],
  sources: ['tools/player'],
});

/** The large sect, played until an event is in one of the states of `eventTable.ts`. */
const EVENT_SAMPLES = [
  'auction-invitation',
  'auction-bidding',
  'cave-appeared',
  'cave-contest',
  'envoy-offer',
  'realm-announced',
  'tide-omen',
  'wanderer',
].map((state): [string, Sample] => [
  state,
  {
    // Some events let a century pass by without them.
    command: ['tools/simulate.ts', '--from', 'large', '--years', '400', '--until', state, '--save'],
    sources: [scriptOf('large')],
  },
]);

const SAMPLES: Readonly<Record<string, Sample>> = {
  opening: arranged('opening'),
  young: playedFor(5),
  middle: playedFor(60),
  old: playedFor(300),
  workshops: arranged('workshop', 'large'),
  commissions: arranged('commission', 'large'),
  presets: arranged('preset', 'large'),
  battle: arranged('battle', 'large'),
  crowd: arranged('crowded', 'large'),
  territory: arranged('territory', 'large'),
  kunlun: arranged('kunlun', 'large'),
  full: arranged('full', 'busy', 'large'),
  large: arranged('large'),
  family: arranged('family', 'large'),
  ...Object.fromEntries(EVENT_SAMPLES),
};

/** For the usage texts of the tools. */
export const SAVE_CHOICES = `a save file, or ${Object.keys(SAMPLES).join(', ')}`;

const root = fileURLToPath(new URL('../../../', import.meta.url));
const folder = join(root, 'build', 'saves');

function getChangeTime(path: string): number {
  const stats = statSync(path, { throwIfNoEntry: false });
  if (!stats?.isDirectory()) return stats?.mtimeMs ?? 0;
  return Math.max(...readdirSync(path).map(name => getChangeTime(join(path, name))));
}

/** Runs in a process of its own, because the caller may have a game loaded. */
async function makeSample({ command }: Sample, file: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  // Two tools may ask at once; neither must read a half-written file.
  const draft = `${file}.${process.pid}`;
  await promisify(execFile)(process.execPath, ['--import', 'tsx', ...command, draft], { cwd: root });
  renameSync(draft, file);
}

/** The text of a saved game: of a file, or of one of the `SAMPLES`, which are cached in build/saves. */
export async function readSaveText(nameOrFile: string): Promise<string> {
  if (!Object.hasOwn(SAMPLES, nameOrFile)) return readFileSync(nameOrFile, 'utf8');
  const sample = SAMPLES[nameOrFile];
  const file = join(folder, `${nameOrFile}.json`);
  if (sample.sources.some(source => getChangeTime(join(root, source)) >= getChangeTime(file))) {
    console.log(`Making the ${nameOrFile} sect…`);
    await makeSample(sample, file);
  }
  return readFileSync(file, 'utf8');
}
