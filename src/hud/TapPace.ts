import { Time } from '../engine';

/** For controls that share one action: a tap that follows another too soon is a slip, whichever of them it hits. */
export class TapPace {
  private lastAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly gapMs: number) {}

  /** Whether this tap counts. */
  accept(): boolean {
    const now = Time.now();
    if (now - this.lastAt < this.gapMs) return false;
    this.lastAt = now;
    return true;
  }
}
