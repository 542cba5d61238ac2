import type { Picture } from './pictures';
import { drawSheet } from './sheet';
import { showProgress } from './showProgress';
import { Workshop } from './Workshop';

/** Says what could not be made, and how long the rest took. */
async function report(what: string, drawing: Promise<string[]>): Promise<void> {
  const started = Date.now();
  const problems = await drawing;
  for (const problem of problems) console.log(`  not made: ${problem}`);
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
// Tests that draw nothing need the lists of what there is.
else if (option === '--list') new Workshop();
else await drawPictures();
