import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { readSaveText } from '../../simulation/samples/sampleSaves';
import { serveBuiltGame } from './serveBuiltGame';
import { findFirefoxObstacle, startChromium, startFirefox, type Tab, type TabbedBrowser } from './tabs';

type Way = 'reload' | 'closed tab' | 'closed window';

const START_TIMEOUT_MS = 120_000;
/** At the top speed, that is less than two seconds. */
const MONTHS = 3;
/**
 * By then, a new game has been written a second time. Before that its changes take most of a megabyte, and a Chromium
 * that ends at the same time may drop so much.
 */
const MONTHS_UNTIL_SECOND_WRITE = 24;
/** No divisor of the number of games, so that each of them is left during an autosave, too. */
const EXITS_PER_AUTOSAVE = 3;

/** By slot. The new games are founded again each time, and so left in their first seconds. */
const GAMES = ['new', 'young', 'old', 'second new'] as const;
const isNew = (slot: number) => GAMES[slot - 1].endsWith('new');

/** A sample without the marks of the slot and the write that it came from, so that any slot accepts it. */
async function readSample(name: string): Promise<string> {
  const { slotId, persistenceChecksum, ...record } = JSON.parse(await readSaveText(name));
  return JSON.stringify(record);
}

async function waitForGame(tab: Tab): Promise<void> {
  for (const until = Date.now() + START_TIMEOUT_MS; !(await tab.evaluate("'__game' in window")); ) {
    if (Date.now() > until) throw new Error('The game did not start.');
    await sleep(100);
  }
  await tab.evaluate('__game.drawOnlySettled()');
}

/**
 * Plays the games in turn, leaves each while the clock runs, and finds out how many months are missing when it is its
 * turn again. Returns the months lost by game and way.
 */
async function leaveRepeatedly(
  start: (profile: string) => Promise<TabbedBrowser>,
  url: string,
  ways: Partial<Record<Way, number>>,
): Promise<Record<string, Record<string, number>>> {
  const profile = mkdtempSync(join(tmpdir(), 'bench-leaving-'));
  const lost: Record<string, Record<string, number>> = {};
  const left = new Map<number, { way: Way; month: number }>();
  let browser = await start(profile);
  try {
    let tab = await browser.openTab(url);
    await waitForGame(tab);
    const resume = async (slot: number) => {
      const month = Number(await tab.evaluate(`__game.resumeGame(${slot})`));
      const last = left.get(slot);
      if (last) lost[last.way][GAMES[slot - 1]] += Math.max(0, last.month - month);
      left.delete(slot);
    };
    const found = (slot: number, text: string | null) =>
      tab.evaluate(`__game.useSave(${JSON.stringify(text)}, ${slot})`);
    for (const [index, game] of GAMES.entries())
      if (!isNew(index + 1)) await found(index + 1, await readSample(game));

    let exits = 0;
    for (const way of Object.entries(ways).flatMap(([name, count]) => Array<Way>(count).fill(name as Way))) {
      lost[way] ??= { exits: 0, ...Object.fromEntries(GAMES.map(game => [game, 0])) };
      lost[way].exits++;
      const slot = (exits % GAMES.length) + 1;
      if (left.has(slot)) await resume(slot);
      if (isNew(slot)) await found(slot, null);
      await resume(slot);
      const startsAutosave = exits % EXITS_PER_AUTOSAVE === EXITS_PER_AUTOSAVE - 1;
      const months = isNew(slot) && way === 'closed window' ? MONTHS_UNTIL_SECOND_WRITE : MONTHS;
      const month = Number(await tab.evaluate(`__game.playMonths(${months}, ${startsAutosave})`));
      left.set(slot, { way, month });
      exits++;
      if (way === 'reload') {
        await tab.reload();
      } else {
        await (way === 'closed tab' ? tab.close() : browser.quit());
        if (way === 'closed window') browser = await start(profile);
        tab = await browser.openTab(url);
      }
      await waitForGame(tab);
    }
    for (const slot of [...left.keys()]) await resume(slot);
    return lost;
  } finally {
    await browser.quit();
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** Counts the months that are lost by leaving the page, with several games in the slots. There must be none. */
export async function benchLeaving(): Promise<void> {
  const { url, close } = await serveBuiltGame();
  const page = `${url}?empty&debug`;
  const report = (name: string, lost: Record<string, Record<string, number>>) => {
    console.log(`${name}: months lost`);
    console.table(lost);
    if (Object.values(lost).some(months => GAMES.some(game => months[game] > 0))) process.exitCode = 1;
  };
  try {
    const ways = { reload: 20, 'closed tab': 20, 'closed window': 20 };
    report('Chromium', await leaveRepeatedly(startChromium, page, ways));
    const obstacle = findFirefoxObstacle();
    if (obstacle) console.log(`Firefox is skipped: ${obstacle}`);
    else report('Firefox', await leaveRepeatedly(startFirefox, page, { 'closed tab': 20 }));
  } finally {
    close();
  }
}
