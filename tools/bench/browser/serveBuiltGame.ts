import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { answerFiles } from '../../answerFiles';
import { buildGame } from '../../buildGame';

const folderOf = (path: string) => fileURLToPath(new URL(`../../../${path}`, import.meta.url));

/** Serves the page as players get it, with the pictures that have been drawn so far. `url` ends with a slash. */
export async function serveBuiltGame(): Promise<{ url: string; close: () => void }> {
  const page = answerFiles([await buildGame()]);
  const assets = answerFiles([folderOf(''), folderOf('build')]);
  const server = createServer((request, response) =>
    (request.url?.startsWith('/assets/') && !request.url.includes('..') ? assets : page)(request, response),
  );
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    close: () => server.close().closeAllConnections(),
  };
}
