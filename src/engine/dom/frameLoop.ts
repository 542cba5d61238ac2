import { Engine } from '../Engine';
import { Time } from '../Time';

/** Hidden pages aren't drawn; their frames come from a timer, so that nothing in them waits for ever. */
const HIDDEN_FRAME_MS = 250;
/** So do those of a page that the browser has stopped to draw without a word. Slow machines draw late, but never that late. */
const STILL_AFTER_MS = 2000;

/** Runs the engine with the browser's drawing. Time in which the page was hidden never reaches the game. */
export function startFrameLoop(): void {
  let lastDrawnAt = performance.now();
  const draw = () => {
    requestAnimationFrame(draw);
    Engine.frame(Time.now());
    lastDrawnAt = performance.now();
  };
  requestAnimationFrame(draw);
  setInterval(() => {
    if (document.hidden || performance.now() - lastDrawnAt >= STILL_AFTER_MS) Engine.step(0);
  }, HIDDEN_FRAME_MS);
  document.addEventListener('visibilitychange', () => Engine.forgetFrameTime());
}
