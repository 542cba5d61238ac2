import type { MapPoint } from '../../base/MapPoint';
import { getCurrentSave } from '../../core/save/currentSave';
import { getPlayerHeadquartersCellId, getPlayerHeadquartersMapPoint } from '../WorldSection';
import { PLAYER_OWNER } from './WorldCell';
import { WorldMapCellData } from './WorldMapCellData';

/** The centre of a cell. Like everything here, null while the land isn't loaded. */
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
  return (headquarters ?? cells?.getCells().find(({ owner }) => owner === PLAYER_OWNER))?.id ?? null;
}

/** The centre of the headquarters' cell. */
export function getHeadquartersCellPoint(): MapPoint | null {
  return getCellPoint(getPlayerHeadquartersCellId(getCurrentSave()?.world));
}

/** The exact place of the headquarters, which the save knows even before the land has loaded. */
export function getHeadquartersPoint(): MapPoint | null {
  return getPlayerHeadquartersMapPoint(getCurrentSave()?.world) ?? getCellPoint(resolveSectOriginCellId());
}
