/*
 * Builds round pictures set in a ring. A View gets a bare context and a side length, and medallion
 * runs it on a square layer of its own, then lays that layer over a tinted ground inside a
 * circular clip and closes the seam with the rim. The views scale their layout by size; those that
 * go through stand keep fixed model units inside and let the size given to stand do the scaling.
 * Painting order stands in for depth in the flat parts, so later calls cover earlier ones.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { oval, pts, rows, trace } from '../ink/brush';
import { crag } from '../ink/crag';
import { cinnabar, css, gold, lighter, type Rgb } from '../ink/palette';
import { roundRim } from '../ink/plate';
import { glow, layer } from '../ink/texture';
import { write } from '../ink/words';
import { draw as drawPerson } from '../portraits';
import { raiseGate } from '../solid/gate';
import { masonry } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { post, printed, STONE, TIMBER } from '../solid/props';
import { raiseBook, upright } from '../solid/relics';
import type { Vec } from '../solid/Solid';
import { mineral, mistBank } from './vista';

type Ctx = SKRSContext2D;

/** Paints the picture inside the ring, at the size of the disc. */
export type View = (ctx: Ctx, size: number) => void;

export interface MedallionStyle {
  /**
   * Centre of the disc on the target canvas; the view itself never sees it.
   */
  x: number;
  y: number;
  /** Radius of the disc inside the ring. */
  radius: number;
  /**
   * Added outside the disc: radius 100 with rim 12 hands roundRim an outer radius of 112.
   */
  rim: number;
  /**
   * Shows through wherever the view leaves its layer transparent.
   */
  ground?: Rgb;
}

/** A view in a ring of bronze. */
export function medallion(
  ctx: Ctx,
  { x, y, radius, rim, ground = [240, 230, 204] }: MedallionStyle,
  view: View,
): void {
  // The view gets this exact value while its layer has whole pixels: radius 50.3 gives a view size
  // of 100.6 on a layer of 101.
  const size = radius * 2;
  ctx.save();
  // The clip reaches one unit past the disc, so the ground runs on under the inner edge of the
  // ring and leaves no gap at the seam.
  trace(ctx, oval(x, y, radius + 1, radius + 1, 60));
  ctx.clip();
  ctx.fillStyle = css(ground);
  ctx.fillRect(x - radius - 1, y - radius - 1, size + 2, size + 2);
  // Lies above and left of the centre and under the picture, so it brightens only the ground that
  // the view leaves open.
  glow(ctx, x - radius * 0.27, y - radius * 0.35, radius * 1.15, [255, 252, 238], 0.8);
  ctx.drawImage(
    layer(Math.round(size), Math.round(size), own => view(own, size)),
    x - radius,
    y - radius,
  );
  // The clip has to go before the ring is drawn, since the ring lies almost wholly outside it.
  ctx.restore();
  roundRim(ctx, x, y, radius + rim, rim);
}

export const member: View = (ctx, size) => {
  // The portrait is larger than the disc, so its margins overhang and are cut. At size 200 the
  // face is 224, drawn from x -12 and y 6, which loses 12 on either side and 30 below.
  const face = Math.round(size * 1.12);
  const picture = {
    bundle: '',
    family: '',
    path: 'member_portraits/male/m001/adult',
    width: face,
    height: face,
  };
  const bust = layer(face, face, own => drawPerson(own, picture));
  ctx.drawImage(bust, (size - face) / 2, size * 0.03);
};

export const record: View = (ctx, size) =>
  stand(ctx, { x: size * 0.5, y: size * 0.6, size: size * 1.22, turn: -0.3, line: 1.3 }, solid => {
    solid.at({ turn: 0.24 }, own => raiseBook(own, [44, 52, 7], [168, 98, 74], ''));
    // Starts at z 9, above the 7 given as the last measure of the first book, and leans back
    // against the other's turn.
    solid.at({ z: 9, tilt: -0.5, y: 2 }, own => raiseBook(own, [44, 56, 8], [84, 116, 148], '录'));
  });

/** A wall with its gate and a banner. */
export const power: View = (ctx, size) =>
  stand(ctx, { x: size * 0.5, y: size * 0.78, size: size * 0.98, turn: 0.3, line: 1.3 }, solid => {
    // Spans x -36 to 36 and y -9 to 9, with its top at z 28, where the battlements begin.
    solid.box(-36, -9, 0, 72, 18, 28, masonry(STONE, 9, 4), lighter(STONE, 0.3));
    // Blocks 8 wide at steps of 12.6 leave gaps of 4.6; the last runs from 27 to 35, just within
    // the wall's end at 36.
    for (let i = 0; i < 6; i++) solid.box(-36 + i * 12.6, -9, 28, 8, 4, 6, STONE, lighter(STONE, 0.3));
    // The gateway is a half ellipse: u sweeps the arch from left to right and v goes from its
    // centre to its rim, so u 0.5 and v 1 give the crown at z 18. It sits at y -9.2, just off the
    // wall's face at -9, so the two don't share a plane.
    solid.sheet(
      (u, v): Vec => [-Math.cos(Math.PI * u) * 9 * v, -9.2, Math.sin(Math.PI * u) * 18 * v],
      14,
      2,
      [72, 50, 40],
    );
    post(solid, -20, 0, 76, 1.6, TIMBER);
    solid.ball(-20, 0, 77, 3, gold);
    // The cloth leaves the post near x -18 and runs 40 units out, while v lowers it by 27. The
    // sines of u ripple it in depth and height.
    solid.sheet(
      (u, v): Vec => [-18 + u * 40, Math.sin(u * 6) * 3, 74 - v * 27 + Math.sin(u * 5) * 2],
      16,
      4,
      (u, v) => (Math.max(Math.abs(u - 0.5) * 1.1, Math.abs(v - 0.5)) > 0.4 ? [240, 206, 132] : cinnabar),
    );
  });

export const affairs: View = (ctx, size) =>
  stand(
    ctx,
    { x: size * 0.5, y: size * 0.5, size: size * 0.98, turn: 0.2, shadow: 0.2, line: 1.3 },
    solid => {
      // The scroll is written flat first and then used as the print of a solid face. Its 150 by
      // 170 is close to the proportions of the 50 by 56 face, so the writing is hardly stretched.
      const sheet = layer(150, 170, own => {
        own.fillStyle = 'rgb(246,236,208)';
        own.fillRect(0, 0, 150, 170);
        own.fillStyle = 'rgb(84,70,56)';
        // Each pair is a column's left edge and its length, hanging from y 20: the first covers y
        // 20 to 138.
        for (const [x, long] of pts('112,118 88,96 64,124')) own.fillRect(x, 20, 9, long);
        own.fillStyle = `rgb(${cinnabar})`;
        own.fillRect(16, 110, 34, 34);
        // Centred on the seal: 16 + 34 / 2 is 33 and 110 + 34 / 2 is 127.
        write(own, '令', 33, 127, { size: 26, color: [250, 236, 210] });
      });
      upright(solid, own => {
        own.flat([-25, 28, 0], [25, 28, 0], [25, -28, 0], [-25, -28, 0], printed(sheet));
        // One roller for each short end, its axis raised to z 1 above the paper.
        for (const y of [28, -28]) {
          own.rod(
            [
              [-29, y, 1],
              [29, y, 1],
            ],
            5,
            [136, 66, 50],
            14,
          );
          // The knobs carry on from the roller's end at 29 out to 34, and side mirrors them.
          for (const side of [-1, 1])
            own.rod(
              [
                [side * 29, y, 1],
                [side * 34, y, 1],
              ],
              3.2,
              gold,
              10,
            );
        }
      });
    },
  );

export const world: View = (ctx, size) => {
  // Both the backdrop and the veil colour of the crags, so that the heavily veiled ones melt into
  // the sky.
  const air: Rgb = [226, 234, 226];
  ctx.fillStyle = css(air);
  ctx.fillRect(0, 0, size, size);
  glow(ctx, size * 0.7, size * 0.26, size * 0.34, [255, 232, 170], 0.9);
  // Columns are shares of size, apart from the veil. The order runs from the pale crags at veil
  // 0.5 to the clearest at 0.04, which therefore stands in front.
  for (const [x, top, half, veil] of rows(
    '0.16,0.34,0.15,0.5 0.86,0.3,0.16,0.5 0.34,0.2,0.2,0.16 0.66,0.36,0.17,0.04',
  ))
    crag(ctx, {
      x: x * size,
      top: top * size,
      half: half * size,
      height: size * 0.8,
      flat: 0.12,
      veil,
      air,
      stone: mineral,
      foot: 0.6,
      grain: 9,
      seed: `world ${x}`,
    });
  mistBank(ctx, size / 2, size * 0.74, size * 0.7, size * 0.16, [250, 250, 242], 1);
  // The shape overshoots the picture by a tenth at the sides and bottom, so only its wavy upper
  // edge shows. It is painted last to cover the feet of the crags.
  trace(
    ctx,
    pts('-0.1,0.8 0.3,0.76 0.6,0.82 1.1,0.76 1.1,1.1 -0.1,1.1').map(
      ([x, y]) => [x * size, y * size] as const,
    ),
  );
  ctx.fillStyle = css([126, 172, 184]);
  ctx.fill();
};

export const sect: View = (ctx, size) =>
  stand(ctx, { x: size * 0.5, y: size * 0.8, size: size * 1.24, line: 1.2, turn: 0.12 }, solid => {
    // A slab from z -4 up to 0, so that its top is the level on which the gate is raised.
    solid.box(-40, -12, -4, 80, 24, 4, TIMBER, lighter(STONE, 0.1));
    raiseGate(solid, { word: '', tiles: [74, 112, 112] });
  });
