import type { CellBounds, MapPosition, WorldCellEntry } from './WorldCell';

/** An empty polygon has an empty box, which no point lies in. */
export function getPolygonBounds(polygon: readonly MapPosition[]): CellBounds {
  let minX = Number.POSITIVE_INFINITY;
  let minY = Number.POSITIVE_INFINITY;
  let maxX = Number.NEGATIVE_INFINITY;
  let maxY = Number.NEGATIVE_INFINITY;
  // An indexed loop, because this runs during loading, before the JIT has made iterators fast.
  for (let i = 0; i < polygon.length; i++) {
    const x = polygon[i]![0];
    const y = polygon[i]![1];
    if (x < minX) minX = x;
    if (x > maxX) maxX = x;
    if (y < minY) minY = y;
    if (y > maxY) maxY = y;
  }
  return { minX, minY, maxX, maxY };
}

function isPointInBounds(x: number, y: number, bounds: CellBounds): boolean {
  return x >= bounds.minX && x <= bounds.maxX && y >= bounds.minY && y <= bounds.maxY;
}

/** Ray casting to the east: an odd number of crossed edges means inside. */
export function isPointInPolygon(x: number, y: number, polygon: readonly MapPosition[]): boolean {
  let inside = false;
  // By index and without destructuring, which is several times faster: every route asks this for each of its samples.
  for (let i = 0, previous = polygon.length - 1; i < polygon.length; previous = i++) {
    const from = polygon[previous];
    const to = polygon[i];
    if (to[1] > y === from[1] > y) continue;
    if (x < ((from[0] - to[0]) * (y - to[1])) / (from[1] - to[1]) + to[0]) inside = !inside;
  }
  return inside;
}

/** The box rejects most points at little cost. */
export function isPointInCell(
  x: number,
  y: number,
  { bounds, polygon }: Pick<WorldCellEntry, 'polygon'> & { readonly bounds?: CellBounds },
): boolean {
  return (!bounds || isPointInBounds(x, y, bounds)) && isPointInPolygon(x, y, polygon);
}

export function getCellCenter(cell: Pick<WorldCellEntry, 'center' | 'polygon'>): MapPosition | null {
  if (cell.center) return cell.center;
  return cell.polygon.length > 0 ? getMeanPosition(cell.polygon) : null;
}

export function getMeanPosition(positions: readonly MapPosition[]): MapPosition {
  let sumX = 0;
  let sumY = 0;
  for (const position of positions) {
    sumX += position[0];
    sumY += position[1];
  }
  return [sumX / positions.length, sumY / positions.length];
}

/** Cheaper than the distance, for comparisons. Infinite if a centre is missing. */
export function getSquaredDistance(from: MapPosition | null, to: MapPosition | null): number {
  if (!from || !to) return Number.POSITIVE_INFINITY;
  const x = from[0] - to[0];
  const y = from[1] - to[1];
  return x * x + y * y;
}
