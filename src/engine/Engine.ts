import { type Renderer, renderChanges } from './drawing/Renderer';
import { Input } from './input/Input';
import { lateUpdateComponents, startComponents, updateComponents } from './Lifecycle';
import { SceneDirector } from './SceneDirector';
import { Time } from './Time';
import { advanceTimers } from './Timers';
import { advanceTweens } from './Tween';

/** No frame counts for more: what is longer was a pause of the browser, not of the game. */
const LONGEST_FRAME_SECONDS = 0.25;

let renderer: Renderer | null = null;
let lastFrameAt: number | null = null;

function update(deltaSeconds: number): void {
  startComponents();
  advanceTimers(deltaSeconds);
  advanceTweens(deltaSeconds);
  updateComponents(deltaSeconds);
  lateUpdateComponents(deltaSeconds);
}

function draw(): void {
  if (renderer) renderChanges(renderer, SceneDirector.root);
}

export const Engine = {
  /** Makes everything that runs without a screen: for tests, the simulator, and first of all for the page. */
  bootHeadless(): void {
    Input.setRoot(SceneDirector.root);
  },

  /** Boots in a page: draws into the host element, listens to it, and opens the first scene. */
  async boot(options: { host: HTMLElement; startScene: string }): Promise<void> {
    Engine.bootHeadless();
    const { openPage } = await import('./dom/openPage');
    renderer = await openPage(options.host);
    await SceneDirector.load(options.startScene);
  },

  /** Runs one frame of this length. */
  step(seconds = 1 / 60): void {
    Time.runFrame(seconds, update, draw);
  },

  /** Runs the frame that is due at this moment of Time.now(); the page calls it from its drawing loop. */
  frame(now: number): void {
    const passed = lastFrameAt === null ? 0 : (now - lastFrameAt) / 1000;
    lastFrameAt = now;
    Engine.step(Math.min(LONGEST_FRAME_SECONDS, Math.max(0, passed)));
  },

  /** The page was hidden or stood still: the next frame carries none of that time. */
  forgetFrameTime(): void {
    lastFrameAt = null;
  },

  /** For tests and benchmarks that bring their own renderer. */
  setRenderer(next: Renderer | null): void {
    renderer = next;
  },
};
