import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium } from 'playwright-core';
import { createServer, type ViteDevServer } from 'vite';
import config from '../vite.config';

const root = fileURLToPath(new URL('..', import.meta.url));
const names = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'chrome',
  'msedge',
  'chromium.exe',
  'chrome.exe',
];

/** The browser named by CHROMIUM_PATH, or the first one found on the PATH. */
export function findChromium(): string {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) if (existsSync(join(folder, name))) return join(folder, name);
  }
  throw new Error(
    'No Chromium was found. Install one (Debian: apt-get install chromium) or name it in CHROMIUM_PATH.',
  );
}

/** A Chromium that draws WebGL on any machine, with or without a graphics card. */
export function launchChromium(): Promise<Browser> {
  return chromium.launch({
    executablePath: findChromium(),
    args: [
      '--no-sandbox',
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      '--disable-background-timer-throttling',
      '--force-color-profile=srgb',
    ],
  });
}

/** Serves the game's page from its sources; `url` ends with a slash. */
export async function startServer(): Promise<{ server: ViteDevServer; url: string }> {
  const server = await createServer({
    ...config,
    configFile: false,
    root,
    logLevel: 'error',
    // No hot reload: an edit to the sources must not change a page under test.
    server: { ...config.server, port: 0, host: '127.0.0.1', hmr: false },
    optimizeDeps: { include: ['pixi.js'] },
    cacheDir: 'node_modules/.vite-tools',
  });
  await server.listen();
  return { server, url: server.resolvedUrls!.local[0]! };
}
