/*
 * Paints hanging boards with upright lettering, one per building. `board` derives the size of the
 * characters from their number, the board from that size, and the position of cord and lettering
 * from the board. The cord is painted before the plate, which covers its lower ends.
 */
import type { Draw } from '../families';
import { brush } from '../ink/brush';
import { cinnabar, css, goldLight } from '../ink/palette';
import { plate, woodPlate } from '../ink/plate';
import { lettering } from '../ink/words';

/** A small board on a cord; its upright characters name the building. */
const board =
  (words: string): Draw =>
  (ctx, { width, height }) => {
    // Spreading counts code points, where `length` would count a character outside the basic plane
    // twice.
    const count = [...words].length;
    // Fewer characters are drawn larger, which keeps the boards near one height: two give about
    // 122, three 148 and four 155.
    const size = count > 3 ? 31 : count > 2 ? 39 : 46;
    const wide = size + 26;
    const high = size * count * 1.04 + 26;
    // Six units below centre, to leave room for the cord above.
    const top = height / 2 - high / 2 + 6;
    for (const side of [-1, 1])
      brush(
        ctx,
        [
          [width / 2, top - 13],
          [width / 2 + side * wide * 0.3, top + 4],
        ],
        { width: 3, color: cinnabar, taper: [0, 0] },
      );
    ctx.fillStyle = css(goldLight);
    ctx.beginPath();
    ctx.arc(width / 2, top - 13, 3.4, 0, 7);
    ctx.fill();
    plate(
      ctx,
      { x: (width - wide) / 2, y: top, width: wide, height: high },
      {
        ...woodPlate,
        fill: [74, 46, 32],
        rim: [170, 130, 80],
        corner: 7,
        rimWidth: 3,
        lineGap: 2.5,
        shadow: 4,
      },
    );
    // Moving up by 2, half the shadow, centres the words on the face. The factor 1.04 must match
    // the one used for the height.
    lettering(ctx, words, {
      x: width / 2,
      y: top + high / 2 - 2,
      size,
      upright: 1.04,
      color: [248, 220, 156],
      dry: 0,
      rim: [40, 24, 16],
      rimWidth: 1.8,
    });
  };

export const draw: Record<string, Draw> = {
  cangjingge_logo: board('藏经阁'),
  dianjiangtai_logo: board('点将台'),
  fengzhudian_logo: board('峰主殿'),
  hushanzhenshu_logo: board('护山阵枢'),
  jifutai_logo: board('祭符台'),
  jusuo_logo: board('居所'),
  kufang_logo: board('库房'),
  liandanfang_logo: board('炼丹房'),
  lianqishi_logo: board('炼器室'),
  lingtian_logo: board('灵田'),
  renwutang_logo: board('任务堂'),
  shanmen_logo: board('山门'),
  xiliantai_logo: board('洗炼台'),
  yanwutang_logo: board('演武堂'),
  yaopu_logo: board('药圃'),
  zhentang_logo: board('阵堂'),
  zhifutang_logo: board('制符堂'),
  zhudian_logo: board('主殿'),
};
