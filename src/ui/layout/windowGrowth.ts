import { View } from '../../engine';
import { DESIGN_WIDTH } from '../ScreenAdapter';

/** Up to this much wider than a phone, land and bars fill the window from edge to edge. */
export const WIDEST_GROWTH = 1.3;
const WIDE_ASPECT = 4 / 5;
/** In wider windows a design unit is physically smaller than on a phone, so the hub is scaled up to stay readable. */
const HUB_SCALE = { tablet: 1.2, desktop: 1.3 };
/** Small cards aren't scaled up further. */
const LARGEST_PAGE_SCALE = 1.44;
const PAGE_MARGIN = 8;
/** The margin above and below a page, as a fraction of the window's height. */
const PAGE_MARGIN_ON_DESKTOP = 0.02;

/** True for desktop-like windows, where bars and panels stand side by side. */
export function isWideWindow(): boolean {
  return View.visibleWidth > WIDE_ASPECT * View.visibleHeight;
}

/** The window's width as a multiple of the design width, at least 1. */
export function getWindowGrowth(): number {
  return Math.max(1, View.visibleWidth / DESIGN_WIDTH);
}

/** The scale of the hub and of the markers on the map. */
export function getHubScale(): number {
  if (isWideWindow()) return HUB_SCALE.desktop;
  const growth = getWindowGrowth();
  return growth > WIDEST_GROWTH ? HUB_SCALE.tablet : growth;
}

/** The scale at which a page or card of this size fits the window. */
export function getPageScale(width: number, height: number): number {
  const { visibleWidth, visibleHeight } = View;
  const margin = isWideWindow() ? PAGE_MARGIN_ON_DESKTOP * visibleHeight : PAGE_MARGIN;
  return Math.min(
    LARGEST_PAGE_SCALE,
    (visibleWidth - 2 * margin) / width,
    (visibleHeight - 2 * margin) / height,
  );
}
