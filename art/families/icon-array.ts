import type { Draw } from '../families';
import { arrayDisc } from '../ink/arrayDisc';
import { at } from '../ink/emblems';
import { plate, tones } from '../ink/gongbi';
import { foldedBook } from '../ink/manuscripts';
import { darker } from '../ink/palette';
import { arraySigns } from '../ink/signs';

/** What lies on the ground is the array itself; its diagram is the same figure, drawn in a folded book. */
export const draw: Draw = (ctx, { width, path }) => {
  const [folder, name] = path.split('/').slice(-2);
  const figure = arraySigns[name];
  const { color, sign } = figure;
  plate(ctx, width, pen => {
    if (folder === 'array_plate') arrayDisc(pen, figure, name.split('_')[0]);
    else
      foldedBook(pen, tones(color, 0.4, 0.5), page =>
        at(page, 0, 0, 60, own => sign(own, darker(color, 0.3))),
      );
  });
};
