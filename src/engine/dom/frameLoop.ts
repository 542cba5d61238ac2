import { Engine } from '../Engine';
import { Time } from '../Time';

/** Hidden pages get no animation frames, so a timer drives them and nothing waits forever. */
const HIDDEN_FRAME_MS = 250;
/** The timer also takes over when animation frames stop without notice. Even slow machines are never this late. */
const STALL_TIMEOUT_MS = 2000;

/** Drives the engine from animation frames. Time in which the page was hidden never reaches the game. */
export function startFrameLoop(): void {
  let lastDrawnAt = performance.now();
  const draw = () => {
    requestAnimationFrame(draw);
    Engine.frame(Time.now());
    lastDrawnAt = performance.now();
  };
  requestAnimationFrame(draw);
  setInterval(() => {
    if (document.hidden || performance.now() - lastDrawnAt >= STALL_TIMEOUT_MS) Engine.step(0);
  }, HIDDEN_FRAME_MS);
  document.addEventListener('visibilitychange', () => Engine.forgetFrameTime());
}
