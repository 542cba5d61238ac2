/*
 * Paints a small ink landscape whose lower part dissolves into transparency. Sun, peaks, pine and
 * cranes go down in that order, and a final erasing pass fades what lies below.
 */
import type { Draw } from '../families';
import { rows } from '../ink/brush';
import { crag, type Stone } from '../ink/crag';
import { cragPine, crane } from '../ink/growth';
import { css, paper } from '../ink/palette';

const inkStone: Stone = {
  light: [222, 212, 190],
  middle: [158, 148, 128],
  dark: [74, 68, 58],
  head: [140, 150, 136],
  moss: [112, 124, 104],
  mossy: 0.5,
};

/** A few peaks in thin ink that dissolve into the paper, above the sentence of an empty list. */
const quietPeaks: Draw = (ctx, { width, height }) => {
  ctx.fillStyle = css([196, 90, 60], 0.4);
  ctx.beginPath();
  ctx.arc(452, 112, 34, 0, 2 * Math.PI);
  ctx.fill();
  // Later peaks cover earlier ones; the last has the thinnest veil, 0.2, and so stands out as the
  // nearest.
  for (const [x, top, half, high, veil] of rows(
    '130,230,76,190,0.62 400,170,84,250,0.6 520,250,74,170,0.64 330,250,72,170,0.42 226,146,88,274,0.2',
  )) {
    crag(ctx, {
      x,
      top,
      half,
      height: high,
      veil,
      flat: 0.45,
      foot: 0.7,
      air: paper,
      stone: inkStone,
      seed: `quiet ${x}`,
    });
  }
  // Rooted close to the last peak's top at 226, 146; move both together.
  cragPine(ctx, 232, 154, 112, { air: paper, veil: 0.25 }, 'quiet', 1);
  crane(ctx, 530, 96, 34, 0, true);
  crane(ctx, 574, 140, 24, 0.1, true);
  const mist = ctx.createLinearGradient(0, height * 0.62, 0, height * 0.95);
  mist.addColorStop(0, css(paper, 0));
  mist.addColorStop(1, css(paper));
  // Now the gradient's alpha erases instead of paints: nothing at 62% of the height, everything
  // from 95% down. Its colour has no effect, and anything painted later in this mode would erase
  // too.
  ctx.globalCompositeOperation = 'destination-out';
  ctx.fillStyle = mist;
  ctx.fillRect(0, 0, width, height);
};

export const draw: Record<string, Draw> = { empty_vignette: quietPeaks };
