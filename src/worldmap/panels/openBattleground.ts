import { ToastCenter } from '../../core/log/ToastCenter';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { getCellCenter, getSquaredDistance } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import type { WorldMapFocusTarget } from '../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { canIntercept } from './cellActions';

/** The nearest cell to the enemy's headquarters that can be taken, or has to be explored first. */
function findFront(map: WorldMapTilePreview, enemyForceId: string): WorldCell | undefined {
  const seat = ForceTerritoryService.getForceHeadquartersLocation(enemyForceId);
  if (!seat) return undefined;
  const isReachable = WorldConquestCenter.createReachabilityQuery(map.cells);
  const getDistance = (cell: WorldCell) => getSquaredDistance(getCellCenter(cell), [seat.x, seat.y]);
  const cells = map.cells
    .getCells()
    .filter(cell => cell.owner === enemyForceId)
    .sort((a, b) => getDistance(a) - getDistance(b));
  return (
    cells.find(cell => map.fog.isCellRevealed(cell) && isReachable(cell)) ??
    cells.find(cell => map.fog.isCellScouted(cell))
  );
}

/** The front can be far from the headquarters, which the camera has flown to. */
async function openFront(map: WorldMapTilePreview, enemyForceId: string): Promise<void> {
  const cell = findFront(map, enemyForceId);
  if (!cell) {
    ToastCenter.show('暂无可攻之地：只能征服与本宗领地接壤或可经水路抵达的沿岸区域', true);
    return;
  }
  const center = getCellCenter(cell);
  if (center && (await map.focusOnMapPoint(...center))) map.panels.showCellInfoPanel(cell);
}

function findBeasts(map: WorldMapTilePreview, groupId: string): WorldCell | null {
  const group = WorldBeastTideService.getGroup(groupId);
  return group && canIntercept(group) ? map.cells.getCellById(group.currentCellId) : null;
}

/**
 * Opens the cell where the enemy or the beasts that a focus request names can be fought. The markers of headquarters
 * and herds hide most of the cell under them, so the attack is hard to find on the map.
 */
export function openBattleground(map: WorldMapTilePreview, target: WorldMapFocusTarget): void {
  const { enemyForceId, beastTideGroupId } = target;
  if (enemyForceId) void openFront(map, enemyForceId);
  const beasts = beastTideGroupId && findBeasts(map, beastTideGroupId);
  if (beasts) map.panels.showCellInfoPanel(beasts);
}
