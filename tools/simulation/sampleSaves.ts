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

const OPENING_SECT = 'tools/simulation/openingSect.ts';
const LARGE_SECT = 'tools/simulation/largeSect.ts';
const FAMILY_SECT = 'tools/simulation/familySect.ts';
const PRESET_SECT = 'tools/simulation/presetSect.ts';
const BATTLE_SECT = 'tools/simulation/battleSect.ts';
const CROWDED_SECT = 'tools/simulation/crowdedSect.ts';
const FULL_SECT = 'tools/simulation/fullSect.ts';
const BUSY_SECT = 'tools/simulation/busySect.ts';
const KUNLUN_SECT = 'tools/simulation/kunlunSect.ts';
const WORKSHOP_SECT = 'tools/simulation/workshopSect.ts';
const COMMISSION_SECT = 'tools/simulation/commissionSect.ts';
const TERRITORY_SECT = 'tools/simulation/territorySect.ts';

const playedFor = (years: number): Sample => ({
  command: ['tools/simulate.ts', '--years', String(years), '--save'],
  sources: ['tools/player'],
});

/** The large sect, played until an event is in one of the states of `eventTable.ts`. */
const EVENT_SAMPLES = [
  'auction-invitation',
  'auction-bidding',
  'cave-appeared',
  'envoy-offer',
  'realm-announced',
  'tide-omen',
  'wanderer',
].map((state): [string, Sample] => [
  state,
  { command: ['tools/simulate.ts', '--from', 'large', '--until', state, '--save'], sources: [LARGE_SECT] },
]);

const SAMPLES: Readonly<Record<string, Sample>> = {
  opening: { command: [OPENING_SECT], sources: [OPENING_SECT] },
  young: playedFor(5),
  middle: playedFor(60),
  old: playedFor(300),
  workshops: { command: [WORKSHOP_SECT], sources: [WORKSHOP_SECT, LARGE_SECT] },
  commissions: { command: [COMMISSION_SECT], sources: [COMMISSION_SECT, LARGE_SECT] },
  presets: { command: [PRESET_SECT], sources: [PRESET_SECT, LARGE_SECT] },
  battle: { command: [BATTLE_SECT], sources: [BATTLE_SECT, LARGE_SECT] },
  crowd: { command: [CROWDED_SECT], sources: [CROWDED_SECT, LARGE_SECT] },
  territory: { command: [TERRITORY_SECT], sources: [TERRITORY_SECT, LARGE_SECT] },
  kunlun: { command: [KUNLUN_SECT], sources: [KUNLUN_SECT, LARGE_SECT] },
  full: { command: [FULL_SECT], sources: [FULL_SECT, BUSY_SECT, LARGE_SECT] },
  large: { command: [LARGE_SECT], sources: [LARGE_SECT] },
  family: { command: [FAMILY_SECT], sources: [FAMILY_SECT, LARGE_SECT] },
  ...Object.fromEntries(EVENT_SAMPLES),
};

const root = fileURLToPath(new URL('../../', import.meta.url));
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
