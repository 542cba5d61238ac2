import { Engine } from '../Engine';
import { Time } from '../Time';

/** A page that isn't drawn for that long gets frames from a timer, so that nothing in it waits for ever. */
const STILL_AFTER_MS = 250;

/** Runs the engine with the browser's drawing. Time in which the page stood still never reaches the game. */
export function startFrameLoop(): void {
  let lastDrawnAt = performance.now();
  let stoodStill = false;
  const draw = () => {
    requestAnimationFrame(draw);
    if (stoodStill) Engine.forgetFrameTime();
    stoodStill = false;
    lastDrawnAt = performance.now();
    Engine.frame(Time.now());
  };
  requestAnimationFrame(draw);
  setInterval(() => {
    if (performance.now() - lastDrawnAt < STILL_AFTER_MS) return;
    stoodStill = true;
    Engine.step(0);
  }, STILL_AFTER_MS);
  document.addEventListener('visibilitychange', () => {
    stoodStill = true;
  });
}
