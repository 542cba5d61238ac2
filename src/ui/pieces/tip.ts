import { clamp } from '../../base/rounding';
import { GameNode, Mask, tween } from '../../engine';
import { palette } from '../palette';
import { text } from '../text';
import { shape } from './picture';

const CLIP_MARGIN = 12;

const shownTips = new WeakMap<GameNode, GameNode>();

/** Moves a tip sideways so that the list it is in doesn't clip it. */
function keepInsideClip(node: GameNode): void {
  let clip = node.parent;
  while (clip && !clip.getComponent(Mask)) clip = clip.parent;
  if (!clip) return;
  const centre = node.toWorld(0, 0);
  const { x } = clip.toLocal(centre.x, centre.y);
  const reach = Math.max(0, (clip.width - node.width) / 2 - CLIP_MARGIN);
  node.x += clamp(x, -reach, reach) - x;
}

/** A short refusal beside the control that was tapped. One at a time in a place: a second one is dropped. */
export function tip(anchor: GameNode, message: string): void {
  const parent = anchor.parent ?? anchor;
  if (shownTips.get(parent)?.isValid) return;
  const width = 24 * [...message].length + 40;
  const node = parent.addChild(new GameNode('PendingTip')).setPosition(anchor.x, anchor.y + 58);
  node.setSize(width, 48);
  keepInsideClip(node);
  shownTips.set(parent, node);
  shape(node, drawing =>
    drawing
      .roundRect(-width / 2, -24, width, 48, 24)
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
