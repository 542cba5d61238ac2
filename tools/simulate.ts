/*
 * Plays the game from the command line and reports how it went. The options are checked first, and
 * values that fail the check print the usage and end with code 2. With `--all` the work goes to
 * `playAllGames` and the process ends there. Otherwise one `Simulation` is built from the options
 * and run, and then its records are printed as sections. The exit code is 1 if the game fails or
 * never reaches the state asked for.
 */
import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { START_PURSUIT_NAMES } from '../src/core/save/StartSetupData';
import { MONTHS_PER_YEAR } from '../src/core/time/calendar';
import { listEventStates } from './simulation/eventTable';
import { formatTable } from './simulation/formatTable';
import { playAllGames } from './simulation/playAllGames';
import { Simulation } from './simulation/Simulation';
import { readSaveText } from './simulation/samples/sampleSaves';

const MAX_SEED = 2147483646;
const MONTHS_BETWEEN_REPORTS = 50 * MONTHS_PER_YEAR;
/** Roughly what a step of sliced work takes. */
const MS_PER_UNTIMED_READING = 0.02;
const STATES = listEventStates();
const USAGE = `Usage: npm run simulate -- [options]
  --years N     how long to play (100)
  --seed S      from 1 to ${MAX_SEED}; the same seed plays the same game (1)
  --pursuit P   ${Object.keys(START_PURSUIT_NAMES).join(', ')} (alchemy)
  --mode M      relaxed or challenge (relaxed)
  --from SAVE   goes on with a save file or a sample; the large sect is strong enough to conquer whole forces
  --idle        leaves the sect alone instead of playing it
  --until STATE stops as soon as an event is in this state: ${[...STATES.keys()].join(', ')}
  --save FILE   writes the game as it is at the end, or at the failure
  --untimed     measures no costs and cuts the work into frames by count, so that a long game repeats exactly
  --all         plays twelve new untimed games instead of one: every pursuit in both modes, with the seeds from S on
  --jobs N      how many of those run at once (4)`;

/**
 * Numbers are declared as strings because `parseArgs` knows only strings and booleans. An unknown
 * option throws here, before the usage could be printed.
 */
const { values } = parseArgs({
  options: {
    years: { type: 'string', default: '100' },
    seed: { type: 'string', default: '1' },
    pursuit: { type: 'string', default: 'alchemy' },
    mode: { type: 'string', default: 'relaxed' },
    idle: { type: 'boolean', default: false },
    all: { type: 'boolean', default: false },
    jobs: { type: 'string', default: '4' },
    untimed: { type: 'boolean', default: false },
    from: { type: 'string' },
    until: { type: 'string' },
    save: { type: 'string' },
  },
});
const { pursuit, mode, idle, untimed } = values;
/**
 * Rounded to whole months, so a fraction of a year is allowed. Text that is no number becomes NaN
 * and is caught below.
 */
const months = Math.round(Number(values.years) * MONTHS_PER_YEAR);
const seed = Number(values.seed);
const jobs = Number(values.jobs);
const isSeedValid = Number.isInteger(seed) && seed >= 1 && seed <= MAX_SEED;
const isModeValid = mode === 'relaxed' || mode === 'challenge';
const until = STATES.get(values.until ?? '');
/**
 * `Object.hasOwn` keeps inherited names such as `toString` from passing as a pursuit. A missing
 * `--until` is fine, but a name that is not in the table is not.
 */
const areNamesValid = Object.hasOwn(START_PURSUIT_NAMES, pursuit) && (until || !values.until);
// The ranges are tested positively and then negated, because NaN fails every comparison: `months
// <= 0` would let it through.
if (!(months > 0 && jobs >= 1) || !isSeedValid || !isModeValid || !areNamesValid) {
  console.error(USAGE);
  process.exit(2);
}
// Only the years, the first seed and the number of jobs are handed over.
if (values.all) process.exit((await playAllGames(Number(values.years), seed, jobs)) ? 0 : 1);

const startText = values.from && (await readSaveText(values.from));
let readings = 0;
/**
 * This clock moves by 0.02 ms at each reading, whatever the real time, so a budget of 5 ms is used
 * up after exactly 250 readings.
 */
const now = untimed ? () => ++readings * MS_PER_UNTIMED_READING : undefined;
/**
 * Reports only when a reload falls on a multiple of 50 years. It must not be called before the
 * constructor has returned, since `simulation` is declared below.
 */
const onReloaded = () => {
  if (simulation.monthsPlayed % MONTHS_BETWEEN_REPORTS === 0) console.log(simulation.sect.standing);
};
const simulation: Simulation = new Simulation({
  months,
  seed,
  pursuit,
  mode,
  idle,
  startText,
  until,
  onReloaded,
  now,
});
const startedAt = performance.now();
/**
 * A failure comes back as a value, so the save and the report below are still written for a failed
 * game.
 */
const failure = await simulation.run();
const seconds = (performance.now() - startedAt) / 1000;
const { player, costs, history, sect, events, warnings, saveText, monthsPlayed, reloadCount } = simulation;
if (values.save && saveText) writeFileSync(values.save, saveText);

/**
 * Without a player there are no counts, and the table of moves is left out.
 */
const moves = player?.counts.map(({ name, tried, succeeded, noTarget }) => [
  name,
  tried,
  succeeded,
  noTarget,
]);
const result = `${(monthsPlayed / MONTHS_PER_YEAR).toFixed(1)} years in ${seconds.toFixed(1)} s; the record has ${Math.round(saveText.length / 1024)} KB`;
const sections = [
  moves ? formatTable(['Move', 'tried', 'succeeded', 'no target'], moves) : [],
  untimed ? [] : costs.format(),
  history.format(),
  events.format(),
  [
    `The sect: ${sect.format()}`,
    result,
    `Reloads that gave the same game: ${reloadCount}`,
    ...warnings.format(),
  ],
];
// An empty section is flattened away, so it leaves no extra blank lines.
console.log(sections.flatMap(lines => (lines.length > 0 ? lines.join('\n') : [])).join('\n\n'));
// Only set in a game that `--all` has started.
process.send?.(`${sect.format()}; ${reloadCount} reloads; ${result}`);
// A failure takes precedence over the outcome of `--until`. Setting `exitCode` instead of calling
// `process.exit` lets pending output and the message to the parent process go out first.
if (failure) {
  console.error(`\n${failure}`);
  process.exitCode = 1;
} else if (until) {
  console.log(`\n${simulation.wasStopped ? 'Stopped at' : 'Never reached'} ${values.until}`);
  if (!simulation.wasStopped) process.exitCode = 1;
}
