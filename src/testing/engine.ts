import { onTestFinished, vi } from 'vitest';
import { NotificationSettingsService } from '../core/log/NotificationSettingsService';
import { ToastCenter } from '../core/log/ToastCenter';
import { Assets, SceneDirector } from '../engine';
import { lookOver } from '../shell/debug/lookOver';
import {
  bootHeadless,
  FRAME_SECONDS,
  flushPromises,
  type HeadlessOptions,
  runFrame,
  runFrames,
} from './headless';

/** Longer than the opening of a panel or popup, and than the gap that a control needs between two taps. */
const SETTLE_SECONDS = 0.6;

export interface EngineOptions extends Pick<HeadlessOptions, 'seed' | 'storage'> {
  /** With `false` every picture fails to load, so screens draw their fallback shapes. */
  pictures?: boolean;
  /** Makes frames advance `setTimeout` too, for tests of deadlines. */
  fakeTimers?: boolean;
}

let isRunning = false;

const advanceTimers = () => vi.advanceTimersByTimeAsync(FRAME_SECONDS * 1000);

/**
 * Boots the engine for the current test, without a game, and shuts it down and restores all mocks afterwards. A second
 * call in the same test does nothing. The engine logs the exceptions it catches, and `play` what is too small for a
 * phone, so a logged error fails the test. A test that expects one mocks `console.error`.
 */
export function startEngine({ pictures = true, fakeTimers = false, ...options }: EngineOptions = {}): void {
  if (isRunning) return;
  isRunning = true;
  const errors: unknown[][] = [];
  vi.spyOn(console, 'error').mockImplementation((...parts) => void errors.push(parts));
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(ToastCenter, 'show');
  if (!pictures) {
    vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
    vi.spyOn(Assets, 'getFrame').mockReturnValue(null);
  }
  if (fakeTimers) vi.useFakeTimers();
  const shutDown = bootHeadless({ ...options, beforeFrame: fakeTimers ? advanceTimers : undefined });
  onTestFinished(() => {
    shutDown();
    isRunning = false;
    vi.useRealTimers();
    vi.restoreAllMocks();
    if (errors.length === 0) return;
    const cause = errors.flat().find(part => part instanceof Error);
    throw new Error(`The game logged errors:\n${errors.map(parts => parts.join(' ')).join('\n')}`, { cause });
  });
}

/** Scenes and panels are imported when they are first opened, which takes real time. */
async function waitForLoading(): Promise<void> {
  await vi.dynamicImportSettled();
  await flushPromises();
}

/** Runs frames for this much game time; by default until a panel or popup has finished opening. */
export async function play(seconds = SETTLE_SECONDS): Promise<void> {
  await runFrames(seconds, async () => {
    await waitForLoading();
    await runFrame();
  });
  // Without a scene, a test looks at pieces on their own, which no panel or popup has scaled up.
  if (seconds < SETTLE_SECONDS || !SceneDirector.scene) return;
  for (const { kind, message } of lookOver()) if (kind === 'small') console.error(message);
}

/**
 * The text of every toast since the test began, oldest first, whether or not a hub displayed it. Leaves out those that
 * the notification settings silence.
 */
export function readToasts(): string[] {
  const { calls } = vi.mocked(ToastCenter.show).mock;
  return calls.flatMap(([text, , options]) =>
    NotificationSettingsService.isSilenced(options?.setting) ? [] : text,
  );
}
