/*
 * Tries a damage run in two ways: with real trials on a played save, where nothing may fail and
 * each section must survive some damage, and with scripted verdicts, which show how a load is
 * split. Each test has a run of its own, whose process is stopped when the test finishes.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { DamageRun, listSectionKeys } from './DamageRun';
import { type Damage, describeDamage } from './damages';
import { readSoundSave } from './soundSaves';

const LONGEST_MS = 600_000;
/** `npm run damage` plays them all, and many more saves. */
const EVERY_NTH_LOAD = 3;

function startRun(): DamageRun {
  const run = new DamageRun({ sections: listSectionKeys(), seed: 1, rounds: 1 });
  onTestFinished(() => run.runner.stop());
  return run;
}

it(
  'finds every section of a played game repaired or refused',
  async () => {
    const run = startRun();
    const json = await readSoundSave('territory');
    const findings = [];
    for (const damages of run.planLoads(json).filter((_, i) => i % EVERY_NTH_LOAD === 0)) {
      findings.push(...(await run.judge(json, damages)));
    }

    expect(findings.filter(({ outcome }) => outcome === 'failed')).toEqual([]);
    const played = findings.flatMap(({ outcome, damages }) => (outcome === 'played' ? damages : []));
    expect(new Set(played.map(({ path }) => path[0]))).toEqual(new Set(listSectionKeys()));
    for (const { outcome, message } of findings)
      if (outcome === 'refused') expect(message).toMatch(/^存档.+。$/);
  },
  LONGEST_MS,
);

it('narrows a load down to the damage that fails, also behind one that is refused', async () => {
  const run = startRun();
  const damages = [...'abcdefg'].map((key): Damage => ({ path: [key], kind: 'null' }));
  // The load of seven is refused, and load-only halving (abcd, ab, b) singles out b. The other six
  // then fail together and are halved into acd and efg, then ef and g, then e and f.
  vi.spyOn(run.runner, 'run').mockImplementation(async trial => {
    if (trial.damages.includes(damages[1])) return { outcome: 'refused' };
    // A load-only trial lets e pass, so its failure shows only once b is out of the way.
    return { outcome: trial.damages.includes(damages[4]) && !trial.isLoadOnly ? 'failed' : 'played' };
  });

  const findings = await run.judge('{}', damages);

  const listWith = (wanted: string) =>
    findings.flatMap(({ outcome, damages }) => (outcome === wanted ? damages.map(describeDamage) : []));
  expect(listWith('refused')).toEqual(['b: null']);
  expect(listWith('failed')).toEqual(['e: null']);
  expect(listWith('played')).toHaveLength(5);
});
