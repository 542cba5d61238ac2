/*
 * Splits the map into horizontal rows, orders each row from left to right and cuts it into batches
 * of limited vertex cost. The constructor does all this once, then indexes the cells by id and
 * builds one shape per batch. A batch number is the shared key: it indexes `cellsByBatch` and
 * `shapes` alike, and `collectBatches` turns changed cells into the set of numbers to repaint.
 */
import { compareIds } from '../../base/collation';
import { clamp } from '../../base/rounding';
import { getCellCenter } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { MapCamera } from '../camera/MapCamera';
import { dropRepeats } from './cellEdges';
import { buildCellShape, type CellShape } from './cellShape';

/**
 * Larger batches mean fewer meshes, but more to recolour for each changed cell.
 */
const VERTEX_BUDGET = 36000;
const SPATIAL_ROWS = 4;
const VERTICES_PER_POINT = 13;
const VERTICES_PER_CELL = 4;

/**
 * Groups nearby cells into one mesh each, so a local change repaints little. All layers that paint cells share the same
 * batches.
 */
export class CellBatchLayout {
  readonly cellsByBatch: readonly (readonly WorldCell[])[];
  /** By batch. */
  readonly shapes: readonly CellShape[];
  private readonly batchByCellId = new Map<string, number>();

  constructor(
    private readonly model: WorldMapCellData,
    camera: MapCamera,
  ) {
    // Must come first, since the index and the shapes are both derived from it. The camera's
    // height is read only here, so a map of another size needs a new layout.
    this.cellsByBatch = this.sortIntoRows(camera.height).flatMap(splitRow);
    for (const [batch, cells] of this.cellsByBatch.entries()) {
      for (const { id } of cells) this.batchByCellId.set(id, batch);
    }
    this.shapes = this.cellsByBatch.map(cells => buildCellShape(cells, camera));
  }

  getBatch(cell: WorldCell): number | null {
    return this.batchByCellId.get(cell.id) ?? null;
  }

  /** Returns the batches of these cells, and optionally of their neighbours. */
  collectBatches(cellIds: Iterable<string>, withNeighbors = false): Set<number> {
    const batches = new Set<number>();
    const add = (cell: WorldCell | null) => {
      const batch = cell && this.getBatch(cell);
      // Compares with null because batch 0 is valid but falsy.
      if (batch !== null) batches.add(batch);
    };
    for (const id of cellIds) {
      const cell = this.model.getCellById(id);
      add(cell);
      if (withNeighbors) for (const index of cell?.neighbors ?? []) add(this.model.getCellByIndex(index));
    }
    return batches;
  }

  private sortIntoRows(mapHeight: number): WorldCell[][] {
    const rows: { cell: WorldCell; x: number }[][] = Array.from({ length: SPATIAL_ROWS }, () => []);
    for (const cell of this.model.getCells()) {
      // A cell without a centre goes to the start of the first row.
      const [x, y] = getCellCenter(cell) ?? [0, 0];
      const row = Math.floor((y / Math.max(1, mapHeight)) * SPATIAL_ROWS);
      // A centre on the lower edge of the map gives row 4, and one above the map a negative row.
      // Clamping keeps both.
      rows[clamp(row, 0, SPATIAL_ROWS - 1)]!.push({ cell, x });
    }
    // The id breaks ties, so the order doesn't depend on the order in the model.
    return rows.map(row =>
      row.sort((a, b) => a.x - b.x || compareIds(a.cell.id, b.cell.id)).map(({ cell }) => cell),
    );
  }
}

function splitRow(row: readonly WorldCell[]): WorldCell[][] {
  const batches: WorldCell[][] = [];
  // Infinity makes the first cell open a batch, so `at(-1)` always finds one and an empty row
  // yields none.
  let cost = Number.POSITIVE_INFINITY;
  for (const cell of row) {
    const cellCost = VERTICES_PER_POINT * Math.max(3, dropRepeats(cell.polygon).length) + VERTICES_PER_CELL;
    // The check comes before the cell is added, so a cell that exceeds the budget by itself still
    // gets a batch of its own.
    if (cost + cellCost > VERTEX_BUDGET) {
      batches.push([]);
      cost = 0;
    }
    batches.at(-1)!.push(cell);
    cost += cellCost;
  }
  return batches;
}
