import { nextTurn, Time } from '../../engine/Time';

/** What long work may take in one go: no frame that is due waits longer. */
const SLICE_MS = 3;
/** How long after a drawn frame slices may follow one another: the rest belongs to the game's own next frame. */
const WORK_PER_FRAME_MS = 8;
/** Work goes on without frames too: in a tool, or while the browser draws none. */
const LONGEST_REST_MS = 40;

let isHurried = false;
const wakeUps = new Set<() => void>();

/** Ends after the next drawn frame, or after a moment without one, and at once when all work is hurried. */
export function waitForNextDraw(): Promise<void> {
  return new Promise(resolve => {
    const wake = () => {
      wakeUps.delete(wake);
      resolve();
    };
    wakeUps.add(wake);
    void Time.drawn(LONGEST_REST_MS).then(wake);
  });
}

/** Measures work that is spread over frames: work while `isSpent` is false, then `rest`. */
export class FrameSlices {
  private frameStart = Time.now();
  private sliceEnd = this.frameStart + SLICE_MS;
  /** How often the work was interrupted: what ran meanwhile may have changed anything. */
  restCount = 0;

  /** Does the rest in one go, whatever it takes. */
  isUninterrupted = false;

  get isSpent(): boolean {
    return !isHurried && !this.isUninterrupted && Time.now() >= this.sliceEnd;
  }

  async rest(): Promise<void> {
    if (isHurried) return;
    this.restCount++;
    if (Time.now() - this.frameStart < WORK_PER_FRAME_MS) {
      await new Promise<void>(nextTurn);
    } else {
      await waitForNextDraw();
      this.frameStart = Time.now();
    }
    this.sliceEnd = Time.now() + SLICE_MS;
  }

  /** A page that is hidden may never get another frame: all sliced work ends now, without rests, until frames come again. */
  static setHurried(hurried: boolean): void {
    isHurried = hurried;
    if (hurried) for (const wake of [...wakeUps]) wake();
  }
}
