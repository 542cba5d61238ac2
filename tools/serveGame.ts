/*
 * Builds the game and serves it over HTTP while its pictures are still being drawn. Requests under
 * /assets/ go to an answerer for the asset folders, which can ask the workshop to hurry a path;
 * the rest go to the built page. The pictures of the launch stage must be finished before the
 * address is printed, and the remaining ones and the world map follow while the server is already
 * running.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { availableParallelism, networkInterfaces } from 'node:os';
import { fileURLToPath } from 'node:url';
import { LAUNCH_STAGE, stageOf } from '../art/needs';
import { showProgress } from '../art/showProgress';
import { Workers } from '../art/Workers';
import { Workshop } from '../art/Workshop';
import { type Answerer, answerFiles } from './answerFiles';
import { buildGame } from './buildGame';

/** Browsers store saves per origin, which includes the port, so it should stay the same. */
const PORT = 4600;
/**
 * Counts the ports after the first: 4600 to 4620 are tried, and if 4620 is taken too, the error
 * ends the start.
 */
const PORTS_TRIED = 20;
/** Virtual network interfaces, which a phone can't reach. */
const VIRTUAL_INTERFACE = /^(docker|br-|veth|virbr|vmnet|vboxnet|utun|tun|tap|vEthernet)/;

/**
 * Resolves against this module's place, so the working directory doesn't matter.
 */
const folderOf = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

/** Listens on the first port that is free. */
async function listen(answer: Answerer): Promise<{ port: number; close: () => void }> {
  for (let port = PORT; ; port++) {
    // Each attempt gets a new server. Only a taken port leads to the next one; other errors are
    // thrown at once.
    const server = createServer(answer);
    const isListening = await new Promise<boolean>((resolve, reject) => {
      server.once('error', (error: NodeJS.ErrnoException) => {
        if (error.code === 'EADDRINUSE' && port < PORT + PORTS_TRIED) resolve(false);
        else reject(error);
      });
      server.listen(port, () => resolve(true));
    });
    if (!isListening) continue;
    const close = () => {
      // Closing the server only stops new connections, so the open ones are ended separately.
      server.close();
      server.closeAllConnections();
    };
    return { port: (server.address() as AddressInfo).port, close };
  }
}

/**
 * Takes the first IPv4 address that is neither internal nor on a virtual interface; undefined when
 * there is none, and then no phone address is printed.
 */
function findNetworkAddress(): string | undefined {
  return Object.entries(networkInterfaces())
    .filter(([name]) => !VIRTUAL_INTERFACE.test(name))
    .flatMap(([, addresses]) => addresses ?? [])
    .find(({ family, internal }) => family === 'IPv4' && !internal)?.address;
}

function printAddresses(port: number): void {
  const address = findNetworkAddress();
  const phone = address ? ` (on a phone in the same network: http://${address}:${port}/)` : '';
  console.log(`The game is at http://localhost:${port}/${phone}`);
  if (port !== PORT)
    console.log(`Port ${PORT} is taken; games that were saved while it was used are only seen there.`);
}

async function serveGame(): Promise<void> {
  // One core stays free for the game that is being played meanwhile.
  const workshop = new Workshop(new Workers(Math.max(1, availableParallelism() - 1)));
  // Does nothing until the server listens, so that a signal during the build can still call it.
  let close = () => {};
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.once(signal, () => {
      workshop.workers.close();
      close();
      process.exit();
    });
  }
  // Not awaited yet, so that drawing and building overlap; the wait comes just before the address
  // is printed.
  const firstPictures = workshop.draw(
    picture => stageOf(picture) === LAUNCH_STAGE,
    (done, total) => showProgress('pictures for the menu', done, total),
  );
  const page = answerFiles([await buildGame()]);
  const assets = answerFiles([folderOf('assets'), folderOf('build/assets')], path => workshop.hurry(path));
  const server = await listen((request, response) => {
    // '/assets/a/b.png' yields '/a/b.png'. An address without that prefix yields no path and gets
    // the page.
    const [, path] = /^\/assets(\/.*)/.exec(request.url ?? '') ?? [];
    if (!path) return page(request, response);
    // The answerer looks paths up inside its folders, so the prefix has to be gone before it sees
    // the request.
    request.url = path;
    return assets(request, response);
  });
  close = server.close;
  await firstPictures;
  printAddresses(server.port);
  void workshop.sketchMap();

  // The two lists are awaited in order, so the map's parts are requested only after the other
  // pictures are done.
  const problems = [
    ...(await workshop.draw(undefined, (done, total) => showProgress('pictures', done, total))),
    ...(await workshop.drawMap((done, total) => showProgress('parts of the world map', done, total))),
  ];
  for (const problem of problems) console.log(`  not made: ${problem}`);
}

await serveGame();
