import { EditBox, type GameNode } from '../../engine';
import { FontManager } from '../FontManager';
import { palette } from '../palette';

/** Makes the node an input in the game's font and ink. The caller draws its background. */
export function addEditBox(node: GameNode, fontSize: number): EditBox {
  const box = node.addComponent(EditBox);
  box.fontSize = fontSize;
  box.color = palette.ink;
  box.placeholderColor = palette.inkSoft;
  void FontManager.ensureLoaded().then(font => {
    if (font && box.isValid) box.font = font.family;
  });
  return box;
}
