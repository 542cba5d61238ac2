import type { Browser, Page } from 'playwright-core';
import type { DebugApi } from '../../src/shell/debug/DebugApi';

declare const __game: DebugApi;

export interface Screen {
  /** A scene's name, `panel:` and a panel's name, `cell:` and a kind of cell, or `team:` or `enemy:` and part of a commission's title. */
  what: string;
  /** Texts or node names. One that ends with `?` is skipped when it isn't there. */
  taps: readonly string[];
  /** Seconds to let pass at the end. */
  wait?: number;
}

/** Screens of one game, which is loaded once; what a screen's taps change stays changed for the next. */
export interface ShotRequest {
  width: number;
  height: number;
  /** The text of a save; null starts a new game. */
  save: string | null;
  screens: readonly Screen[];
}

export interface ShotResult {
  /** The PNG in base64; null when the page failed before it could be captured. */
  picture: string | null;
  /** Console warnings, errors and look-over findings, in order. */
  messages: string[];
  /** Set by an exception, a scene that didn't open or a tap without a target. */
  failed: boolean;
}

const PAGE_TIMEOUT_MS = 30_000;

/** A browser page with its own storage, used for one request. */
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

  /** Starts a new game. The daemon calls this ahead of time, since most screenshots need one. */
  async startNewGame(): Promise<void> {
    await this.opened;
    this.hasNewGame = true;
    try {
      await this.page.evaluate(() => __game.useSave(null));
    } catch (error) {
      // Only a warning: scenes that need no game still work while the game logic is broken.
      this.messages.push(`warning: no new game: ${error instanceof Error ? error.message : error}`);
    }
  }

  /** Whether the request needs a game and brings no save. */
  async needsNewGame({ screens, save }: ShotRequest): Promise<boolean> {
    await this.opened;
    const scenes = screens.map(({ what }) => what);
    return !save && (await this.page.evaluate(names => names.some(__game.needsGame), scenes));
  }

  /** A page that has started a new game can't serve a request for another save, or for no game. */
  async suits(request: ShotRequest): Promise<boolean> {
    return !this.hasNewGame || this.needsNewGame(request);
  }

  async take(request: ShotRequest, report: (result: ShotResult) => void): Promise<void> {
    const prepared = this.prepare(request);
    for (const { what, taps, wait = 0 } of request.screens) {
      try {
        await prepared;
        await this.show(what);
        for (const tap of taps) await this.tap(tap);
        if (wait > 0) await this.settle(wait);
      } catch (error) {
        this.fail(`stopped: ${error instanceof Error ? error.message : error}`);
      }
      const picture = await this.capture().catch(() => null);
      report({ picture, messages: this.messages.splice(0), failed: this.failed });
      this.failed = false;
    }
  }

  async close(): Promise<void> {
    await this.page
      .context()
      .close()
      .catch(() => {});
  }

  private async prepare(request: ShotRequest): Promise<void> {
    await this.page.setViewportSize({ width: request.width, height: request.height });
    await this.opened;
    if (request.save) await this.page.evaluate(text => __game.useSave(text), request.save);
    else if (!this.hasNewGame && (await this.needsNewGame(request))) await this.startNewGame();
  }

  private async show(what: string): Promise<void> {
    const team = /^(team|enemy):(.*)/.exec(what);
    if (team) {
      await this.page.evaluate(([, side, title]) => __game.openTeam(title, side === 'enemy'), [...team]);
    } else if (what.startsWith('cell:')) {
      await this.page.evaluate(kind => __game.openCell(kind), what.slice('cell:'.length));
    } else if (what.startsWith('panel:')) {
      await this.page.evaluate(name => __game.openPanel(name), what.slice('panel:'.length));
    } else if (!(await this.page.evaluate(name => __game.openScene(name), what))) {
      this.fail(`the scene ${what} did not open`);
    }
    await this.settle();
  }

  private async tap(what: string): Promise<void> {
    const place = await this.page.evaluate(name => __game.locate(name), what.replace(/\?$/, ''));
    if (typeof place === 'string') {
      if (!what.endsWith('?')) this.fail(`tap: ${place}`);
      return;
    }
    await this.page.mouse.click(place.x, place.y);
    await this.settle();
  }

  private async settle(seconds = 0): Promise<void> {
    this.messages.push(...(await this.page.evaluate(time => __game.settle(time), seconds)));
    for (const finding of await this.page.evaluate(() => __game.lookOver())) {
      const message = `look-over: ${finding}`;
      if (!this.messages.includes(message)) this.messages.push(message);
    }
  }

  /** Takes a third of the time of `page.screenshot`, at the cost of larger files. */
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
