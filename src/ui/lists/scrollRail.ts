/*
 * Draws a faint rail once and a gold thumb on it; scrolling only moves the thumb, while the
 * returned function also resizes it and hides the rail when nothing can scroll.
 */
import { clamp } from '../../base/rounding';
import type { GameNode, ScrollView } from '../../engine';
import { palette } from '../palette';
import { shape } from '../pieces/picture';

const WIDTH = 7;
const SHORTEST_THUMB = 60;
const END_MARGIN = 4;

/** Shows the position of a view whose content doesn't fit. Returns what to call when the content's height changes. */
export function scrollRail(parent: GameNode, view: ScrollView, x: number): () => void {
  const height = view.node.height - 2 * END_MARGIN;
  const rail = shape(
    parent,
    drawing => drawing.roundRect(-WIDTH / 2, -height / 2, WIDTH, height, WIDTH / 2),
    x,
  );
  rail.fill(palette.bark, 0.12).node.name = 'ScrollRail';
  const thumb = shape(rail.node, () => {}, 0, 0, 'Thumb');
  let length = 0;
  const moveThumb = () => {
    const share = clamp(view.getOffset().y / Math.max(1, view.getMaxOffset().y), 0, 1);
    // With height 800 and length 400, y runs from 200 at the top to -200 at the end.
    thumb.node.y = (height - length) * (0.5 - share);
  };
  view.node.on('scrolling', moveThumb);
  // The thumb has no shape until the first call, so call this once the content has its height.
  return () => {
    rail.node.active = view.getMaxOffset().y > 0;
    length = Math.max(SHORTEST_THUMB, (height * view.node.height) / Math.max(1, view.content.height));
    thumb
      .clear()
      .roundRect(-WIDTH / 2, -length / 2, WIDTH, length, WIDTH / 2)
      .fill(palette.gold);
    moveThumb();
  };
}
