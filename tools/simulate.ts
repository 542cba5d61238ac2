import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { START_PURSUIT_NAMES } from '../src/core/save/StartSetupData';
import { MONTHS_PER_YEAR } from '../src/core/time/calendar';
import { formatTable } from './simulation/formatTable';
import { Simulation } from './simulation/Simulation';

const MAX_SEED = 2147483646;
const USAGE = `Usage: npm run simulate -- [options]
  --years N     how long to play (100)
  --seed S      from 1 to ${MAX_SEED}; the same seed plays the same game (1)
  --pursuit P   ${Object.keys(START_PURSUIT_NAMES).join(', ')} (alchemy)
  --mode M      relaxed or challenge (relaxed)
  --idle        leaves the sect alone instead of playing it
  --save FILE   writes the game as it is at the end, or at the failure`;

const { values } = parseArgs({
  options: {
    years: { type: 'string', default: '100' },
    seed: { type: 'string', default: '1' },
    pursuit: { type: 'string', default: 'alchemy' },
    mode: { type: 'string', default: 'relaxed' },
    idle: { type: 'boolean', default: false },
    save: { type: 'string' },
  },
});
const { pursuit, mode, idle } = values;
const months = Math.round(Number(values.years) * MONTHS_PER_YEAR);
const seed = Number(values.seed);
const isSeedValid = Number.isInteger(seed) && seed >= 1 && seed <= MAX_SEED;
const isModeValid = mode === 'relaxed' || mode === 'challenge';
if (!(months > 0) || !isSeedValid || !isModeValid || !Object.hasOwn(START_PURSUIT_NAMES, pursuit)) {
  console.error(USAGE);
  process.exit(2);
}

const simulation = new Simulation({ months, seed, pursuit, mode, idle });
const startedAt = performance.now();
const failure = await simulation.run();
const seconds = (performance.now() - startedAt) / 1000;
const { player, costs, history, warnings, saveText, monthsPlayed, reloadCount } = simulation;
if (values.save && saveText) writeFileSync(values.save, saveText);

const moves = player?.counts.map(({ name, tried, succeeded, noTarget }) => [
  name,
  tried,
  succeeded,
  noTarget,
]);
const sections = [
  moves ? formatTable(['Move', 'tried', 'succeeded', 'no target'], moves) : [],
  costs.format(),
  history.format(),
  [
    `${(monthsPlayed / MONTHS_PER_YEAR).toFixed(1)} years in ${seconds.toFixed(1)} s; the record has ${Math.round(saveText.length / 1024)} KB`,
    `Reloads that gave the same game: ${reloadCount}`,
    ...warnings.format(),
  ],
];
console.log(sections.flatMap(lines => (lines.length > 0 ? lines.join('\n') : [])).join('\n\n'));
if (failure) {
  console.error(`\n${failure}`);
  process.exitCode = 1;
}
