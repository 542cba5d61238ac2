import { clamp } from '../base/rounding';
import { type Renderer, renderChanges } from './drawing/Renderer';
import { Input } from './input/Input';
import { lateUpdateComponents, startComponents, updateComponents } from './Lifecycle';
import { SceneDirector } from './SceneDirector';
import { Time } from './Time';
import { advanceTimers } from './Timers';
import { advanceTweens } from './Tween';

/** Caps a frame's delta time: a longer gap means that the browser was suspended. */
const MAX_FRAME_SECONDS = 0.25;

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
  /** Sets up everything that needs no screen. Used by tests, the simulator and `boot`. */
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

  /** Runs one frame at the given Time.now() timestamp. Called from the page's frame loop. */
  frame(now: number): void {
    const passed = lastFrameAt === null ? 0 : (now - lastFrameAt) / 1000;
    lastFrameAt = now;
    Engine.step(clamp(passed, 0, MAX_FRAME_SECONDS));
  },

  /** Call after the page was hidden or stalled, so that the next frame's delta excludes that time. */
  forgetFrameTime(): void {
    lastFrameAt = null;
  },

  /** For tests and benchmarks that bring their own renderer. */
  setRenderer(next: Renderer | null): void {
    renderer = next;
  },
};
