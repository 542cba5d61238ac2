import type { Browser, Page } from 'playwright-core';
import type { DebugApi } from '../src/shell/debug/DebugApi';

declare const __game: DebugApi;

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

const PAGE_TIMEOUT_MS = 30_000;

/** One page of the game for one picture, with storage of its own. */
export class ShotPage {
  private readonly messages: string[] = [];
  private failed = false;
  private hasNewGame = false;
  private readonly broken: Promise<never>;
  private readonly opened: Promise<void>;

  private constructor(
    private readonly page: Page,
    url: string,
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
    this.opened = this.open(url);
    this.opened.catch(() => {});
  }

  static async create(browser: Browser, url: string): Promise<ShotPage> {
    const context = await browser.newContext({ deviceScaleFactor: 1 });
    return new ShotPage(await context.newPage(), url);
  }

  private async open(url: string): Promise<void> {
    await this.page.goto(`${url}?empty`);
    await Promise.race([this.page.waitForFunction(() => '__game' in window), this.broken]);
    await this.page.evaluate(() => __game.drawOnlySettled());
  }

  /** Founds the game that most pictures are taken of before anybody asks for one. */
  async foundGame(): Promise<void> {
    await this.opened;
    this.hasNewGame = true;
    try {
      await this.page.evaluate(() => __game.useSave(null));
    } catch (error) {
      // Scenes that need no game can be looked at while the game's own code is broken.
      this.messages.push(`warning: no new game: ${error instanceof Error ? error.message : error}`);
    }
  }

  /** Whether the picture needs a game that this page doesn't have yet. */
  async needsNewGame({ what, save }: ShotOrder): Promise<boolean> {
    await this.opened;
    return !save && (await this.page.evaluate(scene => __game.needsGame(scene), what));
  }

  /** A page that has a game already can't show what the game looks like without one, or with another. */
  async suits(order: ShotOrder): Promise<boolean> {
    return !this.hasNewGame || this.needsNewGame(order);
  }

  async take(order: ShotOrder): Promise<ShotAnswer> {
    try {
      await this.page.setViewportSize({ width: order.width, height: order.height });
      await this.opened;
      if (order.save) await this.page.evaluate(text => __game.useSave(text), order.save);
      else if (!this.hasNewGame && (await this.needsNewGame(order))) await this.foundGame();
      await this.show(order.what);
      for (const tap of order.taps) await this.tap(tap);
      if (order.wait > 0) await this.settle(order.wait);
    } catch (error) {
      this.fail(`stopped: ${error instanceof Error ? error.message : error}`);
    }
    const picture = await this.capture().catch(() => null);
    return { picture, messages: this.messages, failed: this.failed };
  }

  async close(): Promise<void> {
    await this.page
      .context()
      .close()
      .catch(() => {});
  }

  private async show(what: string): Promise<void> {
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

  /** Larger files than the usual way makes, in a third of the time. */
  private async capture(): Promise<string> {
    const session = await this.page.context().newCDPSession(this.page);
    const { data } = await session.send('Page.captureScreenshot', { format: 'png', optimizeForSpeed: true });
    return data;
  }

  private fail(message: string): void {
    this.failed = true;
    this.messages.push(message);
  }
}
