import type { Browser } from 'playwright-core';
import { beforeAll } from 'vitest';
import { launchChromium, startServer } from './browser';

interface Served {
  browser: Browser;
  /** Ends with a slash. */
  url: string;
}

export type Serve = () => Promise<{ server: { close(): unknown }; url: string }>;

/** Runs a server and a browser for one test file. The result is filled in before the first test. */
export function withBrowser(serve: Serve = startServer): Readonly<Served> {
  const served = {} as Served;
  beforeAll(async () => {
    const { server, url } = await serve();
    served.url = url;
    return () => server.close();
  });
  beforeAll(async () => {
    served.browser = await launchChromium();
    return () => served.browser.close();
  });
  return served;
}
