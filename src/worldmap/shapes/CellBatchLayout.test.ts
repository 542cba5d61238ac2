/*
 * Lays out tiny maps and checks which cells share a batch, in what order, and which batches a
 * change touches. `layOut` builds a real model and camera, so the sorting runs on the same data
 * path as in the game. The corner and line helpers that the shapes rely on are checked directly,
 * without a map.
 */
import { expect, it, vi } from 'vitest';
import { GameNode } from '../../engine';
import type { MapPosition } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { MapCamera } from '../camera/MapCamera';
import { DEFAULT_MAP_SETTINGS } from '../services/MapSettings';
import { CellBatchLayout } from './CellBatchLayout';
import { listCorners } from './cellEdges';
import { joinSegments } from './MapLines';

const square = (x: number, y: number): MapPosition[] => [
  [x, y],
  [x + 10, y],
  [x + 10, y + 10],
  [x, y + 10],
];

function layOut(cells: { id: string; polygon: MapPosition[]; center?: MapPosition; neighbors?: number[] }[]) {
  const model = new WorldMapCellData(null, '');
  // A map this small lacks most herbs, which logs warnings.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The spread comes last, so a case can override the defaults. Neighbours refer to these indices,
  // not to ids.
  const entries = cells.map((cell, index) => ({ index, isWater: false, ...cell }));
  model.build({ width: 1000, height: 400, cells: entries });
  const camera = new MapCamera(new GameNode('Map'), DEFAULT_MAP_SETTINGS);
  camera.width = 1000;
  // With a height of 400, each of the four rows covers 100 map units.
  camera.height = 400;
  return new CellBatchLayout(model, camera);
}

it('counts a corner once, however often the polygon names it', () => {
  const [a, b, c, d] = square(0, 0) as [MapPosition, MapPosition, MapPosition, MapPosition];
  expect(listCorners({ polygon: [a, a, b, c, c, d, a] })).toEqual([a, b, c, d]);
});

it('sorts cells into four rows from left to right, the same way every time', () => {
  // The centre of `edge` at y = 400 gives row 4, which is clamped to 3. `a` and `b` have the same
  // x, so their ids decide. The two empty middle rows yield no batch.
  const layout = layOut([
    { id: 'edge', polygon: square(500, 380), center: [500, 400] },
    { id: 'b', polygon: square(100, 0) },
    { id: 'a', polygon: square(100, 0) },
    { id: 'left', polygon: square(0, 0), neighbors: [0] },
    {
      id: 'line',
      polygon: [
        [0, 300],
        [5, 300],
      ],
    },
  ]);
  const names = layout.cellsByBatch.map(cells => cells.map(({ id }) => id));
  expect(names).toEqual([
    ['left', 'a', 'b'],
    ['line', 'edge'],
  ]);
  expect(layout.collectBatches(['left', 'nowhere'])).toEqual(new Set([0]));
  // Neighbour 0 of `left` is `edge`, which lies in batch 1.
  expect(layout.collectBatches(['left'], true)).toEqual(new Set([0, 1]));
  // A line encloses no area, so it keeps its place in the batch with a count of 0.
  expect(layout.shapes[1]!.corners.map(({ count }) => count)).toEqual([0, 4]);
});

it('begins a new batch where the budget ends', () => {
  // 642 cells cost 35,952, and one more would make 36,008. The remainder keeps x on the map, and
  // cells with equal x are ordered by id.
  const cells = Array.from({ length: 1300 }, (_, i) => ({ id: `c${i}`, polygon: square(i % 900, 0) }));
  // Four corners cost 56, and a batch holds 36,000.
  expect(layOut(cells).cellsByBatch.map(({ length }) => length)).toEqual([642, 642, 16]);
});

it('joins edges into lines that end where three of them meet', () => {
  // The second edge runs against the first, so joining must not depend on direction.
  const ring = joinSegments([
    [0, 0, 1, 0],
    [1, 1, 1, 0],
    [1, 1, 0, 0],
  ]);
  expect(ring).toHaveLength(1);
  expect(ring[0]).toMatchObject({ isClosed: true, points: { length: 3 } });
  // Three edges meet at [0, 0], so every line stops there. Only [1, 0] is passed through, which
  // gives one line of three points.
  const star = joinSegments([
    [0, 0, 1, 0],
    [0, 0, 0, 1],
    [0, 0, -1, 0],
    [1, 0, 2, 0],
  ]);
  expect(star.map(({ points }) => points.length).sort()).toEqual([2, 2, 3]);
});
