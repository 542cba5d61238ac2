import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { OPTIONAL_SECTIONS } from '../../src/core/save/sectionTable';
import { readSaveText } from '../simulation/samples/sampleSaves';
import { shrinkWorld } from './shrinkWorld';

/** The samples with full workshops, teams under way, families and land. The played moments add the world's events. */
const SAMPLES = ['workshops', 'battle', 'commissions', 'presets', 'family', 'territory', 'crowd', 'kunlun'];

const root = fileURLToPath(new URL('../../', import.meta.url));
const momentFolder = join(root, 'build', 'saves', 'moments');
/** `playMoments.ts` writes this one last. */
const playedFile = join(momentFolder, 'played.json');

/** Sample names and files that together have content in every section. */
export function listSoundSaves(): string[] {
  if (!existsSync(playedFile)) {
    console.log('Playing a game through every kind of event…');
    const command = ['--import', 'tsx', 'tools/damage/playMoments.ts', momentFolder];
    execFileSync(process.execPath, command, { cwd: root, stdio: 'inherit' });
  }
  const moments = readdirSync(momentFolder).filter(name => name !== basename(playedFile));
  return [playedFile, ...SAMPLES, ...moments.sort().map(name => join(momentFolder, name))];
}

/** The record as JSON, with a small world and with the sections that it hasn't gained yet. */
export async function readSoundSave(nameOrFile: string): Promise<string> {
  const save = JSON.parse(shrinkWorld(await readSaveText(nameOrFile)));
  for (const section of OPTIONAL_SECTIONS) {
    save[section.key] ??= section.create({ setup: save.setup, month: save.time.totalMonths });
  }
  return JSON.stringify(save);
}
