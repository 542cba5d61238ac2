/*
 * Builds the pictures in the docs folder, each a row of screens side by side on a transparent
 * ground, saved as WebP. The screens of a row share one window size and come from `drawScreens`,
 * which yields them in the order of the screen table.
 */
import { mkdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';
import { drawScreens } from './sheets';

const DESKTOP = { width: 1440, height: 900 };
const PHONE = { width: 540, height: 1200 };
const GAP = 16;
const WIDTH = 1280;

/** Each picture is a row of screens from `screenTable.ts`. */
const PICTURES = [
  { file: 'sect', window: DESKTOP, screens: ['peak-main'] },
  { file: 'world', window: DESKTOP, screens: ['map-teams'] },
  {
    file: 'phone',
    window: PHONE,
    screens: ['member-talents', 'alchemyRoom', 'auction-bidding', 'kunlun-venue'],
  },
];

const folder = fileURLToPath(new URL('../../docs/', import.meta.url));

export async function drawReadmePictures(): Promise<void> {
  mkdirSync(folder, { recursive: true });
  for (const { file, window, screens } of PICTURES) {
    const step = window.width + GAP;
    const parts = [];
    for await (const { name, picture } of drawScreens(window, each => screens.includes(each))) {
      // The place follows the list here, not the order of arrival: a phone step is 540 + 16 = 556,
      // so 'auction-bidding' at index 2 starts at 1112.
      parts.push({ input: picture, left: screens.indexOf(name) * step, top: 0 });
    }
    // No gap follows the last screen: four phones give 4 * 556 - 16 = 2208 pixels.
    const size = { width: screens.length * step - GAP, height: window.height };
    const ground = sharp({ create: { ...size, channels: 4, background: 'transparent' } });
    // Rendered to a buffer first, because sharp resizes before it composites within one pipeline,
    // whatever the order of the calls.
    const row = await ground.composite(parts).png().toBuffer();
    const written = await sharp(row).resize(WIDTH).webp({ quality: 82 }).toFile(`${folder}${file}.webp`);
    console.log(`docs/${file}.webp (${Math.round(written.size / 1024)} KB)`);
  }
}
