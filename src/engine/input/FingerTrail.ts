import type { Point } from '../Point';

const MEMORY_MS = 100;

interface Sample extends Point {
  readonly time: number;
}

/** Tracks recent pointer positions to estimate the release velocity for inertia. */
export class FingerTrail {
  private samples: Sample[] = [];

  /** Starts at the press position. Times are milliseconds of `Time.now()`. */
  begin(time: number, x: number, y: number): void {
    this.samples = [{ time, x, y }];
  }

  /** Returns the movement since the previous sample. */
  add(time: number, x: number, y: number): Point {
    const last = this.samples.at(-1)!;
    this.samples.push({ time, x, y });
    this.samples = this.samples.filter(sample => time - sample.time <= MEMORY_MS);
    return { x: x - last.x, y: y - last.y };
  }

  /** In units per second. Zero if the pointer had stopped before it was released. */
  speedAt(time: number): Point {
    const first = this.samples[0]!;
    const last = this.samples.at(-1)!;
    const seconds = (last.time - first.time) / 1000;
    if (seconds <= 0 || time - last.time > MEMORY_MS) return { x: 0, y: 0 };
    return { x: (last.x - first.x) / seconds, y: (last.y - first.y) / seconds };
  }
}
