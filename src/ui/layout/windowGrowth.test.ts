/*
 * Checks the page and hub scales against real window sizes, from phone to desktop. Each case
 * resizes the shared View first, because the scales are computed from its current size.
 */
import { afterEach, expect, it } from 'vitest';
import { View } from '../../engine';
import { applyFullscreenNoBorder } from '../ScreenAdapter';
import { getHubScale, getPageScale } from './windowGrowth';

const PAGE = [900, 1600] as const;
/** The smallest font sizes of a page and of the hub, in design units. */
const SMALL_PRINT = { page: 22, hub: 26 };

// View outlives a test, so its window size is put back.
afterEach(() => View.setWindowSize(1080, 2400));

it('keeps small print readable on desktops', () => {
  applyFullscreenNoBorder();
  // Design units times both scales give the size in window pixels.
  const measure = (width: number, height: number) => {
    View.setWindowSize(width, height);
    return [SMALL_PRINT.page * getPageScale(...PAGE), SMALL_PRINT.hub * getHubScale()].map(
      units => units * View.scale,
    );
  };
  for (const pixels of measure(1920, 1080)) expect(pixels).toBeGreaterThan(13);
  for (const pixels of measure(1366, 768)) expect(pixels).toBeGreaterThan(10);
});

it('fills the width of a phone and most of a tablet, and never cuts a page', () => {
  applyFullscreenNoBorder();
  const scaleIn = (width: number, height: number, page: readonly [number, number]) => {
    View.setWindowSize(width, height);
    return getPageScale(...page);
  };
  expect(900 * scaleIn(390, 844, PAGE)).toBeGreaterThan(0.96 * View.visibleWidth);
  expect(900 * scaleIn(820, 1180, PAGE)).toBeGreaterThan(0.75 * View.visibleWidth);
  expect(2200 * scaleIn(768, 1024, [1000, 2200])).toBeLessThanOrEqual(View.visibleHeight);
  // A wide window keeps 2% free above and below, so 0.96 of the visible height of 2400 remains: a
  // scale of about 1.05, below the cap of 1.44.
  expect(scaleIn(1920, 1080, [1000, 2200])).toBeCloseTo((0.96 * 2400) / 2200);
});
