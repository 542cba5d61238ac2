import type { Draw } from '../families';
import { hall } from '../ink/hall';
import { birds, mist, pine } from '../ink/land';
import { css, type Rgb } from '../ink/palette';
import { glow, grain, tooth } from '../ink/texture';
import { range } from './landscape';

const ground: Rgb = [240, 234, 216];

/** Title and buttons lie over the pale middle: towers of rock at both sides, the nearest range at the foot. */
export const menuGround: Draw = (ctx, { width, height }) => {
  ctx.fillStyle = css(ground);
  ctx.fillRect(0, 0, width, height);
  glow(ctx, 640, 300, 420, [255, 238, 198], 0.9);
  range(ctx, {
    seed: 'menu mountains',
    horizon: 900,
    eye: 420,
    from: 520,
    high: 900,
    aside: 0.9,
    veil: 0.28,
    misty: 380,
    ground,
  });
  mist(ctx, 760, 330, 0.7, ground, 'menu far');
  const summits = range(ctx, {
    seed: 'menu near',
    horizon: 1640,
    eye: 560,
    from: 170,
    high: 380,
    aside: 0.2,
    veil: 0.04,
    misty: 190,
    ground,
  });
  const near = summits.filter(({ y }) => y > 1560 && y < 1900);
  const seat = near.find(({ x, scale }) => x > 520 && x < 800 && scale < 0.75);
  if (seat)
    hall(ctx, {
      x: seat.x,
      y: seat.y + 7,
      width: 58,
      storeys: 2,
      columns: 4,
      terrace: 6,
      roof: [66, 82, 80],
      seed: 'menu pavilion',
    });
  near
    .filter(summit => summit !== seat)
    .slice(0, 16)
    .reverse()
    .forEach(({ x, y, scale }, i) => {
      pine(ctx, x, y + 4, scale * (72 + (i % 3) * 16), 0.9, `menu ${i}`);
    });
  mist(ctx, 1790, 300, 0.65, ground, 'menu near');
  birds(ctx, 560, 300, 6, 14, 0.5);
  grain(ctx, 0.4);
  tooth(ctx);
};
