import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type LaunchOptions } from 'playwright-core';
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

export function findOnPath(programs: readonly string[]): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.flatMap(folder => programs.map(name => join(folder, name))).find(existsSync);
}

/** The browser named by CHROMIUM_PATH, or the first one found on the PATH. */
export function findChromium(): string {
  const path = process.env.CHROMIUM_PATH || findOnPath(names);
  if (path) return path;
  throw new Error(
    'No Chromium was found. Install one (Debian: apt-get install chromium) or name it in CHROMIUM_PATH.',
  );
}

/** A Chromium that draws WebGL on any machine, with or without a graphics card. */
export function getChromiumOptions(): LaunchOptions {
  return {
    executablePath: findChromium(),
    args: [
      '--no-sandbox',
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      '--disable-background-timer-throttling',
      '--force-color-profile=srgb',
    ],
  };
}

export function launchChromium(): Promise<Browser> {
  return chromium.launch(getChromiumOptions());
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
