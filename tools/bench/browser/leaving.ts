import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { serveBuiltGame } from './serveBuiltGame';
import { findFirefoxObstacle, startChromium, startFirefox, type Tab, type TabbedBrowser } from './tabs';

type Way = 'reload' | 'closed tab' | 'closed window';
type Tally = { left: number; lostMonths: number };

const START_TIMEOUT_MS = 120_000;

async function waitForGame(tab: Tab): Promise<void> {
  for (const until = Date.now() + START_TIMEOUT_MS; !(await tab.evaluate("'__game' in window")); ) {
    if (Date.now() > until) throw new Error('The game did not start.');
    await sleep(100);
  }
  await tab.evaluate('__game.drawOnlySettled()');
}

/** Plays, leaves while the clock runs, and comes back. Every third time an autosave was started just before. */
async function leaveRepeatedly(
  start: (profile: string) => Promise<TabbedBrowser>,
  url: string,
  ways: Partial<Record<Way, number>>,
): Promise<Record<string, Tally>> {
  const profile = mkdtempSync(join(tmpdir(), 'bench-leaving-'));
  const tallies: Record<string, Tally> = {};
  let browser = await start(profile);
  try {
    let tab = await browser.openTab(url);
    await waitForGame(tab);
    await tab.evaluate('__game.useSave(null)');
    await tab.evaluate('__game.resumeGame()');
    for (const [way, count] of Object.entries(ways)) {
      const tally = (tallies[way] = { left: 0, lostMonths: 0 });
      for (; tally.left < count; tally.left++) {
        const reached = Number(await tab.evaluate(`__game.playMonths(3, ${tally.left % 3 === 2})`));
        if (way === 'reload') {
          await tab.reload();
        } else {
          await (way === 'closed tab' ? tab.close() : browser.quit());
          if (way === 'closed window') browser = await start(profile);
          tab = await browser.openTab(url);
        }
        await waitForGame(tab);
        tally.lostMonths += Math.max(0, reached - Number(await tab.evaluate('__game.resumeGame()')));
      }
    }
    return tallies;
  } finally {
    await browser.quit();
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** Counts the months that are lost by leaving the page of a game of full size. There must be none. */
export async function benchLeaving(): Promise<void> {
  const { url, close } = await serveBuiltGame();
  const page = `${url}?empty&debug`;
  const report = (name: string, tallies: Record<string, Tally>) => {
    console.log(name);
    console.table(tallies);
    if (Object.values(tallies).some(tally => tally.lostMonths > 0)) process.exitCode = 1;
  };
  try {
    const ways = { reload: 20, 'closed tab': 15, 'closed window': 15 };
    report('Chromium', await leaveRepeatedly(startChromium, page, ways));
    const obstacle = findFirefoxObstacle();
    if (obstacle) console.log(`Firefox is skipped: ${obstacle}`);
    else report('Firefox', await leaveRepeatedly(startFirefox, page, { 'closed tab': 20 }));
  } finally {
    close();
  }
}
