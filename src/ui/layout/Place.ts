/** A piece's size, and the offset of its centre from its parent's centre. */
export interface Place {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
}
