import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { Workshop } from './art/Workshop';
import { answerFiles } from './tools/answerFiles';

/** What is kept by hand lies over what is built. */
const assetFolders = ['./assets', './build/assets'].map(path =>
  fileURLToPath(new URL(path, import.meta.url)),
);

let workshop: Workshop | undefined;
let waiting = 0;

/** Rare once all is drawn; so the workshop closes in between, and looks at its sources anew each time it opens. */
async function draw(address: string): Promise<string | undefined> {
  workshop ??= new Workshop();
  waiting++;
  try {
    return await workshop.hurry(address);
  } finally {
    if (--waiting === 0) workshop = undefined;
  }
}

/** The world, pictures, sounds and map tiles, as they lie in their folders; what isn't drawn yet is drawn when it is asked for. */
function gameAssets(): Plugin {
  return {
    name: 'game-assets',
    configureServer(server) {
      server.middlewares.use('/assets', answerFiles(assetFolders, draw));
    },
  };
}

export default defineConfig({
  base: './',
  plugins: [gameAssets()],
  build: { outDir: 'dist', assetsDir: 'code', chunkSizeWarningLimit: 4000, target: 'es2022' },
  // Everybody builds in this folder; a change there is no change of the program.
  server: { watch: { ignored: ['**/build/**', '**/dist/**', '**/art/**'] } },
});
