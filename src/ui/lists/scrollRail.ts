import { GameNode } from '../../engine';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import type { Scroller } from './list';

const WIDTH = 14;
const SHORTEST_THUMB = 80;
/** Between the thumb and the ends of the rail. */
const MARGIN = 4;

/** Beside a long list: how much of it is in view, and where. Not there while all of it is. */
export function scrollRail(
  parent: GameNode,
  list: Pick<Scroller, 'node' | 'view' | 'content'>,
  place: { x?: number; y?: number; height: number },
): GameNode {
  const { height } = place;
  const node = parent.addChild(new GameNode('ScrollRail')).setPosition(place.x ?? 0, place.y ?? 0);
  node.setSize(WIDTH, height);
  shape(node, drawing =>
    drawing.roundRect(-WIDTH / 2, -height / 2, WIDTH, height, WIDTH / 2).fill(palette.bark, 0.12),
  );
  const thumb = shape(node, () => {}, 0, 0, 'Thumb');
  const show = () => {
    node.active = list.view.getMaxOffset().y > 0;
    const shareInView = list.node.height / Math.max(1, list.content.height);
    const length = Math.max(SHORTEST_THUMB, Math.min(height, height * shareInView) - 2 * MARGIN);
    const share = list.view.getOffset().y / Math.max(1, list.view.getMaxOffset().y);
    const travel = height - length - 2 * MARGIN;
    thumb
      .clear()
      .roundRect(MARGIN - WIDTH / 2, -length / 2, WIDTH - 2 * MARGIN, length, WIDTH / 2 - MARGIN)
      .fill(palette.gold);
    thumb.node.setPosition(0, travel / 2 - travel * Math.min(1, Math.max(0, share)));
  };
  list.node.on('scrolling', show);
  list.node.on('contentResized', show);
  show();
  return node;
}
