import { clamp } from '../../base/rounding';
import { GameNode, Mask, tween } from '../../engine';
import { palette } from '../palette';
import { keepInFront } from '../rebuild';
import { measureTextHeight, TEXT_STYLES, type TextStyleName, text } from '../text';
import { shape } from './picture';

const CLIP_MARGIN = 12;
const RADIUS = 24;
const MAX_TEXT_WIDTH = 780;
const READING_SECONDS_PER_CHARACTER = 0.06;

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
  node.y += getShift(y + (clip.anchorY - 0.5) * clip.height, clip.height - node.height);
}

function showTip(parent: GameNode, message: string, style: TextStyleName, holdSeconds: number): GameNode {
  const textWidth = Math.min(MAX_TEXT_WIDTH, TEXT_STYLES[style].size * [...message].length);
  const width = textWidth + 40;
  const height = measureTextHeight(message, style, textWidth) + 16;
  const node = parent.addChild(new GameNode('PendingTip')).setSize(width, height);
  lastTip = node;
  shape(node, drawing =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, RADIUS)
      .fill(palette.inkDeep, 0.92)
      .stroke(palette.gold, 2),
  );
  text(node, message, { style, color: palette.parchment, width: textWidth, wrap: true });
  node.opacity = 0;
  tween(node).to(0.15, { opacity: 255 }).delay(holdSeconds).to(0.3, { opacity: 0 }).start();
  tween(node)
    .delay(0.15 + holdSeconds)
    .by(0.3, { y: 16 })
    .call(() => node.destroy())
    .start();
  return node;
}

/** A short refusal above the control that was tapped. While another tip shows it is dropped, unless it `replaces` that. */
export function tip(anchor: GameNode, message: string, { replaces = false } = {}): void {
  if (replaces) lastTip?.destroy();
  if (lastTip?.isValid && lastTip.activeInHierarchy) return;
  const node = showTip(anchor.parent ?? anchor, message, 'caption', 1);
  node.setPosition(anchor.x, anchor.y + (anchor.height + node.height) / 2);
  keepInsideClip(node);
}

/** The result of an action, in the middle of a panel or a popup. It replaces any other tip and outlives rebuilds. */
export function resultTip(host: GameNode, message: string): void {
  lastTip?.destroy();
  keepInFront(showTip(host, message, 'label', 1 + message.length * READING_SECONDS_PER_CHARACTER));
}
