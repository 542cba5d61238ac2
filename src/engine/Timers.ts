import { callGuarded } from '../base/guard';
import type { Component } from './Component';

interface Timer {
  callback: () => void;
  seconds: number;
  elapsed: number;
  repeat: boolean;
  owner: Component | null;
}

const timers = new Set<Timer>();
/** Timers created by a timer callback wait for the next frame. */
let newTimers: Timer[] = [];
let frameSeconds = 0;

/** Starts a real-time timer. With an owner, it counts only while the owner runs and ends with it. */
export function startTimer(
  callback: () => void,
  seconds: number,
  repeat = false,
  owner: Component | null = null,
): () => void {
  const timer: Timer = { callback, seconds, elapsed: 0, repeat, owner };
  newTimers.push(timer);
  return () => {
    if (timers.delete(timer)) return;
    const index = newTimers.indexOf(timer);
    if (index >= 0) newTimers.splice(index, 1);
  };
}

function advance(timer: Timer): void {
  const { owner } = timer;
  if (owner) {
    if (!owner.isValid) {
      timers.delete(timer);
      return;
    }
    if (!owner.isRunning) return;
  }
  timer.elapsed += frameSeconds;
  // The tolerance absorbs floating-point error: ten frames of 0.1 must add up to one second.
  if (timer.elapsed < timer.seconds - 1e-9) return;
  // Fire at most once per frame; intervals missed during a long frame are dropped.
  if (timer.repeat) timer.elapsed = timer.seconds > 0 ? timer.elapsed % timer.seconds : 0;
  else timers.delete(timer);
  callGuarded('Timers', timer.callback, undefined);
}

/** Advances all timers by one frame. Called by the engine. */
export function advanceTimers(deltaSeconds: number): void {
  if (newTimers.length > 0) {
    for (const timer of newTimers) timers.add(timer);
    newTimers = [];
  }
  frameSeconds = deltaSeconds;
  timers.forEach(advance);
}
