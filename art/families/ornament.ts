import type { Draw } from '../families';
import { brush } from '../ink/brush';
import { cinnabar, css, darker, gold, goldLight, lighter } from '../ink/palette';
import { cloudCurl } from '../ink/plate';
import { part } from '../ink/texture';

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

const ribbon: Draw = (ctx, { width }) => {
  part(
    ctx,
    c => {
      c.fillStyle = css(cinnabar);
      c.beginPath();
      for (const [x, y] of [
        [4, width * 0.52],
        [width * 0.52, 4],
        [width * 0.96, 4],
        [4, width * 0.96],
      ])
        c.lineTo(x, y);
      c.fill();
      c.fillStyle = css(darker(cinnabar, 0.3));
      c.fillRect(4, width * 0.9, 12, 8);
      c.strokeStyle = css(lighter(gold, 0.4));
      c.lineWidth = 2.4;
      for (const reach of [0.58, 0.9]) {
        c.beginPath();
        c.moveTo(4, width * reach);
        c.lineTo(width * reach, 4);
        c.stroke();
      }
    },
    { depth: 6, rough: 0.15, outline: 1.6 },
  );
};

export const draw: Record<string, Draw> = {
  embellish: headingLeft,
  auction_invitation_divider_v1: cloudDivider,
  auction_invitation_selected_ribbon_v1: ribbon,
};
