/*
 * Damages saves from the command line and reports how the game copes with them. After the options
 * are checked, one run takes the saves in turn: it plans the loads, judges them one by one and
 * prints refusals and failures as they come. The saves share that run because it remembers the
 * places already damaged, so their order decides in which save a place is tried. A table by
 * section and the exit code sum it up.
 */
import { relative } from 'node:path';
import { parseArgs } from 'node:util';
import { Workshop } from '../art/Workshop';
import { DamageRun, type Finding, listSectionKeys } from './damage/DamageRun';
import { describeDamage } from './damage/damages';
import { listSoundSaves, readSoundSave } from './damage/soundSaves';
import { formatTable } from './simulation/formatTable';

const SECTIONS = listSectionKeys();
const OUTCOMES = ['played', 'refused', 'failed'] as const;
const LINES_OF_A_FAILURE = 6;
const USAGE = `Usage: npm run damage -- [options]
Damages saves field by field. Each must be refused in words, or open its screens, play two years and load again.
  --section KEY  only this section; repeatable
  --save SAVE    a save file or a sample, in place of the saves that cover every section; repeatable
  --rounds N     how many kinds of damage each field gets (1)
  --seed S       the same seed and options repeat the same run (1)
Sections: ${SECTIONS.join(' ')}`;

function printFinding({ outcome, damages, message = '' }: Finding): void {
  if (outcome === 'played') return;
  const lines = message.split('\n').slice(0, LINES_OF_A_FAILURE);
  const heading = outcome === 'failed' ? 'FAILED' : 'Refused';
  console.log(`  ${heading} ${damages.map(describeDamage).join(', ')}\n    ${lines.join('\n    ')}`);
}

const { values } = parseArgs({
  options: {
    section: { type: 'string', multiple: true, default: SECTIONS },
    save: { type: 'string', multiple: true },
    rounds: { type: 'string', default: '1' },
    seed: { type: 'string', default: '1' },
  },
});
const [sections, rounds, seed] = [values.section, Number(values.rounds), Number(values.seed)];
// The comparison is negated so that `NaN`, as from `--seed abc`, ends here too; `seed < 1` would
// let it through.
if (!(rounds >= 1 && seed >= 1) || !sections.every(key => SECTIONS.includes(key))) {
  console.error(USAGE);
  process.exit(2);
}
// Writes the asset manifests, from which screens take the sizes of their pictures.
new Workshop();

const startedAt = performance.now();
const run = new DamageRun({ sections, seed, rounds });
const findings: Finding[] = [];
for (const name of values.save ?? listSoundSaves()) {
  const json = await readSoundSave(name);
  const loads = run.planLoads(json);
  console.log(`${relative('.', name)}: ${loads.flat().length} damages in ${loads.length} loads`);
  for (const damages of loads) {
    const found = await run.judge(json, damages);
    found.forEach(printFinding);
    findings.push(...found);
  }
}
// The open channel to the forked process would otherwise keep this command from ending.
run.runner.stop();

/**
 * One entry for each damage, not for each finding: a played load of 80 damages counts 80 times,
 * spread over its sections.
 */
const judged = findings.flatMap(({ outcome, damages }) => damages.map(({ path }) => ({ outcome, path })));
/**
 * The fields are counted by pattern, so with several rounds the outcomes of a row can add up to
 * more than its fields.
 */
const countRow = (label: string, keys: readonly string[]) => [
  label,
  [...run.places.values()].filter(key => keys.includes(key)).length,
  ...OUTCOMES.map(
    counted => judged.filter(({ outcome, path }) => outcome === counted && keys.includes(path[0])).length,
  ),
];
const rows = [...sections.map(key => countRow(key, [key])), countRow('All', sections)];
console.log(`\n${formatTable(['Section', 'fields', ...OUTCOMES], rows).join('\n')}`);
/**
 * This counts findings, so a failure that takes two damages together is one here but two in the
 * table.
 */
const failures = findings.filter(({ outcome }) => outcome === 'failed').length;
const seconds = ((performance.now() - startedAt) / 1000).toFixed(0);
console.log(
  `\nSeed ${seed}: ${run.runner.trialCount} loads in ${seconds} s, ${failures} failures (limit 0).`,
);
process.exitCode = failures > 0 ? 1 : 0;
