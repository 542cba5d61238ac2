import type { Draw } from '../families';
import { brush, pts } from '../ink/brush';
import { createNoise, fbm } from '../ink/noise';
import { css, gold, goldLight, mix, type Rgb } from '../ink/palette';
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

const atlasDrawer: Draw = (ctx, { width, height }) => {
  const box = { x: 0, y: 0, width, height };
  plate(ctx, box, { ...darkPlate, rimWidth: 6, corner: 20, grain: 0 });
  ctx.save();
  tracePlate(ctx, inset(box, 8), 20);
  ctx.clip();
  lacquerGround(ctx, width, height, [34, 28, 26], [54, 44, 38]);
  ctx.restore();
  // The game lays its rows between 7.8 % and 89.5 % of the width; two vertical rules close them on the right.
  const left = width * 0.045;
  const right = width * 0.92;
  ctx.strokeStyle = css([150, 116, 72]);
  ctx.lineWidth = 3;
  tracePlate(ctx, { x: left, y: 34, width: right - left, height: height - 68 }, 16);
  ctx.stroke();
  ctx.fillStyle = css([150, 116, 72], 0.9);
  for (const x of [0.942, 0.96]) ctx.fillRect(width * x, 30, 3, height - 60);
  for (const [x, y, flip] of [
    [left + 44, 66, 1],
    [right - 44, height - 70, -1],
  ])
    cloudCurl(ctx, x, y, 26, [120, 94, 62], 2.2, flip);
  grain(ctx, 0.25);
};

const atlasEntry: Draw = (ctx, { width, height }) => {
  plate(ctx, { x: 0, y: 0, width, height }, { ...darkPlate, rimWidth: 4, corner: 12, shadow: 4, lineGap: 3 });
  const [x, y] = [36, height / 2 - 2];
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
  ctx.fillStyle = css(gold);
  ctx.fillRect(66, 15, 1.8, height - 34);
};

/** The world map's dialog: ink green with a gold border, and clouds in the corners only. */
const worldDialog: Draw = (ctx, { width, height }) => {
  const box = { x: 0, y: 0, width, height };
  plate(ctx, box, {
    ...jadePlate,
    fill: [28, 42, 38],
    rim: [182, 146, 90],
    rimWidth: 7,
    corner: 24,
    line: undefined,
    grain: 0,
  });
  ctx.save();
  tracePlate(ctx, inset(box, 9), 24);
  ctx.clip();
  lacquerGround(ctx, width, height, [20, 32, 30], [42, 60, 53]);
  ctx.restore();
  tracePlate(ctx, inset(box, 20), 24);
  ctx.strokeStyle = css(gold, 0.7);
  ctx.lineWidth = 1.8;
  ctx.stroke();
  for (const [sx, sy] of pts('1,1 -1,1 1,-1 -1,-1')) {
    ctx.save();
    ctx.translate(sx > 0 ? 0 : width, sy > 0 ? 0 : height);
    ctx.scale(sx, sy);
    cloudCurl(ctx, 66, 58, 30, goldLight, 2.6);
    cloudCurl(ctx, 48, 104, 15, gold, 1.8);
    ctx.restore();
  }
  grain(ctx, 0.25);
};

export const draw: Record<string, Draw> = {
  world_atlas_button: (ctx, { width, height }) =>
    plate(
      ctx,
      { x: 0, y: 0, width, height },
      {
        ...darkPlate,
        fill: [66, 62, 58],
        rim: [164, 146, 118],
        line: [112, 102, 88],
        corner: 12,
        rimWidth: 4,
        lineGap: 4,
        grain: 0.2,
      },
    ),
  world_atlas_drawer_bg: atlasDrawer,
  world_atlas_entry_button: atlasEntry,
  world_atlas_grade_button: (ctx, { width, height }) =>
    plate(
      ctx,
      { x: 0, y: 0, width, height },
      {
        ...darkPlate,
        fill: [54, 51, 49],
        rim: [146, 130, 106],
        line: [98, 90, 80],
        corner: 9,
        rimWidth: 3,
        lineGap: 3,
      },
    ),
  world_cell_info_panel_xianxia_v1: worldDialog,
};
