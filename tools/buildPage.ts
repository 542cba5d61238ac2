import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import config from '../vite.config';

const root = fileURLToPath(new URL('../', import.meta.url));

/** Builds the page and its code, without pictures, into an empty folder. */
export async function buildPage(outDir: string): Promise<void> {
  await build({
    ...config,
    configFile: false,
    root,
    logLevel: 'warn',
    build: { ...config.build, outDir, emptyOutDir: true, reportCompressedSize: false },
  });
}
