import type { GameNode, Sprite } from '../../engine';
import { gradeColor, picture, text } from '../../ui';
import type { ItemDefinition } from '../items/ItemCatalog';

interface ItemIconStyle {
  x?: number;
  y?: number;
  height: number;
  onMissing?: () => void;
}

/** An item's picture; the first character of its name where there is none. */
export function itemIconView(parent: GameNode, item: ItemDefinition, style: ItemIconStyle): Sprite {
  const { height } = style;
  return picture(parent, item.iconPath, {
    ...style,
    name: 'ItemIcon',
    fallback: drawing =>
      text(drawing.node, item.name[0]!, { size: height * 0.7, color: gradeColor(item.grade), bold: true }),
  });
}
