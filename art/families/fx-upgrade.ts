/*
 * Paints one frame of a short animation, with the frame number taken from the last segment of the
 * path. Each layer gets its strength from ramps over that number, so no state passes between
 * frames and any frame can be drawn alone.
 */
import type { Draw } from '../families';
import { seeded, smooth } from '../ink/noise';
import { css, goldLight, type Rgb } from '../ink/palette';
import { glow, lightColumn } from '../ink/texture';

const FRAMES = 8;
const light: Rgb = [255, 240, 186];

/** The effect over a building that was just upgraded: a ring on the ground, motes, a pillar of light, then sparks. */
export const draw: Draw = (ctx, { width, height, path }) => {
  const frame = Number(path.split('/').at(-1));
  const [x, ground] = [width / 2, height * 0.76];
  const pillar = smooth(2.4, 4.6, frame) * (1 - smooth(5.2, 7.2, frame));
  const ring = smooth(0, 2, frame) * (1 - smooth(5, 8, frame));
  const reach = width * (0.2 + 0.25 * smooth(0.4, 4, frame));
  for (const [size, line, alpha] of [
    [1, 16, 0.35],
    [1, 6, 0.95],
    [0.72, 4, 0.6],
  ]) {
    ctx.strokeStyle = css(line > 10 ? [255, 206, 110] : light, alpha * ring);
    ctx.lineWidth = line;
    ctx.beginPath();
    // The end angle of 7 is more than a full turn, so the ellipse closes.
    ctx.ellipse(x, ground, reach * size, reach * size * 0.32, 0, 0, 7);
    ctx.stroke();
  }
  if (pillar > 0) {
    lightColumn(ctx, x, ground, reach * 0.8, light, 0.85 * pillar);
    glow(ctx, x, ground, reach * 1.05, light, 0.8 * pillar);
  }
  const random = seeded('motes');
  const shown = smooth(1.4, 3.4, frame);
  for (let i = 0; i < 64; i++) {
    const start = random() * 0.6;
    const life = frame / FRAMES - start * 0.5;
    const [side, size] = [random() * 2 - 1, 3 + random() * 6];
    const y = ground - life * height * (0.5 + random() * 0.5);
    const alpha = shown * Math.max(0, 1 - Math.max(0, life - 0.45) * 1.7);
    // This skip must stay after the mote's four random draws. A hidden mote then still uses up its
    // share, and mote i keeps the same start, side, size and speed in each frame.
    if (life <= 0 || alpha <= 0) continue;
    const mx = x + side * reach * (0.9 - life * 0.25);
    glow(ctx, mx, y, size * 3, [255, 214, 120], alpha * 0.7);
    ctx.fillStyle = css(i % 3 ? light : goldLight, alpha);
    ctx.beginPath();
    ctx.ellipse(mx, y, size * 0.4, size * 0.8, 0, 0, 7);
    ctx.fill();
  }
};
