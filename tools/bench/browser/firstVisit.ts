import { extname } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Browser, Response } from 'playwright-core';
import { launchChromium } from '../../../e2e/browser';
import { PANEL_ROWS } from '../../../src/hud/panels/PanelTable';
import { serveBuiltGame } from './serveBuiltGame';

const LIMIT_MB = 3;
const WINDOWS = { phone: { width: 390, height: 844 }, desktop: { width: 1440, height: 900 } };
/** The menu's title picture. Once it is there, the visit ends when nothing more is asked for. */
const MENU_FILE = /logo_name/;
const QUIET_MS = 5000;
const PATIENCE_MS = 180_000;
/** A chunk is named after the module that is imported on demand. */
const LATER_SCREENS = [
  'StartSetupScene',
  'buildSectScene',
  'WorldMapPreview',
  ...PANEL_ROWS.map(row => row.view),
];
const KINDS: Record<string, string> = { '.js': 'code', '.woff2': 'font', '.webp': 'pictures' };

interface Fetched {
  readonly path: string;
  readonly body: Buffer;
}

/** Everything that a browser with an empty cache fetches while the player doesn't touch the menu. */
async function visit(browser: Browser, url: string, viewport: typeof WINDOWS.phone): Promise<Fetched[]> {
  const page = await browser.newPage({ viewport });
  const responses: Response[] = [];
  page.context().on('response', response => responses.push(response));
  await Promise.all([page.waitForResponse(MENU_FILE, { timeout: PATIENCE_MS }), page.goto(url)]);
  for (let seen = 0; seen < responses.length; await page.waitForTimeout(QUIET_MS)) seen = responses.length;
  await page.close();
  // Fetched again, because the browser doesn't hand out the body of a worker's script.
  return Promise.all(
    responses.map(async response => ({
      path: new URL(response.url()).pathname,
      body: Buffer.from(await (await fetch(response.url())).arrayBuffer()),
    })),
  );
}

function summarize(files: readonly Fetched[]): Record<string, string | number> {
  const megabytes = (bodies: Buffer[]) => bodies.reduce((sum, body) => sum + body.length, 0) / 1e6;
  const ofKind = (kind: string | undefined) =>
    megabytes(files.filter(({ path }) => KINDS[extname(path)] === kind).map(({ body }) => body)).toFixed(2);
  const total = megabytes(files.map(({ body }) => body));
  const early = LATER_SCREENS.filter(name => files.some(({ path }) => path.includes(`/${name}-`)));
  return {
    files: files.length,
    ...Object.fromEntries(Object.values(KINDS).map(kind => [kind, ofKind(kind)])),
    other: ofKind(undefined),
    total: `${total.toFixed(2)}${total > LIMIT_MB ? ' (!)' : ''}`,
    'with gzip': megabytes(files.map(({ body }) => gzipSync(body))).toFixed(2),
    'later screens': early.length > 0 ? `${early.join(', ')} (!)` : 'none',
  };
}

/** Visits the built site from a server that compresses nothing. */
export async function benchFirstVisit(): Promise<void> {
  const [{ url, close }, browser] = await Promise.all([serveBuiltGame(), launchChromium()]);
  try {
    const table: Record<string, object> = {};
    for (const [name, viewport] of Object.entries(WINDOWS))
      table[name] = summarize(await visit(browser, url, viewport));
    console.log(`Megabytes fetched up to the menu. The total, uncompressed, may be ${LIMIT_MB}.`);
    console.table(table);
  } finally {
    await browser.close();
    close();
  }
}
