import type { Draw } from '../families';
import { brush, pts } from '../ink/brush';
import { createNoise, fbm } from '../ink/noise';
import { css, gold, mix, type Rgb } from '../ink/palette';
import { cloudCurl, darkPlate, inset, jadePlate, plate, tracePlate } from '../ink/plate';
import { eachPixel, grain } from '../ink/texture';

/** A dark lacquer background with faint clouding. */
function lacquerGround(ctx: Parameters<Draw>[0], width: number, height: number, from: Rgb, to: Rgb): void {
  const noise = createNoise(`lacquer ${width}`);
  const step = 3;
  const clouds = eachPixel(Math.ceil(width / step), Math.ceil(height / step), (x, y, out) => {
    const color = mix(from, to, 0.5 + fbm(noise, x / 60, y / 34 + fbm(noise, x / 50, y / 50, 2), 4) * 0.9);
    for (let k = 0; k < 3; k++) out[k] = color[k];
  });
  ctx.drawImage(clouds, 0, 0, width, height);
}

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

/** The cell popup's ground: ink green with a gold border, and clouds in the corners only. */
const worldDialog: Draw = (ctx, { width, height }) => {
  const box = { x: 0, y: 0, width, height };
  plate(ctx, box, {
    ...jadePlate,
    fill: [28, 42, 38],
    rim: [182, 146, 90],
    rimWidth: 5,
    corner: 18,
    line: undefined,
    grain: 0,
  });
  ctx.save();
  tracePlate(ctx, inset(box, 7), 18);
  ctx.clip();
  lacquerGround(ctx, width, height, [20, 32, 30], [42, 60, 53]);
  ctx.restore();
  tracePlate(ctx, inset(box, 15), 18);
  ctx.strokeStyle = css(gold, 0.7);
  ctx.lineWidth = 1.8;
  ctx.stroke();
  for (const [sx, sy] of pts('1,1 -1,1 1,-1 -1,-1')) {
    ctx.save();
    ctx.translate(sx > 0 ? 0 : width, sy > 0 ? 0 : height);
    ctx.scale(sx, sy);
    cloudCurl(ctx, 56, 27, 9, gold, 1.6);
    ctx.restore();
  }
  grain(ctx, 0.25);
};

export const draw: Record<string, Draw> = {
  world_atlas_entry_button: atlasEntry,
  world_location_entry_button: locationEntry,
  world_cell_info_panel_xianxia_v1: worldDialog,
};
