import type { Browser, Page } from 'playwright-core';
import type { DebugApi } from '../src/shell/debug/DebugApi';

declare const __game: DebugApi;

/** Of a phone, but small: a machine without a graphics card draws every unit of it by hand. */
const WINDOW = { width: 270, height: 600 };
/** A busy machine is slow, never wrong. */
const PATIENCE_MS = 150_000;
const LOOK_AGAIN_MS = 100;

/** Plays the game as a person does: reads what is written on the screen and taps on it. */
export class Player {
  /** What the page complained about. */
  readonly problems: string[] = [];

  private constructor(
    private readonly page: Page,
    private readonly url: string,
  ) {
    page.setDefaultTimeout(PATIENCE_MS);
    page.on('pageerror', error => this.problems.push(String(error)));
    page.on('console', message => message.type() === 'error' && this.problems.push(message.text()));
  }

  /** Has never played before. */
  static async meet(browser: Browser, url: string): Promise<Player> {
    const context = await browser.newContext({ viewport: WINDOW, hasTouch: true, isMobile: true });
    // The same luck every time: another world might send an envoy just when a button is wanted.
    await context.addInitScript(() => {
      let state = 1;
      Math.random = () => {
        state = (state * 48271) % 2147483647;
        return state / 2147483647;
      };
    });
    return new Player(await context.newPage(), url);
  }

  /** Opens the game, or leaves it in the middle of whatever it does and opens it anew. */
  async open(): Promise<void> {
    await this.page.goto(this.url);
    await this.page.waitForFunction(() => '__game' in window);
    await this.page.evaluate(() => __game.drawOnlySettled());
  }

  async leave(): Promise<void> {
    await this.page.context().close();
  }

  /** One after the other, each when it can be reached and the one before has had its effect. */
  async tap(...whats: string[]): Promise<void> {
    for (const what of whats) {
      await this.touch(what);
      await this.page.evaluate(() => __game.settle());
    }
  }

  /** Without waiting for the effect: where time flows nothing ever settles. */
  async touch(what: string): Promise<void> {
    const place = await this.lookFor(
      () => this.page.evaluate(name => __game.locate(name), what),
      found => typeof found !== 'string',
    );
    if (typeof place !== 'string') await this.page.touchscreen.tap(place.x, place.y);
  }

  async write(field: string, words: string): Promise<void> {
    await this.touch(field);
    await this.page.locator('input').fill(words);
    await this.page.keyboard.press('Enter');
  }

  /** Waits until it is written somewhere, and answers with the whole text that it stands in. */
  async read(words: string | RegExp): Promise<string> {
    const isMeant = (text: string) => (typeof words === 'string' ? text.includes(words) : words.test(text));
    const texts = await this.lookFor(
      () => this.texts(),
      found => found.some(isMeant),
    );
    return texts.find(isMeant)!;
  }

  texts(): Promise<string[]> {
    return this.page.evaluate(() => __game.texts());
  }

  private async lookFor<Found>(look: () => Promise<Found>, isIt: (found: Found) => boolean): Promise<Found> {
    for (const until = Date.now() + PATIENCE_MS; ; ) {
      const found = await look();
      if (isIt(found)) return found;
      if (Date.now() > until) throw new Error(`Not found: ${found}. There is: ${await this.texts()}`);
      await this.page.waitForTimeout(LOOK_AGAIN_MS);
    }
  }
}
