import { Time } from '../../../engine/Time';

/** Late and duplicate events arrive within this time. */
const ECHO_MS = 1000;

interface Waiting<Outcome> {
  readonly promise: Promise<Outcome>;
  readonly resolve: (outcome: Outcome) => void;
  readonly deadline: ReturnType<typeof setTimeout>;
  /** Set while the request waits for late events of the previous one to pass. */
  startTimer?: ReturnType<typeof setTimeout>;
  hasStarted: boolean;
}

/**
 * Waits for events that carry no request id. Requests run one at a time, and each starts only when no event of the
 * previous one can still arrive.
 */
export class NativeEventWait<Outcome> {
  private waiting: Waiting<Outcome> | null = null;
  private lastEndAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly timeoutMs: number) {}

  /** The pending request, if any. */
  get promise(): Promise<Outcome> | null {
    return this.waiting?.promise ?? null;
  }

  /** Whether an incoming event can belong to the pending request. */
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
