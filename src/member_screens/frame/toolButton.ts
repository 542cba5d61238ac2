import type { GameNode } from '../../engine';
import { type ButtonStyle, button, shape } from '../../ui';

const LIT_COLOR = 0xffd878;

/** A button of the row above the categories. It is lit while its effect is on. */
export function toolButton(
  parent: GameNode,
  caption: string,
  action: () => void,
  { isLit, ...style }: ButtonStyle & { isLit?: boolean },
): void {
  const { node, label } = button(parent, caption, action, {
    kind: 'plaque',
    size: 30,
    ...style,
  });
  if (!isLit) return;
  label.color = LIT_COLOR;
  const { width, height } = node;
  shape(node, drawing => drawing.roundRect(-width / 2, -height / 2, width, height, 10).stroke(LIT_COLOR, 5));
}
