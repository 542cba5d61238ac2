import type { CellBounds, MapPosition, WorldCellEntry } from './WorldCell';

/** An empty polygon has an empty box, which no point lies in. */
export function getPolygonBounds(polygon: readonly MapPosition[]): CellBounds {
  let minX = Number.POSITIVE_INFINITY;
  let minY = Number.POSITIVE_INFINITY;
  let maxX = Number.NEGATIVE_INFINITY;
  let maxY = Number.NEGATIVE_INFINITY;
  // By index, since the world loads with cold code, in which iterators are slow.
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

export function isPointInBounds(x: number, y: number, bounds: CellBounds): boolean {
  return x >= bounds.minX && x <= bounds.maxX && y >= bounds.minY && y <= bounds.maxY;
}

/** Counts the edges crossed on the way out to the east: an odd number means inside. */
export function isPointInPolygon(x: number, y: number, polygon: readonly MapPosition[]): boolean {
  let inside = false;
  let previous = polygon.at(-1);
  for (const corner of polygon) {
    const [x1, y1] = previous!;
    const [x2, y2] = corner;
    if (y2 > y !== y1 > y && x < ((x1 - x2) * (y - y2)) / (y1 - y2) + x2) inside = !inside;
    previous = corner;
  }
  return inside;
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

/** Without the root, for those who only compare; infinite when a centre is missing. */
export function getSquaredDistance(from: MapPosition | null, to: MapPosition | null): number {
  if (!from || !to) return Number.POSITIVE_INFINITY;
  const x = from[0] - to[0];
  const y = from[1] - to[1];
  return x * x + y * y;
}
