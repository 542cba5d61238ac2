import type { Draw } from '../families';
import { brush, pts, trace } from '../ink/brush';
import { cinnabar, css, darker, gold, goldLight, lighter, type Rgb } from '../ink/palette';
import { cloudCurl } from '../ink/plate';
import { glow } from '../ink/texture';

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

const cloudDivider: Draw = (ctx, { width, height }) => {
  const y = height / 2;
  for (const side of [-1, 1]) {
    const x = width / 2 + side * 22;
    cloudCurl(ctx, x, y + 1, 21, gold, 2.4, side);
    brush(
      ctx,
      [
        [x + side * 22, y + 6],
        [x + side * 50, y + 3],
        [width / 2 + side * 98, y + 1],
      ],
      { width: 3.4, color: gold, taper: [0, 0.9] },
    );
  }
  ctx.fillStyle = css(cinnabar);
  ctx.beginPath();
  ctx.arc(width / 2, y, 4.5, 0, 7);
  ctx.fill();
};

/** Silk laid over the corner of a card, its ends folded under the edge. */
const ribbon: Draw = (ctx, { width }) => {
  const strip = (from: number, to: number, color: Rgb) => {
    trace(ctx, [
      [0, width * from],
      [width * from, 0],
      [width * to, 0],
      [0, width * to],
    ]);
    ctx.fillStyle = css(color);
    ctx.fill();
  };
  strip(0.5, 0.97, darker(cinnabar, 0.6));
  strip(0.52, 0.95, cinnabar);
  strip(0.52, 0.66, lighter(cinnabar, 0.12));
  for (const at of [0.56, 0.89]) strip(at, at + 0.02, [240, 206, 132]);
  // The silk is shaded where it bends around the edge.
  for (const [x, y] of pts('0,0.735 0.735,0'))
    glow(ctx, x * width, y * width, width * 0.2, [70, 18, 14], 0.5);
  // Clips the shading to the silk.
  ctx.globalCompositeOperation = 'destination-in';
  strip(0.5, 0.97, cinnabar);
};

export const draw: Record<string, Draw> = {
  embellish: headingLeft,
  auction_invitation_divider_v1: cloudDivider,
  auction_invitation_selected_ribbon_v1: ribbon,
};
