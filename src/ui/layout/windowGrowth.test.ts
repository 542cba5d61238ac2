import { afterEach, expect, it } from 'vitest';
import { View } from '../../engine';
import { applyFullscreenNoBorder } from '../ScreenAdapter';
import { getHubScale, getPageScale } from './windowGrowth';

const PAGE = [900, 1600] as const;
/** The smallest font sizes of a page and of the hub, in design units. */
const SMALL_PRINT = { page: 22, hub: 26 };

afterEach(() => View.setWindowSize(1080, 2400));

it('keeps small print readable on desktops', () => {
  applyFullscreenNoBorder();
  const measure = (width: number, height: number) => {
    View.setWindowSize(width, height);
    return [SMALL_PRINT.page * getPageScale(...PAGE), SMALL_PRINT.hub * getHubScale()].map(
      units => units * View.scale,
    );
  };
  for (const pixels of measure(1920, 1080)) expect(pixels).toBeGreaterThan(13);
  for (const pixels of measure(1366, 768)) expect(pixels).toBeGreaterThan(10);
});

it('shows pages as designed on phones, and never cuts one', () => {
  applyFullscreenNoBorder();
  const fits = (width: number, height: number, largest?: number) => {
    View.setWindowSize(width, height);
    return getPageScale(1000, 2200, largest);
  };
  expect(fits(1080, 2400)).toBe(1);
  expect(fits(768, 1024, 1.4)).toBeCloseTo(2352 / 2200);
  expect(fits(1920, 1080)).toBeCloseTo((0.96 * 2400) / 2200);
});
