/*
 * Runs benchmarks from the command line: the one named, or a whole group, one after another. A
 * plain bench runs in a forked copy of this script, which sends its figures back over the process
 * channel for `printFigures` to lay out. A browser bench runs in this process and does its own
 * printing. The environment variable BENCH_CHILD tells the forked copy from the one the user
 * started.
 */
import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import type { Limited } from './bench/figures';
import { readSaveText, SAVE_CHOICES } from './simulation/samples/sampleSaves';

type Figures = Record<string, number | Limited>;

/** Each returns a flat record of figures; the suffix of a figure's name is its unit. */
const BENCHES: Record<string, () => Promise<object>> = {
  // Each module is imported when its bench is called, so a child doesn't load the code of the
  // other benches.
  autonomy: async () => (await import('./bench/autonomy')).benchAutonomy(),
  combat: async () => (await import('./bench/combat')).benchCombat(),
  commissions: async () => (await import('./bench/commissions')).benchCommissions(),
  forceRosters: async () => (await import('./bench/forceRosters')).benchForceRosters(),
  fullSect: async () => (await import('./bench/fullSect')).benchFullSect(await readSaveText('full')),
  growth: async () => (await import('./bench/growth')).benchGrowth(),
  menu: async () => (await import('./bench/browser/menu')).benchMenu(),
  oldWorld: async () => (await import('./bench/oldWorld')).benchOldWorld(),
  production: async () => (await import('./bench/production')).benchProduction(),
  roster: async () => (await import('./bench/roster')).benchRoster(),
  save: async () => (await import('./bench/saving/save')).benchSave(),
  secretRealm: async () => (await import('./bench/secretRealm')).benchSecretRealm(),
  tournament: async () => (await import('./bench/tournament')).benchTournament(),
  world: async () => (await import('./bench/world')).benchWorld(),
};

/** These need Chromium and print their own tables. */
const BROWSER_BENCHES: Record<string, (saveText: string | null) => Promise<void>> = {
  // A null text means that no --save was given, and the bench then falls back on a sample of its
  // own.
  autosave: async saveText =>
    (await import('./bench/browser/autosave')).benchAutosave(saveText ?? (await readSaveText('full'))),
  engine: async () => (await import('./bench/browser/engine')).benchEngine(),
  familyTree: async () =>
    (await import('./bench/browser/familyTree')).benchFamilyTree(await readSaveText('large')),
  firstVisit: async () => (await import('./bench/browser/firstVisit')).benchFirstVisit(),
  leaks: async saveText =>
    (await import('./bench/browser/leaks')).benchLeaks(saveText ?? (await readSaveText('full'))),
  leaving: async () => (await import('./bench/browser/leaving')).benchLeaving(),
  map: async saveText => (await import('./bench/browser/map')).benchMap(saveText),
  memberScreen: async saveText =>
    (await import('./bench/browser/memberScreen')).benchMemberScreen(
      saveText ?? (await readSaveText('large')),
    ),
  panels: async saveText =>
    (await import('./bench/browser/panels')).benchPanels(saveText ?? (await readSaveText('full'))),
  // The same bench as `map`, but always on the crowd sample, so --save has no effect here.
  travellers: async () => (await import('./bench/browser/map')).benchMap(await readSaveText('crowd'), true),
};

const UNITS: Record<string, string> = { Ms: ' ms', Us: ' µs' };

/** Runs a benchmark in its own process, so that it doesn't profit from code that another has warmed up. */
function measure(name: string): Promise<Figures> {
  // The child's standard output is dropped, so that stray prints don't end up in the table; its
  // errors still reach the terminal. The `ipc` entry provides the `process.send` that `main`
  // relies on.
  const child = fork(fileURLToPath(import.meta.url), [name], {
    env: { ...process.env, BENCH_CHILD: '1' },
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  return new Promise((resolve, reject) => {
    child.on('message', figures => resolve(figures as Figures));
    // The exit also follows a successful run, but by then the promise is resolved and the
    // rejection has no effect. It counts when the child ends before sending anything, and then
    // stops the whole run.
    child.on('exit', code => reject(new Error(`The bench ${name} ended without figures (${code}).`)));
  });
}

function printFigures(name: string, figures: Figures): void {
  console.log(name);
  for (const [key, figure] of Object.entries(figures)) {
    // A bare number has no limit and gets no verdict; a value equal to its limit counts as met.
    const { value, limit } = typeof figure === 'number' ? { value: figure, limit: null } : figure;
    const verdict = limit === null ? '' : `   limit ${limit}: ${value <= limit ? 'met' : 'MISSED'}`;
    // The lazy first group leaves the suffix to the second: `firstFrameMs` gives `firstFrame` and
    // `Ms`, printed as "first frame" with " ms". A key without a suffix is kept whole and printed
    // without a unit.
    const [, words = key, unit = ''] = /^(.*?)(Ms|Us)?$/.exec(key) ?? [];
    const label = words.replace(/[A-Z]/g, letter => ` ${letter.toLowerCase()}`);
    // Whole numbers are printed in full, others to three significant digits, as 12.345 to 12.3.
    const text = Number.isInteger(value) ? String(value) : value.toPrecision(3);
    console.log(`  ${label.padEnd(26)}${text.padStart(10)}${UNITS[unit] ?? ''}${verdict}`);
  }
}

async function main(): Promise<void> {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: { browser: { type: 'boolean', default: false }, save: { type: 'string' } },
  });
  const [wanted] = positionals;
  // This has to come before the loop below, or the child would fork a child of its own instead of
  // measuring.
  if (process.env.BENCH_CHILD && wanted) {
    process.send!(await BENCHES[wanted]!());
    // With the channel closed, the child can end as soon as nothing else keeps it busy.
    process.disconnect?.();
    return;
  }
  if (wanted && !BENCHES[wanted] && !BROWSER_BENCHES[wanted]) {
    const names = [...Object.keys(BENCHES), ...Object.keys(BROWSER_BENCHES)].join(', ');
    console.error(`Usage: npm run bench -- [NAME | --browser] [--save FILE]   (${names})
  --save FILE   the game for autosave, leaks, map, memberScreen and panels: ${SAVE_CHOICES}`);
    // Setting the code instead of exiting at once lets the usage text be written out first.
    process.exitCode = 2;
    return;
  }
  // A name outweighs --browser, which merely chooses the group to run when no name is given.
  const names = wanted ? [wanted] : Object.keys(values.browser ? BROWSER_BENCHES : BENCHES);
  // Read once and shared by the browser benches; plain benches don't receive it.
  const saveText = values.save ? await readSaveText(values.save) : null;
  for (const name of names) {
    const inBrowser = BROWSER_BENCHES[name];
    if (inBrowser) await inBrowser(saveText);
    else printFigures(name, await measure(name));
  }
}

await main();
