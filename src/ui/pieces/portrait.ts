import { Assets, type Frame, GameNode, Mask, Sprite } from '../../engine';
import { palette } from '../palette';
import { text } from '../text';
import { shape } from './picture';

export interface PortraitStyle {
  x?: number;
  y?: number;
  /** Colour of the ring; none draws no ring. */
  ring?: number | null;
  name?: string;
  /** For beasts: shows all that is painted, horns and coils included, instead of the face alone. */
  whole?: boolean;
  greyscale?: boolean;
}

/** Where the face stands in every portrait, as shares of the picture's side. */
const FACE = { x: 0.5, y: 0.395, radius: 0.33 };
/** Beasts are painted around the same place, and leave the lower edge empty. */
const BEAST = { x: 0.5, y: 0.445, radius: 0.43 };

function cutTo({ x, y, radius }: typeof FACE, frame: Frame): Frame {
  const side = frame.width * radius * 2;
  return frame.cut(frame.width * x - side / 2, frame.height * y - side / 2, side, side);
}

/** A round portrait: the first character of the name until the picture is there. */
export function portrait(
  parent: GameNode,
  person: { name: string; path: string | null },
  diameter: number,
  style: PortraitStyle = {},
): GameNode {
  const radius = diameter / 2;
  const node = parent.addChild(new GameNode(style.name ?? 'Portrait'));
  node.setPosition(style.x ?? 0, style.y ?? 0).setSize(diameter, diameter);
  shape(node, drawing => drawing.circle(0, 0, radius).fill(palette.paperShade));
  const initial = text(node, [...person.name][0] ?? '', { size: diameter * 0.44, color: palette.inkSoft });
  const ring = style.ring === undefined ? palette.gold : style.ring;
  const drawRing = () => {
    if (ring === null) return;
    const width = Math.max(2, diameter * 0.03);
    shape(node, drawing => drawing.circle(0, 0, radius - width / 2).stroke(ring, width), 0, 0, 'Ring');
  };
  const show = (picture: Frame) => {
    const frame = cutTo(style.whole ? BEAST : FACE, picture);
    initial.node.active = false;
    const round = node.addChild(new GameNode('Round'), 1).setSize(diameter, diameter);
    round.addComponent(Mask).shape = 'ellipse';
    const face = round.addChild(new GameNode('Face')).setSize(diameter, diameter);
    const sprite = face.addComponent(Sprite);
    sprite.frame = frame;
    sprite.greyscale = style.greyscale ?? false;
  };
  const ready = person.path ? Assets.getFrame(person.path) : null;
  if (ready) show(ready);
  else if (person.path) {
    void Assets.loadFrame(person.path).then(frame => frame && node.isValid && show(frame));
  }
  drawRing();
  return node;
}
