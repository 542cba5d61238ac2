import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { oval, pts, rows, trace } from '../ink/brush';
import { crag } from '../ink/crag';
import { cinnabar, css, darker, gold, lighter, type Rgb } from '../ink/palette';
import { glow, layer } from '../ink/texture';
import { lettering, write } from '../ink/words';
import { draw as drawPerson } from '../portraits';
import { mineral, mistBank } from '../scenes/vista';
import { raiseGate } from '../solid/gate';
import { masonry } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { printed, STONE, standard, TIMBER } from '../solid/props';
import { raiseBook, upright } from '../solid/relics';
import type { Vec } from '../solid/Solid';

type Ctx = SKRSContext2D;

const DISC = { x: 80, y: 66, radius: 52 };

/** What is seen through the ring: a picture of the size of the disc. */
type View = (ctx: Ctx, size: number) => void;

/** A medallion with a view and its word; unlit, the same drawing has lost its colour. */
const medallion =
  (word: string, view: View, lit: boolean, ground: Rgb = [240, 230, 204]): Draw =>
  (ctx, { width, height }) => {
    const { x, y, radius } = DISC;
    const size = radius * 2;
    if (lit) glow(ctx, x, y, 78, [255, 216, 132], 0.85);
    const drawing = layer(width, height, c => {
      for (const [r, color] of [
        [radius + 8, darker(gold, 0.75)],
        [radius + 6.6, lighter(gold, 0.28)],
        [radius + 3.4, gold],
        [radius + 1, darker(gold, 0.7)],
      ] as const) {
        trace(c, oval(x, y, r, r, 60));
        c.fillStyle = css(color);
        c.fill();
      }
      c.save();
      trace(c, oval(x, y, radius, radius, 60));
      c.clip();
      c.fillStyle = css(ground);
      c.fillRect(x - radius, y - radius, size, size);
      glow(c, x - 14, y - 18, 60, [255, 252, 238], 0.8);
      c.drawImage(
        layer(size, size, own => view(own, size)),
        x - radius,
        y - radius,
      );
      c.restore();
      lettering(c, word, {
        x,
        y: 134,
        size: 47,
        color: lit ? [255, 236, 190] : [234, 222, 196],
        dry: 0.1,
        rim: [42, 28, 20],
        rimWidth: 4,
      });
    });
    ctx.drawImage(drawing, 0, 0);
    if (lit) return;
    const faded = layer(width, height, c => {
      c.drawImage(drawing, 0, 0);
      c.globalCompositeOperation = 'source-in';
      c.fillStyle = css([112, 98, 84]);
      c.fillRect(0, 0, width, height);
    });
    ctx.globalAlpha = 0.3;
    ctx.drawImage(faded, 0, 0);
  };

const member: View = (ctx, size) => {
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

const record: View = (ctx, size) =>
  stand(ctx, { x: size * 0.5, y: size * 0.62, size: size * 0.98, turn: -0.3, line: 1.3 }, solid => {
    solid.at({ z: 0, turn: 0.2 }, own => raiseBook(own, [44, 56, 7], [156, 92, 70], ''));
    solid.at({ z: 8, tilt: -0.42, y: 2 }, own => raiseBook(own, [44, 58, 8], [84, 112, 140], '录'));
  });

/** A wall with its gate, and the banner of those who hold it. */
const power: View = (ctx, size) =>
  stand(ctx, { x: size * 0.5, y: size * 0.78, size: size * 0.98, turn: 0.3, line: 1.3 }, solid => {
    solid.box(-36, -9, 0, 72, 18, 28, masonry(STONE, 9, 4), lighter(STONE, 0.3));
    for (let i = 0; i < 6; i++) solid.box(-36 + i * 12.6, -9, 28, 8, 4, 6, STONE, lighter(STONE, 0.3));
    solid.sheet(
      (u, v): Vec => [-Math.cos(Math.PI * u) * 9 * v, -9.2, Math.sin(Math.PI * u) * 18 * v],
      14,
      2,
      [72, 50, 40],
    );
    solid.at({ x: -6, z: 28 }, own => standard(own, 56, cinnabar));
  });

const affairs: View = (ctx, size) =>
  stand(
    ctx,
    { x: size * 0.5, y: size * 0.5, size: size * 0.98, turn: 0.2, shadow: 0.2, line: 1.3 },
    solid => {
      const sheet = layer(150, 170, own => {
        own.fillStyle = 'rgb(246,236,208)';
        own.fillRect(0, 0, 150, 170);
        own.fillStyle = 'rgb(84,70,56)';
        for (const [x, long] of pts('112,118 88,96 64,124')) own.fillRect(x, 20, 9, long);
        own.fillStyle = `rgb(${cinnabar})`;
        own.fillRect(16, 110, 34, 34);
        write(own, '令', 33, 127, { size: 26, color: [250, 236, 210] });
      });
      upright(solid, own => {
        own.flat([-25, 28, 0], [25, 28, 0], [25, -28, 0], [-25, -28, 0], printed(sheet));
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

const world: View = (ctx, size) => {
  const air: Rgb = [226, 234, 226];
  ctx.fillStyle = css(air);
  ctx.fillRect(0, 0, size, size);
  glow(ctx, size * 0.7, size * 0.26, size * 0.34, [255, 232, 170], 0.9);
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
  trace(
    ctx,
    pts('-0.1,0.8 0.3,0.76 0.6,0.82 1.1,0.76 1.1,1.1 -0.1,1.1').map(
      ([x, y]) => [x * size, y * size] as const,
    ),
  );
  ctx.fillStyle = css([126, 172, 184]);
  ctx.fill();
};

const sect: View = (ctx, size) =>
  stand(ctx, { x: size * 0.5, y: size * 0.8, size: size * 1.24, line: 1.2, turn: 0.12 }, solid => {
    solid.box(-40, -12, -4, 80, 24, 4, TIMBER, lighter(STONE, 0.1));
    raiseGate(solid, { word: '', tiles: [74, 112, 112] });
  });

export const draw: Record<string, Draw> = {
  chengyuan_off: medallion('成员', member, false),
  chengyuan_on: medallion('成员', member, true),
  jilu_off: medallion('记录', record, false),
  jilu_on: medallion('记录', record, true),
  shili_off: medallion('势力', power, false),
  shili_on: medallion('势力', power, true),
  shiwu_off: medallion('事务', affairs, false),
  shiwu_on: medallion('事务', affairs, true),
  shijie_off: medallion('世界', world, true),
  zongmen_off: medallion('宗门', sect, true, [226, 234, 226]),
};
