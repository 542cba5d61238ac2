import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { Workshop } from './art/Workshop';
import { answerFiles } from './tools/answerFiles';

/** A checked-in asset takes precedence over a generated one of the same name. */
const assetFolders = ['./assets', './build/assets'].map(path =>
  fileURLToPath(new URL(path, import.meta.url)),
);

let workshop: Workshop | undefined;
let pendingRequests = 0;

/**
 * Generates an asset on request. A workshop reads the drawing programs when it is created, so it is dropped after the
 * last pending request; the next one then sees any edits to them.
 */
async function generateAsset(path: string): Promise<string | undefined> {
  workshop ??= new Workshop();
  pendingRequests++;
  try {
    return await workshop.hurry(path);
  } finally {
    if (--pendingRequests === 0) workshop = undefined;
  }
}

/** Makes the development server answer `/assets`. A static build gets its assets from `npm run build` instead. */
function gameAssets(): Plugin {
  return {
    name: 'game-assets',
    configureServer(server) {
      server.middlewares.use('/assets', answerFiles(assetFolders, generateAsset));
    },
  };
}

export default defineConfig({
  base: './',
  plugins: [gameAssets()],
  build: { outDir: 'dist', assetsDir: 'code', chunkSizeWarningLimit: 4000, target: 'es2022' },
  // Generated files and the programs that draw them aren't part of the page, so they must not reload it.
  server: { watch: { ignored: ['**/build/**', '**/dist/**', '**/art/**'] } },
});
