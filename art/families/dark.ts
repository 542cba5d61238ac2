import type { Draw } from '../families';
import { brush } from '../ink/brush';
import { css, gold } from '../ink/palette';
import { darkPlate, plate } from '../ink/plate';

/** A button at the edge of the map, with a compartment for an emblem on its left. */
const entryPlate: Draw = (ctx, { width, height }) => {
  plate(ctx, { x: 0, y: 0, width, height }, { ...darkPlate, rimWidth: 4, corner: 12, shadow: 4, lineGap: 3 });
  ctx.fillStyle = css(gold);
  ctx.fillRect(80, 15, 1.8, height - 34);
};

const locationEntry: Draw = (ctx, picture) => {
  entryPlate(ctx, picture);
  const [x, y] = [46, picture.height / 2 - 2];
  // A compass: a ring, and a needle with one red end.
  ctx.strokeStyle = css([226, 208, 164]);
  ctx.lineWidth = 3;
  ctx.beginPath();
  ctx.arc(x, y, 20, 0, 2 * Math.PI);
  ctx.stroke();
  for (const end of [-1, 1]) {
    ctx.fillStyle = css(end > 0 ? [196, 72, 48] : [226, 208, 164]);
    ctx.beginPath();
    ctx.moveTo(x + 10 * end, y - 14 * end);
    ctx.lineTo(x + 5, y + 4);
    ctx.lineTo(x - 5, y - 4);
    ctx.fill();
  }
};

const atlasEntry: Draw = (ctx, picture) => {
  entryPlate(ctx, picture);
  const [x, y] = [46, picture.height / 2 - 2];
  // An unrolled map: a sheet, a river, two mountains.
  ctx.fillStyle = css([226, 208, 164]);
  ctx.beginPath();
  ctx.roundRect(x - 17, y - 20, 34, 40, 3);
  ctx.fill();
  brush(
    ctx,
    [
      [x - 13, y + 13],
      [x - 2, y + 4],
      [x + 3, y + 10],
      [x + 14, y + 2],
    ],
    { width: 4, color: [70, 122, 122], taper: [0, 0.2] },
  );
  for (const [mx, size] of [
    [x - 6, 15],
    [x + 6, 11],
  ]) {
    ctx.fillStyle = css([76, 66, 56]);
    ctx.beginPath();
    ctx.moveTo(mx - size * 0.6, y + 1);
    ctx.lineTo(mx, y - size);
    ctx.lineTo(mx + size * 0.6, y + 1);
    ctx.fill();
  }
};

export const draw: Record<string, Draw> = {
  world_atlas_entry_button: atlasEntry,
  world_location_entry_button: locationEntry,
};
