import { ListenerSet } from '../base/ListenerSet';

type Fit = 'width' | 'height';

const resized = new ListenerSet('View.onResized');
let windowWidth = 1080;
let windowHeight = 2400;
let designWidth = 1080;
let designHeight = 2400;
let chooseFit: (windowAspect: number) => Fit = () => 'width';
let visibleWidth = designWidth;
let visibleHeight = designHeight;

function fitAgain(): void {
  const aspect =
    windowHeight > 0 && windowWidth > 0 ? windowWidth / windowHeight : designWidth / designHeight;
  const fitsWidth = chooseFit(aspect) === 'width';
  const width = fitsWidth ? designWidth : designHeight * aspect;
  const height = fitsWidth ? designWidth / aspect : designHeight;
  if (width === visibleWidth && height === visibleHeight) return;
  visibleWidth = width;
  visibleHeight = height;
  resized.notify();
}

/** How much of the design area the window shows. The origin of the world is the middle of the window. */
export const View = {
  /** In CSS pixels. */
  get windowWidth(): number {
    return windowWidth;
  },
  get windowHeight(): number {
    return windowHeight;
  },
  /** In design units. */
  get visibleWidth(): number {
    return visibleWidth;
  },
  get visibleHeight(): number {
    return visibleHeight;
  },
  /** CSS pixels per design unit. */
  get scale(): number {
    return windowWidth / visibleWidth;
  },

  /** `fit` selects the side of the design area that fills the window. A function is re-evaluated on every resize. */
  setDesignSize(width: number, height: number, fit: Fit | ((windowAspect: number) => Fit)): void {
    designWidth = width;
    designHeight = height;
    chooseFit = typeof fit === 'function' ? fit : () => fit;
    fitAgain();
  },

  /** Called by the page, and by tests that simulate a resize. */
  setWindowSize(width: number, height: number): void {
    windowWidth = width;
    windowHeight = height;
    fitAgain();
  },

  /** Called when the visible size has changed. */
  onResized(listener: () => void): () => void {
    return resized.add(listener);
  },
};
