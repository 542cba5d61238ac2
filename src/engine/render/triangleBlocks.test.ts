/*
 * Checks the culling blocks on grids of unit squares: what is in view must be drawn, most of the
 * rest left out, and a small drawing kept in order.
 */
import { expect, it } from 'vitest';
import type { TriangleShape } from '../drawing/Triangles';
import { forEachRun, sortIntoBlocks } from './triangleBlocks';

/** A grid of unit squares from 0, 0, each made of two triangles. */
function sheet(side: number): TriangleShape {
  const positions: number[] = [];
  const indices: number[] = [];
  for (let y = 0; y < side; y++) {
    for (let x = 0; x < side; x++) {
      const first = positions.length / 2;
      positions.push(x, y, x + 1, y, x + 1, y + 1, x, y + 1);
      indices.push(first, first + 1, first + 2, first, first + 2, first + 3);
    }
  }
  return { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
}

function drawn(shape: TriangleShape, area: [number, number, number, number]): Set<string> {
  const blocks = sortIntoBlocks(shape);
  const squares = new Set<string>();
  forEachRun(blocks, area, (start, size) => {
    for (let at = start; at < start + size; at += 3) {
      const first = blocks.indices[at]!;
      // Both triangles of a square begin with the same vertex, so they add the same name.
      squares.add(`${shape.positions[first * 2]},${shape.positions[first * 2 + 1]}`);
    }
  });
  return squares;
}

it('draws all that is in view and leaves out most of the rest', () => {
  const shape = sheet(100);
  expect(drawn(shape, [-9, -9, 109, 109]).size).toBe(10_000);
  const few = drawn(shape, [40, 70, 50, 80]);
  for (let x = 40; x < 50; x++) for (let y = 70; y < 80; y++) expect(few).toContain(`${x},${y}`);
  // The 20,000 triangles fall into 5 by 5 blocks of 400 squares. The area overlaps one block and
  // touches the edges of three more, so 1600 squares are drawn.
  expect(few.size).toBeLessThan(2500);
  expect(drawn(shape, [200, 0, 210, 10]).size).toBe(0);
});

it('keeps a small drawing in one piece and in its order', () => {
  const { indices, starts } = sortIntoBlocks(sheet(3));
  // Nine squares of six indices make one block of 54.
  expect([...starts]).toEqual([0, 54]);
  expect([...indices]).toEqual([...sheet(3).indices]);
});
