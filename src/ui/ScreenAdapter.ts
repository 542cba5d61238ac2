import { type GameNode, SceneDirector, Sprite, View } from '../engine';

export const DESIGN_WIDTH = 1080;
export const DESIGN_HEIGHT = 2400;

/** A window wider than this shows the full height and more width; a narrower one the full width. */
const WIDEST_FIXED_WIDTH_ASPECT = DESIGN_WIDTH / DESIGN_HEIGHT + 0.08;

/** The main menu's own background isn't among them: that one covers the screen without being distorted. */
const STRETCHED_BACKGROUNDS = ['Canvas/BackgroundLayer', 'Canvas/SceneBackground'];

/** Fits the portrait design to the window, also to one that is turned or resized later. */
export function applyFullscreenNoBorder(): void {
  View.setDesignSize(DESIGN_WIDTH, DESIGN_HEIGHT, aspect =>
    aspect > WIDEST_FIXED_WIDTH_ASPECT ? 'height' : 'width',
  );
}

export function fitNodeToVisibleSize(node: GameNode): void {
  node.setSize(View.visibleWidth || DESIGN_WIDTH, View.visibleHeight || DESIGN_HEIGHT);
}

/** Scales a picture evenly until it covers everything that is visible. */
export function fitSpriteCover(node: GameNode, width = DESIGN_WIDTH, height = DESIGN_HEIGHT): void {
  node.setSize(width, height);
  const sprite = node.getComponent(Sprite);
  if (sprite) sprite.mode = 'stretch';
  node.setScale(Math.max((View.visibleWidth || width) / width, (View.visibleHeight || height) / height));
}

export function fitSpriteStretch(node: GameNode): void {
  fitNodeToVisibleSize(node);
  const sprite = node.getComponent(Sprite);
  if (sprite) sprite.mode = 'stretch';
  node.setScale(1);
}

function stretchKnownBackgrounds(): void {
  for (const path of STRETCHED_BACKGROUNDS) {
    const node = SceneDirector.scene?.find(path);
    if (node) fitSpriteStretch(node);
  }
}

export function installScreenAdapter(): void {
  applyFullscreenNoBorder();
  SceneDirector.onLaunched(stretchKnownBackgrounds);
  View.onResized(stretchKnownBackgrounds);
}
