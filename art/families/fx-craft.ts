/*
 * Paints one of eight frames of flames and rising sparks. The frame number becomes a phase from 0
 * to 7/8, on which all movement depends, so the last frame leads back to the first.
 */
import type { Draw } from '../families';
import { fire } from '../ink/fire';
import { css } from '../ink/palette';
import { glow } from '../ink/texture';

const FRAMES = 8;

/** Fire and vapour behind a furnace, as a seamless loop. */
export const draw: Draw = (ctx, { width, height, path }) => {
  const phase = (Number(path.split('/').at(-1)) - 1) / FRAMES;
  const m = width / 2;
  glow(ctx, m, height * 0.54, m * 0.98, [255, 168, 84], 0.6 + 0.06 * Math.cos(phase * Math.PI * 2));
  for (const [x, size, seed] of [
    [-0.27, 0.62, 'left'],
    [0.28, 0.6, 'right'],
    [0, 0.94, 'middle'],
  ] as const) {
    const style = {
      x: m + x * width,
      y: height * 0.9,
      phase: (phase + Math.abs(x)) % 1,
      seed: `craft ${seed}`,
    };
    fire(ctx, { ...style, width: width * 0.42 * (x ? 0.8 : 1.3), height: height * size });
  }
  for (let i = 0; i < 16; i++) {
    // Each spark rises once per loop.
    const life = (phase + i / 16) % 1;
    const x = m + Math.sin(i * 2.4) * m * 0.66 + Math.sin(life * 6 + i) * 9;
    const y = height * 0.8 - life * height * 0.74;
    glow(ctx, x, y, 9, [255, 190, 100], 0.8 * (1 - life));
    ctx.fillStyle = css([255, 240, 186], 1 - life);
    ctx.beginPath();
    ctx.arc(x, y, 2.4 * (1 - life * 0.6), 0, 7);
    ctx.fill();
  }
};
