import { createServer, type IncomingMessage } from 'node:http';
import type { Browser } from 'playwright-core';
import type { ViteDevServer } from 'vite';
import { launchChromium, startServer } from '../../e2e/browser';
import { ShotPage, type ShotRequest, type ShotResult } from './ShotPage';

const IDLE_MINUTES = 5;
/** Without a GPU each shot keeps several cores busy. */
const SHOTS_AT_ONCE = 3;
/** No spare page is opened this soon after a source change: it would probably be outdated before its use. */
const QUIET_SOURCES_MS = 8000;

/** One browser for all shots, started by the first one that needs it. */
class SharedBrowser {
  private starting: Promise<Browser> | null = null;

  get(): Promise<Browser> {
    if (!this.starting) {
      const starting = launchChromium();
      this.starting = starting;
      const forget = () => {
        if (this.starting === starting) this.starting = null;
      };
      starting.then(browser => browser.on('disconnected', forget), forget);
    }
    return this.starting;
  }

  async close(): Promise<void> {
    await (await this.starting?.catch(() => null))?.close();
  }
}

/** Takes screenshots and keeps a spare page open for the next one. */
class PagePool {
  private readonly browser = new SharedBrowser();
  private readonly pages = this.startPages();
  private spare: Promise<ShotPage> | null = null;
  private sourcesChangedAt = 0;

  async take(shot: ShotRequest, report: (result: ShotResult) => void): Promise<void> {
    const page = await this.choosePage(shot);
    try {
      await page.take(shot, report);
    } finally {
      void page.close();
    }
  }

  /** Opens a spare page for a request like this one, since the next is likely to be similar. */
  prepare(shot: ShotRequest): void {
    if (this.spare || Date.now() - this.sourcesChangedAt < QUIET_SOURCES_MS) return;
    const open = async () => {
      const page = await this.openPage();
      if (await page.needsNewGame(shot)) await page.startNewGame();
      return page;
    };
    this.spare = open();
    this.spare.catch(() => this.dropSpare());
  }

  async close(): Promise<void> {
    await this.browser.close().catch(() => {});
    await (await this.pages).server.close();
  }

  private async startPages(): Promise<{ server: ViteDevServer; url: string }> {
    const pages = await startServer();
    pages.server.watcher.on('all', () => {
      this.sourcesChangedAt = Date.now();
      this.dropSpare();
    });
    return pages;
  }

  private dropSpare(): void {
    void this.spare?.then(
      page => page.close(),
      () => {},
    );
    this.spare = null;
  }

  private async choosePage(shot: ShotRequest): Promise<ShotPage> {
    const spare = await this.takeSpare();
    if (spare && (await spare.suits(shot).catch(() => false))) return spare;
    await spare?.close();
    return this.openPage();
  }

  private async takeSpare(): Promise<ShotPage | null> {
    const { spare } = this;
    this.spare = null;
    return (await spare?.catch(() => null)) ?? null;
  }

  private async openPage(): Promise<ShotPage> {
    const { url } = await this.pages;
    return ShotPage.create(await this.browser.get(), url);
  }
}

/** A semaphore: at most `limit` jobs run at once, and the others queue. */
function limitConcurrency(limit: number): <T>(work: () => Promise<T>) => Promise<T> {
  const waiting: (() => void)[] = [];
  let free = limit;
  return async work => {
    if (free > 0) free--;
    else await new Promise<void>(enter => waiting.push(enter));
    try {
      return await work();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free++;
    }
  };
}

async function readShotRequest(request: IncomingMessage): Promise<ShotRequest> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part as Buffer);
  return JSON.parse(Buffer.concat(parts).toString()) as ShotRequest;
}

/** Keeps the dev server and a browser running between shots, and exits after `IDLE_MINUTES` without a request. */
export function serveShots(version: string, port: number): void {
  const runLimited = limitConcurrency(SHOTS_AT_ONCE);
  let pool: PagePool | undefined;
  let running = 0;
  let isEnding = false;
  let idle: ReturnType<typeof setTimeout> | undefined;

  const end = async () => {
    await pool?.close();
    process.exit();
  };
  const scheduleExit = () => {
    clearTimeout(idle);
    if (running > 0) return;
    if (isEnding) void end();
    else idle = setTimeout(end, IDLE_MINUTES * 60_000);
  };

  const httpServer = createServer(async (request, response) => {
    if (request.url === '/version') {
      response.end(version);
      return;
    }
    if (request.url === '/end') {
      // Frees the port at once for the daemon that takes over.
      httpServer.close();
      isEnding = true;
      response.setHeader('Connection', 'close').end();
      scheduleExit();
      return;
    }
    running++;
    // One line for each screen, as soon as it is taken.
    const report = (result: ShotResult) => response.write(`${JSON.stringify(result)}\n`);
    try {
      const shot = await readShotRequest(request);
      pool ??= new PagePool();
      const current = pool;
      await runLimited(() => current.take(shot, report));
      if (running === 1 && !isEnding) current.prepare(shot);
    } catch (error) {
      report({ picture: null, messages: [String(error)], failed: true });
    } finally {
      response.end();
      running--;
      scheduleExit();
    }
  });
  // Another daemon bound the port first and will serve this caller too.
  httpServer.on('error', () => process.exit());
  httpServer.listen(port, '127.0.0.1', scheduleExit);
}
