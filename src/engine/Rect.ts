/** Left and bottom edge with size; y points up. */
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}
