/*
 * Selects pictures, paints them one after another and places them in rows from left to right. The
 * sheet itself is created only after that loop, because its height follows from the last row. A
 * picture that fails to paint is logged and takes no space.
 */
import { writeFileSync } from 'node:fs';
import { createCanvas } from '@napi-rs/canvas';
import { readPictures } from './pictures';
import { paint } from './worker';

const WIDTH = 1800;
const GAP = 16;

/**
 * Writes a contact sheet as PNG: a whole family, or all pictures with that path suffix, at real size on the game's
 * paper colour.
 */
export async function drawSheet(family: string, file: string): Promise<void> {
  const pictures = readPictures().filter(
    picture => picture.width && (picture.family === family || picture.path.endsWith(family)),
  );
  if (!pictures.length) throw new Error(`No family or picture is named ${family}`);
  const placed: { x: number; y: number; image: Awaited<ReturnType<typeof paint>>['canvas'] }[] = [];
  let x = GAP;
  let y = GAP;
  let rowHeight = 0;
  for (const picture of pictures) {
    const ctx = await paint(picture).catch((error: Error) =>
      console.log(`  not made: ${picture.path}: ${error.message}`),
    );
    if (!ctx) continue;
    // Three 600-wide pictures start at 16, 632 and, since 1248 + 616 exceeds 1800, at 16 again.
    // Testing `x > GAP` keeps an over-wide picture from leaving an empty row above it.
    if (x + picture.width + GAP > WIDTH && x > GAP) {
      x = GAP;
      y += rowHeight + GAP;
      rowHeight = 0;
    }
    placed.push({ x, y, image: ctx.canvas });
    x += picture.width + GAP;
    rowHeight = Math.max(rowHeight, picture.height);
  }
  const sheet = createCanvas(WIDTH, y + rowHeight + GAP);
  const ctx = sheet.getContext('2d');
  ctx.fillStyle = 'rgb(214,203,178)';
  ctx.fillRect(0, 0, sheet.width, sheet.height);
  for (const item of placed) ctx.drawImage(item.image, item.x, item.y);
  writeFileSync(file, sheet.toBuffer('image/png'));
}
