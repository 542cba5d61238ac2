import { callGuarded } from '../base/guard';

type FrameEvent = 'beforeUpdate' | 'afterUpdate' | 'afterDraw';
type Listener = (deltaSeconds: number) => void;

const listeners: Record<FrameEvent, Set<Listener>> = {
  beforeUpdate: new Set(),
  afterUpdate: new Set(),
  afterDraw: new Set(),
};

/** How long to wait for a drawn frame that a hidden page or a headless run never draws. */
const DRAW_FALLBACK_MS = 100;

let nextFrameCallbacks: Listener[] = [];
let clock: () => number = () => performance.now();
let wallClock: () => number = () => Date.now();
let uniform: () => number = Math.random;
let frameCount = 0;
let frameSeconds = 0;
let isRunningFrame = false;

/** Catches exceptions, so that a failing callback stops neither the frame nor the other callbacks. */
function callOne(callback: Listener): void {
  callGuarded('Time', callback, frameSeconds);
}

/** Frame events, clocks and the random source: the headless part of the engine that game logic may use. */
export const Time = {
  /** Monotonic time in milliseconds, for time budgets within a frame. */
  now: () => clock(),
  /** Unix time in milliseconds, for dates and stored timestamps. */
  wallNow: () => wallClock(),
  /** The uniform random source for rolls that need not repeat after a reload. */
  random: () => uniform(),
  get frameCount() {
    return frameCount;
  },
  /** False while the page hands over a tap or the end of a load. */
  get isRunningFrame() {
    return isRunningFrame;
  },

  /** Adds a listener for a frame event. Returns an unsubscribe function. */
  on(event: FrameEvent, listener: Listener): () => void {
    // Each registration gets its own wrapper, so the same function can be added twice and removed once.
    const entry: Listener = deltaSeconds => listener(deltaSeconds);
    listeners[event].add(entry);
    return () => listeners[event].delete(entry);
  },

  /** Runs once at the beginning of the next frame, in the order asked. */
  nextFrame(callback: Listener): void {
    nextFrameCallbacks.push(callback);
  },

  /** Resolves after the next frame has been drawn, or after `limitMs` if none is. */
  drawn(limitMs = DRAW_FALLBACK_MS): Promise<void> {
    return new Promise(resolve => {
      const finish = () => {
        clearTimeout(timer);
        stop();
        resolve();
      };
      const timer = setTimeout(finish, limitMs);
      // Yield first: the caller may continue with long work, which would delay presenting this frame.
      const stop = Time.on('afterDraw', () => nextTurn(finish));
    });
  },

  /** Runs the headless part of one frame. Called by the engine and the simulator. */
  runFrame(deltaSeconds: number, update?: Listener, draw?: Listener): void {
    frameCount++;
    frameSeconds = deltaSeconds;
    isRunningFrame = true;
    if (nextFrameCallbacks.length > 0) {
      const due = nextFrameCallbacks;
      nextFrameCallbacks = [];
      due.forEach(callOne);
    }
    listeners.beforeUpdate.forEach(callOne);
    if (update) callOne(update);
    listeners.afterUpdate.forEach(callOne);
    if (draw) callOne(draw);
    listeners.afterDraw.forEach(callOne);
    isRunningFrame = false;
  },

  /** Replaces the clocks or the random source (tests, simulator). Returns a function that restores them. */
  replace(sources: { now?: () => number; wallNow?: () => number; random?: () => number }): () => void {
    const before = [clock, wallClock, uniform] as const;
    clock = sources.now ?? clock;
    wallClock = sources.wallNow ?? wallClock;
    uniform = sources.random ?? uniform;
    return () => {
      [clock, wallClock, uniform] = before;
    };
  },
};

/** Captured at load, so that `nextTurn` keeps working under Node when a test installs fake timers. */
const afterTurn = typeof setImmediate === 'function' ? setImmediate : null;
let turnChannel: MessageChannel | undefined;
const turnCallbacks: (() => void)[] = [];

/** Runs after the current work and its microtasks, without the delay that browsers put on nested timers. */
export function nextTurn(callback: () => void): void {
  const run = () => callGuarded('nextTurn', callback, undefined);
  if (afterTurn) {
    afterTurn(run);
    return;
  }
  if (!turnChannel) {
    turnChannel = new MessageChannel();
    turnChannel.port1.onmessage = () => turnCallbacks.shift()?.();
  }
  turnCallbacks.push(run);
  turnChannel.port2.postMessage(null);
}
