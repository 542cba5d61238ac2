/*
 * Runs one kind of art job per call, chosen by the first command-line argument; anything
 * unrecognised draws all pictures. Each job builds its own `Workshop` and passes the promise of
 * its error messages to `report`, which waits for it and prints the outcome.
 */
import type { Picture } from './pictures';
import { drawSheet } from './sheet';
import { showProgress } from './showProgress';
import { Workshop } from './Workshop';

/** Prints the failures and the elapsed time. */
async function report(what: string, drawing: Promise<string[]>): Promise<void> {
  const started = Date.now();
  const problems = await drawing;
  for (const problem of problems) console.log(`  not made: ${problem}`);
  // Sets only the exit code, so that the summary below is still printed and the process ends by
  // itself. A caller still sees the run as failed if a single item is missing.
  if (problems.length) process.exitCode = 1;
  console.log(
    `${what} ready (${((Date.now() - started) / 1000).toFixed(1)} s${problems.length ? `; ${problems.length} missing` : ''})`,
  );
}

function drawPictures(isWanted?: (picture: Picture) => boolean): Promise<void> {
  const progress = (done: number, total: number) => showProgress('pictures', done, total);
  return report('Pictures, sounds and fonts', new Workshop().draw(isWanted, progress));
}

function drawMap(): Promise<void> {
  const progress = (done: number, total: number) => showProgress('parts of the world map', done, total);
  return report('World map', new Workshop().drawMap(progress));
}

const [option, value, file] = process.argv.slice(2);
if (option === '--sheet') await drawSheet(value!, file!);
else if (option === '--family') await drawPictures(picture => picture.family === value);
else if (option === '--only') await drawPictures(picture => picture.path.endsWith(value!));
else if (option === '--map') await drawMap();
// Writes only the manifests, for tests that draw nothing.
else if (option === '--list') new Workshop();
else await drawPictures();
