import type { MapPoint } from '../../base/MapPoint';
import { clamp } from '../../base/rounding';
import { getCellCenter, getMeanPosition, isPointInCell } from '../../world/cells/cellGeometry';
import type { MapPosition, WorldCell } from '../../world/cells/WorldCell';
import type { MapSettings } from './MapSettings';

type Cell = Pick<WorldCell, 'bounds' | 'center' | 'polygon'>;

/** The width-to-height ratio of headquarters, branch and building pictures. */
export const SITE_MARKER_RATIO = 1.5;
/** The largest fraction of its cell's bounding box that a marker may fill. */
const MAX_BOX_SHARE = 0.94;
const BISECTIONS = 18;
/** Besides the cell's centres, the inner points of a grid with this many divisions per side are tried. */
const GRID_FIELDS = 5;

/** The largest height for a marker of that ratio which the box of the cell allows. */
function getHeightBound({ bounds }: Cell, ratio: number): number {
  const { minX, minY, maxX, maxY } = bounds;
  return Math.min(
    MAX_BOX_SHARE * Math.max(1, maxY - minY),
    (MAX_BOX_SHARE * Math.max(1, maxX - minX)) / ratio,
  );
}

/** Testing the corners is enough, because cells are convex. */
export function isMarkerRectInsideCell(
  cell: Cell,
  [x, y]: MapPosition,
  width: number,
  height: number,
): boolean {
  return [-0.5, 0.5].every(right =>
    [-0.5, 0.5].every(down => isPointInCell(x + right * width, y + down * height, cell)),
  );
}

/** The height of the largest marker around the point that stays in the cell; at least 1. */
export function getMaxMarkerHeightAtPoint(
  cell: Cell,
  point: MapPosition,
  ratio: number,
  heightBound: number,
): number {
  let low = 1;
  let high = heightBound;
  if (high <= 1) return 1;
  for (let step = 0; step < BISECTIONS; step++) {
    const middle = (low + high) / 2;
    if (isMarkerRectInsideCell(cell, point, ratio * middle, middle)) low = middle;
    else high = middle;
  }
  return low;
}

function listPlaces(cell: Cell): MapPosition[] {
  const { minX, minY, maxX, maxY } = cell.bounds;
  const at = (x: number, y: number): MapPosition => [
    minX + ((maxX - minX) * x) / GRID_FIELDS,
    minY + ((maxY - minY) * y) / GRID_FIELDS,
  ];
  const inner = Array.from({ length: GRID_FIELDS - 1 }, (_, i) => i + 1);
  const center = getCellCenter(cell);
  return [
    ...(center ? [center] : []),
    getMeanPosition(cell.polygon),
    at(GRID_FIELDS / 2, GRID_FIELDS / 2),
    ...inner.flatMap(y => inner.map(x => at(x, y))),
  ];
}

/** Finds the point in the cell with room for the largest marker. The centre wins a tie. */
export function getBestSectMarkerMapPoint(cell: Cell, ratio = SITE_MARKER_RATIO): MapPoint | null {
  let best = getCellCenter(cell);
  if (cell.polygon.length >= 3) {
    const bound = getHeightBound(cell, ratio);
    let bestHeight = 0;
    for (const place of listPlaces(cell)) {
      if (!isPointInCell(place[0], place[1], cell)) continue;
      // Rejects most candidates before the search for their exact height.
      if (!isMarkerRectInsideCell(cell, place, ratio * bestHeight, bestHeight)) continue;
      const height = getMaxMarkerHeightAtPoint(cell, place, ratio, bound);
      if (height <= bestHeight) continue;
      best = place;
      bestHeight = height;
    }
  }
  return best && { x: best[0], y: best[1] };
}

/** The height for a site's picture at a point: its visible part fits with a small margin around it. */
export function getSafeSectMarkerSize(
  cell: Cell,
  { x, y }: MapPoint,
  settings: Pick<MapSettings, 'playerSectMarkerCellRatio' | 'playerSectMarkerVisualBoundsRatio'>,
): number {
  const visible = clamp(settings.playerSectMarkerVisualBoundsRatio, 0.35, 1);
  const bound = getHeightBound(cell, SITE_MARKER_RATIO) * visible;
  const fit = getMaxMarkerHeightAtPoint(cell, [x, y], SITE_MARKER_RATIO, bound) / visible;
  return Math.max(1, fit * clamp(settings.playerSectMarkerCellRatio, 0.2, 1));
}

export function getPointToSegmentDistance(
  px: number,
  py: number,
  ax: number,
  ay: number,
  bx: number,
  by: number,
): number {
  const [dx, dy] = [bx - ax, by - ay];
  const square = dx * dx + dy * dy;
  const share = square <= 0.0001 ? 0 : clamp(((px - ax) * dx + (py - ay) * dy) / square, 0, 1);
  return Math.hypot(px - ax - share * dx, py - ay - share * dy);
}

export function getMinDistanceToCellEdges({ x, y }: MapPoint, { polygon }: Cell): number {
  if (polygon.length < 2) return 0;
  const distances = polygon.map(([ax, ay], i) => {
    const [bx, by] = polygon[(i + 1) % polygon.length]!;
    return getPointToSegmentDistance(x, y, ax, ay, bx, by);
  });
  const least = Math.min(...distances);
  return Number.isFinite(least) ? least : 0;
}
