/*
 * Runs the game without a screen and lets a seeded monkey operate it, then prints the faults, what
 * was reached, and the logged warnings. Control goes from the options through the boot, the
 * loading of a stored or new game and the start scene to the monkey, which advances the game
 * through a frame function defined here. That function keeps runs repeatable: it waits for
 * imports, moves the mocked timers and then draws the frame. The process ends with 2 for wrong
 * options, 1 for faults or a logged error, and 0 otherwise.
 */
import { mock } from 'node:test';
import { parseArgs } from 'node:util';
import { Workshop } from '../art/Workshop';
import { GameTimeService } from '../src/core/time/GameTimeService';
import { View } from '../src/engine';
import { SECT_SCENE } from '../src/hud/PeakTable';
import { PANEL_ROWS } from '../src/hud/panels/PanelTable';
import {
  bootHeadless,
  FRAME_SECONDS,
  flushPromises,
  loadScene,
  runFrame,
  runFrames,
  startNewGame,
  startStoredGame,
} from '../src/testing/headless';
import { WorldMapCellData } from '../src/world/cells/WorldMapCellData';
import { type MonkeyReport, runMonkey } from './monkey/Monkey';
import { visitWorldMap } from './simulation/Simulation';
import { readSaveText, SAVE_CHOICES } from './simulation/samples/sampleSaves';
import { WarningLog } from './simulation/WarningLog';

const USAGE = `Usage: npm run monkey -- [options]
  --save FILE        ${SAVE_CHOICES}; a new game by default
  --taps N           how many gestures to make (2000)
  --seed S           the same seed and options repeat the same run (1)
  --panel ID         keeps returning to this panel; repeatable
  --teams            keeps returning to the teams on the world map
  --cells            keeps opening cells on the world map, and so the panels behind their buttons
  --markets          keeps opening the spot markets of forces, of every kind
  --tour             keeps jumping to any scene, panel, team, cell or market
  --scene NAME       where to start (${SECT_SCENE}); MainMenuScene covers the menu and the story
  --size 1080x2400   the window
  --verbose          prints every gesture
Panels: ${PANEL_ROWS.map(row => row.id).join(' ')}`;

/** What Node lists as active while its loader thread or a file read serves a dynamic import. */
const IMPORT_RESOURCES = /^(MessagePort|FSReq|CloseReq)/;

/** Imports finish between two frames and timers follow the frames, so the machine's speed can't change a run. */
async function runRepeatableFrame(): Promise<void> {
  // Flushes at least once, and again for as long as Node still lists an import resource, because
  // one import may start another.
  do await flushPromises();
  while (process.getActiveResourcesInfo().some(name => IMPORT_RESOURCES.test(name)));
  // The mocked timers stand still unless moved. One frame's length in milliseconds keeps them in
  // step with the game, and timers that fall due fire before the frame.
  mock.timers.tick(FRAME_SECONDS * 1000);
  await runFrame();
}

function printReport({ faults, reached, controlsTried }: MonkeyReport): void {
  for (const { kind, message, trail } of faults) {
    console.log(`FAULT (${kind}) ${message}`);
    // Faults of the kind 'look-over' show the last five steps of their trail; the others print it
    // whole, so that the way to them can be followed.
    for (const line of kind === 'look-over' ? trail.slice(-5) : trail) console.log(`    ${line}`);
  }
  for (const [what, names] of Object.entries(reached)) {
    console.log(`Reached ${names.size} ${what}: ${[...names].sort().join(', ')}`);
  }
  console.log(`Tried ${controlsTried} controls; the game ended in ${GameTimeService.formatDate()}.`);
}

async function main(): Promise<number> {
  const { values } = parseArgs({
    options: {
      save: { type: 'string' },
      taps: { type: 'string', default: '2000' },
      seed: { type: 'string', default: '1' },
      panel: { type: 'string', multiple: true, default: [] },
      teams: { type: 'boolean', default: false },
      cells: { type: 'boolean', default: false },
      markets: { type: 'boolean', default: false },
      tour: { type: 'boolean', default: false },
      scene: { type: 'string', default: SECT_SCENE },
      size: { type: 'string', default: '1080x2400' },
      verbose: { type: 'boolean', default: false },
    },
  });
  const [taps, seed] = [Number(values.taps), Number(values.seed)];
  const size = /^(\d+)x(\d+)$/.exec(values.size);
  // An unknown id becomes an empty array and vanishes. Two requested panels of which one is
  // unknown leave one, and 1 < 2 brings up the usage text below.
  const panels = values.panel.flatMap(id => PANEL_ROWS.find(row => row.id === id)?.id ?? []);
  // The comparisons are negated as a group because NaN fails them: `--taps abc` gives NaN > 0,
  // which is false, and so is rejected. Nothing has been started at this point.
  if (!(taps > 0 && seed > 0 && Number.isInteger(seed)) || !size || panels.length < values.panel.length) {
    console.error(USAGE);
    return 2;
  }
  // Stays undefined without `--save`, which selects a new game further down.
  const saveText = values.save && (await readSaveText(values.save));
  // Writes the asset manifests, from which screens take the sizes of their pictures.
  new Workshop();

  // Capturing starts before the boot, so that warnings from booting and loading are in the final
  // report too.
  const warnings = new WarningLog();
  warnings.capture();
  // Comes before the boot, so that timers set while booting already follow the frames. Just these
  // two timer functions are mocked.
  mock.timers.enable({ apis: ['setTimeout', 'setInterval'] });
  // The same seed goes to the boot, a new game and the monkey; a run repeats if all of them get
  // it.
  bootHeadless({ seed });
  View.setWindowSize(Number(size[1]), Number(size[2]));
  // Both ways of starting get the same flags, so a stored game and a new one come with the land
  // and the rosters.
  const world = { land: true, forceRosters: true };
  await (saveText ? startStoredGame(saveText, world) : startNewGame({ seed, ...world }));
  // A new sect gets its seat here, without which the services of the land don't start.
  visitWorldMap(WorldMapCellData.shared!);
  await loadScene(values.scene);

  // From here on the monkey reports whatever is logged as an error.
  process.on('uncaughtException', error => console.error(error));
  // Taken after loading, so the seconds in the summary cover the monkey's run alone. It is real
  // time, not game time.
  const startedAt = performance.now();
  const report = await runMonkey({
    taps,
    seed,
    panels,
    visitsTeams: values.teams,
    visitsCells: values.cells,
    visitsMarkets: values.markets,
    tours: values.tour,
    // Hands the monkey the repeatable frame in place of the default one, so the time it lets pass
    // goes through the waits and timers above.
    play: seconds => runFrames(seconds, runRepeatableFrame),
  });
  if (values.verbose) console.log(report.log.join('\n'));
  printReport(report);
  if (!warnings.isEmpty) console.log(warnings.format().join('\n'));
  const seconds = ((performance.now() - startedAt) / 1000).toFixed(1);
  console.log(`Seed ${seed}: ${report.log.length} actions in ${seconds} s, ${report.faults.length} faults.`);
  // Warnings are printed but don't fail the run by themselves; a fault or a logged error does.
  return report.faults.length > 0 || warnings.firstError ? 1 : 0;
}

// Sets the code instead of calling `process.exit`, so output still being written isn't cut off.
process.exitCode = await main();
