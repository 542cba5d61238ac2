import type { MapPoint } from '../../base/MapPoint';
import type { WorldCell } from '../../world/cells/WorldCell';
import { findCellInView, getMiddle, getOutline } from '../shapes/cellEdges';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** How far from a cell's middle towards its corners a tap may land. */
const CORNER_SHARE = 0.7;

/** Points at which a tap reaches the cell and none of the markers on it; the middle comes first. */
export function listFreePoints(map: WorldMapTilePreview, cell: WorldCell): MapPoint[] {
  const [middleX, middleY] = getMiddle(cell);
  return [[middleX, middleY], ...getOutline(cell)]
    .map(([x, y]) => ({
      x: middleX + (x - middleX) * CORNER_SHARE,
      y: middleY + (y - middleY) * CORNER_SHARE,
    }))
    .filter(({ x, y }) => !map.pick(x, y) && findCellInView(map.cells, x, y) === cell);
}
