import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import config from '../vite.config';

const root = fileURLToPath(new URL('../', import.meta.url));

/** The page and its program, without pictures, in an empty folder. */
export async function buildPage(outDir: string): Promise<void> {
  await build({
    ...config,
    configFile: false,
    root,
    logLevel: 'warn',
    build: { ...config.build, outDir, emptyOutDir: true, reportCompressedSize: false },
  });
}
