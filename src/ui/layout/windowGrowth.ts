import { View } from '../../engine';
import { DESIGN_WIDTH } from '../ScreenAdapter';

/** Up to this much wider than a phone, land and bars fill the window from edge to edge. */
export const WIDEST_GROWTH = 1.3;
const WIDE_ASPECT = 4 / 5;
/**
 * The wider the window, the smaller a unit is on the glass: on tablets a little and on desktops a lot less than on a phone.
 * So all that is read is shown larger than designed.
 */
const HUB_SCALE = { tablet: 1.2, desktop: 1.3 };
const PAGE_SCALE_ON_DESKTOP = 1.44;
const PAGE_MARGIN = 24;
/** Of the window's height, above and below a page. */
const PAGE_MARGIN_ON_DESKTOP = 0.02;

/** Like a desktop's: here stands side by side what lies over each other on a phone. */
export function isWideWindow(): boolean {
  return View.visibleWidth > WIDE_ASPECT * View.visibleHeight;
}

/** The window's width, measured in phones. */
export function getWindowGrowth(): number {
  return Math.max(1, View.visibleWidth / DESIGN_WIDTH);
}

/** How much larger than designed the hub is shown, and what lies on the land. */
export function getHubScale(): number {
  if (isWideWindow()) return HUB_SCALE.desktop;
  const growth = getWindowGrowth();
  return growth > WIDEST_GROWTH ? HUB_SCALE.tablet : growth;
}

/**
 * The scale at which a page or a card of this size is shown, always whole. `largest` is for windows that are wider than a
 * phone but still tall.
 */
export function getPageScale(width: number, height: number, largest = 1): number {
  const { visibleWidth, visibleHeight } = View;
  const isWide = isWideWindow();
  const margin = isWide ? PAGE_MARGIN_ON_DESKTOP * visibleHeight : PAGE_MARGIN;
  return Math.min(
    isWide ? PAGE_SCALE_ON_DESKTOP : largest,
    (visibleWidth - 2 * margin) / width,
    (visibleHeight - 2 * margin) / height,
  );
}
