import { nextTurn, Time } from '../../engine/Time';

/** The time budget of one slice, and so the longest delay that it adds to a frame. */
const SLICE_MS = 3;
/** Slices may run for this long after a frame is drawn; the remaining time is reserved for the next frame. */
const WORK_PER_FRAME_MS = 8;
/** A timeout, so that work continues when no frames are drawn, as in a tool or a hidden tab. */
const MAX_REST_MS = 40;

let isHurried = false;
const wakeUps = new Set<() => void>();

/** Resolves after the next drawn frame or a short timeout, or immediately in hurried mode. */
export function waitForNextDraw(): Promise<void> {
  return new Promise(resolve => {
    const wake = () => {
      wakeUps.delete(wake);
      resolve();
    };
    wakeUps.add(wake);
    void Time.drawn(MAX_REST_MS).then(wake);
  });
}

/** Measures work that is spread over frames: work while `isSpent` is false, then `rest`. */
export class FrameSlices {
  private frameStart = Time.now();
  private sliceEnd = this.frameStart + SLICE_MS;
  /** How often the work has yielded. Any state may have changed during a yield. */
  restCount = 0;

  /** When set, the remaining work runs without yielding. */
  isUninterrupted = false;

  constructor(private readonly workPerFrameMs = WORK_PER_FRAME_MS) {}

  get isSpent(): boolean {
    return !isHurried && !this.isUninterrupted && Time.now() >= this.sliceEnd;
  }

  async rest(): Promise<void> {
    if (isHurried) return;
    this.restCount++;
    if (Time.now() - this.frameStart < this.workPerFrameMs) {
      await new Promise<void>(nextTurn);
    } else {
      await waitForNextDraw();
      this.frameStart = Time.now();
    }
    this.sliceEnd = Time.now() + SLICE_MS;
  }

  static get isHurried(): boolean {
    return isHurried;
  }

  /** In hurried mode all sliced work runs without yielding, because a hidden page may never get another frame. */
  static setHurried(hurried: boolean): void {
    isHurried = hurried;
    if (hurried) for (const wake of [...wakeUps]) wake();
  }
}
