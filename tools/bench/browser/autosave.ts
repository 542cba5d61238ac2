import type { DebugApi } from '../../../src/shell/debug/DebugApi';
import { formatMs, loadPageModule, readMemory, withBenchPage } from './browserBench';
import type { AutosaveBench } from './pages/autosavePage';

declare const window: { __game: DebugApi; autosaveBench: AutosaveBench };

const SAVES = 3;
/** How much slower than this machine the page runs; the second is a common phone. */
const SLOWDOWNS = [1, 4];
/** How much longer a frame may take during an autosave than without one. */
const DELAY_LIMIT_MS = 5;

/** Saves a game in a real browser while it runs at the top speed. All times are real time, so run it on a quiet machine. */
export function benchAutosave(saveText: string): Promise<void> {
  return withBenchPage(async (page, session) => {
    await page.evaluate(async text => {
      window.__game.drawOnlySettled();
      await window.__game.useSave(text);
    }, saveText);
    await loadPageModule(page, 'autosavePage');
    await page.evaluate(() => window.autosaveBench.warmUp());
    console.log(`A record of ${(saveText.length / 1e6).toFixed(0)} million characters.`);
    for (const rate of SLOWDOWNS) {
      await session.send('Emulation.setCPUThrottlingRate', { rate });
      const table: Record<string, object> = {};
      let frameLimitMs = Infinity;
      for (let round = 0; round <= SAVES; round++) {
        const { seconds, longestGapMs, lostSeconds } = await page.evaluate(
          saves => window.autosaveBench.watch(saves),
          round > 0,
        );
        if (round === 0) frameLimitMs = longestGapMs + DELAY_LIMIT_MS;
        table[round > 0 ? `autosave ${round}` : 'no save'] = {
          'takes, s': seconds.toFixed(1),
          'longest frame, ms': formatMs(longestGapMs, frameLimitMs),
          'calendar held, s': lostSeconds.toFixed(1),
          'memory with garbage, MB': await readMemory(page.context().browser()!),
        };
      }
      console.log(rate === 1 ? 'At full speed:' : `With a CPU ${rate} times as slow:`);
      console.table(table);
    }
  });
}
