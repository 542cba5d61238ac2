/*
 * Checks that edges, borders and hit tests all work from the same cell outlines, before and after
 * those follow a painted shore. The first two tests share a fresh three by three grid, while the
 * last builds its own pair of land and sea.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { drawTestLand } from '../../testing/world/testLand';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { findCellInView, followCoasts, listBorderSegments, listCellEdges } from './cellEdges';
import { joinSegments } from './MapLines';

let cells: readonly WorldCell[];

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const model = new WorldMapCellData(null, '');
  model.build(drawTestLand(['111', '111', '111']));
  cells = model.getCells();
  for (const cell of cells) cell.owner = 'none';
});

afterEach(() => {
  vi.restoreAllMocks();
});

it('knows every edge once, with the cells on both sides of it', () => {
  const edges = listCellEdges(cells);
  // Three rows of cells have 4 × 3 horizontal edges and as many vertical ones, and 12 of these 24
  // lie on the rim.
  expect(edges).toHaveLength(24);
  expect(edges.filter(({ beyond }) => beyond === null)).toHaveLength(12);
  expect(listCellEdges(cells)).toBe(edges);
});

it('draws one line around land that hangs together and none inside', () => {
  for (const index of [0, 1, 3]) cells[index]!.owner = 'player';
  const isOurs = (cell: WorldCell | null) => cell?.owner === 'player';
  const segments = listBorderSegments(cells, (a, b) => isOurs(a) !== isOurs(b));
  // Three cells have 12 sides, less 2 for each of the two edges they share. Sides on the world's
  // rim count, since a null cell is not ours.
  expect(segments).toHaveLength(8);
  const [border, ...others] = joinSegments(segments);
  expect(others).toEqual([]);
  expect(border).toMatchObject({ isClosed: true });
  expect(border!.points).toHaveLength(8);
});

it('ends cells at the painted shore as soon as that is known, for borders and taps alike', () => {
  const model = new WorldMapCellData(null, '');
  model.build(drawTestLand(['1~']));
  const [land, sea] = model.getCells();
  const listCoast = () =>
    listBorderSegments(model.getCells(), (a, b) => a.isWater !== (b?.isWater ?? a.isWater));
  expect(listCoast()).toEqual([[100, 0, 100, 100]]);
  expect(findCellInView(model, 120, 50)).toBe(sea);
  // The first point of each entry is the fan's centre, not a corner. Both outlines must repeat the
  // shore's points exactly, or the edges would find no neighbour.
  followCoasts(model.getCells(), {
    0: [
      [50, 50],
      [0, 0],
      [100, 0],
      [130, 50],
      [100, 100],
      [0, 100],
    ],
    1: [
      [160, 50],
      [100, 0],
      [200, 0],
      [200, 100],
      [100, 100],
      [130, 50],
    ],
  });
  // This list was already cached with the straight edge, so following the coast has to discard it.
  expect(listCoast()).toEqual([
    [100, 0, 130, 50],
    [130, 50, 100, 100],
  ]);
  expect(findCellInView(model, 120, 50)).toBe(land);
});
