import type { MapPosition } from '../../src/world/cells/WorldCell';
import type { Stroke } from './landPlans';

export interface StrokeHit {
  /** The distance to the centre line. */
  readonly distance: number;
  /** The stroke's third number, interpolated at the nearest point. */
  readonly value: number;
}

/** Finds the nearest point on the centre line of a stroke. */
export function measureStroke(stroke: Stroke, [x, y]: MapPosition): StrokeHit {
  const [firstX, firstY, firstValue] = stroke[0]!;
  let best: StrokeHit = { distance: Math.hypot(x - firstX, y - firstY), value: firstValue };
  for (let i = 1; i < stroke.length; i++) {
    const [x1, y1, value1] = stroke[i - 1]!;
    const [x2, y2, value2] = stroke[i]!;
    const length = (x2 - x1) ** 2 + (y2 - y1) ** 2;
    const share = Math.min(1, Math.max(0, ((x - x1) * (x2 - x1) + (y - y1) * (y2 - y1)) / length));
    const distance = Math.hypot(x - x1 - (x2 - x1) * share, y - y1 - (y2 - y1) * share);
    const value = value1 + (value2 - value1) * share;
    // When the third number is a radius, compare the distances to the discs' edges.
    if (distance - (value2 > 1 ? value : 0) < best.distance - (value2 > 1 ? best.value : 0)) {
      best = { distance, value };
    }
  }
  return best;
}

/** How far a point lies inside the strokes; negative outside. */
export function getDepth(strokes: readonly Stroke[], place: MapPosition): number {
  return Math.max(
    ...strokes.map(stroke => {
      const { distance, value } = measureStroke(stroke, place);
      return value - distance;
    }),
  );
}
