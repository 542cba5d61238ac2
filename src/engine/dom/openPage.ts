import { Assets } from '../assets/Assets';
import { AudioSource } from '../assets/AudioSource';
import type { Renderer } from '../drawing/Renderer';
import { EditBox } from '../input/EditBox';
import { PixiRenderer } from '../render/PixiRenderer';
import { View } from '../View';
import { BrowserAssetReader } from './BrowserAssetReader';
import { startFrameLoop } from './frameLoop';
import { InputOverlay } from './InputOverlay';
import { listenToPointers } from './PointerSource';
import { WebAudioOutput } from './WebAudioOutput';

/** Used until a game font has loaded, and for characters that the game fonts lack. */
const SYSTEM_FONTS = '"Kaiti SC", KaiTi, STKaiti, "Noto Serif SC", "Noto Serif CJK SC", "Songti SC", serif';
/** A higher device pixel ratio makes no visible difference but costs fill rate. */
const MAX_PIXEL_RATIO = 3;

/** Every loaded font is a fallback for characters that a label's own font lacks. */
function getFallbackFonts(): string {
  const loaded = [...document.fonts].filter(font => font.status === 'loaded').map(font => `"${font.family}"`);
  return [...new Set(loaded), SYSTEM_FONTS].join(', ');
}

/** Attaches the engine to a page: canvas, pointer and keyboard input, sound, asset reader and frame loop. */
export async function openPage(host: HTMLElement): Promise<Renderer> {
  const canvas = document.createElement('canvas');
  Object.assign(canvas.style, {
    position: 'absolute',
    inset: '0',
    width: '100%',
    height: '100%',
    touchAction: 'none',
  });
  host.append(canvas);
  const renderer = await PixiRenderer.create({
    canvas,
    background: getComputedStyle(document.body).backgroundColor,
    defaultFont: getFallbackFonts(),
  });

  const fit = () => {
    const { clientWidth: width, clientHeight: height } = host;
    // Ignore a window of zero size and keep the last frame.
    if (width < 1 || height < 1) return;
    View.setWindowSize(width, height);
    renderer.resize(width, height, Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO), View.scale);
  };
  fit();
  new ResizeObserver(fit).observe(host);
  window.addEventListener('resize', fit);
  View.onResized(fit);

  Assets.use({ reader: new BrowserAssetReader(), dropPicture: picture => renderer.dropPicture(picture) });
  document.fonts.addEventListener('loadingdone', () => renderer.setDefaultFont(getFallbackFonts()));
  AudioSource.output = new WebAudioOutput();
  EditBox.overlay = new InputOverlay(host, getFallbackFonts);
  listenToPointers(canvas);
  startFrameLoop();
  return renderer;
}
