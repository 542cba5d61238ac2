import { createServer, type IncomingMessage } from 'node:http';
import { fileURLToPath } from 'node:url';
import type { Browser, Page } from 'playwright-core';
import { launchChromium, startServer } from '../e2e/browser';
import type { DebugDoor } from '../src/shell/DebugDoor';

declare const __game: DebugDoor;

export interface ShotOrder {
  /** A scene's name, or `panel:` and a panel's name. */
  what: string;
  width: number;
  height: number;
  /** The text of a save; none begins a new game. */
  save: string | null;
  taps: string[];
  wait: number;
}

export interface ShotAnswer {
  /** The PNG in base64; none when the page never got that far. */
  picture: string | null;
  /** What the page complained about, in order. */
  messages: string[];
  /** An exception, a scene that didn't open, a tap that met nothing. */
  failed: boolean;
}

const DOOR_FILE = fileURLToPath(new URL('../src/shell/DebugDoor.ts', import.meta.url));
const IDLE_MINUTES = 5;
/** Without a graphics card each one keeps several cores busy. */
const SHOTS_AT_ONCE = 3;
const PAGE_TIMEOUT_MS = 30_000;

class Shot {
  readonly messages: string[] = [];
  failed = false;
  private readonly broken: Promise<never>;

  constructor(
    private readonly page: Page,
    private readonly order: ShotOrder,
  ) {
    page.setDefaultTimeout(PAGE_TIMEOUT_MS);
    page.on('console', message => {
      const type = message.type();
      if (type === 'error' || type === 'warning') this.messages.push(`${type}: ${message.text()}`);
    });
    this.broken = new Promise((_, reject) => {
      page.on('pageerror', error => {
        this.fail(`exception: ${error.stack || error.message}`);
        reject(new Error('the page broke while it loaded'));
      });
    });
    this.broken.catch(() => {});
  }

  async take(url: string): Promise<ShotAnswer> {
    const { page, order } = this;
    try {
      await page.goto(`${url}?empty`);
      await Promise.race([page.waitForFunction(() => '__game' in window), this.broken]);
      await this.open();
      for (const tap of order.taps) await this.tap(tap);
      if (order.wait > 0) await this.settle(order.wait);
    } catch (error) {
      this.fail(`stopped: ${error instanceof Error ? error.message : error}`);
    }
    const picture = await this.capture().catch(() => null);
    return { picture, messages: this.messages, failed: this.failed };
  }

  /** Larger files than the usual way makes, in a third of the time. */
  private async capture(): Promise<string> {
    const session = await this.page.context().newCDPSession(this.page);
    const { data } = await session.send('Page.captureScreenshot', { format: 'png', optimizeForSpeed: true });
    return data;
  }

  private async open(): Promise<void> {
    const { what, save } = this.order;
    try {
      await this.page.evaluate(
        async ([scene, text]) => {
          __game.drawOnlySettled();
          if (text || __game.needsGame(scene)) await __game.useSave(text);
        },
        [what, save] as const,
      );
    } catch (error) {
      // Scenes that need no game can be looked at while the game's own code is broken.
      if (save) throw error;
      this.messages.push(`warning: no new game: ${error instanceof Error ? error.message : error}`);
    }
    if (what.startsWith('panel:')) {
      await this.page.evaluate(name => __game.openPanel(name), what.slice('panel:'.length));
    } else if (!(await this.page.evaluate(name => __game.openScene(name), what))) {
      this.fail(`the scene ${what} did not open`);
    }
    await this.settle();
  }

  private async tap(what: string): Promise<void> {
    const place = await this.page.evaluate(name => __game.locate(name), what);
    if (typeof place === 'string') {
      this.fail(`tap: ${place}`);
      return;
    }
    await this.page.mouse.click(place.x, place.y);
    await this.settle();
  }

  private async settle(seconds = 0): Promise<void> {
    this.messages.push(...(await this.page.evaluate(time => __game.settle(time), seconds)));
  }

  private fail(message: string): void {
    this.failed = true;
    this.messages.push(message);
  }
}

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

/**
 * Keeps the page's server and a browser warm between shots; ends by itself when nobody has asked for a while. Between
 * shots no page is open, so that nothing is drawn.
 */
export async function serveShots(version: string, port: number): Promise<void> {
  const browser = new SharedBrowser();
  const passGate = makeGate(SHOTS_AT_ONCE);
  let pages: ReturnType<typeof startServer> | undefined;
  let running = 0;
  let isEnding = false;
  let idle: ReturnType<typeof setTimeout> | undefined;

  const take = async (order: ShotOrder): Promise<ShotAnswer> => {
    pages ??= startServer();
    const { server, url } = await pages;
    // It lists the panels by a pattern: read anew, it finds those that were written since the server started.
    for (const module of server.moduleGraph.getModulesByFile(DOOR_FILE) ?? []) {
      server.moduleGraph.invalidateModule(module);
    }
    const context = await (await browser.get()).newContext({
      viewport: { width: order.width, height: order.height },
      deviceScaleFactor: 1,
    });
    try {
      return await new Shot(await context.newPage(), order).take(url);
    } finally {
      await context.close().catch(() => {});
    }
  };

  const end = async () => {
    await browser.close().catch(() => {});
    await (await pages)?.server.close();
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
      response.end(JSON.stringify(await passGate(() => take(order))));
    } catch (error) {
      const answer: ShotAnswer = { picture: null, messages: [String(error)], failed: true };
      response.end(JSON.stringify(answer));
    } finally {
      running--;
      rest();
    }
  });
  answerer.on('error', () => {
    // Another one was quicker: it serves the caller of this one too.
    process.exit();
  });
  answerer.listen(port, '127.0.0.1', rest);
}
