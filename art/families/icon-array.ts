import type { Draw } from '../families';
import { arrayDisc } from '../ink/arrayDisc';
import { at } from '../ink/emblems';
import { type Pen, plate, tones } from '../ink/gongbi';
import { foldedBook } from '../ink/manuscripts';
import { darker } from '../ink/palette';
import { arraySigns } from '../ink/signs';

/** The array is shown on the ground; its diagram shows the same figure in a folded book. */
export const draw: Draw = (ctx, { width, path }) => {
  const [folder, name] = path.split('/').slice(-2);
  const figure = arraySigns[name];
  const { color, sign } = figure;
  if (folder === 'array_plate') plate(ctx, width, pen => arrayDisc(pen, figure, name.split('_')[0]));
  else {
    const ink = darker(color, 0.3);
    const page = (pen: Pen) => at(pen, 0, 0, 60, own => sign(own, ink));
    plate(ctx, width, pen => foldedBook(pen, tones(color, 0.4, 0.5), page), 0.82);
  }
};
