import { fork } from 'node:child_process';
import { once } from 'node:events';
import { closeSync, mkdirSync, openSync } from 'node:fs';
import { join } from 'node:path';
import { START_PURSUIT_NAMES } from '../../src/core/save/StartSetupData';

const FOLDER = join('build', 'games');
/** A reload allocates a whole record at once; a larger young generation spares the collector most of the copying. */
const NODE_OPTIONS = ['--max-semi-space-size=64'];

interface Game {
  name: string;
  args: string[];
}

/** Resolves to whether the game passed. */
async function playInChild({ name, args }: Game): Promise<boolean> {
  const [logFile, saveFile] = ['log', 'json'].map(type => join(FOLDER, `${name}.${type}`));
  const log = openSync(logFile, 'w');
  const child = fork(process.argv[1], [...args, '--untimed', '--save', saveFile], {
    execArgv: [...process.execArgv, ...NODE_OPTIONS],
    stdio: ['ignore', log, log, 'ipc'],
  });
  let summary = 'no result';
  child.on('message', message => {
    summary = String(message);
  });
  const [exitCode] = await once(child, 'close');
  closeSync(log);
  console.log(`${name}: ${exitCode === 0 ? 'passed' : `FAILED, see ${logFile}`}; ${summary}`);
  return exitCode === 0;
}

/** Plays every pursuit in both modes, each with a seed of its own, and resolves to whether all games passed. */
export async function playAllGames(years: number, firstSeed: number, jobs: number): Promise<boolean> {
  const games = Object.keys(START_PURSUIT_NAMES)
    .flatMap(pursuit => ['relaxed', 'challenge'].map(mode => ({ pursuit, mode })))
    .map(({ pursuit, mode }, index) => ({
      name: `${pursuit}-${mode}-${firstSeed + index}`,
      args: [`--pursuit=${pursuit}`, `--mode=${mode}`, `--seed=${firstSeed + index}`, `--years=${years}`],
    }));
  mkdirSync(FOLDER, { recursive: true });
  console.log(`Playing ${games.length} games of ${years} years. Their reports and saves go to ${FOLDER}.`);
  // The workers share one iterator, so each game is taken once.
  const waiting = games.values();
  let passed = 0;
  const work = async () => {
    for (const game of waiting) if (await playInChild(game)) passed++;
  };
  await Promise.all(Array.from({ length: jobs }, work));
  console.log(`${passed} of ${games.length} games passed.`);
  return passed === games.length;
}
