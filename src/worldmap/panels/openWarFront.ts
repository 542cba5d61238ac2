import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { getCellCenter, getSquaredDistance } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import type { WorldMapFocusTarget } from '../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/**
 * Opens the cell of the enemy whom a focus request names that can be taken, or has to be explored first, and lies
 * nearest to the enemy's headquarters. The marker of the headquarters hides the cell under it, so that the player
 * couldn't find the last attack on the map.
 */
export function openWarFront(map: WorldMapTilePreview, { enemyForceId }: WorldMapFocusTarget): void {
  const seat = enemyForceId && ForceTerritoryService.getForceHeadquartersLocation(enemyForceId);
  if (!seat) return;
  const isReachable = WorldConquestCenter.createReachabilityQuery(map.cells);
  const getDistance = (cell: WorldCell) => getSquaredDistance(getCellCenter(cell), [seat.x, seat.y]);
  const cells = map.cells
    .getCells()
    .filter(cell => cell.owner === enemyForceId)
    .sort((a, b) => getDistance(a) - getDistance(b));
  const front =
    cells.find(cell => map.fog.isCellRevealed(cell) && isReachable(cell)) ??
    cells.find(cell => map.fog.isCellScouted(cell));
  if (front) map.panels.showCellInfoPanel(front);
}
