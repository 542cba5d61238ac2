import { Time } from '../engine';

/** A double-tap guard shared by several controls that trigger the same action. */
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
