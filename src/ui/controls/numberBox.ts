import type { EditBox, GameNode } from '../../engine';
import { addPiece } from '../layout/Slot';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { TEXT_STYLES } from '../text';
import { addEditBox } from './editBox';
import { widenForFinger } from './tap';

const SIDE_MARGIN = 6;

export interface NumberBoxStyle {
  /** The node name of the input. */
  name: string;
  width: number;
  height: number;
  maxLength: number;
}

/** A framed input for a quantity. The caller reads its text, which may hold more than digits while it is typed. */
export function numberBox(parent: GameNode, { name, width, height, maxLength }: NumberBoxStyle): EditBox {
  const frame = addPiece(parent, 'NumberBox', {}, width, height);
  shape(frame, drawing =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 10)
      .fill(palette.paper)
      .stroke(palette.gold, 2),
  );
  const field = addPiece(frame, name, {}, width - 2 * SIDE_MARGIN, height);
  widenForFinger(field);
  return Object.assign(addEditBox(field, TEXT_STYLES.body.size), {
    mode: 'number',
    align: 'center',
    maxLength,
  } as const);
}
