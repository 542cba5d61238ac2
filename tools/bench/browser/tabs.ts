import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { chromium, type Page } from 'playwright-core';
import { findOnPath, getChromiumOptions } from '../../../e2e/browser';

export interface Tab {
  /** Awaits the expression in the page and returns its value, which must be a primitive. */
  evaluate(expression: string): Promise<unknown>;
  reload(): Promise<unknown>;
  close(): Promise<unknown>;
}

/** A running browser whose storage is in a profile folder, and so outlasts it. */
export interface TabbedBrowser {
  openTab(url: string): Promise<Tab>;
  /** Closes the window with all its tabs and waits until the browser has ended. */
  quit(): Promise<unknown>;
}

/** As the close button does. The protocol's own commands to close skip `beforeunload`, for which a browser waits. */
async function closePage(page: Page): Promise<void> {
  const closed = page.waitForEvent('close');
  await page.close({ runBeforeUnload: true });
  await closed;
}

export async function startChromium(profile: string): Promise<TabbedBrowser> {
  const viewport = { width: 270, height: 600 };
  const context = await chromium.launchPersistentContext(profile, { ...getChromiumOptions(), viewport });
  context.setDefaultTimeout(180_000);
  return {
    async openTab(url) {
      const page = await context.newPage();
      await page.goto(url);
      return {
        evaluate: code => page.evaluate(code),
        reload: () => page.reload(),
        close: () => closePage(page),
      };
    },
    async quit() {
      await Promise.all(context.pages().map(closePage));
      await context.close();
    },
  };
}

function findFirefox(): string | undefined {
  return findOnPath(['firefox-esr', 'firefox', 'firefox.exe']);
}

/** Why the game can't be run in Firefox here, or null when it can. */
export function findFirefoxObstacle(): string | null {
  if (!findFirefox()) return 'it is not installed (Debian: apt-get install firefox-esr).';
  const lacksDisplay = process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;
  return lacksDisplay ? 'it has no WebGL without a display (try: xvfb-run npm run bench -- leaving).' : null;
}

interface BidiResult {
  context?: string;
  result?: { value?: unknown };
  exceptionDetails?: { text: string };
}

/** Returns the function that sends a WebDriver BiDi command and waits for its result. */
async function connectBidi(
  address: string,
): Promise<(method: string, params?: object) => Promise<BidiResult>> {
  const socket = new WebSocket(`${address}/session`);
  await once(socket, 'open');
  const answers = new Map<number, (answer: { result?: BidiResult; message?: string }) => void>();
  socket.onmessage = ({ data }) => {
    const answer = JSON.parse(data);
    answers.get(answer.id)?.(answer);
  };
  return (method, params = {}) =>
    new Promise((resolve, reject) => {
      const id = answers.size + 1;
      answers.set(id, ({ result, message }) => (result ? resolve(result) : reject(new Error(message))));
      socket.send(JSON.stringify({ id, method, params }));
    });
}

/** Playwright drives only its own patched Firefox, so the installed one is driven over WebDriver BiDi. */
export async function startFirefox(profile: string): Promise<TabbedBrowser> {
  const options = ['--headless', '--no-remote', '--profile', profile, '--remote-debugging-port', '0'];
  const firefox = spawn(findFirefox()!, options, { stdio: ['ignore', 'ignore', 'pipe'] });
  const ended = once(firefox, 'exit');
  const address = await new Promise<string>((resolve, reject) => {
    createInterface(firefox.stderr).on('line', line => {
      const [found] = /ws:\/\/\S+/.exec(line) ?? [];
      if (found) resolve(found);
    });
    void ended.then(() => reject(new Error('Firefox ended before it could be driven.')));
  });
  const send = await connectBidi(address);
  await send('session.new', { capabilities: {} });
  return {
    async openTab(url) {
      const { context } = await send('browsingContext.create', { type: 'tab' });
      await send('browsingContext.navigate', { context, url, wait: 'complete' });
      return {
        async evaluate(expression) {
          const answer = await send('script.evaluate', {
            expression,
            target: { context },
            awaitPromise: true,
          });
          if (answer.exceptionDetails) throw new Error(answer.exceptionDetails.text);
          return answer.result?.value;
        },
        reload: () => send('browsingContext.reload', { context, wait: 'complete' }),
        // As the tab's close button does; by default the protocol skips `beforeunload`.
        close: () => send('browsingContext.close', { context, promptUnload: true }),
      };
    },
    quit() {
      firefox.kill();
      return ended;
    },
  };
}
