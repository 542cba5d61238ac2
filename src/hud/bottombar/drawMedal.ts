import { type Painter, palette } from '../../ui';

/** The fallback for a button whose picture is missing. */
export const drawMedal: Painter = (drawing, width) =>
  drawing
    .circle(0, 0, width / 2)
    .fill(palette.parchment)
    .stroke(palette.gold, 6);
