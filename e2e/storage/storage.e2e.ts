/*
 * Tests the storage code against the real IndexedDB of a browser, including what pages do to each
 * other. Each test gets a new browser context with empty storage, and the pages it opens there
 * share that storage like windows of one browser. Functions given to `evaluate` run in the page,
 * where `storagePage` is a global; here it is only declared, for its type.
 */
import type { BrowserContext, Page } from 'playwright-core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { withBrowser } from '../withBrowser';
import type { storagePage as StoragePage } from './storagePage';

declare const storagePage: typeof StoragePage;

const served = withBrowser();
let context: BrowserContext;
let page: Page;

beforeEach(async () => {
  context = await served.browser.newContext();
  page = await openPage();
});
afterEach(() => context.close());

async function openPage(): Promise<Page> {
  const opened = await context.newPage();
  await opened.goto(`${served.url}e2e/storage/storage.html`);
  // The page's script sets this global itself, and a call to `evaluate` before that would fail.
  await opened.waitForFunction(() => 'storagePage' in window);
  return opened;
}

it('stores texts as every other store does', async () => {
  const names = await page.evaluate(() => storagePage.caseNames);
  expect(names.length).toBeGreaterThan(0);
  // The index goes in as an argument, because a function sent to the page cannot see variables of
  // the test.
  for (const index of names.keys()) await page.evaluate(i => storagePage.runCase(i), index);
});

it('keeps a game through a reload of the page', async () => {
  await page.evaluate(() => storagePage.saveLarge(7, 4_000_000));
  await page.reload();
  await page.waitForFunction(() => 'storagePage' in window);
  expect(await page.evaluate(() => storagePage.load())).toBe(7);
});

it('keeps a whole game that is written in the last moment of a page, for pages that were there before too', async () => {
  const other = await openPage();
  // Reading here makes this a page that has already used the storage when the last write comes.
  expect(await other.evaluate(() => storagePage.load())).toBeUndefined();
  await page.evaluate(() => storagePage.saveUntilLeft(2, 3_000_000));
  // Reload instead of close: a closing page gets only half a second, too little on a busy machine.
  await page.reload();
  // Polled, because the write begun on leaving may end after the reload has returned.
  await expect.poll(() => other.evaluate(() => storagePage.load())).toBe(2);
  await other.evaluate(() => storagePage.delete());
  // A page opened after the deletion must not bring the game back.
  expect(await (await openPage()).evaluate(() => storagePage.load())).toBeUndefined();
});

it('refuses the write of a window that has not seen the stored revision', async () => {
  await page.evaluate(() => storagePage.save(1));
  const idle = await openPage();
  await idle.evaluate(() => storagePage.load());
  await page.evaluate(() => storagePage.save(12));
  // `idle` has seen revision 1 while the store holds 12. Its write is refused although 2 is above
  // what it knew, and the load below shows that 12 was left untouched.
  await expect(idle.evaluate(() => storagePage.save(2))).rejects.toThrow('另一个窗口');
  expect(await idle.evaluate(() => storagePage.load())).toBe(12);
});

it('opens the database anew after another page has closed it', async () => {
  await page.evaluate(() => storagePage.save(1));
  const other = await openPage();
  // Rejects if another page keeps its connection open. So `page` has to let go of the database,
  // and its next save needs a new connection.
  await other.evaluate(() => storagePage.deleteDatabase());
  await page.evaluate(() => storagePage.save(2));
  expect(await page.evaluate(() => storagePage.load())).toBe(2);
});

it('frees the copies that earlier versions kept in a second database, and keeps the game', async () => {
  await page.evaluate(() => storagePage.save(3));
  await page.evaluate(() => storagePage.createObsoleteDatabase());
  const next = await openPage();
  expect(await next.evaluate(() => storagePage.load())).toBe(3);
  const listNames = () => next.evaluate(async () => (await indexedDB.databases()).map(({ name }) => name));
  // Polled, because loading the game does not promise that the second database is gone already.
  await expect.poll(listNames).toEqual(['vorelune2_save_db']);
});

it('reports a full disk as a failed save and keeps the game that was there', async () => {
  // Set before the first write, because the browser caches the available quota.
  const devtools = await context.newCDPSession(page);
  const { origin } = new URL(served.url);
  await devtools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1_000_000 });
  await page.evaluate(() => storagePage.save(1));
  // Four million random characters far exceed the quota of 1,000,000 bytes, whereas revision 1 was
  // saved with an empty filler and fits.
  await expect(page.evaluate(() => storagePage.saveLarge(2, 4_000_000))).rejects.toThrow(/quota/i);
  expect(await page.evaluate(() => storagePage.load())).toBe(1);
});

it('lets only one window play, and the next one as soon as the first is closed', async () => {
  const second = await openPage();
  expect(await page.evaluate(() => storagePage.claim())).toBe(true);
  expect(await second.evaluate(() => storagePage.isOpenElsewhere())).toBe(true);
  expect(await second.evaluate(() => storagePage.claim())).toBe(false);
  await page.close();
  expect(await second.evaluate(() => storagePage.claim())).toBe(true);
});

it('lets a window that begins to play wait until another one has tidied the saves, which none does during play', async () => {
  const second = await openPage();
  // Not awaited yet, because the upkeep lasts until `finishUpkeep` is called further down.
  const upkeep = page.evaluate(() => storagePage.runUpkeep());
  const isUnderWay = () => page.evaluate(() => storagePage.finishUpkeep !== null);
  await expect.poll(isUnderWay).toBe(true);
  expect(await second.evaluate(() => storagePage.isOpenElsewhere())).toBe(false);
  const claim = second.evaluate(() => storagePage.claim());
  // No answer within 500 milliseconds counts as waiting. The claim itself stays pending and is
  // awaited below, where it must succeed once the upkeep has ended.
  const first = await Promise.race([claim, page.waitForTimeout(500).then(() => 'waits')]);
  expect(first).toBe('waits');
  await page.evaluate(() => storagePage.finishUpkeep?.());
  expect([await upkeep, await claim]).toEqual([true, true]);
  // The second window plays by now, so the work is not run.
  expect(await page.evaluate(() => storagePage.runUpkeep())).toBe(false);
});
