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

/** Until a font of the game is there, and for characters that all of them lack. */
const SYSTEM_FONTS = '"Kaiti SC", KaiTi, STKaiti, "Noto Serif SC", "Noto Serif CJK SC", "Songti SC", serif';
/** More device pixels than this for one of the page nobody can see, but every phone has to fill. */
const MOST_PIXEL_RATIO = 3;

/** Every font that was loaded stands in for characters that a label's own lacks. */
function standInFonts(): string {
  const loaded = [...document.fonts].filter(font => font.status === 'loaded').map(font => `"${font.family}"`);
  return [...new Set(loaded), SYSTEM_FONTS].join(', ');
}

/** Puts the engine into a page: canvas, fingers, keyboard, sound, files and the frame loop. */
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
    defaultFont: standInFonts(),
  });

  const fit = () => {
    const { clientWidth: width, clientHeight: height } = host;
    // A window rolled up to nothing keeps its old picture.
    if (width < 1 || height < 1) return;
    View.setWindowSize(width, height);
    renderer.resize(width, height, Math.min(window.devicePixelRatio || 1, MOST_PIXEL_RATIO), View.scale);
  };
  fit();
  new ResizeObserver(fit).observe(host);
  window.addEventListener('resize', fit);
  View.onResized(fit);

  Assets.use({ reader: new BrowserAssetReader(), dropPicture: picture => renderer.dropPicture(picture) });
  document.fonts.addEventListener('loadingdone', () => renderer.setDefaultFont(standInFonts()));
  AudioSource.output = new WebAudioOutput();
  EditBox.overlay = new InputOverlay(host, standInFonts);
  listenToPointers(canvas);
  startFrameLoop();
  return renderer;
}
