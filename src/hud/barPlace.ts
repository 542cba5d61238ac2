import { View } from '../engine';
import { getHubScale, isWideWindow } from '../ui';
import { DESIGN_WIDTH } from '../ui/ScreenAdapter';

/** The bars' largest share of a wide window; the rest is left for a panel. */
const WIDEST_SHARE = 0.43;

export interface BarPlace {
  scale: number;
  /** The x of the bar's centre and of its right end. */
  x: number;
  right: number;
}

/** The position of the hub's two bars: full width on a phone, in the left corners of a wide window. */
export function getBarPlace(): BarPlace {
  const { visibleWidth } = View;
  const hubScale = getHubScale();
  if (!isWideWindow()) return { scale: hubScale, x: 0, right: (DESIGN_WIDTH / 2) * hubScale };
  const scale = Math.min(hubScale, (WIDEST_SHARE * visibleWidth) / DESIGN_WIDTH);
  const x = (DESIGN_WIDTH * scale - visibleWidth) / 2;
  return { scale, x, right: x + (DESIGN_WIDTH / 2) * scale };
}
