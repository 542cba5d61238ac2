import { View } from '../engine';
import { getHubScale, isWideWindow } from '../ui';
import { DESIGN_WIDTH } from '../ui/ScreenAdapter';

/** Of a wide window: the rest is for a panel, which then covers no bar. */
const WIDEST_SHARE = 0.43;

export interface BarPlace {
  scale: number;
  /** Of the middle, and of the right end. */
  x: number;
  right: number;
}

/** Where the hub's two bars stand: across a phone's window, and in the left corners of a wide one, whose middle is free. */
export function getBarPlace(): BarPlace {
  const { visibleWidth } = View;
  const hubScale = getHubScale();
  if (!isWideWindow()) return { scale: hubScale, x: 0, right: (DESIGN_WIDTH / 2) * hubScale };
  const scale = Math.min(hubScale, (WIDEST_SHARE * visibleWidth) / DESIGN_WIDTH);
  const x = (DESIGN_WIDTH * scale - visibleWidth) / 2;
  return { scale, x, right: x + (DESIGN_WIDTH / 2) * scale };
}
