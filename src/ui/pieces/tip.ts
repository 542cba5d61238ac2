import { clamp } from '../../base/rounding';
import { GameNode, Mask, tween } from '../../engine';
import { palette } from '../palette';
import { text } from '../text';
import { shape } from './picture';

const CLIP_MARGIN = 12;
const HEIGHT = 48;

let lastTip: GameNode | undefined;

/** Moves a tip so that the list it is in doesn't clip it. */
function keepInsideClip(node: GameNode): void {
  let clip = node.parent;
  while (clip && !clip.getComponent(Mask)) clip = clip.parent;
  if (!clip) return;
  const centre = node.toWorld(0, 0);
  const { x, y } = clip.toLocal(centre.x, centre.y);
  const getShift = (position: number, room: number) => {
    const reach = Math.max(0, room / 2 - CLIP_MARGIN);
    return clamp(position, -reach, reach) - position;
  };
  node.x += getShift(x, clip.width - node.width);
  node.y += getShift(y, clip.height - node.height);
}

/** A short refusal above the control that was tapped. It is dropped while another tip is showing. */
export function tip(anchor: GameNode, message: string): void {
  const parent = anchor.parent ?? anchor;
  if (lastTip?.isValid && lastTip.activeInHierarchy) return;
  const width = 24 * [...message].length + 40;
  const node = parent.addChild(new GameNode('PendingTip')).setSize(width, HEIGHT);
  node.setPosition(anchor.x, anchor.y + (anchor.height + HEIGHT) / 2);
  keepInsideClip(node);
  lastTip = node;
  shape(node, drawing =>
    drawing
      .roundRect(-width / 2, -HEIGHT / 2, width, HEIGHT, HEIGHT / 2)
      .fill(palette.inkDeep, 0.92)
      .stroke(palette.gold, 2),
  );
  text(node, message, { style: 'caption', color: palette.parchment, width: width - 24 });
  node.opacity = 0;
  tween(node).to(0.15, { opacity: 255 }).delay(1).to(0.3, { opacity: 0 }).start();
  tween(node)
    .delay(1.15)
    .by(0.3, { y: 16 })
    .call(() => node.destroy())
    .start();
}
