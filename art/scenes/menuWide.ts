import type { Draw } from '../families';
import { hall } from '../ink/hall';
import { birds, mist, pine } from '../ink/land';
import { createNoise, fbm, smooth } from '../ink/noise';
import { css, type Rgb } from '../ink/palette';
import { eachPixel, glow, grain, tooth } from '../ink/texture';
import { range } from './landscape';

const ground: Rgb = [240, 234, 216];

/** The launch menu for windows that are wider than high: its column of words stands in the open middle. */
export const menuGroundWide: Draw = (ctx, { width, height }) => {
  ctx.fillStyle = css(ground);
  ctx.fillRect(0, 0, width, height);
  glow(ctx, width * 0.7, 210, 330, [255, 236, 192], 0.9);
  range(ctx, {
    seed: 'wide far',
    horizon: 620,
    eye: 380,
    from: 620,
    high: 900,
    aside: 1,
    veil: 0.3,
    misty: 330,
    ground,
  });
  mist(ctx, 560, 260, 0.7, ground, 'wide far');
  const summits = range(ctx, {
    seed: 'wide near',
    horizon: 930,
    eye: 460,
    from: 190,
    high: 420,
    aside: 0.8,
    veil: 0.05,
    misty: 170,
    ground,
  });
  const near = summits.filter(({ x, y }) => y > 640 && y < 1080 && Math.abs(x - width / 2) > 330);
  const seat = near.find(({ x, scale }) => x > width * 0.7 && x < width * 0.9 && scale < 0.8);
  if (seat)
    hall(ctx, {
      x: seat.x,
      y: seat.y + 7,
      width: 62,
      storeys: 2,
      columns: 4,
      terrace: 6,
      roof: [66, 82, 80],
      seed: 'wide pavilion',
    });
  near
    .filter(summit => summit !== seat)
    .slice(0, 18)
    .reverse()
    .forEach(({ x, y, scale }, i) => {
      pine(ctx, x, y + 4, scale * (70 + (i % 3) * 16), 0.9, `wide ${i}`);
    });
  mist(ctx, height - 150, 220, 0.6, ground, 'wide near');
  birds(ctx, width * 0.64, 290, 6, 13, 0.5);
  grain(ctx, 0.4);
  tooth(ctx);
};

/** A loose bank of mist on nothing, to drift over a landscape. */
export const mistBank: Draw = (ctx, { width, height }) => {
  const noise = createNoise('drifting mist');
  const image = eachPixel(width / 2, height / 2, (px, py, out) => {
    const [x, y] = [(px * 2) / width, (py * 2) / height];
    const body = smooth(0, 0.3, x) * smooth(1, 0.7, x) * smooth(0, 0.45, y) * smooth(1, 0.6, y);
    const cloud = 0.45 + 0.9 * fbm(noise, x * 5.5 + fbm(noise, x * 4, y * 2, 2), y * 3.2, 5);
    out[0] = 250;
    out[1] = 247;
    out[2] = 236;
    out[3] = 235 * body * smooth(0.12, 0.85, cloud);
  });
  ctx.drawImage(image, 0, 0, width, height);
};
