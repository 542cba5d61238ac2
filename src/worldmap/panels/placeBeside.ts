import { clamp } from '../../base/rounding';
import { type Point, type Rect, View } from '../../engine';
import { getFloor } from '../../hud/bottombar/BottomBar';
import { getCeiling } from '../../hud/topbar/TopBar';

const GAP = 24;
const MARGIN = 14;

/**
 * The centre of a card that stands next to a box on the screen: to its right, left, top or bottom, whichever has room
 * first. If none has, the card covers as little of the box as it can. It stays clear of the bars where possible.
 */
export function placeBeside(box: Rect, width: number, height: number): Point {
  const [middleX, middleY] = [box.x + box.width / 2, box.y + box.height / 2];
  const [reachX, reachY] = [(box.width + width) / 2 + GAP, (box.height + height) / 2 + GAP];
  const limitX = Math.max(0, (View.visibleWidth - width) / 2 - MARGIN);
  const places = [
    [reachX, 0],
    [-reachX, 0],
    [0, reachY],
    [0, -reachY],
  ].map(([stepX, stepY]) => {
    const x = clamp(middleX + stepX, -limitX, limitX);
    const [left, inset] = [x - width / 2, height / 2 + MARGIN];
    const y = clamp(middleY + stepY, getFloor(left) + inset, getCeiling(left) - inset);
    const overlap = Math.min(reachX - Math.abs(x - middleX), reachY - Math.abs(y - middleY));
    return { x, y, overlap: Math.max(0, Math.round(overlap)) };
  });
  return places.reduce((best, place) => (place.overlap < best.overlap ? place : best));
}
