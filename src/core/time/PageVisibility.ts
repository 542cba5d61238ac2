/**
 * Calls the listener when the page is hidden or shown again. Hiding is the last event that a phone reliably sends
 * before it may kill the page. Leaving the page counts as hiding, and only the listener's synchronous work is then sure
 * to run.
 */
export function onPageVisibilityChanged(listener: (isHidden: boolean) => void): void {
  // Tools and tests run the game without a page.
  if (typeof document === 'undefined') return;
  let isLeft = false;
  addEventListener('pagehide', () => {
    isLeft = true;
    listener(true);
  });
  // Browsers may restore a page from the back/forward cache.
  addEventListener('pageshow', () => {
    isLeft = false;
    listener(document.hidden);
  });
  document.addEventListener('visibilitychange', () => {
    // Ignore the visibility change that follows leaving the page; it was already reported.
    if (!isLeft) listener(document.hidden);
  });
}

/**
 * Calls the listener just before a tab is closed or reloaded, which may yet be cancelled. Desktop browsers wait for it,
 * whereas Firefox aborts any later handler of a closing tab within milliseconds. Phones don't send it reliably.
 */
export function onPageAboutToClose(listener: () => void): void {
  if (typeof document !== 'undefined') addEventListener('beforeunload', () => listener());
}
