/*
 * Tiles the given images in two columns of one PNG, each scaled to 900 pixels wide and the height
 * that the first image's proportions give.
 */
import { writeFileSync } from 'node:fs';
import { createCanvas, loadImage } from '@napi-rs/canvas';

const [out, ...files] = process.argv.slice(2);
const images = await Promise.all(files.map(f => loadImage(f)));
const w = 900,
  h = Math.round((w * images[0].height) / images[0].width);
const c = createCanvas(w * 2 + 8, (h + 8) * Math.ceil(images.length / 2));
const x = c.getContext('2d');
images.forEach((m, i) => x.drawImage(m, (i % 2) * (w + 8), Math.floor(i / 2) * (h + 8), w, h));
writeFileSync(out, c.toBuffer('image/png'));
