import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { canIntercept } from './cellActions';

/**
 * Opens the cell where a herd can be fought. Its marker hides most of the cell under it, so the interception is hard to
 * find on the map.
 */
export function openHerdCell(map: WorldMapTilePreview, groupId: string | undefined): void {
  const herd = groupId && WorldBeastTideService.getGroup(groupId);
  const cell = herd && canIntercept(herd) && map.cells.getCellById(herd.currentCellId);
  if (cell) map.panels.showCellInfoPanel(cell);
}
