import type { TriangleShape } from '../Triangles';

/** The triangles of a drawing, those that lie close together one after the other. */
export interface TriangleBlocks {
  readonly indices: Uint32Array;
  /** Where in the indices each block begins, and at last their number. */
  readonly starts: Uint32Array;
  /** By block: left, bottom, right, top. */
  readonly boxes: Float32Array;
}

const TRIANGLES_PER_BLOCK = 1000;
const MOST_FIELDS = 16;

const known = new WeakMap<TriangleShape, TriangleBlocks>();

/** The same for every drawing that shows the shape in other colours. */
export function getTriangleBlocks(shape: TriangleShape): TriangleBlocks {
  let blocks = known.get(shape);
  if (!blocks) {
    blocks = sortIntoBlocks(shape);
    known.set(shape, blocks);
  }
  return blocks;
}

/** Within a block the triangles keep their order. */
export function sortIntoBlocks({ positions, indices }: TriangleShape): TriangleBlocks {
  const count = indices.length / 3;
  /** On each side of the grid that cuts the drawing. */
  const fields = Math.min(MOST_FIELDS, Math.ceil(Math.sqrt(count / TRIANGLES_PER_BLOCK)));
  const whole = growBox(emptyBox(), positions, indices, 0, indices.length);
  const fieldOf = (at: number, axis: 0 | 1) => {
    const low = whole[axis]!;
    const size = whole[axis + 2]! - low || 1;
    const corner = positions[indices[at]! * 2 + axis]!;
    return Math.min(fields - 1, Math.floor(((corner - low) / size) * fields));
  };
  const blockOf = Uint8Array.from({ length: count }, (_, triangle) =>
    fields > 1 ? fieldOf(triangle * 3, 1) * fields + fieldOf(triangle * 3, 0) : 0,
  );
  const starts = new Uint32Array(fields * fields + 1);
  for (const block of blockOf) starts[block + 1]! += 3;
  for (let block = 0; block < fields * fields; block++) starts[block + 1]! += starts[block]!;
  const next = starts.slice();
  const sorted = new Uint32Array(indices.length);
  for (let triangle = 0; triangle < count; triangle++) {
    const to = next[blockOf[triangle]!]!;
    for (let corner = 0; corner < 3; corner++) sorted[to + corner] = indices[triangle * 3 + corner]!;
    next[blockOf[triangle]!] = to + 3;
  }
  const boxes = new Float32Array(fields * fields * 4);
  for (let block = 0; block < fields * fields; block++) {
    boxes.set(growBox(emptyBox(), positions, sorted, starts[block]!, starts[block + 1]!), block * 4);
  }
  return { indices: sorted, starts, boxes };
}

type Box = [left: number, bottom: number, right: number, top: number];

const emptyBox = (): Box => [
  Number.POSITIVE_INFINITY,
  Number.POSITIVE_INFINITY,
  Number.NEGATIVE_INFINITY,
  Number.NEGATIVE_INFINITY,
];

function growBox(box: Box, positions: Float32Array, indices: Uint32Array, from: number, to: number): Box {
  for (let at = from; at < to; at++) {
    const x = positions[indices[at]! * 2]!;
    const y = positions[indices[at]! * 2 + 1]!;
    if (x < box[0]) box[0] = x;
    if (y < box[1]) box[1] = y;
    if (x > box[2]) box[2] = x;
    if (y > box[3]) box[3] = y;
  }
  return box;
}

/** Calls with each run of indices whose blocks may reach into the area. */
export function forEachRun(
  { starts, boxes }: TriangleBlocks,
  [left, bottom, right, top]: Box,
  draw: (start: number, size: number) => void,
): void {
  let start = 0;
  let end = 0;
  for (let block = 0; block < starts.length - 1; block++) {
    const at = block * 4;
    const isSeen =
      boxes[at]! <= right && boxes[at + 1]! <= top && boxes[at + 2]! >= left && boxes[at + 3]! >= bottom;
    if (!isSeen) continue;
    if (starts[block] !== end) {
      if (end > start) draw(start, end - start);
      start = starts[block]!;
    }
    end = starts[block + 1]!;
  }
  if (end > start) draw(start, end - start);
}
