import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';

type Figures = Record<string, number>;

/** Flat records of figures; the end of a figure's name is its unit. */
const BENCHES: Record<string, () => Promise<object>> = {
  combat: async () => (await import('./bench/combat')).benchCombat(),
  roster: async () => (await import('./bench/roster')).benchRoster(),
  rosters: async () => (await import('./bench/rosters')).benchForceRosters(),
  save: async () => (await import('./bench/save')).benchSave(),
  world: async () => (await import('./bench/world')).benchWorld(),
};

/** They need Chromium, and print tables of their own. */
const BROWSER_BENCHES: Record<string, () => Promise<void>> = {
  engine: async () => {
    const { benchEngine, printEngineBench } = await import('./bench/engine');
    printEngineBench(await benchEngine());
  },
  map: async () => {
    const { benchMap, printMapBench } = await import('./bench/map');
    printMapBench(await benchMap());
  },
  panels: async () => {
    const { benchPanels, printPanelsBench } = await import('./bench/panels');
    printPanelsBench(await benchPanels());
  },
};

const UNITS: Record<string, string> = { Ms: ' ms', Us: ' µs' };

/** In a process of its own, so that none finds code that another has warmed. */
function measure(name: string): Promise<Figures> {
  const child = fork(fileURLToPath(import.meta.url), [name], {
    env: { ...process.env, BENCH_CHILD: '1' },
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  return new Promise((resolve, reject) => {
    child.on('message', figures => resolve(figures as Figures));
    child.on('exit', code => reject(new Error(`The bench ${name} ended without figures (${code}).`)));
  });
}

function printFigures(name: string, figures: Figures): void {
  console.log(name);
  for (const [key, value] of Object.entries(figures)) {
    const [, words = key, unit = ''] = /^(.*?)(Ms|Us)?$/.exec(key) ?? [];
    const label = words.replace(/[A-Z]/g, letter => ` ${letter.toLowerCase()}`);
    const text = Number.isInteger(value) ? String(value) : value.toPrecision(3);
    console.log(`  ${label.padEnd(26)}${text.padStart(10)}${UNITS[unit] ?? ''}`);
  }
}

async function main(): Promise<void> {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: { browser: { type: 'boolean', default: false } },
  });
  const [wanted] = positionals;
  if (process.env.BENCH_CHILD && wanted) {
    process.send!(await BENCHES[wanted]!());
    process.disconnect?.();
    return;
  }
  if (wanted && !BENCHES[wanted] && !BROWSER_BENCHES[wanted]) {
    const names = [...Object.keys(BENCHES), ...Object.keys(BROWSER_BENCHES)].join(', ');
    console.error(`Usage: npm run bench -- [NAME | --browser]   (${names})`);
    process.exitCode = 2;
    return;
  }
  const names = wanted ? [wanted] : Object.keys(values.browser ? BROWSER_BENCHES : BENCHES);
  for (const name of names) {
    const inBrowser = BROWSER_BENCHES[name];
    if (inBrowser) await inBrowser();
    else printFigures(name, await measure(name));
  }
}

await main();
