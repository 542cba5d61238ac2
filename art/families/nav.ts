import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { at, bannerWall, book, disc, gate, mountains, person, scroll } from '../ink/emblems';
import { css, darker, gold, type Rgb } from '../ink/palette';
import { glow, layer, part } from '../ink/texture';
import { lettering } from '../ink/words';

/** A medallion with a sign and its word; unlit, the same drawing has lost its colour. */
const medallion =
  (word: string, emblem: (ctx: SKRSContext2D) => void, lit: boolean, ground: Rgb = [238, 226, 196]): Draw =>
  (ctx, { width, height }) => {
    const middle = width / 2;
    if (lit) glow(ctx, middle, 68, 78, [255, 216, 132], 0.85);
    const drawing = layer(width, height, c => {
      part(
        c,
        own => {
          disc(own, gold, middle, 66, 62);
          disc(own, darker(gold, 0.5), middle, 66, 55.5);
          disc(own, ground, middle, 66, 53.5);
        },
        { depth: 5, rough: 0.05, outline: 2 },
      );
      glow(c, middle - 12, 52, 60, [255, 250, 232], 0.6);
      at(c, middle, 60, 84, emblem);
      lettering(c, word, {
        x: middle,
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
    ctx.globalAlpha = 0.34;
    ctx.drawImage(faded, 0, 0);
  };

const member = (c: SKRSContext2D) => person(c, { robe: [62, 118, 98] });

export const draw: Record<string, Draw> = {
  chengyuan_off: medallion('成员', member, false),
  chengyuan_on: medallion('成员', member, true),
  jilu_off: medallion('记录', book, false),
  jilu_on: medallion('记录', book, true),
  shili_off: medallion('势力', bannerWall, false),
  shili_on: medallion('势力', bannerWall, true),
  shiwu_off: medallion('事务', scroll, false),
  shiwu_on: medallion('事务', scroll, true),
  shijie_off: medallion('世界', mountains, true, [226, 230, 214]),
  zongmen_off: medallion('宗门', gate, true, [232, 226, 204]),
};
