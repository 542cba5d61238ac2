import type { CDPSession, Page } from 'playwright-core';
import type { DebugApi } from '../../../src/shell/debug/DebugApi';
import { formatMs, loadPageModule, readMemory, withBenchPage } from './browserBench';
import type { JourneyName, MapBench } from './pages/mapPage';

declare const window: { __game: DebugApi; mapBench: MapBench };

const MEDIAN_LIMIT_MS = 3;
const WORST_LIMIT_MS = 12;
const MEMORY_LIMIT_MB = 400;
/** Few frames are drawn, because software rendering is slow. */
const FRAMES = { script: 240, all: 36 };
const WARM_UP_FRAMES = { script: 60, all: 12 };
const JOURNEYS: readonly JourneyName[] = ['pan', 'zoom', 'flight'];
const TEAM_JOURNEYS: readonly JourneyName[] = ['pan', 'zoom'];

/** What is measured: the script alone, or all work with drawing. */
type Mode = keyof typeof FRAMES;

interface FrameTimes {
  median: number;
  worst: number;
}

interface MapBenchRow {
  journey: JourneyName;
  /** Milliseconds of script per frame, without drawing. */
  script: FrameTimes;
  /** All main-thread work per frame, including draw calls and incoming files. */
  all: FrameTimes;
}

/**
 * Measures the CPU time of moving over the fully revealed map, with every layer on, in a real browser. With
 * `followsTeams`, the game runs meanwhile and the camera stays among the sect's teams.
 */
export function benchMap(saveText: string | null, followsTeams = false): Promise<void> {
  return withBenchPage(async (page, session) => {
    await openMap(page, saveText);
    const rows: MapBenchRow[] = [];
    if (followsTeams) await page.evaluate(() => window.mapBench.followTeams());
    for (const journey of followsTeams ? TEAM_JOURNEYS : JOURNEYS) {
      const script = await travel(page, session, journey, 'script');
      rows.push({ journey, script, all: await travel(page, session, journey, 'all') });
    }
    printRows(rows);
    const teams = await page.evaluate(() => window.mapBench.countTeams());
    console.log(`At the end, ${teams.moving} teams were under way and ${teams.fighting} fighting.`);
    const withGarbage = await readMemory(page.context().browser()!);
    // How much of it is left depends on the moment: the browser collects the garbage of loading the game in idle time.
    await session.send('HeapProfiler.collectGarbage');
    const megabytes = await readMemory(page.context().browser()!);
    if (megabytes === null) return;
    console.log(
      `Memory of the page: ${megabytes} MB of ${MEMORY_LIMIT_MB}, and ${withGarbage} MB with its garbage.`,
    );
  });
}

async function openMap(page: Page, saveText: string | null): Promise<void> {
  await page.evaluate(async text => {
    window.__game.drawOnlySettled();
    await window.__game.useSave(text);
    await window.__game.openScene('WorldMapPreview');
    await window.__game.settle(4);
    // From here on, only the benchmark runs frames.
    globalThis.requestAnimationFrame = () => 0;
  }, saveText);
  await loadPageModule(page, 'mapPage');
  await page.evaluate(() => window.mapBench.showEverything());
}

async function travel(
  page: Page,
  session: CDPSession,
  journey: JourneyName,
  mode: Mode,
): Promise<FrameTimes> {
  const metric = mode === 'script' ? 'ScriptDuration' : 'TaskDuration';
  const readMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === metric)!.value * 1000;
  };
  await page.evaluate(
    ([name, isDrawing]) => {
      window.mapBench.setDrawing(isDrawing);
      window.mapBench.begin(name);
    },
    [journey, mode === 'all'] as const,
  );
  const times: number[] = [];
  for (let frame = 1; frame <= WARM_UP_FRAMES[mode] + FRAMES[mode]; frame++) {
    const before = await readMs();
    // The browser counts script time only for calls from the page's own event loop.
    const expression = `new Promise(end => setTimeout(() => end(mapBench.step('${journey}', ${frame}))))`;
    await session.send('Runtime.evaluate', { expression, awaitPromise: true });
    if (frame > WARM_UP_FRAMES[mode]) times.push((await readMs()) - before);
  }
  times.sort((a, b) => a - b);
  return { median: times[times.length >> 1]!, worst: times.at(-1)! };
}

function printRows(rows: readonly MapBenchRow[]): void {
  console.log('World map on a phone, all of it known and every sheet shown: milliseconds for a frame.');
  console.log(`The median of the script may be ${MEDIAN_LIMIT_MS}, the worst ${WORST_LIMIT_MS}.`);
  console.table(
    Object.fromEntries(
      rows.map(({ journey, script, all }) => [
        journey,
        {
          'script: median': formatMs(script.median, MEDIAN_LIMIT_MS),
          'script: worst': formatMs(script.worst, WORST_LIMIT_MS),
          'all work: median': all.median.toFixed(1),
          'all work: worst': all.worst.toFixed(1),
        },
      ]),
    ),
  );
}
