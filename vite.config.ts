import { createReadStream, existsSync, statSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { extname, join, normalize, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';

/** What is kept by hand lies over what is built. */
const assetFolders = ['./assets', './build/assets'].map(path =>
  fileURLToPath(new URL(path, import.meta.url)),
);

const contentTypes: Record<string, string> = {
  '.json': 'application/json',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.ogg': 'audio/ogg',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.wav': 'audio/wav',
};

function findAsset(path: string): string | undefined {
  return assetFolders
    .map(folder => ({ folder, file: normalize(join(folder, path)) }))
    .find(({ folder, file }) => file.startsWith(folder + sep) && existsSync(file) && statSync(file).isFile())
    ?.file;
}

/** The world, pictures, sounds and map tiles: served as they lie in their folders, and copied beside the finished page. */
function gameAssets(): Plugin {
  let outFolder = '';
  return {
    name: 'game-assets',
    configResolved(config) {
      outFolder = resolve(config.root, config.build.outDir);
    },
    configureServer(server) {
      server.middlewares.use('/assets', (request, response) => {
        const file = findAsset(decodeURIComponent((request.url ?? '').split('?')[0]!));
        if (!file) {
          response.statusCode = 404;
          response.end();
          return;
        }
        response.setHeader('Content-Type', contentTypes[extname(file)] ?? 'application/octet-stream');
        response.setHeader('Cache-Control', 'no-cache');
        createReadStream(file).pipe(response);
      });
    },
    async closeBundle() {
      for (const folder of assetFolders.toReversed()) {
        if (existsSync(folder)) await cp(folder, join(outFolder, 'assets'), { recursive: true });
      }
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
