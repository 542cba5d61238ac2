import type { CDPSession, Page } from 'playwright-core';
import type { DebugApi } from '../../../src/shell/debug/DebugApi';
import { finishDrawing, formatMs, loadPageModule, measureWork, median, withBenchPage } from './browserBench';
import type { FamilyTreeBench } from './pages/familyTreePage';

declare const window: { __game: DebugApi; familyTreeBench: FamilyTreeBench };

const FRAME_LIMIT_MS = 8;
/** The zoom at which a large tree opens, and one that shows several times as many cards. */
const ZOOMS = [0.65, 0.2];
const REPEATS = 3;

/** The milliseconds of work for each frame of one drag from end to end. */
async function drag(page: Page, session: CDPSession, zoom: number): Promise<number[]> {
  const frames = await page.evaluate(zoom => window.familyTreeBench.begin(zoom), zoom);
  const times: number[] = [];
  for (let frame = 1; frame <= frames; frame++) {
    await finishDrawing(page);
    times.push(await measureWork(session, `familyTreeBench.pan(${frame})`));
  }
  return times;
}

function summarise(times: readonly number[]) {
  return {
    median: formatMs(median(times), FRAME_LIMIT_MS),
    'slowest frame': formatMs(Math.max(...times), FRAME_LIMIT_MS),
    'frames over the limit': `${times.filter(time => time > FRAME_LIMIT_MS).length} of ${times.length}`,
  };
}

/** Pans the tree of a family of 60 in a real browser, and prints the work per frame. */
export async function benchFamilyTree(saveText: string): Promise<void> {
  const table: Record<string, object> = {};
  await withBenchPage(async (page, session) => {
    await page.evaluate(async text => {
      await window.__game.useSave(text);
      await window.__game.settle();
      // From here on, only the benchmark runs frames.
      globalThis.requestAnimationFrame = () => 0;
    }, saveText);
    await loadPageModule(page, 'familyTreePage');
    await page.evaluate(() => window.familyTreeBench.open());
    for (const zoom of ZOOMS) {
      const first = await drag(page, session, zoom);
      const repeats: number[][] = [];
      while (repeats.length < REPEATS) repeats.push(await drag(page, session, zoom));
      table[`${100 * zoom}%, first drag`] = summarise(first);
      table[`${100 * zoom}%, later drags`] = summarise(
        first.map((_, frame) => median(repeats.map(times => times[frame]))),
      );
    }
  });
  console.log(
    `A family of 60: milliseconds of work, drawing calls included. A frame may take ${FRAME_LIMIT_MS}.`,
  );
  console.log(
    `The first drag starts one second after the zoom is set. Later frames are medians of ${REPEATS} drags.`,
  );
  console.table(table);
}
