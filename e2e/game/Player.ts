import type { Browser, Page } from 'playwright-core';
import type { DebugApi } from '../../src/shell/debug/DebugApi';

declare const __game: DebugApi;

/** A phone's shape, but small, because software rendering is slow. */
const WINDOW = { width: 270, height: 600 };
/** Generous, so that a busy machine makes a test slow instead of failing it. */
const TIMEOUT_MS = 150_000;
const POLL_INTERVAL_MS = 100;
const CLOSING_MS = 5000;
const TAP_PAUSE_MS = 1000;

/** The buttons that put off an envoy, a wandering cultivator and any other notice. */
const LATER_BUTTONS = ['LaterButton', '稍后处理', 'AcknowledgeButton'];

export const DATE = /^仙元\d+年\d+月$/;

/** Plays the game through the browser: reads the texts on screen and taps them. */
export class Player {
  /** Uncaught exceptions, console errors and failed requests of the page. */
  readonly problems: string[] = [];
  private hasTimePassed = false;

  private constructor(
    private readonly page: Page,
    private readonly url: string,
  ) {
    page.setDefaultTimeout(TIMEOUT_MS);
    page.on('pageerror', error => this.problems.push(String(error)));
    page.on('console', message => message.type() === 'error' && this.problems.push(message.text()));
    page.on(
      'response',
      reply => reply.status() >= 400 && this.problems.push(`${reply.status()} ${reply.url()}`),
    );
    page.on('requestfailed', request => {
      const reason = request.failure()?.errorText;
      // A reload aborts whatever is still on its way.
      if (reason !== 'net::ERR_ABORTED') this.problems.push(`${reason} ${request.url()}`);
    });
  }

  /** Creates a player with a fresh browser profile and no saves. */
  static async create(browser: Browser, url: string): Promise<Player> {
    const context = await browser.newContext({ viewport: WINDOW, hasTouch: true, isMobile: true });
    // A fixed random sequence, so that runs differ as little as possible.
    await context.addInitScript(() => {
      let state = 1;
      Math.random = () => {
        state = (state * 48271) % 2147483647;
        return state / 2147483647 / ('__isLucky' in window ? 10 : 1);
      };
    });
    return new Player(await context.newPage(), url);
  }

  /** Opens the game, or reloads it without waiting for running work. */
  async open(): Promise<void> {
    await this.page.goto(`${this.url}?debug`);
    await this.page.waitForFunction(() => '__game' in window);
    await this.page.evaluate(() => __game.drawOnlySettled());
  }

  /** Opens the page as a visitor does, without the debug API, until it has drawn and asks for nothing more. */
  async visit(): Promise<void> {
    await this.page.goto(this.url, { waitUntil: 'networkidle' });
    await this.page.locator('#game canvas').waitFor();
  }

  /** Stores a saved game in the first slot and reloads, so that the main menu offers to continue it. */
  async bringSave(text: string): Promise<void> {
    await this.page.evaluate(save => __game.useSave(save), text);
    await this.open();
  }

  /** Keeps every roll below one in ten until the page is reloaded. */
  async beLucky(): Promise<void> {
    await this.page.evaluate(() => Object.assign(window, { __isLucky: true }));
  }

  async leave(): Promise<void> {
    await this.page.context().close();
  }

  /** Taps each target in turn, once it is reachable and the previous tap has settled. */
  async tap(...targets: string[]): Promise<void> {
    for (const what of targets) {
      await this.touch(what);
      await this.page.evaluate(() => __game.settle());
    }
  }

  /** Taps without waiting for the screen to settle, which it never does while game time runs. */
  async touch(what: string): Promise<void> {
    const place = await this.poll(
      () => this.page.evaluate(name => __game.locate(name), what),
      found => typeof found !== 'string',
    );
    if (typeof place !== 'string') await this.page.touchscreen.tap(place.x, place.y);
  }

  /** Runs the clock until a text is on screen. From then on, notices that get in the way are put off. */
  async passTimeUntil(words: string | RegExp): Promise<void> {
    this.hasTimePassed = true;
    await this.touch('TimeSpeedHit_2');
    await this.read(words);
    // Twice, because a notice that opens at this moment swallows the first tap.
    await this.tap('TimeSpeedHit_0', 'TimeSpeedHit_0');
  }

  /** Plays the opening guide from the map to its end, and closes the member screen that it leaves open. */
  async followOpeningGuide(): Promise<void> {
    const lines = (count: number) => Array<string>(count).fill('点击继续');
    await this.read('1/5');
    await this.page.evaluate(() => __game.settle());
    await this.tap(...lines(5), 'shijie');
    await this.read('1/2');
    await this.page.evaluate(() => __game.settle());
    await this.tap(...lines(2), 'chengyuan');
    const name = (await this.read('点击峰主 ')).split(' ')[1];
    await this.tap(name, ...lines(4), 'CloseButton');
  }

  /** Taps a cell of the world map, once some part of it is free of markers. */
  async tapCell(id: string): Promise<void> {
    const { place } = await this.poll(
      () => this.inspectCell(id),
      found => found.place !== null,
    );
    await this.page.touchscreen.tap(place!.x, place!.y);
    await this.page.evaluate(() => __game.settle());
  }

  /** For controls that take a second tap soon after the first for a slip of the finger. */
  async pauseBetweenTaps(): Promise<void> {
    await this.page.waitForTimeout(TAP_PAUSE_MS);
  }

  inspectCell(id: string): ReturnType<DebugApi['inspectCell']> {
    return this.page.evaluate(cellId => __game.inspectCell(cellId), id);
  }

  /** Taps what the guide points at, what the tracker names or what it leaves open, until the last reward is claimed. */
  async followMainQuest(): Promise<void> {
    for (let [current, until] = ['', 0]; current !== 'complete'; ) {
      const { step, place } = await this.page.evaluate(() => __game.followQuest());
      if (step !== current) [current, until] = [step, Date.now() + TIMEOUT_MS];
      if (Date.now() > until)
        throw new Error(`The quest is stuck at ${step}. There is: ${await this.texts()}`);
      if (place) await this.page.touchscreen.tap(place.x, place.y);
    }
  }

  async write(field: string, words: string): Promise<void> {
    await this.touch(field);
    await this.page.locator('input').fill(words);
    await this.page.keyboard.press('Enter');
  }

  /** Waits until a text on screen matches, and returns that whole text. */
  async read(words: string | RegExp): Promise<string> {
    const matches = (text: string) => (typeof words === 'string' ? text.includes(words) : words.test(text));
    const texts = await this.poll(
      () => this.texts(),
      found => found.some(matches),
    );
    return texts.find(matches)!;
  }

  texts(): Promise<string[]> {
    return this.page.evaluate(() => __game.texts());
  }

  private async putOffNotice(): Promise<void> {
    for (const name of LATER_BUTTONS) {
      const place = await this.page.evaluate(each => __game.locate(each), name);
      if (typeof place === 'string') continue;
      await this.page.touchscreen.tap(place.x, place.y);
      // A second tap on a closing notice would land on the map. One that has only just opened ignores the first.
      await this.page
        .waitForFunction(each => typeof __game.locate(each) === 'string', name, { timeout: CLOSING_MS })
        .catch(() => {});
    }
  }

  private async poll<Found>(look: () => Promise<Found>, isDone: (found: Found) => boolean): Promise<Found> {
    for (const until = Date.now() + TIMEOUT_MS; ; ) {
      const found = await look();
      if (isDone(found)) return found;
      if (Date.now() > until) throw new Error(`Not found: ${found}. There is: ${await this.texts()}`);
      if (this.hasTimePassed) await this.putOffNotice();
      await this.page.waitForTimeout(POLL_INTERVAL_MS);
    }
  }
}
