import type { Draw } from '../families';
import { cloudLight } from '../ink/clouds';
import { clamp, createNoise, fbm, smooth } from '../ink/noise';
import { mix, type Rgb } from '../ink/palette';
import { eachPixel, grain } from '../ink/texture';

const LIGHT: Rgb = [252, 250, 241];
const SHADE: Rgb = [178, 194, 196];

/** A bank of clouds; it closes over the screen between two scenes, so its middle hides everything. */
const reveal: Draw = (ctx, { width, height }) => {
  const noise = createNoise('cloud reveal');
  const step = 2;
  const image = eachPixel(Math.ceil(width / step), Math.ceil(height / step), (px, py, out) => {
    const light = cloudLight(noise, px / 92, py / 78);
    const depth = 0.5 + 0.5 * fbm(noise, px / 150, py / 120 + 9, 2);
    const color = mix(mix(SHADE, LIGHT, 0.45 + 0.4 * depth), LIGHT, light);
    for (let k = 0; k < 3; k++) out[k] = color[k] + (SHADE[k] - color[k]) * 0.75 * smooth(0.5, 0.05, light);
    const fromSide = Math.min(px, width / step - px) / (width / step);
    const fromEnd = Math.min(py, height / step - py) / (height / step);
    // Opaque from 10 % of the width and 4 % of the height inwards; outside that, the noise decides where a cloud ends.
    const ragged = clamp(0.36 + fbm(noise, px / 34 + 70, py / 34, 3) * 0.9, 0, 0.68);
    out[3] = 255 * smooth(ragged, ragged + 0.3, fromSide / 0.1) * smooth(ragged, ragged + 0.3, fromEnd / 0.04);
  });
  ctx.imageSmoothingQuality = 'high';
  ctx.drawImage(image, 0, 0, width, height);
  grain(ctx, 0.3);
};

export const draw: Record<string, Draw> = { cloud_reveal: reveal };
