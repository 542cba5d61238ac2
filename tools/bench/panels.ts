/*
 * Measures what each panel costs to open, scroll and rebuild. `preparePanelsPage` loads the save
 * and puts `panelsBench` into the page; after that every action is sent there as a line of script
 * and timed by `measureWork`. The panels share one page and take turns, so each must be closed
 * before the next one opens.
 */
import type { CDPSession, Page } from 'playwright-core';
import type { PanelId } from '../../src/hud/panels/PanelTable';
import type { DebugApi } from '../../src/shell/debug/DebugApi';
import { formatMs, measureWork, median, withBenchPage } from './browserBench';
import type { PanelsBench } from './panelsPage';

declare const window: { __game: DebugApi; panelsBench: PanelsBench };

export const OPEN_LIMIT_MS = 100;
export const FRAME_LIMIT_MS = 16;
const ROUNDS = 7;
const FRAMES = 150;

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
export function benchPanels(saveText: string): Promise<PanelsBenchRow[]> {
  return withBenchPage(async (page, session) => {
    await preparePanelsPage(page, saveText);
    const rows: PanelsBenchRow[] = [];
    const panels = await page.evaluate(() => window.panelsBench.listPanels());
    for (const panel of panels) rows.push(await measurePanel(session, panel));
    return rows;
  });
}

export async function preparePanelsPage(page: Page, saveText: string): Promise<void> {
  // The order matters: the save must be in use before the collections are filled, and the module
  // must be loaded before `panelsBench` can be called.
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

/**
 * The call is source text for the page, so arguments have to be written into it, with quotes
 * around strings.
 */
function measure(session: CDPSession, call: string): Promise<number> {
  return measureWork(session, `panelsBench.${call}`);
}

async function measurePanel(session: CDPSession, panel: PanelId): Promise<PanelsBenchRow> {
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    openings.push(await measure(session, `open('${panel}')`));
    // Pictures are loaded after the first opening, which is why that one is left out of the median
    // below.
    if (round === 0) await measure(session, 'loadPictures()');
    // The last round leaves the panel open, because scrolling and rebuilding need it.
    if (round < ROUNDS - 1) await measure(session, 'close()');
  }
  const frames: number[] = [];
  // Both ends are included, which makes 151 frames: the list is at the top at 0, at the bottom at
  // 75 and back at the top at 150.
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

function scroll(session: CDPSession, frame: number): Promise<number> {
  return measure(session, `scroll(${frame}, ${FRAMES})`);
}

export function printPanelsBench(rows: readonly PanelsBenchRow[]): void {
  console.log('Milliseconds of work, drawing calls included.');
  console.log(`Opening may take ${OPEN_LIMIT_MS}, a rebuild or a frame of scrolling ${FRAME_LIMIT_MS}.`);
  console.table(
    Object.fromEntries(
      rows.map(({ panel, open, rebuild, scroll, slowestScroll }) => [
        panel,
        {
          open: formatMs(open, OPEN_LIMIT_MS),
          rebuild: formatMs(rebuild, FRAME_LIMIT_MS),
          scroll: formatMs(scroll, FRAME_LIMIT_MS),
          'slowest frame': formatMs(slowestScroll, FRAME_LIMIT_MS),
        },
      ]),
    ),
  );
}
