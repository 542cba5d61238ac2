import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, openSync, readFileSync } from 'node:fs';
import { type IncomingMessage, request as post } from 'node:http';
import { dirname } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import type { ShotRequest, ShotResult } from './ShotPage';

const root = fileURLToPath(new URL('../..', import.meta.url));
const logFile = `${root}build/shot.log`;
const START_TIMEOUT_MS = 60_000;
/** Generous for a busy machine. Without a daemon the connection is refused at once. */
const RESPONSE_TIMEOUT_MS = 20_000;

/** Each checkout has its own port. The process that binds it first serves all callers. */
export const port = 20_000 + (createHash('sha1').update(root).digest().readUInt16BE() % 10_000);
const url = `http://127.0.0.1:${port}`;

/** A hash of the daemon's sources, so that an outdated daemon is replaced. */
export const version = createHash('sha1')
  .update(
    [
      'tools/shot/client.ts',
      'tools/shot/daemon.ts',
      'tools/shot/ShotPage.ts',
      'e2e/browser.ts',
      'vite.config.ts',
    ]
      .map(file => readFileSync(root + file))
      .join(),
  )
  .digest('hex');

async function isDaemonReady(): Promise<boolean> {
  try {
    const response = await fetch(`${url}/version`, { signal: AbortSignal.timeout(RESPONSE_TIMEOUT_MS) });
    if ((await response.text()) === version) return true;
    // The outdated daemon frees the port and finishes its running shots.
    await fetch(`${url}/end`);
  } catch {
    // No daemon is running.
  }
  return false;
}

async function ensureDaemon(): Promise<void> {
  if (await isDaemonReady()) return;
  mkdirSync(dirname(logFile), { recursive: true });
  const log = openSync(logFile, 'a');
  const command = ['--import', import.meta.resolve('tsx'), `${root}tools/shot.ts`, '--serve'];
  spawn(process.execPath, command, { cwd: root, detached: true, stdio: ['ignore', log, log] }).unref();
  const until = Date.now() + START_TIMEOUT_MS;
  while (Date.now() < until) {
    await new Promise(done => setTimeout(done, 100));
    if (await isDaemonReady()) return;
  }
  throw new Error(`The screenshot daemon did not start; see ${logFile}`);
}

/** Yields each screen's PNG, or null. Prints the page's messages, and makes the process fail when a screen does. */
export async function* takeShots(request: ShotRequest): AsyncGenerator<Buffer | null> {
  await ensureDaemon();
  const response = await new Promise<IncomingMessage>((resolve, reject) => {
    // A connection of its own: the daemon may have closed a kept one meanwhile.
    post(url, { method: 'POST', agent: false }, resolve).on('error', reject).end(JSON.stringify(request));
  });
  for await (const line of createInterface({ input: response })) {
    const { picture, messages, failed } = JSON.parse(line) as ShotResult;
    for (const message of messages) console.log(message);
    if (failed) process.exitCode = 1;
    yield picture ? Buffer.from(picture, 'base64') : null;
  }
}
