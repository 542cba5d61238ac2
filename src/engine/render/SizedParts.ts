import type { DrawnPart } from './parts/DrawnPart';

/**
 * A set of parts, kept in an array. A `Set` with constant turnover leaves a chain of outgrown tables that keep their
 * entries alive until the next full garbage collection, so scrolling a list made every minor collection drop a frame.
 */
export class SizedParts {
  private readonly parts: DrawnPart[] = [];

  add(part: DrawnPart): void {
    if (part.sizedIndex < 0) part.sizedIndex = this.parts.push(part) - 1;
  }

  delete(part: DrawnPart): void {
    if (part.sizedIndex < 0) return;
    const last = this.parts.pop()!;
    if (last !== part) this.parts[part.sizedIndex] = last;
    last.sizedIndex = part.sizedIndex;
    part.sizedIndex = -1;
  }

  [Symbol.iterator](): Iterator<DrawnPart> {
    return this.parts.values();
  }
}
