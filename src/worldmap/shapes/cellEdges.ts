import { CellNet } from '../../world/cells/CellNet';
import { getCellCenter, isPointInPolygon } from '../../world/cells/cellGeometry';
import type { MapPosition, WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

export interface CellEdge {
  readonly from: MapPosition;
  readonly to: MapPosition;
  readonly cell: WorldCell;
  /** Null at the edge of the world. */
  readonly beyond: WorldCell | null;
}

export type EdgeSegment = readonly [x1: number, y1: number, x2: number, y2: number];

/** By cell index: the centre for a triangle fan, then the polygon, with its coast edges following the painted shore. */
export type CoastOutlines = Readonly<Record<number, readonly MapPosition[]>>;

const edgesByCells = new WeakMap<readonly WorldCell[], readonly CellEdge[]>();
const middles = new WeakMap<WorldCell, MapPosition>();
const outlines = new WeakMap<Pick<WorldCell, 'polygon'>, readonly MapPosition[]>();

/** The cell's outline as displayed, which may follow the painted shore. */
export function getOutline(cell: Pick<WorldCell, 'polygon'>): readonly MapPosition[] {
  return outlines.get(cell) ?? cell.polygon;
}

/** A point from which the whole outline is visible, suitable as the centre of a triangle fan. */
export function getMiddle(cell: WorldCell): MapPosition {
  return middles.get(cell) ?? getCellCenter(cell)!;
}

/** Makes the outlines of these cells follow the painted shore. Call before anything is drawn. */
export function followCoasts(cells: readonly WorldCell[], coasts: CoastOutlines): void {
  for (const cell of cells) {
    const [middle, ...outline] = coasts[cell.index] ?? [];
    if (!middle || outlines.has(cell)) continue;
    middles.set(cell, middle);
    outlines.set(cell, outline);
    edgesByCells.delete(cells);
  }
}

/** The cell that the player sees under a point of the map. */
export function findCellInView(cells: WorldMapCellData, x: number, y: number): WorldCell | null {
  const cell = cells.findCellAt(x, y);
  if (!cell) return null;
  const around = [cell, ...CellNet.of(cells.getCells()).neighborsOf(cell)];
  return around.find(each => isPointInPolygon(x, y, getOutline(each))) ?? cell;
}

/** Neighbours have exactly equal coordinates for the ends of their shared edge. */
function hasCorners(cell: WorldCell, from: MapPosition, to: MapPosition): boolean {
  let found = 0;
  for (const [x, y] of getOutline(cell)) {
    if ((x === from[0] && y === from[1]) || (x === to[0] && y === to[1])) found++;
  }
  return found === 2;
}

/** Lists every edge between two cells once. Cached per list of cells. */
export function listCellEdges(cells: readonly WorldCell[]): readonly CellEdge[] {
  const known = edgesByCells.get(cells);
  if (known) return known;
  const net = CellNet.of(cells);
  const edges: CellEdge[] = [];
  for (const cell of cells) {
    const outline = getOutline(cell);
    let from = outline.at(-1)!;
    for (const to of outline) {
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

/** Lists the edges between cells that the given rule separates, in map points. */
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

/** The corners of a cell's outline, without consecutive duplicates. */
export function listCorners(cell: Pick<WorldCell, 'polygon'>): MapPosition[] {
  return dropRepeats(getOutline(cell));
}

export function dropRepeats(polygon: readonly MapPosition[]): MapPosition[] {
  const corners = polygon.filter(([x, y], i) => {
    const before = polygon[i - 1];
    return !before || before[0] !== x || before[1] !== y;
  });
  const [first] = corners;
  const last = corners.at(-1);
  if (corners.length > 1 && first![0] === last![0] && first![1] === last![1]) corners.pop();
  return corners;
}
