import { type GameNode, Graphics } from '../engine';
import { palette } from '../ui';

/** Enough steps to avoid banding on pale paper; thin lines need fewer. */
const INK_STEPS = 240;
const LINE_STEPS = 40;
const DARKEST = 0.7;
const LINE = 2;

/** A band of ink between two gold lines, thinning out to both ends: for large words over a lively painting. */
export function inkBand(parent: GameNode, width: number, height: number): void {
  const drawing = parent.addComponent(Graphics);
  const paint = (steps: number, strip: (x: number, stepWidth: number, strength: number) => void) => {
    const stepWidth = width / steps;
    for (let step = 0; step < steps; step++) {
      strip(step * stepWidth - width / 2, stepWidth, Math.sin((Math.PI * (step + 0.5)) / steps) ** 2);
    }
  };
  paint(INK_STEPS, (x, stepWidth, strength) =>
    drawing.rect(x, -height / 2, stepWidth, height).fill(palette.inkDeep, DARKEST * strength),
  );
  paint(LINE_STEPS, (x, stepWidth, strength) =>
    drawing
      .rect(x, -height / 2, stepWidth, LINE)
      .rect(x, height / 2 - LINE, stepWidth, LINE)
      .fill(palette.goldBright, strength),
  );
}
