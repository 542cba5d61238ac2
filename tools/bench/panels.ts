import type { CDPSession, Page } from 'playwright-core';
import { launchChromium, startServer } from '../../e2e/browser';
import type { PanelId } from '../../src/hud/panels/PanelTable';
import type { DebugApi } from '../../src/shell/debug/DebugApi';
import type { PanelsBench } from './panelsPage';

declare const window: { __game: DebugApi; panelsBench: PanelsBench };

const OPEN_LIMIT_MS = 100;
const FRAME_LIMIT_MS = 16;
const ROUNDS = 7;
const FRAMES = 150;
const PATIENCE_MS = 180_000;

export interface PanelsBenchRow {
  panel: PanelId;
  /** Milliseconds of work until the panel is on screen, with its pictures already loaded. */
  open: number;
  /** Milliseconds of work to build it again and draw that frame. */
  rebuild: number;
  /** Milliseconds of work for one frame of a fast scroll through the whole list. */
  scroll: number;
  slowestScroll: number;
}

/** Opens, scrolls and rebuilds every panel in a real browser, with a full warehouse and library. */
export async function benchPanels(saveText: string): Promise<PanelsBenchRow[]> {
  const [{ server, url }, browser] = await Promise.all([startServer(), launchChromium()]);
  try {
    const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
    page.on('pageerror', error => console.error(error));
    page.setDefaultTimeout(PATIENCE_MS);
    await page.goto(`${url}?empty&debug`, { waitUntil: 'commit' });
    await prepare(page, saveText);
    const session = await page.context().newCDPSession(page);
    // CPU time of the main thread, so that other processes don't count.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const rows: PanelsBenchRow[] = [];
    const panels = await page.evaluate(() => window.panelsBench.listPanels());
    for (const panel of panels) rows.push(await measurePanel(session, panel));
    return rows;
  } finally {
    await browser.close();
    await server.close();
  }
}

async function prepare(page: Page, saveText: string): Promise<void> {
  await page.waitForFunction(() => '__game' in window);
  await page.evaluate(async text => {
    window.__game.drawOnlySettled();
    await window.__game.useSave(text);
    // From here on, only the benchmark runs frames.
    globalThis.requestAnimationFrame = () => 0;
    const path = '/tools/bench/panelsPage.ts';
    window.panelsBench = ((await import(path)) as { panelsBench: PanelsBench }).panelsBench;
    window.panelsBench.fillCollections();
  }, saveText);
}

async function measure(session: CDPSession, call: string): Promise<number> {
  const readTaskMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    // Script duration would omit promise callbacks, which do most of the work of opening a panel.
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  const before = await readTaskMs();
  const expression = `new Promise(end => setTimeout(() => end(panelsBench.${call})))`;
  await session.send('Runtime.evaluate', { expression, awaitPromise: true });
  return (await readTaskMs()) - before;
}

async function measurePanel(session: CDPSession, panel: PanelId): Promise<PanelsBenchRow> {
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    openings.push(await measure(session, `open('${panel}')`));
    if (round === 0) await measure(session, 'loadPictures()');
    if (round < ROUNDS - 1) await measure(session, 'close()');
  }
  const frames: number[] = [];
  for (let frame = 0; frame <= FRAMES; frame++) frames.push(await scroll(session, frame));
  const rebuilds: number[] = [];
  for (let round = 0; round < ROUNDS; round++) rebuilds.push(await measure(session, 'rebuild()'));
  await measure(session, 'close()');
  return {
    panel,
    open: median(openings.slice(1)),
    rebuild: median(rebuilds),
    scroll: median(frames),
    slowestScroll: Math.max(...frames),
  };
}

function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1];
}

function scroll(session: CDPSession, frame: number): Promise<number> {
  return measure(session, `scroll(${frame}, ${FRAMES})`);
}

export function printPanelsBench(rows: readonly PanelsBenchRow[]): void {
  const cell = (value: number, limit: number) => `${value.toFixed(1)}${value > limit ? ' (!)' : ''}`;
  console.log('Milliseconds of work, drawing calls included.');
  console.log(`Opening may take ${OPEN_LIMIT_MS}, a rebuild or a frame of scrolling ${FRAME_LIMIT_MS}.`);
  console.table(
    Object.fromEntries(
      rows.map(({ panel, open, rebuild, scroll, slowestScroll }) => [
        panel,
        {
          open: cell(open, OPEN_LIMIT_MS),
          rebuild: cell(rebuild, FRAME_LIMIT_MS),
          scroll: cell(scroll, FRAME_LIMIT_MS),
          'slowest frame': cell(slowestScroll, FRAME_LIMIT_MS),
        },
      ]),
    ),
  );
}
