import type { DebugApi } from '../../../src/shell/debug/DebugApi';
import { formatMs, loadPageModule, withBenchPage } from './browserBench';
import type { AutosaveBench } from './pages/autosavePage';

declare const window: { __game: DebugApi; autosaveBench: AutosaveBench };

/** Three frames: a longer gap is seen as a jerk. */
const GAP_LIMIT_MS = 50;
const SAVES = 3;

/** Saves a game in a real browser while it runs at the top speed. All times are real time, so run it on a quiet machine. */
export function benchAutosave(saveText: string): Promise<void> {
  return withBenchPage(async page => {
    await page.evaluate(async text => {
      window.__game.drawOnlySettled();
      await window.__game.useSave(text);
    }, saveText);
    await loadPageModule(page, 'autosavePage');
    await page.evaluate(() => window.autosaveBench.warmUp());
    const table: Record<string, object> = {};
    for (let round = 0; round <= SAVES; round++) {
      const { seconds, longestGapMs, lostSeconds } = await page.evaluate(
        saves => window.autosaveBench.watch(saves),
        round > 0,
      );
      table[round > 0 ? `autosave ${round}` : 'no save'] = {
        'takes, s': seconds.toFixed(1),
        'longest frame, ms': formatMs(longestGapMs, GAP_LIMIT_MS),
        'calendar held, s': lostSeconds.toFixed(1),
      };
    }
    console.log(
      `A record of ${(saveText.length / 1e6).toFixed(0)} million characters. A frame may take ${GAP_LIMIT_MS} ms.`,
    );
    console.table(table);
  });
}
