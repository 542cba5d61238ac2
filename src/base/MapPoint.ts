/** A position on the world map, in map pixels. */
export interface MapPoint {
  x: number;
  y: number;
}

export function getDistance(a: MapPoint, b: MapPoint): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}
