/*
 * Measures how much processor time the world map needs for a frame while it pans, zooms and flies.
 * A server and Chromium are started, `openMap` brings the page to the map and takes over its
 * frames, and `travel` then steps each journey twice, without and with drawing. The times come
 * from the browser's own counters over a DevTools session, not from a clock in the page. Run
 * directly, the module also prints the result as a table.
 */
import { readFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import type { Browser, CDPSession, Page } from 'playwright-core';
import { launchChromium, startServer } from '../../e2e/browser';
import type { DebugDoor } from '../../src/shell/DebugDoor';
import type { JourneyName, MapBench } from './mapPage';

/**
 * These globals exist in the page alone, so only callbacks passed to `evaluate` or
 * `waitForFunction` may use them.
 */
declare const window: { __game: DebugDoor; mapBench: MapBench };

/**
 * The limits only mark values in the printed report; going over one doesn't make the bench fail.
 */
const MEDIAN_LIMIT_MS = 3;
const WORST_LIMIT_MS = 12;
const MEMORY_LIMIT_MB = 400;
const WIDTH = 390;
const HEIGHT = 844;
/** A machine without a graphics card takes very long for a drawn frame. */
const FRAMES = { silent: 240, drawn: 36 };
const WARM_UP_FRAMES = { silent: 60, drawn: 12 };
const PATIENCE_MS = 180_000;
const JOURNEYS: readonly JourneyName[] = ['pan', 'zoom', 'flight'];

export interface MapBenchRow {
  journey: JourneyName;
  /** Milliseconds of work for a frame, drawing left out. */
  median: number;
  worst: number;
  /** The same with all drawing calls. */
  drawnMedian: number;
  drawnWorst: number;
}

export interface MapBenchResult {
  rows: MapBenchRow[];
  /** Of the page's own process; nothing where the system doesn't tell. */
  memoryMegabytes: number | null;
}

/** Moves the whole world, known and with every sheet shown, in a real browser, and measures the processor time of that. */
export async function benchMap(): Promise<MapBenchResult> {
  const [{ server, url }, browser] = await Promise.all([startServer(), launchChromium()]);
  try {
    const page = await browser.newPage({ viewport: { width: WIDTH, height: HEIGHT } });
    page.on('pageerror', error => console.error(error));
    page.setDefaultTimeout(PATIENCE_MS);
    // `commit` returns as soon as the page starts to arrive, which is why `openMap` first waits
    // for `__game`.
    await page.goto(`${url}?empty&debug`, { waitUntil: 'commit' });
    await openMap(page);
    const session = await page.context().newCDPSession(page);
    // Processor time of the page's own thread: what else the machine does meanwhile doesn't count.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const rows: MapBenchRow[] = [];
    for (const journey of JOURNEYS) {
      const silent = await travel(page, session, journey, 'silent');
      const drawn = await travel(page, session, journey, 'drawn');
      rows.push({ journey, ...silent, drawnMedian: drawn.median, drawnWorst: drawn.worst });
    }
    return { rows, memoryMegabytes: await readMemory(browser) };
  } finally {
    await browser.close();
    await server.close();
  }
}

async function openMap(page: Page): Promise<void> {
  await page.waitForFunction(() => '__game' in window);
  await page.evaluate(async () => {
    window.__game.drawOnlySettled();
    await window.__game.useSave(null);
    await window.__game.openScene('WorldMapPreview');
    await window.__game.settle(4);
    // From here on only the bench makes frames.
    globalThis.requestAnimationFrame = () => 0;
    // The browser asks the server for this path. Since it is a variable, TypeScript can't type the
    // import, hence the cast.
    const path = '/tools/bench/mapPage.ts';
    window.mapBench = ((await import(path)) as { mapBench: MapBench }).mapBench;
    window.mapBench.showEverything();
  });
}

async function travel(
  page: Page,
  session: CDPSession,
  journey: JourneyName,
  mode: 'silent' | 'drawn',
): Promise<{ median: number; worst: number }> {
  const readTaskMs = async () => {
    // `TaskDuration` is a running total in seconds, so a frame's cost is the difference between
    // two readings.
    const { metrics } = await session.send('Performance.getMetrics');
    // Script alone would leave out what follows a promise, such as a tile that has arrived.
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  // The callback runs in the page and can't see the variables here, so the journey and mode are
  // passed as arguments.
  await page.evaluate(
    ([name, isDrawing]) => {
      window.mapBench.setDrawing(isDrawing);
      window.mapBench.begin(name);
    },
    [journey, mode === 'drawn'] as const,
  );
  const times: number[] = [];
  // Frame numbers run on through the warm-up: a silent journey has steps 1 to 300, of which 61 to
  // 300 are timed.
  for (let frame = 1; frame <= WARM_UP_FRAMES[mode] + FRAMES[mode]; frame++) {
    const before = await readTaskMs();
    // The timer gives the step a task of its own. If the step returns a promise, `end` passes it
    // on, and `awaitPromise` waits for that too before the second reading.
    const expression = `new Promise(end => setTimeout(() => end(mapBench.step('${journey}', ${frame}))))`;
    await session.send('Runtime.evaluate', { expression, awaitPromise: true });
    if (frame > WARM_UP_FRAMES[mode]) times.push((await readTaskMs()) - before);
  }
  times.sort((a, b) => a - b);
  // With an even count this is the upper of the two middle values: index 120 of 240.
  return { median: times[times.length >> 1]!, worst: times.at(-1)! };
}

async function readMemory(browser: Browser): Promise<number | null> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const sizes = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => readOwnMemory(id));
  // One unreadable renderer makes the whole answer null, since the largest might be the one that
  // is missing.
  return sizes.some(size => size === null) ? null : Math.max(...(sizes as number[]));
}

function readOwnMemory(processId: number): number | null {
  try {
    // Linux gives the figure in kilobytes. Elsewhere the file doesn't exist, reading it throws,
    // and the answer is null.
    const kilobytes = /RssAnon:\s+(\d+)/.exec(readFileSync(`/proc/${processId}/status`, 'utf8'))?.[1];
    return kilobytes ? Math.round(Number(kilobytes) / 1024) : null;
  } catch {
    return null;
  }
}

export function printMapBench({ rows, memoryMegabytes }: MapBenchResult): void {
  // The exact value is compared, not the rounded one: 3.04 against a limit of 3 shows as "3.0
  // (!)".
  const cell = (value: number, limit: number) => `${value.toFixed(1)}${value > limit ? ' (!)' : ''}`;
  console.log('World map on a phone, all of it known and every sheet shown: milliseconds of work for a frame.');
  console.log(`The median may be ${MEDIAN_LIMIT_MS}, the worst ${WORST_LIMIT_MS}.`);
  console.table(
    Object.fromEntries(
      rows.map(({ journey, median, worst, drawnMedian, drawnWorst }) => [
        journey,
        {
          median: cell(median, MEDIAN_LIMIT_MS),
          worst: cell(worst, WORST_LIMIT_MS),
          'median with drawing calls': drawnMedian.toFixed(1),
          'worst with them': drawnWorst.toFixed(1),
        },
      ]),
    ),
  );
  if (memoryMegabytes !== null)
    console.log(`Memory of the page: ${memoryMegabytes} MB of ${MEMORY_LIMIT_MB}.`);
}

// True only when this module is the program that was started, so importing it doesn't launch a
// browser.
if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) printMapBench(await benchMap());
