import { EditBox, GameNode, type Graphics } from '../../engine';
import { FontManager } from '../FontManager';
import type { Place } from '../layout/Place';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { FINGER_HEIGHT, onTap } from './tap';

const GLASS_ROOM = 44;
const CLEAR_ROOM = 46;

export interface SearchBox {
  readonly node: GameNode;
  /** Empties the box without telling the screen. */
  clear(): void;
}

export interface SearchBoxStyle extends Place {
  size?: number;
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

/** One line to type a name into; `change` hears the text without the blanks around it. */
export function searchBox(
  parent: GameNode,
  change: (text: string) => void,
  style: SearchBoxStyle,
): SearchBox {
  const { width = 290, height = 52, size = 24 } = style;
  const node = parent.addChild(new GameNode('SearchBox')).setPosition(style.x ?? 0, style.y ?? 0);
  node.setSize(width, height);
  shape(node, drawing =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(palette.paper)
      .stroke(palette.gold, 2),
  );
  shape(node, drawGlass, GLASS_ROOM / 2 + 4 - width / 2);

  const field = node.addChild(new GameNode('SearchInput'));
  const tapHeight = Math.max(height, FINGER_HEIGHT);
  field.setPosition((GLASS_ROOM - CLEAR_ROOM) / 2, 0).setSize(width - GLASS_ROOM - CLEAR_ROOM, tapHeight);
  const box = field.addComponent(EditBox);
  box.maxLength = style.maxLength ?? 12;
  box.placeholder = style.placeholder;
  box.fontSize = size;
  box.color = palette.ink;
  box.placeholderColor = palette.inkSoft;
  void FontManager.ensureLoaded().then(font => {
    if (font && box.isValid) box.font = font.family;
  });

  const cross = node.addChild(new GameNode('ClearSearch')).setPosition(width / 2 - CLEAR_ROOM / 2, 0);
  cross.setSize(CLEAR_ROOM + 16, tapHeight);
  shape(cross, drawCross);
  cross.active = false;
  const clear = () => {
    box.text = '';
    cross.active = false;
  };
  field.on('textChanged', () => {
    const wanted = box.text.trim();
    cross.active = wanted !== '';
    change(wanted);
  });
  onTap(cross, () => {
    clear();
    change('');
  });
  return { node, clear };
}
