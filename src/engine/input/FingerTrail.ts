import type { Point } from '../Point';

const MEMORY_MS = 100;

interface Sample extends Point {
  readonly time: number;
}

/** The last moments of a finger's way: what it moves runs on with the speed it had at the end. */
export class FingerTrail {
  private samples: Sample[] = [];

  /** Where the finger came down; times are milliseconds of `Time.now()`. */
  begin(time: number, x: number, y: number): void {
    this.samples = [{ time, x, y }];
  }

  /** Returns the step from the place before. */
  add(time: number, x: number, y: number): Point {
    const last = this.samples.at(-1)!;
    this.samples.push({ time, x, y });
    this.samples = this.samples.filter(sample => time - sample.time <= MEMORY_MS);
    return { x: x - last.x, y: y - last.y };
  }

  /** In units a second; none when the finger had come to rest before it was lifted. */
  speedAt(time: number): Point {
    const first = this.samples[0]!;
    const last = this.samples.at(-1)!;
    const seconds = (last.time - first.time) / 1000;
    if (seconds <= 0 || time - last.time > MEMORY_MS) return { x: 0, y: 0 };
    return { x: (last.x - first.x) / seconds, y: (last.y - first.y) / seconds };
  }
}
