import type { GameNode } from '../../engine';
import { addPiece, gradeColor, picture, text } from '../../ui';
import type { ItemDefinition } from '../items/ItemCatalog';

/** An item's picture in a square; the first character of its name where there is none. */
export function itemIconView(
  parent: GameNode,
  item: ItemDefinition,
  size: number,
  onMissing?: () => void,
): GameNode {
  const node = addPiece(parent, 'ItemIcon', {}, size, size);
  picture(node, item.iconPath, {
    height: size,
    onMissing,
    fallback: drawing =>
      text(drawing.node, item.name[0]!, { size: size * 0.7, color: gradeColor(item.grade), bold: true }),
  });
  return node;
}
