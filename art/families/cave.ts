import type { Draw } from '../families';
import { glow, layer, lightColumn, wornEdge } from '../ink/texture';
import { mistBank, vista } from '../scenes/vista';
import { paintCaveDwelling } from './marker';

/** A cave at dusk, with its light rising into the sky. */
const cavePainting: Draw = (ctx, { width, height }) => {
  const middle = width / 2;
  vista(ctx, {
    sky: [52, 92, 112],
    air: [206, 204, 176],
    low: [232, 220, 186],
    rocks:
      '210,120,70,330,0.5,0.75 380,190,64,300,0.6,0.7 880,170,70,300,0.55,0.72 1060,100,76,360,0.5,0.68 290,250,90,320,0.6,0.42 960,240,96,330,0.6,0.4 70,150,120,460,0.6,0.12,120 1200,190,124,430,0.7,0.1,130',
    mists: '630,400,620,70,0.75,4 630,500,560,60,0.7,6',
  });
  glow(ctx, middle, 190, 380, [255, 240, 196], 0.55);
  lightColumn(ctx, middle, 150, 110, [255, 244, 206], 0.85);
  // Half of 524 is 262, which puts the dwelling on the same axis as the glow and the light column.
  // Its own 448 by 448 layer is enlarged about 1.17 times here. It has to follow both lights to
  // stand in front of them.
  ctx.drawImage(layer(448, 448, paintCaveDwelling), middle - 262, 34, 524, 524);
  // Painted after the dwelling, the two mirrored banks lie in front of it.
  mistBank(ctx, 330, height - 30, 240, 56, [244, 238, 216], 0.85);
  mistBank(ctx, width - 330, height - 30, 240, 56, [244, 238, 216], 0.85);
  wornEdge(ctx, 6, 'cave');
};

export const draw: Record<string, Draw> = { world_cave_painting_v1: cavePainting };
