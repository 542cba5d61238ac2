import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, openSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import type { ShotRequest, ShotResult } from './ShotPage';
import { readSaveText } from './simulation/sampleSaves';

const USAGE = `Usage: npm run shot -- WHAT FILE.png [options]
  WHAT is a scene (MainMenuScene), a panel (panel:kufang or panel:WarehousePanelView), pictures (art FAMILY),
  a cell's popup (cell:seat, own, branch, mine, border, force, water, scouted, fog or a cell's id),
  or a team on the map or its enemies, by part of the commission's title (team:征服 or enemy:征服)
  --size 1080x2400     the window
  --save FILE          a save file, or young, middle, old, large, family, workshops, presets, commissions, territory, crowd, kunlun, battle or opening, instead of a new game
  --tap TEXT           taps the node with this text or name; repeatable, applied in order
  --wait SECONDS       lets that much time pass at the end
After each step it prints the texts that are cut, too small, out of place or unfilled.`;

const root = fileURLToPath(new URL('..', import.meta.url));
const logFile = `${root}build/shot.log`;
const START_TIMEOUT_MS = 60_000;
/** Generous for a busy machine. Without a daemon the connection is refused at once. */
const RESPONSE_TIMEOUT_MS = 20_000;

/** Each checkout has its own port. The process that binds it first serves all callers. */
const port = 20_000 + (createHash('sha1').update(root).digest().readUInt16BE() % 10_000);
const url = `http://127.0.0.1:${port}`;

/** A hash of the daemon's sources, so that an outdated daemon is replaced. */
const version = createHash('sha1')
  .update(
    ['tools/shot.ts', 'tools/shotDaemon.ts', 'tools/ShotPage.ts', 'e2e/browser.ts', 'vite.config.ts']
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
  const command = ['--import', import.meta.resolve('tsx'), fileURLToPath(import.meta.url), '--serve'];
  spawn(process.execPath, command, { cwd: root, detached: true, stdio: ['ignore', log, log] }).unref();
  const until = Date.now() + START_TIMEOUT_MS;
  while (Date.now() < until) {
    await new Promise(done => setTimeout(done, 100));
    if (await isDaemonReady()) return;
  }
  throw new Error(`The screenshot daemon did not start; see ${logFile}`);
}

async function take(request: ShotRequest, file: string): Promise<void> {
  await ensureDaemon();
  const response = await fetch(url, { method: 'POST', body: JSON.stringify(request) });
  const { picture, messages, failed } = (await response.json()) as ShotResult;
  for (const message of messages) console.log(message);
  if (picture) {
    mkdirSync(dirname(resolve(file)), { recursive: true });
    writeFileSync(file, Buffer.from(picture, 'base64'));
    console.log(`${file} (${request.width}x${request.height})`);
  }
  if (failed) process.exitCode = 1;
}

async function main(): Promise<void> {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      size: { type: 'string', default: '1080x2400' },
      save: { type: 'string' },
      tap: { type: 'string', multiple: true, default: [] },
      wait: { type: 'string', default: '0' },
      serve: { type: 'boolean', default: false },
    },
  });
  if (values.serve) {
    const { serveShots } = await import('./shotDaemon');
    serveShots(version, port);
    return;
  }
  const [what, ...files] = positionals;
  const size = /^(\d+)x(\d+)$/.exec(values.size);
  if (!what || !files.length || !size) {
    console.error(USAGE);
    process.exitCode = 2;
    return;
  }
  if (what === 'art') {
    const { drawSheet } = await import('../art/sheet');
    await drawSheet(files[0]!, files[1] ?? `${files[0]}.png`);
    return;
  }
  const request: ShotRequest = {
    what,
    width: Number(size[1]),
    height: Number(size[2]),
    save: values.save ? await readSaveText(values.save) : null,
    taps: values.tap,
    wait: Number(values.wait),
  };
  await take(request, files[0]!);
}

await main();
