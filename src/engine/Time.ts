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

/** Each in its own guard: one that throws stops neither the frame nor the others. */
function callOne(callback: Listener): void {
  callGuarded('Time', callback, frameSeconds);
}

/** Frame events, clocks and chance, without a screen: what game logic may use of the engine. */
export const Time = {
  /** Milliseconds of a clock that never jumps: for budgets within a frame. */
  now: () => clock(),
  /** Milliseconds since 1970: for dates and for what is stored. */
  wallNow: () => wallClock(),
  /** The uniform random source of rolls that need not repeat after a reload. */
  random: () => uniform(),
  get frameCount() {
    return frameCount;
  },

  /** Registers a listener of one frame event and returns what removes it. */
  on(event: FrameEvent, listener: Listener): () => void {
    // A wrapper of its own for each registration: the same function may listen twice and leave once.
    const entry: Listener = deltaSeconds => listener(deltaSeconds);
    listeners[event].add(entry);
    return () => listeners[event].delete(entry);
  },

  /** Runs once at the beginning of the next frame, in the order asked. */
  nextFrame(callback: Listener): void {
    nextFrameCallbacks.push(callback);
  },

  /** Resolves once the next drawn frame is on its way to the screen, or after `limitMs` when none is drawn. */
  drawn(limitMs = DRAW_FALLBACK_MS): Promise<void> {
    return new Promise(resolve => {
      const finish = () => {
        clearTimeout(timer);
        stop();
        resolve();
      };
      const timer = setTimeout(finish, limitMs);
      // What follows may be long work, which would hold back the very frame that was waited for.
      const stop = Time.on('afterDraw', () => nextTurn(finish));
    });
  },

  /** One frame of everything that needs no screen; the engine and the simulator call it. */
  runFrame(deltaSeconds: number, update?: Listener, draw?: Listener): void {
    frameCount++;
    frameSeconds = deltaSeconds;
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
  },

  /** Replaces clocks or the random source (tests, simulator) and returns what puts the old ones back. */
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

/** Node's own way, kept from here on: a test that replaces the timers doesn't stop the turns. */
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
