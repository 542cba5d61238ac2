import type { Draw } from '../families';
import { smooth } from '../ink/noise';
import { mix, type Rgb } from '../ink/palette';
import { eachPixel } from '../ink/texture';

const colors: Rgb[] = [
  [255, 214, 222],
  [255, 236, 206],
  [255, 255, 250],
  [214, 250, 232],
  [214, 230, 255],
];

/** A stripe of light that passes over a card: white in the middle, pale colours beside it, nothing at the edges. */
export const draw: Draw = (ctx, { width, height }) => {
  const stripe = eachPixel(width, height, (x, y, out) => {
    const across = (x + 0.5) / width;
    const along = (y + 0.5) / height;
    const place = across * (colors.length - 1);
    const at = Math.min(colors.length - 2, Math.floor(place));
    const color = mix(colors[at], colors[at + 1], place - at);
    for (let k = 0; k < 3; k++) out[k] = color[k];
    const middle = 1 - Math.abs(across - 0.5) * 2;
    out[3] = 235 * smooth(0, 0.9, middle) ** 1.4 * smooth(0, 0.16, along) * smooth(1, 0.84, along);
  });
  ctx.drawImage(stripe, 0, 0);
};
