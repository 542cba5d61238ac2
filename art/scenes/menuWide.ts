/*
 * Composes the menu background for wide windows and a separate sheet of mist. The still picture
 * reuses farSect and founder with its own vista and coordinates, again from back to front with the
 * paper texture last. The mist is computed pixel by pixel and varies only in opacity.
 */
import type { Draw } from '../families';
import { crane, crownTree, tufts } from '../ink/growth';
import { createNoise, fbm, smooth } from '../ink/noise';
import type { Rgb } from '../ink/palette';
import { eachPixel, grain, tooth } from '../ink/texture';
import { hall } from '../solid/hall';
import { farSect, founder } from './menu';
import { mistBank, type VistaStyle, vista } from './vista';

const air: Rgb = [243, 237, 222];

/**
 * Some rocks are footings: 1024,392 for farSect, 1830,940 for the hall and 330,880 for the tree
 * and founder. Their places have to agree with the calls below.
 */
const WIDE: VistaStyle = {
  sky: [222, 226, 216],
  air,
  sun: [1300, 250, 460, [255, 234, 186]],
  rocks:
    '120,230,170,620,0.15,0.84 420,330,130,520,0.2,0.86 700,280,110,560,0.12,0.87 1380,300,130,560,0.12,0.87 1660,220,180,640,0.15,0.84 1950,310,140,560,0.2,0.8 1024,392,150,520,0.85,0.44 880,520,70,360,0.5,0.6 1176,540,76,360,0.6,0.58 300,470,96,560,0.5,0.56,84 1790,480,104,560,0.5,0.54,90 570,600,80,420,0.6,0.56 1480,590,80,420,0.6,0.56,70 ' +
    '500,880,90,420,0.6,0.3,80 1560,860,100,420,0.6,0.3 1700,960,70,300,0.6,0.26 90,700,170,640,0.7,0.12,190 1980,720,160,620,0.7,0.1,180 330,880,190,420,1,0.02 1830,940,130,360,1,0.06',
  mists: '1024,770,1000,100,1,13 1024,900,1100,120,0.9,13 1024,1100,1100,90,0.8,18',
};

/** The launch menu's background for landscape windows, with room for the menu column in the middle. */
export const menuGroundWide: Draw = ctx => {
  vista(ctx, WIDE);
  farSect(ctx, 1024, 416, 140);
  // Covers the lower end of the stair, which farSect starts at 416 + 140 * 2.3, or 738.
  mistBank(ctx, 1024, 730, 460, 70, [250, 246, 234], 0.95);
  hall(ctx, {
    x: 1830,
    y: 952,
    width: 96,
    storeys: 2,
    columns: 5,
    terrace: 9,
    roof: [84, 112, 112],
    turn: -0.35,
    line: 1,
    shadow: 0.2,
  });
  crownTree(ctx, 160, 902, 140, [226, 160, 156], { air, veil: 0.05 }, 'wide');
  founder(ctx, 290, 904, 116);
  tufts(ctx, 300, 914, 90, 12, { air, veil: 0 }, 'wide', [104, 132, 88]);
  crane(ctx, 738, 300, 62, -0.12);
  crane(ctx, 806, 356, 44, -0.06);
  crane(ctx, 684, 372, 36, -0.06);
  grain(ctx, 0.3);
  tooth(ctx, 0.08);
};

/** A bank of mist on a transparent background, to drift over a landscape. */
export const driftingMist: Draw = (ctx, { width, height }) => {
  const noise = createNoise('drifting mist');
  // Computed at half size and enlarged when drawn, which costs a quarter of the pixels and suits
  // soft shapes.
  const image = eachPixel(width / 2, height / 2, (px, py, out) => {
    const [x, y] = [(px * 2) / width, (py * 2) / height];
    // Falls to nothing at all four borders, so no straight edge shows while the sheet moves. It is
    // full for x from 0.3 to 0.7 and y from 0.45 to 0.6.
    const body = smooth(0, 0.3, x) * smooth(1, 0.7, x) * smooth(0, 0.45, y) * smooth(1, 0.6, y);
    // The inner noise shifts the x of the outer one, which bends the cloud into wisps.
    const cloud = 0.45 + 0.9 * fbm(noise, x * 5.5 + fbm(noise, x * 4, y * 2, 2), y * 3.2, 5);
    out[0] = 250;
    out[1] = 247;
    out[2] = 236;
    // Thin cloud, up to 0.12, vanishes entirely, which tears holes in the bank; the densest stays
    // slightly translucent at 235.
    out[3] = 235 * body * smooth(0.12, 0.85, cloud);
  });
  ctx.drawImage(image, 0, 0, width, height);
};
