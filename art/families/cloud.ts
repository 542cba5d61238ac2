import type { Draw } from '../families';
import { clamp, createNoise, fbm, seeded, smooth } from '../ink/noise';
import { mix, type Rgb } from '../ink/palette';
import { eachPixel } from '../ink/texture';

/** Rolling clouds in ink and paper; it closes over the screen between two scenes, so its middle hides everything. */
const reveal: Draw = (ctx, { width, height }) => {
  const noise = createNoise('cloud reveal');
  const random = seeded('cloud heads');
  const step = 2;
  // Each head is a round mass, lit at its upper left; later ones lie in front.
  const heads = Array.from({ length: 150 }, (_, i) => {
    const r = 46 + random() * 120;
    return { x: random() * width, y: (i / 150) * (height + 200) - 60 + (random() - 0.5) * 200, r };
  });
  const light: Rgb = [252, 248, 236];
  const middle: Rgb = [232, 226, 208];
  const dark: Rgb = [168, 172, 164];
  const image = eachPixel(Math.ceil(width / step), Math.ceil(height / step), (px, py, out) => {
    const x = px * step + fbm(noise, px / 42, py / 42, 3) * 70;
    const y = py * step + fbm(noise, px / 42 + 9, py / 42, 3) * 70;
    let tone = 0.5;
    for (const head of heads) {
      const dx = (x - head.x) / (head.r * 1.35);
      const dy = (y - head.y) / head.r;
      if (dx > 1 || dx < -1 || dy > 1 || dy < -1) continue;
      const reach = dx * dx + dy * dy;
      if (reach < 1)
        tone +=
          (clamp(0.62 - dy * 0.42 - dx * 0.16 + (reach > 0.8 ? (dy < 0 ? 0.12 : 0) : 0)) - tone) *
          smooth(1, 0.72, reach);
    }
    tone = clamp(tone + fbm(noise, px / 16, py / 10, 3) * 0.12);
    const color = tone > 0.5 ? mix(middle, light, (tone - 0.5) * 2) : mix(dark, middle, tone * 2);
    for (let k = 0; k < 3; k++) out[k] = color[k];
    const fromSide = Math.min(px, width / step - px) / (width / step);
    const fromEnd = Math.min(py, height / step - py) / (height / step);
    // Opaque from 10 % of the width and 4 % of the height inwards; outside that, the noise decides where a cloud ends.
    const ragged = clamp(0.36 + fbm(noise, px / 34 + 70, py / 34, 3) * 0.9, 0, 0.68);
    out[3] =
      255 * smooth(ragged, ragged + 0.3, fromSide / 0.1) * smooth(ragged, ragged + 0.3, fromEnd / 0.04);
  });
  ctx.imageSmoothingQuality = 'high';
  ctx.drawImage(image, 0, 0, width, height);
};

export const draw: Record<string, Draw> = { cloud_reveal: reveal };
