import { createReadStream, type Stats, statSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, sep } from 'node:path';

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
};

export type Answerer = (request: IncomingMessage, response: ServerResponse) => Promise<void>;

interface FoundFile {
  path: string;
  stats: Stats;
}

function lookAt(path: string): FoundFile | undefined {
  const stats = statSync(path, { throwIfNoEntry: false });
  return stats?.isFile() ? { path, stats } : undefined;
}

/** The relative file path of a URL; undefined when the URL is malformed or points outside the folder. */
function toRelativePath(url = '/'): string | undefined {
  try {
    const path = join(sep, decodeURIComponent(url.split('?')[0]!)).slice(1);
    return path.includes('\0') ? undefined : path;
  } catch {
    return undefined;
  }
}

/** Serves each file from the first folder that has it. `make` may create a missing file and returns its path. */
export function answerFiles(
  folders: readonly string[],
  make?: (path: string) => Promise<string | undefined>,
): Answerer {
  const find = async (path: string): Promise<FoundFile | undefined> => {
    for (const folder of folders) {
      const found = lookAt(join(folder, path));
      if (found) return found;
    }
    const made = await make?.(path.split(sep).join('/'));
    return made ? lookAt(made) : undefined;
  };
  return async (request, response) => {
    const path = toRelativePath(request.url);
    const file = path === undefined ? undefined : await find(path || 'index.html');
    if (!file) {
      response.writeHead(404).end();
      return;
    }
    // The browser revalidates on every visit; the body is sent only when the file has changed.
    const tag = `"${file.stats.size.toString(36)}-${Math.round(file.stats.mtimeMs).toString(36)}"`;
    response.setHeader('Cache-Control', 'no-cache');
    response.setHeader('ETag', tag);
    if (request.headers['if-none-match'] === tag) {
      response.writeHead(304).end();
      return;
    }
    response.writeHead(200, {
      'Content-Type': CONTENT_TYPES[extname(file.path)] ?? 'application/octet-stream',
      'Content-Length': file.stats.size,
    });
    if (request.method === 'HEAD') response.end();
    else
      createReadStream(file.path)
        .on('error', () => response.destroy())
        .pipe(response);
  };
}
