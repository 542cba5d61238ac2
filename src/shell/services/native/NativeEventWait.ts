import { Time } from '../../../engine/Time';

/** An event that comes late or twice comes within this time. */
const ECHO_MS = 1000;

interface Waiting<Outcome> {
  readonly promise: Promise<Outcome>;
  readonly resolve: (outcome: Outcome) => void;
  readonly deadline: ReturnType<typeof setTimeout>;
  /** Of a request that the echoes of the last one still hold back. */
  startTimer?: ReturnType<typeof setTimeout>;
  hasStarted: boolean;
}

/**
 * Waits for events that don't say which request they answer. So there is one request at a time, and it begins only
 * when no event of the one before can come any more: else that would answer it.
 */
export class NativeEventWait<Outcome> {
  private waiting: Waiting<Outcome> | null = null;
  private lastEndAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly timeoutMs: number) {}

  /** What is being waited for. */
  get promise(): Promise<Outcome> | null {
    return this.waiting?.promise ?? null;
  }

  /** Whether an event can belong to the request that is waited for. */
  get hasStarted(): boolean {
    return this.waiting?.hasStarted === true;
  }

  begin(start: () => void, onTimeout: () => void): Promise<Outcome> {
    let resolve: (outcome: Outcome) => void = () => {};
    const promise = new Promise<Outcome>(settle => {
      resolve = settle;
    });
    const waiting: Waiting<Outcome> = {
      promise,
      resolve,
      deadline: setTimeout(onTimeout, this.timeoutMs),
      hasStarted: false,
    };
    this.waiting = waiting;
    const run = () => {
      waiting.hasStarted = true;
      start();
    };
    const echoMs = this.lastEndAt + ECHO_MS - Time.now();
    if (echoMs > 0) waiting.startTimer = setTimeout(run, echoMs);
    else run();
    return promise;
  }

  finish(outcome: Outcome): void {
    const { waiting } = this;
    if (!waiting) return;
    this.waiting = null;
    this.lastEndAt = Time.now();
    clearTimeout(waiting.deadline);
    clearTimeout(waiting.startTimer);
    waiting.resolve(outcome);
  }
}
