/*
 * Opens a page that times the same scenes with the engine and with the bare library, and prints
 * both beside their ratio. The measuring happens in the page, which leaves a promise of the rows
 * in window.bench; measure waits for it and closes the browser and the server. A ratio over its
 * limit is marked in the table and stops nothing.
 */
import { launchChromium, startServer } from '../../../e2e/browser';
import type { BenchRow } from './pages/enginePage';

declare const window: { bench: Promise<BenchRow[]> };

/** The engine may cost this many times as much as the bare drawing library. */
const BUILD_LIMIT = 1.3;
const DRAW_LIMIT = 1.15;
const PATIENCE_MS = 180_000;

async function measure(): Promise<BenchRow[]> {
  const [{ server, url }, browser] = await Promise.all([startServer(), launchChromium()]);
  try {
    const page = await browser.newPage();
    page.on('pageerror', error => console.error(error));
    page.setDefaultTimeout(PATIENCE_MS);
    await page.goto(`${url}tools/bench/browser/pages/engine.html`, { waitUntil: 'commit' });
    // The navigation resolves before the page's scripts have run, so the global may not exist yet.
    await page.waitForFunction(() => 'bench' in window);
    // Evaluating a promise waits for its result. The await here keeps the browser open until the
    // rows have arrived; without it, the finally block would start closing at once.
    return await page.evaluate(() => window.bench);
  } finally {
    await browser.close();
    await server.close();
  }
}

/** Builds and draws the same scenes with the engine and with the bare library, in a real browser. */
export async function benchEngine(): Promise<void> {
  const rows = await measure();
  console.log('Engine beside the bare drawing library: milliseconds, and how many times as long.');
  console.log(`Building may take ${BUILD_LIMIT} times as long, drawing ${DRAW_LIMIT} times.`);
  // The unrounded ratio is compared: 11.52 beside 10 with a limit of 1.15 prints 11.5 / 10.0 =
  // 1.15 (!).
  const cell = (ours: number, theirs: number, limit: number) =>
    `${ours.toFixed(1)} / ${theirs.toFixed(1)} = ${(ours / theirs).toFixed(2)}${ours / theirs > limit ? ' (!)' : ''}`;
  console.table(
    Object.fromEntries(
      rows.map(row => [
        row.scene,
        {
          build: cell(row.engineBuild, row.bareBuild, BUILD_LIMIT),
          draw: cell(row.engineDraw, row.bareDraw, DRAW_LIMIT),
          'whole frame': cell(row.engineFrame, row.bareFrame, DRAW_LIMIT),
        },
      ]),
    ),
  );
}
