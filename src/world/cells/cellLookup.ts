import type { MapPoint } from '../../base/MapPoint';
import { getCurrentSave } from '../../core/save/currentSave';
import {
  getPlayerHeadquartersCellId,
  getPlayerHeadquartersMapPoint,
  listTerritoryCellIds,
} from '../WorldState';
import { PLAYER_OWNER, type WorldCell } from './WorldCell';
import { WorldMapCellData } from './WorldMapCellData';

/** Whether the sect holds the cell. An id can be asked for even before the land has loaded; then the save decides. */
export function isOwnCell(cell: WorldCell | string): boolean {
  if (typeof cell !== 'string') return cell.owner === PLAYER_OWNER;
  const world = getCurrentSave()?.world;
  if (!world) return false;
  const known = WorldMapCellData.shared?.getCellById(cell);
  return known ? isOwnCell(known) : listTerritoryCellIds(world).includes(cell);
}

/** The centre of a cell. Null while the land isn't loaded, like the other places and names here. */
export function getCellPoint(cellId: string | null | undefined): MapPoint | null {
  const cells = WorldMapCellData.shared;
  const cell = cells?.getCellById(cellId);
  const center = cell && cells?.getCellCenter(cell);
  return center ? { x: center[0], y: center[1] } : null;
}

export function findCellName(cellId: string): string | null {
  const cells = WorldMapCellData.shared;
  const cell = cells?.getCellById(cellId);
  return cells && cell ? cells.getDisplayName(cell) : null;
}

/** The cell that teams set out from. */
export function resolveSectOriginCellId(): string | null {
  const cells = WorldMapCellData.shared;
  const headquarters = cells?.getCellById(getPlayerHeadquartersCellId(getCurrentSave()?.world));
  return (headquarters ?? cells?.getCells().find(isOwnCell))?.id ?? null;
}

/** The centre of the headquarters' cell. */
export function getHeadquartersCellPoint(): MapPoint | null {
  return getCellPoint(getPlayerHeadquartersCellId(getCurrentSave()?.world));
}

/** The exact place of the headquarters, which the save knows even before the land has loaded. */
export function getHeadquartersPoint(): MapPoint | null {
  return getPlayerHeadquartersMapPoint(getCurrentSave()?.world) ?? getCellPoint(resolveSectOriginCellId());
}
