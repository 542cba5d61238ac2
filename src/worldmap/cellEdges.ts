import { CellNet } from '../world/CellNet';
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

/** Neighbours share the two ends of the edge between them to the last digit. */
function hasCorners({ polygon }: WorldCell, from: MapPosition, to: MapPosition): boolean {
  let found = 0;
  for (const [x, y] of polygon) {
    if ((x === from[0] && y === from[1]) || (x === to[0] && y === to[1])) found++;
  }
  return found === 2;
}

/** Every edge between two cells once; the same list for the same cells. */
export function listCellEdges(cells: readonly WorldCell[]): readonly CellEdge[] {
  const known = edgesByCells.get(cells);
  if (known) return known;
  const net = CellNet.of(cells);
  const edges: CellEdge[] = [];
  for (const cell of cells) {
    let from = cell.polygon.at(-1)!;
    for (const to of cell.polygon) {
      const start = from;
      from = to;
      if (start[0] === to[0] && start[1] === to[1]) continue;
      const beyond = net.neighborsOf(cell).find(neighbor => hasCorners(neighbor, start, to)) ?? null;
      if (!beyond || beyond.index > cell.index) edges.push({ from: start, to, cell, beyond });
    }
  }
  edgesByCells.set(cells, edges);
  return edges;
}

/** The edges between places that some rule keeps apart, in map points. */
export function listBorderSegments(
  cells: readonly WorldCell[],
  areApart: (cell: WorldCell, beyond: WorldCell | null) => boolean,
): EdgeSegment[] {
  const segments: EdgeSegment[] = [];
  for (const { from, to, cell, beyond } of listCellEdges(cells)) {
    if (areApart(cell, beyond)) segments.push([from[0], from[1], to[0], to[1]]);
  }
  return segments;
}
