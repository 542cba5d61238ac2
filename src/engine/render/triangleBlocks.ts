import type { TriangleShape } from '../drawing/Triangles';

/** A mesh's triangles sorted into spatial blocks, for culling. */
export interface TriangleBlocks {
  readonly indices: Uint32Array;
  /** The index offset of each block, followed by the total index count. */
  readonly starts: Uint32Array;
  /** The bounds of each block: left, bottom, right, top. */
  readonly boxes: Float32Array;
}

const TRIANGLES_PER_BLOCK = 1000;
const MAX_GRID_DIVISIONS = 16;

const known = new WeakMap<TriangleShape, TriangleBlocks>();

/** Cached per shape, so meshes that differ only in colour share the result. */
export function getTriangleBlocks(shape: TriangleShape): TriangleBlocks {
  let blocks = known.get(shape);
  if (!blocks) {
    blocks = sortIntoBlocks(shape);
    known.set(shape, blocks);
  }
  return blocks;
}

/** Within a block the triangles keep their order. Plain loops: there are hundreds of thousands of them. */
export function sortIntoBlocks({ positions, indices }: TriangleShape): TriangleBlocks {
  const count = indices.length / 3;
  /** The number of grid cells along each side. */
  const fields = Math.min(MAX_GRID_DIVISIONS, Math.ceil(Math.sqrt(count / TRIANGLES_PER_BLOCK)));
  const blocks = fields * fields;
  const blockOf = new Uint8Array(count);
  if (blocks > 1) findBlocks(blockOf, { positions, indices }, fields);

  const starts = new Uint32Array(blocks + 1);
  for (let triangle = 0; triangle < count; triangle++) starts[blockOf[triangle]! + 1]! += 3;
  for (let block = 0; block < blocks; block++) starts[block + 1]! += starts[block]!;

  const next = starts.slice();
  const sorted = new Uint32Array(indices.length);
  const boxes = new Float32Array(blocks * 4);
  for (let block = 0; block < blocks; block++) boxes.set(NOWHERE, block * 4);
  for (let at = 0; at < indices.length; at++) {
    const block = blockOf[(at / 3) | 0]!;
    const corner = indices[at]!;
    sorted[next[block]!++] = corner;
    growBox(boxes, block * 4, positions[corner * 2]!, positions[corner * 2 + 1]!);
  }
  return { indices: sorted, starts, boxes };
}

type Box = readonly [left: number, bottom: number, right: number, top: number];

const NOWHERE: Box = [
  Number.POSITIVE_INFINITY,
  Number.POSITIVE_INFINITY,
  Number.NEGATIVE_INFINITY,
  Number.NEGATIVE_INFINITY,
];

function growBox(boxes: Float32Array, at: number, x: number, y: number): void {
  if (x < boxes[at]!) boxes[at] = x;
  if (y < boxes[at + 1]!) boxes[at + 1] = y;
  if (x > boxes[at + 2]!) boxes[at + 2] = x;
  if (y > boxes[at + 3]!) boxes[at + 3] = y;
}

/** A triangle belongs to the block that contains its first vertex. */
function findBlocks(blockOf: Uint8Array, { positions, indices }: TriangleShape, fields: number): void {
  const whole = Float32Array.from(NOWHERE);
  for (let at = 0; at < positions.length; at += 2) growBox(whole, 0, positions[at]!, positions[at + 1]!);
  const [left, bottom, right, top] = whole as unknown as Box;
  const across = fields / (right - left || 1);
  const up = fields / (top - bottom || 1);
  for (let triangle = 0; triangle < blockOf.length; triangle++) {
    const corner = indices[triangle * 3]! * 2;
    const column = Math.min(fields - 1, ((positions[corner]! - left) * across) | 0);
    const row = Math.min(fields - 1, ((positions[corner + 1]! - bottom) * up) | 0);
    blockOf[triangle] = row * fields + column;
  }
}

/** Calls back with each contiguous index range whose blocks may overlap the area. */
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
