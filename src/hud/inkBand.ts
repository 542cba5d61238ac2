import { type GameNode, Graphics } from '../engine';
import { palette } from '../ui';

/** Enough that the eye sees no steps on pale paper. */
const STEPS = 120;
const DARKEST = 0.7;
const LINE = 2;

/** A band of ink between two gold lines, thinning out to both ends: for large words over a lively painting. */
export function inkBand(parent: GameNode, width: number, height: number): void {
  const drawing = parent.addComponent(Graphics);
  const step = width / STEPS;
  for (let index = 0; index < STEPS; index++) {
    const x = index * step - width / 2;
    const share = Math.sin((Math.PI * (index + 0.5)) / STEPS) ** 2;
    drawing
      .rect(x, -height / 2, step, height)
      .fill(palette.inkDeep, DARKEST * share)
      .rect(x, -height / 2, step, LINE)
      .rect(x, height / 2 - LINE, step, LINE)
      .fill(palette.goldBright, share);
  }
}
