/*
 * Drives the engine in a real browser, on a page with a button, a list and an edit box, and checks
 * input, sound, resizing, a lost drawing context and hidden time. Each test begins with open(),
 * which replaces the shared page and problems, so the helpers act on the newest page. Positions
 * are given in design units and turned into page pixels by at(). Results come back through the
 * page's record array, the engine classes on window, or a screenshot.
 */
import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import type { AudioSource, Engine, GameNode, SceneDirector, ScrollView, Time, View } from '../../src/engine';
import { withBrowser } from '../withBrowser';

interface TestWindow {
  record: string[];
  /** The music source used by the sound test. */
  music: AudioSource;
  engine: {
    AudioSource: typeof AudioSource;
    Engine: typeof Engine;
    GameNode: typeof GameNode;
    SceneDirector: typeof SceneDirector;
    ScrollView: typeof ScrollView;
    Time: typeof Time;
    View: typeof View;
  };
}
/**
 * Exists for the type checker only. Functions given to page.evaluate run in the browser and cannot
 * see variables of the test, so values go in as arguments.
 */
declare const window: TestWindow & Window;

const served = withBrowser();
let page: Page;
let problems: string[];

async function open(options: { touch?: boolean; width?: number; height?: number } = {}): Promise<void> {
  const context = await served.browser.newContext({
    viewport: { width: options.width ?? 540, height: options.height ?? 1200 },
    hasTouch: options.touch ?? false,
    isMobile: options.touch ?? false,
  });
  page = await context.newPage();
  problems = [];
  // The listeners are attached before goto, so errors during loading are collected too.
  page.on('pageerror', error => problems.push(String(error)));
  page.on('console', message => message.type() === 'error' && problems.push(message.text()));
  await page.goto(`${served.url}e2e/engine/engine.html`);
  // The page sets window.engine only after Engine.boot has finished, so its presence means that
  // the scene can be used.
  await page.waitForFunction(() => 'engine' in window);
  await frames();
}

/**
 * Waits for that many drawn frames in turn. Needed after a resize, before positions or pixels are
 * read.
 */
const frames = (count = 3) =>
  page.evaluate(async n => {
    for (let i = 0; i < n; i++) await window.engine.Time.drawn();
  }, count);
/**
 * Returns the entries and empties the array in place, so each call sees only what happened since
 * the last one.
 */
const record = () => page.evaluate(() => window.record.splice(0));
/** Converts design units, measured from the centre, to page pixels. */
const at = (x: number, y: number) =>
  page.evaluate(
    ([dx, dy]) => {
      // Design y points up and page y points down, hence the minus. In a 540 by 1200 window the
      // scale is 0.5, so (-170, 900) becomes x = 270 - 85 = 185 and y = 600 - 450 = 150.
      const { View } = window.engine;
      return { x: View.windowWidth / 2 + dx! * View.scale, y: View.windowHeight / 2 - dy! * View.scale };
    },
    [x, y],
  );
const scrolled = () =>
  page.evaluate(() => {
    const { SceneDirector, ScrollView } = window.engine;
    return SceneDirector.scene!.find('List')!.getComponent(ScrollView)!.getOffset().y;
  });
/** The colour of one pixel on screen. */
async function colourAt(x: number, y: number): Promise<number[]> {
  // The PNG is decoded by the page itself, through a canvas. The slice drops alpha and leaves red,
  // green and blue.
  const place = await at(x, y);
  const picture = await page.screenshot({ clip: { ...place, width: 1, height: 1 } });
  return page.evaluate(async data => {
    const image = new Image();
    image.src = `data:image/png;base64,${data}`;
    await image.decode();
    const context = document.createElement('canvas').getContext('2d')!;
    context.drawImage(image, 0, 0);
    return [...context.getImageData(0, 0, 1, 1).data.slice(0, 3)];
  }, picture.toString('base64'));
}

/**
 * Must equal the fill 0x3f7f62 that the test page gives its buttons.
 */
const GREEN = [0x3f, 0x7f, 0x62];
/** A point on the button, beside its label. */
const BUTTON = [-170, 900] as const;

describe('pointer', () => {
  it('acts once on a click, and not at all on the right button', async () => {
    await open();
    const { x, y } = await at(...BUTTON);
    await page.mouse.click(x, y);
    await page.mouse.click(x, y, { button: 'right' });
    expect(await record()).toEqual(['tap Button']);
  });

  it('acts once on a touch, although the browser sends mouse events afterwards', async () => {
    await open({ touch: true });
    const { x, y } = await at(...BUTTON);
    await page.touchscreen.tap(x, y);
    // Leaves time for the browser's late mouse events. Without it a second tap would arrive after
    // the check and go unnoticed.
    await page.waitForTimeout(400);
    expect(await record()).toEqual(['tap Button']);
  });

  it('cancels a press that leaves the button or the window', async () => {
    await open();
    const { x, y } = await at(...BUTTON);
    await page.mouse.move(x, y);
    await page.mouse.down();
    // 200 pixels are 400 design units here, while the button reaches only 60 below its centre.
    await page.mouse.move(x, y + 200);
    await page.mouse.up();
    expect(await record()).toEqual(['cancel Button']);
  });

  it('scrolls the list by a drag that begins on a button, and by the wheel', async () => {
    await open();
    // This point lies on Row2, whose centre is at 500 - 75 - 300 = 125 and which reaches from 65
    // to 185.
    const row = await at(0, 100);
    await page.mouse.move(row.x, row.y);
    await page.mouse.down();
    for (let i = 1; i <= 10; i++) await page.mouse.move(row.x, row.y - i * 10);
    await frames();
    // Ten moves of 10 pixels make 200 design units, so 150 leaves some slack. It is measured
    // before the release, so that later motion cannot help.
    expect(await scrolled()).toBeGreaterThan(150);
    await page.mouse.up();
    // Only taps are forbidden: the row under the pointer may well report a cancelled press.
    expect((await record()).filter(entry => entry.startsWith('tap'))).toEqual([]);

    // Lets any motion after the release die away, so that the wheel alone accounts for the
    // difference measured next.
    await page.waitForTimeout(1500);
    const before = await scrolled();
    await page.mouse.wheel(0, 200);
    await expect.poll(scrolled).toBeGreaterThan(before + 300);
  });

  it('follows two fingers at once', async () => {
    await open({ touch: true });
    // Playwright's touchscreen can only tap with one finger, so the touches are sent through the
    // DevTools protocol.
    const session = await page.context().newCDPSession(page);
    const first = { ...(await at(...BUTTON)), id: 1 };
    const second = { ...(await at(0, 420)), id: 2 };
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [first] });
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [first, second] });
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [second] });
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    // Row0 was pressed last but is released first, and taps are recorded in the order of release.
    expect(await record()).toEqual(['tap Row0', 'tap Button']);
  });
});

describe('edit box', () => {
  it('reports finished text only, and counts whole characters', async () => {
    await open();
    const { x, y } = await at(0, -900);
    await page.mouse.click(x, y);
    const session = await page.context().newCDPSession(page);
    // Pinyin still being composed, with the caret at its end. It must not be reported as text.
    await session.send('Input.imeSetComposition', {
      text: 'qing yun zong',
      selectionStart: 13,
      selectionEnd: 13,
    });
    expect(await record()).toEqual([]);
    await session.send('Input.insertText', { text: '青云宗' });
    expect(await record()).toEqual(['text 青云宗']);
    // The limit is four characters and three are taken, so only the first of these two fits. It
    // occupies two UTF-16 units: counting units would give five and wrongly refuse it.
    await session.send('Input.insertText', { text: '𠮷门' });
    expect(await record()).toEqual(['text 青云宗𠮷']);
    expect(await page.inputValue('input')).toBe('青云宗𠮷');
    await page.keyboard.press('Enter');
    // Enter ends the editing, which removes the input element from the page.
    await expect.poll(() => page.locator('input').count()).toBe(0);
  });

  it('lies over its box in every window', async () => {
    await open();
    const { x, y } = await at(0, -900);
    await page.mouse.click(x, y);
    for (const [width, height] of [
      [540, 1200],
      [768, 1024],
    ] as const) {
      await page.setViewportSize({ width, height });
      await frames();
      // Asked anew after each resize, because the scale changes: 768 by 1024 is wider than the
      // 0.53 limit and is fitted by height, at 1024 / 2400.
      const middle = await at(0, -900);
      const box = (await page.locator('input').boundingBox())!;
      expect(box.x + box.width / 2).toBeCloseTo(middle.x, 0);
      expect(box.y + box.height / 2).toBeCloseTo(middle.y, 0);
    }
  });
});

describe('sound', () => {
  it('waits for the first gesture, reports that, and then starts playing', async () => {
    await open();
    await page.evaluate(() => {
      const { AudioSource, GameNode, SceneDirector } = window.engine;
      // One second of silence: 32,000 zero samples at 32,000 per second, in line with the duration
      // given below.
      const samples = new AudioBuffer({ length: 32_000, sampleRate: 32_000 });
      window.music = SceneDirector.overlay.addChild(new GameNode('Music')).addComponent(AudioSource);
      window.music.clip = { path: 'silence', duration: 1, samples };
      window.music.loop = true;
      // No gesture has happened yet, so the browser's autoplay rule holds the sound back.
      window.music.play();
    });
    const playing = () => page.evaluate(() => window.music.playing);
    await page.waitForTimeout(200);
    expect(await playing()).toBe(false);
    const { x, y } = await at(...BUTTON);
    await page.mouse.click(x, y);
    // Polled because audio starts asynchronously after the click, whereas pause() must show at
    // once.
    await expect.poll(playing).toBe(true);
    await page.evaluate(() => window.music.pause());
    expect(await playing()).toBe(false);
    expect(problems).toEqual([]);
  });
});

describe('page', () => {
  it('fits every window without a reload', async () => {
    await open();
    expect(await colourAt(...BUTTON)).toEqual(GREEN);
    await page.setViewportSize({ width: 1200, height: 700 });
    await frames();
    // 1200 / 700 is about 1.71, above 0.53, so the full design height of 2400 must be visible.
    expect(await page.evaluate(() => window.engine.View.visibleHeight)).toBe(2400);
    expect(await colourAt(...BUTTON)).toEqual(GREEN);
    expect(problems).toEqual([]);
  });

  it('comes back after a lost drawing context', async () => {
    await open();
    const lose = () =>
      page.evaluate(async () => {
        const canvas = document.querySelector('canvas')!;
        // Asking for the same context type again returns the one the engine draws with, not a
        // second one.
        const extension = canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!;
        const waitFor = (type: string) =>
          new Promise(resolve => canvas.addEventListener(type, () => setTimeout(resolve, 200)));
        extension.loseContext();
        // The event is sent asynchronously, so listening after loseContext() is early enough. The
        // context can be restored only once this event has been handled.
        await waitFor('webglcontextlost');
        extension.restoreContext();
        await waitFor('webglcontextrestored');
      });
    const before = await page.screenshot();
    await lose();
    await frames();
    const after = await page.screenshot();
    // Compares the images byte for byte, which works only because nothing in the scene moves.
    expect(after.equals(before)).toBe(true);
  });

  it('carries no hidden time into the game, and runs on slowly while hidden', async () => {
    await open();
    const seconds = await page.evaluate(async () => {
      const { Time } = window.engine;
      const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms));
      const setHidden = (hidden: boolean) => {
        // An own property hides the browser's real value, and the event tells the engine to look
        // at it.
        Object.defineProperty(document, 'hidden', { configurable: true, get: () => hidden });
        document.dispatchEvent(new Event('visibilitychange'));
      };
      const request = window.requestAnimationFrame;
      const held: FrameRequestCallback[] = [];
      await wait(100);
      let passed = 0;
      let count = 0;
      // A hidden page gets no animation frames, so callbacks are only collected. The new length
      // that push returns serves as the handle.
      window.requestAnimationFrame = callback => held.push(callback);
      setHidden(true);
      await wait(50);
      const stop = Time.on('beforeUpdate', delta => {
        passed += delta;
        count++;
      });
      await wait(1200);
      // A busy machine runs timers late.
      for (let waits = 0; count < 2 && waits < 100; waits++) await wait(200);
      const whileHidden = count;
      // The real function comes back first, then the held callbacks are handed to it. Otherwise a
      // loop waiting for one of them would never continue.
      window.requestAnimationFrame = request;
      setHidden(false);
      for (const callback of held) request(callback);
      // The first frame after the return still counts towards passed, since hidden time would leak
      // in there.
      await Time.drawn();
      stop();
      return { passed, whileHidden };
    });
    expect(seconds.whileHidden).toBeGreaterThan(1);
    // At least 1.2 real seconds went by, yet the game may have advanced by less than 0.05.
    expect(seconds.passed).toBeLessThan(0.05);
  });
});
