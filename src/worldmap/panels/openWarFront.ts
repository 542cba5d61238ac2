import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { getCellCenter, getSquaredDistance } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapFocusTarget } from '../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/**
 * Opens the nearest cell that can be taken from the enemy whom a focus request names, or that has to be explored first.
 * A force's marker hides most of the cell under it, so the attack is hard to find on the map.
 */
export function openWarFront(map: WorldMapTilePreview, { x, y, enemyForceId }: WorldMapFocusTarget): void {
  if (!enemyForceId) return;
  const isReachable = WorldConquestCenter.createReachabilityQuery(map.cells);
  const getDistance = (cell: WorldCell) => getSquaredDistance(getCellCenter(cell), [x, y]);
  const cells = map.cells
    .getCells()
    .filter(cell => cell.owner === enemyForceId)
    .sort((a, b) => getDistance(a) - getDistance(b));
  const front =
    cells.find(cell => map.fog.isCellRevealed(cell) && isReachable(cell)) ??
    cells.find(cell => map.fog.isCellScouted(cell));
  if (front) map.panels.showCellInfoPanel(front);
}
