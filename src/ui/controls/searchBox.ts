/*
 * Builds a search field from a frame, a glass, a text input and a cross that clears it. Everything
 * but the input is made anew on each build; the input is taken from the previous build when there
 * is one, then fitted, filled and listened to again.
 */
import { type EditBox, GameNode, type Graphics } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { carryOver, keepAlive } from '../rebuild';
import { TEXT_STYLES } from '../text';
import { addEditBox } from './editBox';
import { onTap, widenForFinger } from './tap';

const GLASS_ROOM = 44;
const CLEAR_ROOM = 46;

export interface SearchBoxStyle extends Place {
  placeholder: string;
  maxLength?: number;
}

function drawGlass(drawing: Graphics): void {
  drawing.circle(-3, 3, 9).stroke(palette.accent, 3).moveTo(4, -4).lineTo(12, -12).stroke(palette.accent, 4);
}

function drawCross(drawing: Graphics): void {
  drawing
    .circle(0, 0, 15)
    .fill(palette.inkSoft, 0.85)
    .moveTo(-6, -6)
    .lineTo(6, 6)
    .moveTo(-6, 6)
    .lineTo(6, -6)
    .stroke(palette.paper, 3);
}

function createField(): EditBox {
  const field = new GameNode('SearchInput');
  keepAlive(field);
  widenForFinger(field);
  return addEditBox(field, TEXT_STYLES.caption.size);
}

/**
 * One line to type a name into; `change` gets the trimmed text. The input itself survives a rebuild, with its focus and
 * any unfinished input-method text.
 */
export function searchBox(
  parent: GameNode,
  value: string,
  change: (text: string) => void,
  style: SearchBoxStyle,
): GameNode {
  const { width = slotWidth(parent, 290), height = 52 } = style;
  const node = addPiece(parent, 'SearchBox', style, width, height);
  shape(node, drawing =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(palette.paper)
      .stroke(palette.gold, 2),
  );
  shape(node, drawGlass, GLASS_ROOM / 2 + 4 - width / 2);

  // Run by a later build when it takes the input over. The old listener must go first, or the old
  // `change` would still be called for new typing.
  const handOver = (): EditBox => {
    stopListening();
    return box;
  };
  const box = carryOver(node, 'field', handOver) ?? createField();
  node.addChild(box.node).setPosition((GLASS_ROOM - CLEAR_ROOM) / 2, 0);
  // At a width of 290 the input is 200 wide, and its centre at -1 makes up for the two rooms being
  // 44 and 46.
  box.node.setSize(width - GLASS_ROOM - CLEAR_ROOM, height);
  box.maxLength = style.maxLength ?? 12;
  box.placeholder = style.placeholder;
  // Compared trimmed, so a space just typed at the end isn't wiped when `change` leads to a
  // rebuild. The text is set before the listener is added, so this doesn't call the new `change`.
  if (box.text.trim() !== value) box.text = value;

  const cross = addPiece(node, 'ClearSearch', { x: (width - CLEAR_ROOM) / 2 }, CLEAR_ROOM, height);
  shape(cross, drawCross);
  cross.active = value !== '';
  const stopListening = box.node.on('textChanged', () => {
    const wanted = box.text.trim();
    cross.active = wanted !== '';
    change(wanted);
  });
  onTap(cross, () => box.type(''));
  return node;
}
