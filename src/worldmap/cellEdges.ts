import type { MapPosition, WorldCell } from '../world/WorldCell';

export interface CellEdge {
  readonly from: MapPosition;
  readonly to: MapPosition;
  readonly cell: WorldCell;
  /** Nothing beyond the rim of the world. */
  readonly beyond: WorldCell | null;
}

export type EdgeSegment = readonly [x1: number, y1: number, x2: number, y2: number];

const edgesByCells = new WeakMap<readonly WorldCell[], readonly CellEdge[]>();

/** Neighbours share the two ends of the edge between them to the last digit, which makes them a name for it. */
function keyOf([ax, ay]: MapPosition, [bx, by]: MapPosition): string {
  return ax < bx || (ax === bx && ay < by) ? `${ax},${ay},${bx},${by}` : `${bx},${by},${ax},${ay}`;
}

/** Every edge between two cells once; the same list for the same cells. */
export function listCellEdges(cells: readonly WorldCell[]): readonly CellEdge[] {
  const known = edgesByCells.get(cells);
  if (known) return known;
  const edges = new Map<string, { from: MapPosition; to: MapPosition; cell: WorldCell; beyond: WorldCell | null }>();
  for (const cell of cells) {
    let from = cell.polygon.at(-1)!;
    for (const to of cell.polygon) {
      if (from[0] !== to[0] || from[1] !== to[1]) {
        const key = keyOf(from, to);
        const there = edges.get(key);
        if (there) there.beyond = cell;
        else edges.set(key, { from, to, cell, beyond: null });
      }
      from = to;
    }
  }
  const list = [...edges.values()];
  edgesByCells.set(cells, list);
  return list;
}

/** The edges between places that some rule keeps apart, in map points. */
export function listBorderSegments(
  cells: readonly WorldCell[],
  areApart: (cell: WorldCell, beyond: WorldCell | null) => boolean,
): EdgeSegment[] {
  return listCellEdges(cells).flatMap(({ from, to, cell, beyond }) =>
    areApart(cell, beyond) ? [[from[0], from[1], to[0], to[1]] as const] : [],
  );
}
