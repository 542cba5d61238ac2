/** A position on the world map, in map pixels. */
export interface MapPoint {
  x: number;
  y: number;
}
