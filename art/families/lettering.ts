/*
 * Draws the game's title with a red seal beside it, and the gold headings of four panels. The
 * headings differ only in their words, so they share one function that returns a Draw.
 */
import { GAME_TITLE } from '../../src/ui/gameTitle';
import type { Draw } from '../families';
import { cinnabar, paper, type Rgb } from '../ink/palette';
import { plate } from '../ink/plate';
import { layer, wornEdge } from '../ink/texture';
import { font, lettering, write } from '../ink/words';

const paleGold: Rgb = [238, 214, 160];

const title: Draw = (ctx, { width, height }) => {
  const size = 150;
  // The font has to be set before measuring, because the seal's place depends on the title's
  // width.
  ctx.font = font('brush', size);
  const half = ctx.measureText(GAME_TITLE).width / 2;
  const middle = width / 2 - 30;
  lettering(ctx, GAME_TITLE, {
    x: middle,
    y: height / 2 - 4,
    size,
    dry: 0.08,
    rim: [246, 240, 222],
    rimWidth: 4,
  });
  // The seal gets its own layer, so wearing its edge leaves the title untouched.
  const seal = layer(width, height, c => {
    // The seal starts 14 pixels after the title; its words are centred in it, at 26 of 52 across.
    const x = middle + half + 14;
    plate(
      c,
      { x, y: 78, width: 52, height: 76 },
      { fill: cinnabar, rim: cinnabar, rimWidth: 1, corner: -9, shade: 0.1, grain: 0.8 },
    );
    write(c, '宗门', x + 26, 116, { size: 34, name: 'brush', color: paper, upright: 0.98 });
    wornEdge(c, 4, 'title seal');
  });
  ctx.drawImage(seal, 0, 0);
};

const panelTitle =
  (words: string): Draw =>
  (ctx, { width, height }) =>
    lettering(ctx, words, {
      x: width / 2,
      y: height / 2,
      size: 66,
      letterSpacing: 22,
      color: paleGold,
      dry: 0.25,
      rim: [34, 24, 18],
      rimWidth: 2.4,
    });

export const draw: Record<string, Draw> = {
  chengyuan_logo: panelTitle('成员'),
  jilu_logo: panelTitle('记录'),
  shili_logo: panelTitle('势力'),
  shiwu_logo: panelTitle('事务'),
  logo_name: title,
};
