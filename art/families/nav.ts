/*
 * Draws the round navigation buttons, each a medallion with a word below. One function makes both
 * states: lit buttons get a glow behind them, the others a brownish veil on top.
 */
import type { Draw } from '../families';
import { css, type Rgb } from '../ink/palette';
import { glow, layer } from '../ink/texture';
import { lettering } from '../ink/words';
import { affairs, medallion, member, power, record, sect, type View, world } from '../scenes/medallions';

/** A medallion with its label. The inactive state is the same drawing, desaturated. */
const button =
  (word: string, view: View, lit: boolean, ground?: Rgb): Draw =>
  (ctx, { width, height }) => {
    const place = { x: width / 2, y: 66, radius: 52, rim: 8, ground };
    if (lit) glow(ctx, place.x, place.y, 78, [255, 216, 132], 0.85);
    // The button is kept on a layer, because the veil needs its exact shape.
    const drawing = layer(width, height, c => {
      medallion(c, place, view);
      lettering(c, word, {
        x: place.x,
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
      // This mode paints the flat brown only where the button already has pixels. Laid over at
      // 0.3, it dulls the button and leaves the background clear.
      c.globalCompositeOperation = 'source-in';
      c.fillStyle = css([112, 98, 84]);
      c.fillRect(0, 0, width, height);
    });
    ctx.globalAlpha = 0.3;
    ctx.drawImage(faded, 0, 0);
  };

/**
 * The last two are drawn lit, despite their suffix, and have no second state.
 */
export const draw: Record<string, Draw> = {
  chengyuan_off: button('成员', member, false),
  chengyuan_on: button('成员', member, true),
  jilu_off: button('记录', record, false),
  jilu_on: button('记录', record, true),
  shili_off: button('势力', power, false),
  shili_on: button('势力', power, true),
  shiwu_off: button('事务', affairs, false),
  shiwu_on: button('事务', affairs, true),
  shijie_off: button('世界', world, true),
  zongmen_off: button('宗门', sect, true, [226, 234, 226]),
};
