import { type Painter, palette } from '../../ui';

/** Stands in for the picture of a button that has not arrived. */
export const drawMedal: Painter = (drawing, width) =>
  drawing
    .circle(0, 0, width / 2)
    .fill(palette.parchment)
    .stroke(palette.gold, 6);
