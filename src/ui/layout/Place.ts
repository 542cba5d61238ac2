/** Where a piece stands, from its parent's middle to its own, and how large it is. */
export interface Place {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
}
