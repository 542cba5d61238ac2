/*
 * Checks that a failed plaque load isn't remembered, and that a plaque loaded twice is retained
 * once.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { Assets, Frame } from '../engine';
import { UiPlaqueSpriteFrameCache } from './UiPlaqueSpriteFrameCache';

afterEach(() => vi.restoreAllMocks());

it('asks again for a plaque that failed, and keeps one that came for the whole run', async () => {
  const source = { url: 'plaque', width: 760, height: 72, image: null, isValid: true };
  const frame = new Frame('plaque', source, 0, 0, 760, 72);
  const retain = vi.spyOn(Assets, 'retain');
  // The first load gives null, each later one the same frame.
  vi.spyOn(Assets, 'loadFrame').mockResolvedValueOnce(null).mockResolvedValue(frame);
  expect(await UiPlaqueSpriteFrameCache.loadToast()).toBeNull();
  expect(await UiPlaqueSpriteFrameCache.loadToast()).toBe(frame);
  await UiPlaqueSpriteFrameCache.loadToast();
  // Three loads, one retain: null is skipped, and the third finds its source in the set.
  expect(retain).toHaveBeenCalledTimes(1);
});
