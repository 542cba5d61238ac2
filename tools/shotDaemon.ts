import { createServer, type IncomingMessage } from 'node:http';
import { fileURLToPath } from 'node:url';
import type { Browser } from 'playwright-core';
import type { ViteDevServer } from 'vite';
import { launchChromium, startServer } from '../e2e/browser';
import { type ShotAnswer, type ShotOrder, ShotPage } from './ShotPage';

const DOOR_FILE = fileURLToPath(new URL('../src/shell/debug/DebugApi.ts', import.meta.url));
const IDLE_MINUTES = 5;
/** Without a graphics card each one keeps several cores busy. */
const SHOTS_AT_ONCE = 3;
/** While somebody is writing, a page opened ahead would be out of date before it is used. */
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

/** Takes pictures, and opens the page for the next one ahead. */
class Studio {
  private readonly browser = new SharedBrowser();
  private readonly pages = this.startPages();
  private spare: Promise<ShotPage> | null = null;
  private sourcesChangedAt = 0;

  async take(order: ShotOrder): Promise<ShotAnswer> {
    const page = await this.choosePage(order);
    try {
      return await page.take(order);
    } finally {
      void page.close();
    }
  }

  /** The same kind of picture is likely to be asked for again. */
  prepare(order: ShotOrder): void {
    if (this.spare || Date.now() - this.sourcesChangedAt < QUIET_SOURCES_MS) return;
    const open = async () => {
      const page = await this.openPage();
      if (await page.needsNewGame(order)) await page.foundGame();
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

  private async choosePage(order: ShotOrder): Promise<ShotPage> {
    const spare = await this.takeSpare();
    if (spare && (await spare.suits(order).catch(() => false))) return spare;
    await spare?.close();
    return this.openPage();
  }

  private async takeSpare(): Promise<ShotPage | null> {
    const { spare } = this;
    this.spare = null;
    return (await spare?.catch(() => null)) ?? null;
  }

  private async openPage(): Promise<ShotPage> {
    const { server, url } = await this.pages;
    // It lists the panels by a pattern: read anew, it finds those that were written since the server started.
    for (const module of server.moduleGraph.getModulesByFile(DOOR_FILE) ?? []) {
      server.moduleGraph.invalidateModule(module);
    }
    return ShotPage.create(await this.browser.get(), url);
  }
}

/** Lets so many run side by side; the others wait for their turn. */
function makeGate(places: number): <T>(work: () => Promise<T>) => Promise<T> {
  const waiting: (() => void)[] = [];
  let free = places;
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

async function readOrder(request: IncomingMessage): Promise<ShotOrder> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part as Buffer);
  return JSON.parse(Buffer.concat(parts).toString()) as ShotOrder;
}

/** Keeps the page's server and a browser warm between shots; ends by itself when nobody has asked for a while. */
export function serveShots(version: string, port: number): void {
  const passGate = makeGate(SHOTS_AT_ONCE);
  let studio: Studio | undefined;
  let running = 0;
  let isEnding = false;
  let idle: ReturnType<typeof setTimeout> | undefined;

  const end = async () => {
    await studio?.close();
    process.exit();
  };
  const rest = () => {
    clearTimeout(idle);
    if (running > 0) return;
    if (isEnding) void end();
    else idle = setTimeout(end, IDLE_MINUTES * 60_000);
  };

  const answerer = createServer(async (request, response) => {
    if (request.url === '/version') {
      response.end(version);
      return;
    }
    if (request.url === '/end') {
      // The port is free at once, for the one that takes over.
      answerer.close();
      isEnding = true;
      response.setHeader('Connection', 'close').end();
      rest();
      return;
    }
    running++;
    try {
      const order = await readOrder(request);
      studio ??= new Studio();
      const camera = studio;
      response.end(JSON.stringify(await passGate(() => camera.take(order))));
      if (running === 1 && !isEnding) camera.prepare(order);
    } catch (error) {
      const answer: ShotAnswer = { picture: null, messages: [String(error)], failed: true };
      response.end(JSON.stringify(answer));
    } finally {
      running--;
      rest();
    }
  });
  // Another one was quicker: it serves the caller of this one too.
  answerer.on('error', () => process.exit());
  answerer.listen(port, '127.0.0.1', rest);
}
