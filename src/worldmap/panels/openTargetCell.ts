import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapFocusTarget } from '../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { canIntercept } from './cellActions';

function findBeasts(map: WorldMapTilePreview, groupId: string): WorldCell | null {
  const group = WorldBeastTideService.getGroup(groupId);
  return group && canIntercept(group) ? map.cells.getCellById(group.currentCellId) : null;
}

/**
 * Opens the cell where the beasts that a focus request names can be fought. The marker of a herd hides most of the cell
 * under it, so the interception is hard to find on the map.
 */
export function openTargetCell(map: WorldMapTilePreview, { beastTideGroupId }: WorldMapFocusTarget): void {
  const cell = beastTideGroupId && findBeasts(map, beastTideGroupId);
  if (cell) map.panels.showCellInfoPanel(cell);
}
