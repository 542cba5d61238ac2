import { getCurrentSave } from '../../core/save/currentSave';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId } from '../../world/WorldSection';

export function isHeadquarters(cellId: string): boolean {
  return cellId === getPlayerHeadquartersCellId(getCurrentSave()?.world);
}

/** Whether the headquarters is on its way to the cell. */
export function isHeadquartersTarget(cellId: string): boolean {
  return cellId === getCurrentSave()?.world.headquartersRelocation?.targetCellId;
}

/** The land decides whether the sect holds a cell. Until the land has loaded, the save does. */
export function isHeld(cellId: string): boolean {
  const world = getCurrentSave()?.world;
  if (!world) return false;
  const cell = WorldMapCellData.shared?.getCellById(cellId);
  if (cell) return cell.owner === PLAYER_OWNER;
  return isHeadquarters(cellId) || world.playerTerritoryCellIds.includes(cellId);
}
