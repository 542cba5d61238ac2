/*
 * Paints the upright menu background from back to front: the vista, the distant halls, mist across
 * their stair, then the tree and figure in the foreground, with grain and tooth over the whole.
 * farSect and founder take a place and a scale, which lets another layout reuse them. The shared
 * air colour ties the veiled parts together, so distance fades towards one tone.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import type { Point } from '../ink/brush';
import { crane, crownTree, tufts } from '../ink/growth';
import type { Rgb } from '../ink/palette';
import { stairway } from '../ink/stairway';
import { glow, grain, layer, tooth } from '../ink/texture';
import { raiseFigure } from '../solid/figure';
import { type HallStyle, raiseHall } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { mistBank, type VistaStyle, vista } from './vista';

const air: Rgb = [243, 237, 222];
const sky: Rgb = [222, 226, 216];

/** The future sect: halls on a summit above the clouds, and a stair that disappears into them. */
export function farSect(ctx: SKRSContext2D, x: number, y: number, size: number, veil = 0.3): void {
  // The layer is as large as the canvas, so the same x and y hold on both and the sheet can be
  // laid back at 0, 0.
  const { width, height } = ctx.canvas;
  glow(ctx, x, y - size * 0.7, size * 2.2, [255, 244, 212], 0.9);
  const sheet = layer(width, height, own => {
    // The path climbs from far below to the foot of the halls at x, y. With y 836 and size 150 it
    // starts at 1181, where menuGround's mist bank at 1190 swallows it.
    const way: Point[] = [
      [x - size * 0.5, y + size * 2.3],
      [x - size * 0.1, y + size * 1.7],
      [x + size * 0.22, y + size * 1.1],
      [x - size * 0.04, y + size * 0.5],
      [x, y],
    ];
    const stone: Rgb = [204, 192, 162];
    const flights = stairway({
      way,
      width: () => size * 0.2,
      stone,
      air,
      veil: () => veil * 0.4,
      seed: 'far sect',
    });
    // Higher flights are further away, so they go first and the lower ones overlap them.
    for (const flight of flights.sort((a, b) => a.y - b.y)) flight.paint(own);
    stand(
      own,
      { x, y: y - size * 0.02, size: size * 1.7, turn: 0.12, line: 1, shadow: 0, veil: veil * 0.4, air },
      solid => {
        const style = { roof: [74, 104, 110], wood: [160, 72, 52] } satisfies Partial<HallStyle>;
        solid.at({ y: 8 }, one =>
          raiseHall(one, { ...style, width: 46, depth: 26, height: 13, storeys: 3, columns: 7, terrace: 6 }),
        );
        // The wings mirror each other at 43 and stand a little forward of the main hall, with a
        // smaller y than its 8.
        for (const side of [-1, 1])
          solid.at({ x: side * 43, y: -2 }, one =>
            raiseHall(one, { ...style, width: 22, depth: 14, height: 9, columns: 4, terrace: 4 }),
          );
      },
    );
  });
  ctx.save();
  // Fading the finished sheet once keeps hidden parts hidden; fading piece by piece would let the
  // stair show through the halls. A veil of 0.3 leaves 0.7 opacity here, on top of the 0.12 of air
  // already mixed into stone and halls.
  ctx.globalAlpha = 1 - veil;
  ctx.drawImage(sheet, 0, 0);
  ctx.restore();
}

/** The founder on a foreground rock, holding the shining founding token. */
export function founder(ctx: SKRSContext2D, x: number, y: number, height: number): void {
  // Painted first so that it shines from behind the figure. It lies to the right because the near
  // half turn below carries the raised hand, at model x -25, to that side.
  glow(ctx, x + height * 0.3, y - height * 0.76, height * 0.62, [255, 222, 146], 0.95);
  stand(ctx, { x, y, size: height, turn: Math.PI - 0.2, line: 1 }, solid => {
    raiseFigure(solid, {
      wind: -0.6,
      robe: [84, 122, 124],
      hands: [
        [-25, -8, 74],
        [15, -2, 47],
      ],
    });
    // The token is centred on the first hand's x and y and rises from its height of 74. Move the
    // two together.
    solid.box(-28, -9, 75, 6, 2, 10, { coat: [255, 246, 206], shines: true });
  });
}

/**
 * The rock at 461,812 carries farSect and the one at 230,1780 the founder and the tree, so
 * shifting either means shifting the calls in menuGround too.
 */
const TALL: VistaStyle = {
  sky,
  air,
  sun: [620, 470, 480, [255, 234, 186]],
  rocks:
    '70,660,120,640,0.15,0.84 250,820,110,500,0.2,0.86 870,600,130,680,0.15,0.82 700,800,100,500,0.2,0.86 461,812,150,560,0.85,0.46 330,960,70,360,0.5,0.6 600,1000,76,360,0.6,0.58 30,980,90,460,0.5,0.56,80 900,1010,90,460,0.5,0.54,90 ' +
    '300,1690,80,420,0.6,0.3 640,1720,90,380,0.6,0.26,90 40,1560,120,560,0.7,0.12,150 880,1600,130,520,0.7,0.1,170 230,1780,150,360,1,0.02',
  mists: '461,1180,600,110,1,9 461,1330,620,120,0.9,9 461,1880,620,110,0.7,13',
};

/** The title and buttons cover the pale sky and the mist, so the detail goes between and below them. */
export const menuGround: Draw = ctx => {
  vista(ctx, TALL);
  farSect(ctx, 461, 836, 150);
  mistBank(ctx, 461, 1190, 420, 70, [250, 246, 234], 0.95);
  crownTree(ctx, 150, 1800, 130, [226, 160, 156], { air, veil: 0.05 }, 'menu');
  founder(ctx, 262, 1806, 104);
  // Comes after the founder, so the grass overlaps the feet and roots the figure in the ground.
  tufts(ctx, 232, 1812, 66, 9, { air, veil: 0 }, 'menu', [104, 132, 88]);
  crane(ctx, 230, 720, 62, -0.12);
  crane(ctx, 300, 776, 44, -0.06);
  crane(ctx, 178, 790, 36, -0.06);
  grain(ctx, 0.3);
  tooth(ctx, 0.08);
};
