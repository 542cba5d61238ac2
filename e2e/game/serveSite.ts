import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { answerFiles } from '../../tools/answerFiles';

/** Not the server's root, so that an absolute address in the site fails. */
const SITE_PATH = '/games/sect/';

/** Serves `dist/` as a plain static host would. `url` ends with a slash. */
export async function serveSite(): Promise<{ server: { close(): void }; url: string }> {
  const answer = answerFiles([fileURLToPath(new URL('../../dist/', import.meta.url))]);
  const server = createServer((request, response) => {
    if (!request.url?.startsWith(SITE_PATH)) return response.writeHead(404).end();
    request.url = request.url.slice(SITE_PATH.length - 1);
    return answer(request, response);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    server: { close: () => server.close().closeAllConnections() },
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}${SITE_PATH}`,
  };
}
