/*
 * Drives the real `View` with different window sizes and checks the visible area and the fitted
 * picture that result. The cases sit on both sides of the aspect limit, 1080 / 2400 + 0.08 = 0.53.
 */
import { afterEach, expect, it } from 'vitest';
import { GameNode, Sprite, View } from '../engine';
import { applyFullscreenNoBorder, fitSpriteCover, fitSpriteStretch } from './ScreenAdapter';

// The window size is shared state, so each test hands it back at the design size.
afterEach(() => View.setWindowSize(1080, 2400));

it('shows the full width on phones and the full height on anything wider, also when the window changes', () => {
  applyFullscreenNoBorder();
  const visible = (width: number, height: number) => {
    View.setWindowSize(width, height);
    return [Math.round(View.visibleWidth), Math.round(View.visibleHeight)];
  };
  expect(visible(360, 800)).toEqual([1080, 2400]);
  // Exactly at the limit the width still rules: 1080 × 1000 / 530 gives 2038.
  expect(visible(530, 1000)).toEqual([1080, 2038]);
  expect(visible(900, 1200)).toEqual([1800, 2400]);
  expect(visible(1920, 1080)).toEqual([4267, 2400]);
  // Without a height there is no usable aspect, and the design size comes back instead of the
  // previous 4267.
  expect(visible(400, 0)).toEqual([1080, 2400]);
});

it('covers the screen evenly or stretches over it', () => {
  applyFullscreenNoBorder();
  // The aspect 0.545 is over the limit, so 1309 × 2400 is visible and the cover scale is 1309 /
  // 1080, about 1.21.
  View.setWindowSize(600, 1100);
  const picture = new GameNode('picture');
  const sprite = picture.addComponent(Sprite);
  sprite.mode = 'original';
  fitSpriteCover(picture);
  expect([picture.width, picture.height]).toEqual([1080, 2400]);
  expect(picture.scaleX).toBeCloseTo(View.visibleWidth / 1080);
  expect(picture.scaleY).toBe(picture.scaleX);
  expect(sprite.mode).toBe('stretch');
  fitSpriteStretch(picture);
  expect([picture.width, picture.height, picture.scaleX]).toEqual([View.visibleWidth, 2400, 1]);
});
