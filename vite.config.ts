import { createReadStream, existsSync, statSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { extname, join, normalize, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';

const builtAssets = fileURLToPath(new URL('./build/assets', import.meta.url));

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

/** Pictures, sounds and map tiles: served as they lie in the build folder, and copied beside the finished page. */
function gameAssets(): Plugin {
  let outFolder = '';
  return {
    name: 'game-assets',
    configResolved(config) {
      outFolder = resolve(config.root, config.build.outDir);
    },
    configureServer(server) {
      server.middlewares.use('/assets', (request, response, next) => {
        const path = decodeURIComponent((request.url ?? '').split('?')[0]!);
        const file = normalize(join(builtAssets, path));
        if (!file.startsWith(builtAssets + sep)) return next();
        if (!existsSync(file) || !statSync(file).isFile()) {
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
      if (existsSync(builtAssets)) await cp(builtAssets, join(outFolder, 'assets'), { recursive: true });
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
