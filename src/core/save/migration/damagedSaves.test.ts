/*
 * Plays a game for some months, puts one wrong value at a time into its save, and demands that the
 * record is either refused or plays on, saves and loads again. listDamages chooses the places,
 * applyDamage makes the damaged record and findLateFailure puts it through the game. The choice
 * depends only on the section's name and the number of runs, so a failure can be repeated. The
 * remaining tests pin down single repairs and show that a sound game stays as it is.
 */
import { expect, it, vi } from 'vitest';
import { fnv1a32, mulberry32 } from '../../../base/random';
import { addRecruit, createTestSave, passMonths, startGame } from '../../../testing';
import { startStoredGame } from '../../../testing/headless';
import { getSaveText } from '../../../testing/saves';
import { GameTimeService } from '../../time/GameTimeService';
import { parseSaveContent } from '../files/SaveSlots';
import { serializeSaveText } from '../files/SaveText';
import { OPTIONAL_SECTIONS, SECTIONS } from '../sectionTable';
import type { Stored } from './MigrationRun';
import { migrateSave } from './SaveMigration';

/**
 * 1e308 is finite and so passes a plain number check, but adding 1 to it changes nothing.
 */
const WRONG_VALUES = [undefined, null, 'text', 7, -1, 1e308, true, [], [null], {}, { 0: 'text' }];
/** For each section, beyond one for each of its own fields. DAMAGE_RUNS=300 makes a thorough run. */
const DEEP_RUNS = Number(process.env.DAMAGE_RUNS ?? 6);

type Damage = { path: string[]; value: unknown };

async function playSoundGame(): Promise<string> {
  await startGame();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  addRecruit({ seed: 5 });
  // A later test relies on this number: a repaired clock may not be beyond month 13.
  await passMonths(13);
  for (const section of OPTIONAL_SECTIONS) section.replace(section.state as never);
  return getSaveText();
}

/** The section itself, each of its fields, and some fields further down, all chosen by the section's name. */
function listDamages(key: string, section: Stored): Damage[] {
  // All paths are drawn before the first value, from one sequence. Another DAMAGE_RUNS therefore
  // also changes which values the section and its own fields receive.
  const random = mulberry32(fnv1a32(key));
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)];
  const descend = (value: Stored): string[] => {
    const fields = typeof value === 'object' && value ? Object.keys(value) : [];
    // Ends at a value without fields, or with a chance of one in ten at a container, so that whole
    // objects in the depths get replaced too.
    if (fields.length === 0 || random() < 0.1) return [];
    const containers = fields.filter(field => typeof value[field] === 'object' && value[field]);
    // Six times in ten only containers are eligible, because an even choice would mostly end at a
    // plain value near the top.
    const field = pick(containers.length > 0 && random() < 0.6 ? containers : fields);
    return [field, ...descend(value[field])];
  };
  const paths = [[], ...Object.keys(section).map(field => [field])];
  for (let run = 0; run < DEEP_RUNS; run++) paths.push(descend(section));
  return paths.map(path => ({ path: [key, ...path], value: pick(WRONG_VALUES) }));
}

function applyDamage(text: string, { path, value }: Damage): Stored {
  const record = JSON.parse(text);
  // The wrong values are shared by all cases, and migration changes records in place. Without the
  // clone one case could alter the array or object that the next one inserts.
  path.slice(0, -1).reduce((owner, field) => owner[field], record)[path.at(-1)!] = structuredClone(value);
  return record;
}

function isRefused(text: string): boolean {
  try {
    const record = parseSaveContent(text, 'slot_1');
    return !record || !migrateSave(record, 'slot_1', false);
  } catch {
    // An exception of any type counts as a refusal, since the caller discards the record in each
    // case.
    return true;
  }
}

/** What goes wrong after the game was accepted; null when it was refused, or plays, saves and loads again. */
async function findLateFailure(text: string): Promise<string | null> {
  if (isRefused(text)) return null;
  // Forgets the errors of earlier damages, so that the first call read at the end belongs to this
  // one.
  const errors = vi
    .mocked(console.error)
    .mockClear()
    .mockImplementation(() => {});
  try {
    await startStoredGame(text);
    const month = GameTimeService.totalMonths;
    // True for a clock like 1e308, where passing months would never get anywhere.
    if (month + 1 === month) return 'the clock cannot advance';
    await passMonths(1);
    await startStoredGame(getSaveText());
  } catch (error) {
    return String(error);
  }
  // An error that was only logged counts as a failure as well.
  return errors.mock.calls[0]?.join(' ') ?? null;
}

// The long timeout is needed because each accepted damage starts the game twice.
it.each(['setup', ...[...SECTIONS, ...OPTIONAL_SECTIONS].map(({ key }) => key)])(
  'repairs or refuses a wrong value anywhere in %s',
  async key => {
    const sound = await playSoundGame();
    const failures: string[] = [];
    // Failures are collected rather than thrown, so one run shows every damage of the section that
    // goes wrong.
    for (const damage of listDamages(key, JSON.parse(sound)[key])) {
      const failure = await findLateFailure(serializeSaveText(applyDamage(sound, damage)));
      if (failure) failures.push(`${damage.path.join('.')} = ${JSON.stringify(damage.value)}: ${failure}`);
    }
    expect(failures).toEqual([]);
  },
  120_000,
);

it.each([
  ['disciples', 'text', {}],
  ['disciples', [], {}],
  ['shanmen.recruits', {}, []],
  [
    'talismanSacrificePlatform.slots',
    7,
    expect.arrayContaining([expect.objectContaining({ lockedGrade: null })]),
  ],
  ['time.totalMonths', 1e308, expect.toSatisfy(month => month <= 13)],
  ['setup.initialTags', null, []],
  ['setup.rulerGender', 'text', 'male'],
])('repairs %s that holds %j', async (field, value, repaired) => {
  const record = applyDamage(await playSoundGame(), { path: field.split('.'), value });
  expect(migrateSave(record, 'slot_1', false).save).toHaveProperty(field, repaired);
});

it('takes the gender of a ruler from the portrait', () => {
  const { setup, ...rest } = createTestSave({ rulerGender: null as never });
  const read = (save: Stored) => migrateSave(save, 'slot_1', false).save.setup.rulerGender;
  expect(read({ ...rest, setup: { ...setup, rulerPortraitSetId: 'f003' } })).toBe('female');
  expect(read({ ...rest, setup, disciples: { 0: { portraitSetId: 'f001' } } })).toBe('female');
});

it('changes nothing in a sound game', async () => {
  const { save } = migrateSave(JSON.parse(await playSoundGame()), 'slot_1', false);
  // The clone is essential: migration returns the object it was given, and without a copy the
  // comparison would be of that object with itself.
  const again = migrateSave(structuredClone(save), 'slot_1', false);
  expect(again).toEqual({ save, shouldPersistMigration: false });
  expect(JSON.stringify(again.save), 'the order of the fields').toBe(JSON.stringify(save));
});
