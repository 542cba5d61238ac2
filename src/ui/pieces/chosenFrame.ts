import type { Color, GameNode, Graphics } from '../../engine';
import { palette } from '../palette';
import type { Painter } from './picture';
import { shape } from './picture';

const MARK_COLOR = 0xe2a93c;
const CORNER = 12;
const CORNER_INSET = 12;

/** The gold frame of a selected or open card. */
export function drawChosenFrame(drawing: Graphics, width: number, height: number): Graphics {
  const right = width / 2;
  const top = height / 2;
  drawing
    .roundRect(-right, -top, width, height, 10)
    .fill(palette.goldBright, 0.16)
    .stroke(palette.gold, 6)
    .roundRect(7 - right, 7 - top, width - 14, height - 14, 6)
    .stroke(palette.goldBright, 2, 0.8);
  for (const x of [-1, 1]) {
    for (const y of [-1, 1]) {
      drawing
        .moveTo(x * (right - CORNER_INSET), y * (top - CORNER_INSET - CORNER))
        .lineTo(x * (right - CORNER_INSET), y * (top - CORNER_INSET))
        .lineTo(x * (right - CORNER_INSET - CORNER), y * (top - CORNER_INSET));
    }
  }
  return drawing.stroke(palette.accent, 3);
}

/** The background of a row in a picker. `line` is the outline of a row that is neither chosen nor refused. */
export function pickerRowGround(isChosen: boolean, isRefused: boolean, line: Color = palette.gold): Painter {
  return (drawing, width, height) => {
    drawing.roundRect(-width / 2, -height / 2, width, height, 14);
    if (isChosen) drawing.fill(palette.goldBright, 0.42).stroke(palette.accent, 3);
    else if (isRefused) drawing.fill(palette.inkFaint, 0.2).stroke(palette.inkFaint, 2, 0.4);
    else drawing.fill(palette.white, 0.4).stroke(line, 2, 0.55);
  };
}

/** A gold outline that draws the eye to a control. `offset` is its distance outside the control's edge. */
export function markOutline(node: GameNode, offset = 4): void {
  const [width, height] = [node.width + 2 * offset, node.height + 2 * offset];
  const paint = (drawing: Graphics) =>
    drawing.roundRect(-width / 2, -height / 2, width, height, 12).stroke(MARK_COLOR, 4);
  shape(node, paint, 0, 0, 'MarkOutline');
}
