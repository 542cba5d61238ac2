/*
 * Turns the screen table into PNG files and into numbered sheets that show many of them at once.
 * `drawScreens` sends one request for each group and passes the pictures on as they arrive, also
 * to other callers. `drawSheets` saves them and then builds the sheets from the files on disk, so
 * pictures from earlier runs appear too.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { readSaveText } from '../simulation/samples/sampleSaves';
import { takeShots } from './client';
import type { ShotRequest } from './ShotPage';
import { SCREEN_GROUPS } from './screenTable';

type WindowSize = Pick<ShotRequest, 'width' | 'height'>;

const GRIDS = {
  portrait: { columns: 4, rows: 2, cellWidth: 450 },
  landscape: { columns: 2, rows: 3, cellWidth: 980 },
};
const GAP = 10;
const LABEL_HEIGHT = 30;

const pictureFile = (folder: string, name: string) => join(folder, `${name}.png`);

export async function* drawScreens(
  window: WindowSize,
  isWanted: (name: string) => boolean,
): AsyncGenerator<{ name: string; picture: Buffer }> {
  for (const { sample, screens: all } of SCREEN_GROUPS) {
    const screens = all.filter(({ name }) => isWanted(name));
    if (screens.length === 0) continue;
    // A null sample is sent on as null; only a named one is read.
    const save = sample && (await readSaveText(sample));
    let index = 0;
    for await (const picture of takeShots({ ...window, save, screens })) {
      // Results carry no name and are matched by position, one for each screen in the order of the
      // request. The index has to advance for a null picture too, or the later pictures of the
      // group would get the wrong names.
      const { name } = screens[index++];
      if (picture) yield { name, picture };
    }
  }
}

async function layOutSheets(folder: string, { width, height }: WindowSize): Promise<void> {
  const { columns, rows, cellWidth } = GRIDS[width > height ? 'landscape' : 'portrait'];
  // Each cell takes the shape of the current window: 1440 x 900 gives 980 x 613. An older picture
  // of another shape is stretched to fit.
  const cellHeight = Math.round((cellWidth * height) / width);
  const [stepX, stepY] = [cellWidth + GAP, cellHeight + LABEL_HEIGHT];
  const names = SCREEN_GROUPS.flatMap(({ screens }) => screens.map(({ name }) => name)).filter(name =>
    existsSync(pictureFile(folder, name)),
  );
  for (let number = 1; names.length > 0; number++) {
    const sheet = createCanvas(columns * stepX + GAP, rows * stepY + GAP);
    const context = sheet.getContext('2d');
    context.fillRect(0, 0, sheet.width, sheet.height);
    context.fillStyle = 'white';
    context.font = '20px sans-serif';
    context.imageSmoothingQuality = 'high';
    // `splice` removes the names it hands out, which is what ends the outer loop: 20 portrait
    // names fill sheets of 8, 8 and 4.
    for (const [index, name] of names.splice(0, columns * rows).entries()) {
      const x = GAP + (index % columns) * stepX;
      const y = LABEL_HEIGHT + Math.floor(index / columns) * stepY;
      // `y` is the top edge of the picture, so the text's baseline lies 7 pixels above it, in the
      // label strip.
      context.fillText(name, x, y - 7);
      context.drawImage(await loadImage(pictureFile(folder, name)), x, y, cellWidth, cellHeight);
    }
    const file = join(folder, `sheet-${String(number).padStart(2, '0')}.png`);
    writeFileSync(file, sheet.toBuffer('image/png'));
    console.log(file);
  }
}

/** Draws the screens whose name matches, and lays out all pictures that the folder then has. */
export async function drawSheets(folder: string, window: WindowSize, only: RegExp): Promise<void> {
  mkdirSync(folder, { recursive: true });
  // The pattern must not have the `g` or `y` flag: `test` would then go on from its last match and
  // miss names.
  for await (const { name, picture } of drawScreens(window, each => only.test(each))) {
    writeFileSync(pictureFile(folder, name), picture);
    console.log(pictureFile(folder, name));
  }
  await layOutSheets(folder, window);
}
