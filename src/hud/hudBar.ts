import { BlockInput, type Color, GameNode, Graphics } from '../engine';
import { palette, picture, StaysInReach } from '../ui';

export interface HudBar {
  readonly node: GameNode;
  /** Posts at both ends, for windows in which the bar doesn't reach from edge to edge. */
  readonly ends: GameNode;
}

interface BarStyle {
  readonly name: string;
  readonly picture: string;
  readonly width: number;
  readonly height: number;
  /** The fallback colour, drawn with a gold line along the inner edge while the picture is missing. */
  readonly fill: Color;
  readonly lineY: number;
}

/** A painted strip across the window, which takes its own taps. */
export function hudBar(parent: GameNode, style: BarStyle): HudBar {
  const { width, height } = style;
  const node = parent.addChild(new GameNode(style.name)).setSize(width, height);
  node.addComponent(BlockInput);
  node.addComponent(StaysInReach);
  picture(node, style.picture, {
    name: 'spriteFrame',
    width,
    height,
    fallback: drawing =>
      drawing
        .rect(-width / 2, -height / 2, width, height)
        .fill(style.fill)
        .rect(-width / 2, style.lineY, width, 10)
        .fill(palette.gold),
  });
  const ends = node.addChild(new GameNode('Ends'));
  const drawing = ends.addComponent(Graphics);
  for (const x of [-width / 2, width / 2]) {
    drawing
      .rect(x - 5, -height / 2 + 2, 10, height)
      .fill(palette.gold)
      .stroke(palette.bark, 2);
  }
  return { node, ends };
}
