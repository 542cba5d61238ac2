/*
 * Picks where a war against one force can begin. Its reachable cells are sorted by distance from
 * its headquarters, and the sorted list is then searched twice, so a revealed cell wins over a
 * nearer one that is only scouted.
 */
import { getCellCenter, getSquaredDistance } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { worldSection } from '../../world/WorldSection';
import { CONQUEST_REFUSALS } from './checkConquest';
import { WorldConquestCenter } from './WorldConquestCenter';

export const NO_FRONT_TEXT = `眼下无地可攻：${CONQUEST_REFUSALS.outOfReach}`;

/** The nearest cell to a force's headquarters that the sect can take in a war, or else has to explore first. */
export function findFront(cells: WorldMapCellData, forceId: string): WorldCell | null {
  const seat = ForceTerritoryService.getForceHeadquartersLocation(forceId);
  if (!seat) return null;
  const { revealedCellIds, scoutedCellIds } = worldSection.state;
  const isReachable = WorldConquestCenter.createReachabilityQuery(cells);
  // Squared distances put the cells in the same order as true ones, so no root is needed.
  const getDistance = (cell: WorldCell) => getSquaredDistance(getCellCenter(cell), [seat.x, seat.y]);
  const land = cells
    .getCells()
    .filter(cell => cell.owner === forceId && isReachable(cell))
    .sort((a, b) => getDistance(a) - getDistance(b));
  // With a scouted cell at squared distance 4 and a revealed one at 9, the revealed one is
  // returned.
  return (
    land.find(cell => revealedCellIds.includes(cell.id)) ??
    land.find(cell => scoutedCellIds.includes(cell.id)) ??
    null
  );
}
