/**
 * Tells when the page is hidden and when it is seen again. Hidden is the last that a phone tells for certain: it may
 * end the page afterwards without another word. A page that is left counts as hidden, and only what is done within the
 * listener itself is sure to happen then.
 */
export function onPageVisibilityChanged(listener: (isHidden: boolean) => void): void {
  // Tools and tests run the game without a page.
  if (typeof document === 'undefined') return;
  let isLeft = false;
  addEventListener('pagehide', () => {
    isLeft = true;
    listener(true);
  });
  // Browsers may keep a page that was left, and bring it back as it was.
  addEventListener('pageshow', () => {
    isLeft = false;
    listener(document.hidden);
  });
  document.addEventListener('visibilitychange', () => {
    // A page that was left is hidden a moment later, which is no news.
    if (!isLeft) listener(document.hidden);
  });
}
