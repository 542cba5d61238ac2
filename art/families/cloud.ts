import type { Draw } from '../families';
import { cloudSea } from '../ink/clouds';
import { clamp, createNoise, fbm, smooth } from '../ink/noise';
import { eachPixel, grain } from '../ink/texture';

/** The clouds that cover the screen during a scene transition; their middle must be opaque. */
const reveal =
  (size: number): Draw =>
  (ctx, { width, height }) => {
    const noise = createNoise('cloud reveal');
    const clouds = cloudSea(
      width,
      [0, height],
      size,
      { light: [254, 252, 244], shade: [200, 212, 210], line: [150, 162, 160] },
      'reveal',
    );
    const image = eachPixel(width, height, (x, y, out) => {
      clouds(x, y, out);
      const fromSide = Math.min(x, width - x) / width;
      const fromEnd = Math.min(y, height - y) / height;
      if (fromSide > 0.1 && fromEnd > 0.04) return;
      // Opaque from 10 % of the width and 4 % of the height inwards; outside that, the noise decides where a cloud ends.
      const ragged = clamp(0.24 + fbm(noise, x / 90 + 70, y / 90, 3) * 0.7, 0, 0.5);
      out[3] =
        255 * smooth(ragged, ragged + 0.5, fromSide / 0.1) * smooth(ragged, ragged + 0.5, fromEnd / 0.04);
    });
    ctx.drawImage(image, 0, 0);
    grain(ctx, 0.3);
  };

export const draw: Record<string, Draw> = { cloud_reveal: reveal(250), cloud_reveal_wide: reveal(200) };
