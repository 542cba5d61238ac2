/**
 * Tells when the page is hidden and when it is seen again. Hidden is the last that a phone tells for certain: it may
 * end the page afterwards without another word.
 */
export function onPageVisibilityChanged(listener: (isHidden: boolean) => void): void {
  // Tools and tests run the game without a page.
  if (typeof document === 'undefined') return;
  document.addEventListener('visibilitychange', () => listener(document.hidden));
  addEventListener('pageshow', () => listener(document.hidden));
}

/** Tells when the page is reloaded, closed or left: only what is done within the listener itself is sure to happen. */
export function onPageLeft(listener: () => void): void {
  if (typeof document !== 'undefined') addEventListener('pagehide', listener);
}
