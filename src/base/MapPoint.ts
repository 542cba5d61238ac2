/** A position on the world map, in map pixels. */
export interface MapPoint {
  x: number;
  y: number;
}

export function getDistance(a: MapPoint, b: MapPoint): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}

/**
 * A coordinate of 0 counts as present.
 */
export function toMapPoint(x: number | undefined, y: number | undefined): MapPoint | null {
  return x === undefined || y === undefined ? null : { x, y };
}

/**
 * The share isn't clamped: from x 10 to x 50, 0.25 gives 20 and 1.5 gives 70.
 */
export function interpolate(from: MapPoint, to: MapPoint, share: number): MapPoint {
  return { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
}
