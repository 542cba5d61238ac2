import type { CDPSession, Page } from 'playwright-core';
import type { PanelId } from '../../../src/hud/panels/PanelTable';
import type { DebugApi } from '../../../src/shell/debug/DebugApi';
import { finishDrawing, formatMs, loadPageModule, measureWork, median, withBenchPage } from './browserBench';
import type { PanelsBench } from './pages/panelsPage';

declare const window: { __game: DebugApi; panelsBench: PanelsBench };

export const OPEN_LIMIT_MS = 100;
export const FRAME_LIMIT_MS = 16;
const ROUNDS = 7;
const FRAMES = 150;

interface PanelsBenchRow {
  panel: PanelId;
  /** Milliseconds of work until the panel is on screen, with its pictures already loaded. */
  open: number;
  /** The script time of the first opening, when the panel's code has never run. */
  firstBuild: number;
  /** The frame after that, which rasterises new characters and uploads new pictures. */
  firstFrame: number;
  /** Milliseconds of work to build it again and draw that frame, on its slowest tab. */
  rebuild: number;
  slowestTab: string;
  /** Milliseconds of work for one frame of a fast scroll through the whole list. */
  scroll: number;
  slowestScroll: number;
}

/** Opens, scrolls and rebuilds every panel in a real browser, with a full warehouse and library. */
export async function benchPanels(saveText: string): Promise<void> {
  const rows = await withBenchPage(async (page, session) => {
    await preparePanelsPage(page, saveText);
    const rows: PanelsBenchRow[] = [];
    const panels = await page.evaluate(() => window.panelsBench.listPanels());
    for (const panel of panels) rows.push(await measurePanel(page, session, panel));
    return rows;
  });
  printRows(rows);
}

export async function preparePanelsPage(page: Page, saveText: string): Promise<void> {
  await page.evaluate(async text => {
    window.__game.drawOnlySettled();
    await window.__game.useSave(text);
    // From here on, only the benchmark runs frames.
    globalThis.requestAnimationFrame = () => 0;
  }, saveText);
  await loadPageModule(page, 'panelsPage');
  await page.evaluate(() => window.panelsBench.fillCollections());
}

function measure(session: CDPSession, call: string): Promise<number> {
  return measureWork(session, `panelsBench.${call}`);
}

async function measurePanel(page: Page, session: CDPSession, panel: PanelId): Promise<PanelsBenchRow> {
  await measure(session, `loadCode('${panel}')`);
  await measure(session, 'close()');
  await finishDrawing(page);
  const firstBuild = await measure(session, `build('${panel}')`);
  const firstFrame = await measure(session, 'show()');
  await measure(session, 'loadPictures()');
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await measure(session, 'close()');
    await finishDrawing(page);
    openings.push(await measure(session, `open('${panel}')`));
  }
  const frames = [0];
  if (await page.evaluate(() => window.panelsBench.canScroll())) {
    for (let frame = 0; frame <= FRAMES; frame++)
      frames[frame] = await measure(session, `scroll(${frame}, ${FRAMES})`);
  }
  let slowest = { rebuild: await measureRebuild(page, session), slowestTab: '' };
  for (const tab of await page.evaluate(() => window.panelsBench.listTabs())) {
    await page.evaluate(name => window.panelsBench.chooseTab(name), tab);
    const rebuild = await measureRebuild(page, session);
    if (rebuild > slowest.rebuild) slowest = { rebuild, slowestTab: tab };
  }
  return {
    panel,
    open: median(openings),
    firstBuild,
    firstFrame,
    ...slowest,
    scroll: median(frames),
    slowestScroll: Math.max(...frames),
  };
}

async function measureRebuild(page: Page, session: CDPSession): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await finishDrawing(page);
    times.push(await measure(session, 'rebuild()'));
  }
  return median(times);
}

function printRows(rows: readonly PanelsBenchRow[]): void {
  console.log('Milliseconds of work, drawing calls included.');
  console.log(`Opening may take ${OPEN_LIMIT_MS}, a rebuild or a frame of scrolling ${FRAME_LIMIT_MS}.`);
  console.table(
    Object.fromEntries(
      rows.map(({ panel, open, firstBuild, firstFrame, rebuild, slowestTab, scroll, slowestScroll }) => [
        panel,
        {
          open: formatMs(open, OPEN_LIMIT_MS),
          'first: script': formatMs(firstBuild, OPEN_LIMIT_MS),
          'first: drawing': firstFrame.toFixed(1),
          rebuild: formatMs(rebuild, FRAME_LIMIT_MS),
          'on tab': slowestTab,
          scroll: formatMs(scroll, FRAME_LIMIT_MS),
          'slowest frame': formatMs(slowestScroll, FRAME_LIMIT_MS),
        },
      ]),
    ),
  );
}
