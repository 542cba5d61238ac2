import { ToastCenter } from '../../core/log/ToastCenter';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import { findFront, NO_FRONT_TEXT } from '../../expansion/conquest/findFront';
import { getCellCenter } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapFocusTarget } from '../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { canIntercept } from './cellActions';

/** The front can be far from the headquarters, which the camera has flown to. */
async function openFront(map: WorldMapTilePreview, enemyForceId: string): Promise<void> {
  const cell = findFront(map.cells, enemyForceId);
  if (!cell) {
    ToastCenter.show(NO_FRONT_TEXT, true);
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
export function openTargetCell(map: WorldMapTilePreview, target: WorldMapFocusTarget): void {
  const { enemyForceId, beastTideGroupId } = target;
  if (enemyForceId) void openFront(map, enemyForceId);
  const beasts = beastTideGroupId && findBeasts(map, beastTideGroupId);
  if (beasts) map.panels.showCellInfoPanel(beasts);
}
