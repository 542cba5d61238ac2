import { readFileSync } from 'node:fs';
import type { Browser, CDPSession, Page } from 'playwright-core';
import { launchChromium, startServer } from '../../../e2e/browser';

const PHONE = { width: 390, height: 844 };
const PATIENCE_MS = 180_000;

/** Runs a benchmark on an empty debug page of a phone's size. */
export async function withBenchPage<Result>(
  run: (page: Page, session: CDPSession) => Promise<Result>,
): Promise<Result> {
  const [{ server, url }, browser] = await Promise.all([startServer(), launchChromium()]);
  try {
    const page = await browser.newPage({ viewport: PHONE });
    page.on('pageerror', error => console.error(error));
    page.setDefaultTimeout(PATIENCE_MS);
    await page.goto(`${url}?empty&debug`, { waitUntil: 'commit' });
    await page.waitForFunction(() => '__game' in window);
    const session = await page.context().newCDPSession(page);
    // CPU time of the main thread, so that other processes don't count.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    return await run(page, session);
  } finally {
    await browser.close();
    await server.close();
  }
}

/** Makes the exports of a module in `pages/` globals of the page. */
export async function loadPageModule(page: Page, name: string): Promise<void> {
  await page.evaluate(
    async path => void Object.assign(window, await import(path)),
    `/tools/bench/browser/pages/${name}.ts`,
  );
}

/** The milliseconds of main-thread work that an expression takes in the page. */
export async function measureWork(session: CDPSession, call: string): Promise<number> {
  const readTaskMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    // Script duration would omit promise callbacks, which do most of the work of opening a panel.
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  const before = await readTaskMs();
  const expression = `new Promise(end => setTimeout(() => end(${call})))`;
  const { exceptionDetails } = await session.send('Runtime.evaluate', { expression, awaitPromise: true });
  if (exceptionDetails) throw new Error(`${call} failed: ${exceptionDetails.exception?.description}`);
  return (await readTaskMs()) - before;
}

/** Software rendering is slower than a benchmark, and a later frame would be charged for waiting on it. */
export function finishDrawing(page: Page): Promise<void> {
  return page.evaluate(() => {
    const gl = document.querySelector('canvas')!.getContext('webgl2')!;
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
  });
}

/** Megabytes that the page's process holds for itself; null where the system doesn't report it. */
export async function readMemory(browser: Browser): Promise<number | null> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const sizes = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => readOwnMemory(id));
  return sizes.some(size => size === null) ? null : Math.max(...(sizes as number[]));
}

function readOwnMemory(processId: number): number | null {
  try {
    const kilobytes = /RssAnon:\s+(\d+)/.exec(readFileSync(`/proc/${processId}/status`, 'utf8'))?.[1];
    return kilobytes ? Math.round(Number(kilobytes) / 1024) : null;
  } catch {
    return null;
  }
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1];
}

/** A figure for a table, marked when it is over its limit. */
export function formatMs(value: number, limit: number): string {
  return `${value.toFixed(1)}${value > limit ? ' (!)' : ''}`;
}
