import { createServer } from 'node:http';
import { fileURLToPath } from 'node:url';
import type { Browser, BrowserContext, Page } from 'playwright-core';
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
const IDLE_MINUTES = 15;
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

/** Keeps the page's server and a browser warm between shots; ends by itself when nobody has asked for a while. */
export async function serveShots(version: string, tellPort: (port: number) => void): Promise<void> {
  const { server: pages, url } = await startServer();
  let browser: Browser | null = null;
  const openContext = async (order: ShotOrder): Promise<BrowserContext> => {
    // It lists the panels by a pattern: read anew, it finds those that were written since the server started.
    for (const module of pages.moduleGraph.getModulesByFile(DOOR_FILE) ?? []) {
      pages.moduleGraph.invalidateModule(module);
    }
    if (!browser?.isConnected()) browser = await launchChromium();
    return browser.newContext({
      viewport: { width: order.width, height: order.height },
      deviceScaleFactor: 1,
    });
  };
  const end = async () => {
    await browser?.close().catch(() => {});
    await pages.close();
    process.exit(0);
  };
  let idle = setTimeout(end, IDLE_MINUTES * 60_000);

  const answerer = createServer(async (request, response) => {
    clearTimeout(idle);
    idle = setTimeout(end, IDLE_MINUTES * 60_000);
    if (request.url === '/version') {
      response.end(version);
      return;
    }
    if (request.url === '/end') {
      response.end();
      await end();
    }
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part as Buffer);
    const order = JSON.parse(Buffer.concat(parts).toString()) as ShotOrder;
    let answer: ShotAnswer;
    let context: BrowserContext | null = null;
    try {
      context = await openContext(order);
      answer = await new Shot(await context.newPage(), order).take(url);
    } catch (error) {
      answer = { picture: null, messages: [String(error)], failed: true };
    }
    response.end(JSON.stringify(answer));
    await context?.close().catch(() => {});
  });
  answerer.listen(0, '127.0.0.1', () => tellPort((answerer.address() as { port: number }).port));
}
