/*
 * Serves the built game and times how long its main menu takes to show a button, once in a page
 * without saves and once in a page whose slots were filled beforehand. The two pages take turns
 * for nine rounds, and the medians give the ratio. The saves have to be made before the first
 * timed round, since the second page waits for a caption of its own.
 */
import type { Page } from 'playwright-core';
import { launchChromium } from '../../../e2e/browser';
import { SLOT_NUMBERS } from '../../../src/core/save/files/SaveSlots';
import type { DebugApi } from '../../../src/shell/debug/DebugApi';
import { median } from './browserBench';
import { serveBuiltGame } from './serveBuiltGame';

declare const window: { __game?: DebugApi };

const ROUNDS = 9;
const PATIENCE_MS = 180_000;

/** Milliseconds from the start of the navigation until the button is on the screen. */
async function timeMenu(page: Page, url: string, caption: string): Promise<number> {
  await page.goto(`${url}?debug`, { waitUntil: 'commit' });
  // waitForFunction resolves with the first truthy value, here performance.now(), which counts
  // from the start of the navigation. Polling every 5 ms bounds how late the button is noticed.
  const shownAt = await page.waitForFunction(
    text => {
      window.__game?.drawOnlySettled();
      return window.__game?.texts().includes(text) && performance.now();
    },
    caption,
    { polling: 5 },
  );
  const milliseconds = Number(await shownAt.jsonValue());
  // Unloads the game, so that it doesn't run on while the other page is being timed.
  await page.goto('about:blank');
  return milliseconds;
}

/** The main menu with six saves against none, in turns, so that both meet the same noise. The limit is 1.3 times. */
export async function benchMenu(): Promise<{ noSavesMs: number; sixSavesMs: number; ratio: number }> {
  const [{ url, close }, browser] = await Promise.all([serveBuiltGame(), launchChromium()]);
  try {
    const options = { viewport: { width: 270, height: 600 } };
    // In Playwright, browser.newPage gives each page a context of its own, so storage filled in
    // one isn't seen by the other.
    const [empty, full] = [await browser.newPage(options), await browser.newPage(options)];
    for (const page of [empty, full]) page.setDefaultTimeout(PATIENCE_MS);
    await full.goto(`${url}?empty&debug`);
    await full.waitForFunction(() => window.__game);
    for (const slot of SLOT_NUMBERS)
      await full.evaluate(number => window.__game!.useSave(null, number), slot);
    await full.goto('about:blank');

    const none: number[] = [];
    const six: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      none.push(await timeMenu(empty, url, '开始游戏'));
      six.push(await timeMenu(full, url, '继续游戏'));
    }
    return {
      noSavesMs: Math.round(median(none)),
      sixSavesMs: Math.round(median(six)),
      ratio: median(six) / median(none),
    };
  } finally {
    // Runs after a failed round too, so neither the browser nor the server outlives the benchmark.
    await browser.close();
    close();
  }
}
