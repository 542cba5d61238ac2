import { View } from '../engine';
import { DESIGN_WIDTH } from '../shell/ScreenAdapter';

/** Up to this much wider than a phone, land and bars fill the window from edge to edge; beyond it they stand in its middle. */
export const WIDEST_GROWTH = 1.3;
/** Units are small in a wide window, but a panel must still fit between the bars. */
const SCALE_IN_WIDE_WINDOW = 1.2;

/** The window's width, measured in phones. */
export function getWindowGrowth(): number {
  return Math.max(1, View.visibleWidth / DESIGN_WIDTH);
}

/** How much larger than designed the hub is shown. */
export function getHubScale(): number {
  const growth = getWindowGrowth();
  return growth > WIDEST_GROWTH ? SCALE_IN_WIDE_WINDOW : growth;
}
