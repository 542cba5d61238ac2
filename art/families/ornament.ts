/*
 * Draws the ornament left of a heading: two tapering gold strokes that start beside a
 * diamond-shaped knot.
 */
import type { Draw } from '../families';
import { brush } from '../ink/brush';
import { cinnabar, css, darker, gold, goldLight } from '../ink/palette';

/** A knot at the heading, and a stroke that thins out to the left. */
const headingLeft: Draw = (ctx, { width, height }) => {
  const y = height / 2;
  brush(
    ctx,
    [
      [width - 34, y],
      [width * 0.5, y + 1],
      [2, y],
    ],
    { width: 5, color: gold, taper: [0, 0.95], rough: 0.2 },
  );
  brush(
    ctx,
    [
      [width - 40, y + 8],
      [width * 0.55, y + 8],
      [width * 0.3, y + 6],
    ],
    { width: 2, color: gold, taper: [0, 0.9] },
  );
  ctx.save();
  ctx.translate(width - 18, y);
  ctx.rotate(Math.PI / 4);
  // Largest first, since each square covers the middle of the one before. This leaves a dark edge
  // of 2 pixels and a gold band of 4 round the red centre.
  for (const [size, color] of [
    [20, darker(gold, 0.4)],
    [16, goldLight],
    [8, cinnabar],
  ] as const) {
    ctx.fillStyle = css(color);
    ctx.fillRect(-size / 2, -size / 2, size, size);
  }
  ctx.restore();
};

export const draw: Record<string, Draw> = {
  embellish: headingLeft,
};
