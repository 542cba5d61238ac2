import type { Draw } from '../families';
import { brush, type Point } from '../ink/brush';
import { createNoise } from '../ink/noise';
import { css, type Rgb } from '../ink/palette';
import { glow } from '../ink/texture';

const FRAMES = 8;

/** Fire and vapour that lick out from behind a furnace; the last frame runs into the first. */
export const draw: Draw = (ctx, { width, path }) => {
  const phase = (Number(path.split('/').at(-1)) - 1) / FRAMES;
  const m = width / 2;
  const noise = createNoise('craft fire');
  const turn = (offset: number) => [
    Math.cos((phase + offset) * Math.PI * 2),
    Math.sin((phase + offset) * Math.PI * 2),
  ];
  glow(ctx, m, m * 1.06, m * 0.98, [255, 150, 60], 0.55 + 0.08 * turn(0)[0]);
  const layers: [count: number, size: number, color: Rgb, alpha: number][] = [
    [26, 1, [226, 74, 30], 0.55],
    [26, 0.8, [246, 140, 48], 0.7],
    [22, 0.58, [255, 220, 130], 0.85],
  ];
  for (const [count, size, color, alpha] of layers) {
    for (let i = 0; i < count; i++) {
      const angle = (i / count) * Math.PI * 2;
      // Noise is read along a circle in time, which closes the loop.
      const [tx, ty] = turn(i * 0.37);
      const live = noise(i * 3.1 + tx * 0.9, ty * 0.9 + size * 10);
      const up = 0.5 - Math.sin(angle) * 0.5;
      const reach = m * (0.2 + 0.26 * up + 0.16 * live) * size;
      const [x, y] = [m + Math.cos(angle) * m * 0.5, m * 1.06 + Math.sin(angle) * m * 0.46];
      const sway = live * 26;
      const tip: Point = [
        x + Math.cos(angle) * reach * 0.55 + sway,
        y + Math.sin(angle) * reach * 0.4 - reach * 0.75,
      ];
      brush(ctx, [[x, y], [(x + tip[0]) / 2 + Math.cos(angle) * 9, (y + tip[1]) / 2], tip], {
        width: 34 * size,
        color,
        alpha,
        taper: [0.1, 0.85],
        rough: 0.1,
        seed: i,
      });
    }
  }
  for (let i = 0; i < 16; i++) {
    // Sparks rise once in a loop.
    const life = (phase + i / 16) % 1;
    const x = m + Math.sin(i * 2.4) * m * 0.62 + Math.sin(life * 6 + i) * 9;
    ctx.fillStyle = css([255, 232, 160], 1 - life);
    ctx.beginPath();
    ctx.arc(x, m * 1.4 - life * m * 1.3, 3.6 * (1 - life * 0.6), 0, 7);
    ctx.fill();
  }
};
