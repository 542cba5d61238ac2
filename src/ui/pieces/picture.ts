import { Assets, type Color, type Frame, GameNode, Graphics, Sprite } from '../../engine';
import type { Place } from '../layout/Place';

export type Painter = (shape: Graphics, width: number, height: number) => void;

/** With either width or height given the other follows the picture's proportions. */
export interface PictureStyle extends Place {
  /** Only for pictures outside the default bundle. */
  bundle?: string;
  sliced?: boolean;
  tint?: Color;
  greyscale?: boolean;
  opacity?: number;
  name?: string;
  /** What is drawn in the picture's place while it is missing. */
  fallback?: Painter;
  /** Called when the picture fails to load. */
  onMissing?: () => void;
}

/** A vector drawing in a node of its own. */
export function shape(
  parent: GameNode,
  painter: (shape: Graphics) => void,
  x = 0,
  y = 0,
  name = 'Shape',
): Graphics {
  const node = parent.addChild(new GameNode(name)).setPosition(x, y);
  const drawing = node.addComponent(Graphics);
  painter(drawing);
  return drawing;
}

function sizeFor(frame: Frame, style: PictureStyle): [number, number] {
  const { width, height } = style;
  if (width && height) return [width, height];
  if (width) return [width, (width * frame.height) / frame.width];
  if (height) return [(height * frame.width) / frame.height, height];
  return [frame.width, frame.height];
}

/** A picture by its path: there at once when it is loaded already, otherwise as soon as it arrives. */
export function picture(parent: GameNode, path: string, style: PictureStyle = {}): Sprite {
  const node = parent.addChild(new GameNode(style.name ?? 'Picture'));
  node.setPosition(style.x ?? 0, style.y ?? 0);
  node.setSize(style.width ?? 0, style.height ?? 0);
  const sprite = node.addComponent(Sprite);
  sprite.mode = style.sliced ? 'sliced' : 'stretch';
  if (style.tint !== undefined) sprite.tint = style.tint;
  if (style.greyscale) sprite.greyscale = true;
  if (style.opacity !== undefined) node.opacity = style.opacity;
  setPicture(sprite, path, style);
  return sprite;
}

/** Shows another picture in the place of the old one; a late answer to an older request is dropped. */
export function setPicture(sprite: Sprite, path: string, style: PictureStyle = {}): void {
  const node = sprite.node;
  const show = (frame: Frame) => {
    node.getChild('Fallback')?.destroy();
    sprite.frame = frame;
    node.setSize(...sizeFor(frame, style));
  };
  requests.set(sprite, path);
  const ready = Assets.getFrame(path, style.bundle);
  if (ready) {
    show(ready);
    return;
  }
  void Assets.loadFrame(path, style.bundle).then(frame => {
    if (!sprite.isValid || requests.get(sprite) !== path) return;
    if (frame) {
      show(frame);
      return;
    }
    style.onMissing?.();
    if (style.fallback) {
      const { fallback } = style;
      node.getChild('Fallback')?.destroy();
      shape(node, drawing => fallback(drawing, node.width, node.height), 0, 0, 'Fallback');
    }
  });
}

const requests = new WeakMap<Sprite, string>();
