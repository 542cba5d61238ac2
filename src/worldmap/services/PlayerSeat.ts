import { ListenerSet } from '../../base/ListenerSet';
import type { MapPoint } from '../../base/MapPoint';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { StartSetupData } from '../../core/save/StartSetupData';
import { recountTerritory, transferCells } from '../../expansion/territory/transferCells';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';
import { getBestSectMarkerMapPoint } from './markerPlacement';
import { StartCellChooser } from './StartCellChooser';

/** Where the sect lives: the cell, and the place of its marker in the cell. */
export interface PlayerSeat {
  readonly cell: WorldCell;
  readonly mapPoint: MapPoint;
}

/** Notified when a new sect has got its seat and its first land. */
export const sectFounded = new ListenerSet<WorldMapCellData>('PlayerSeat');

/** Returns null for a cell in the water. Without a stored place, the marker gets the best one in the cell. */
function placeSeat(cell: WorldCell | null, storedPoint?: MapPoint | null): PlayerSeat | null {
  const point = cell && !cell.isWater ? (storedPoint ?? getBestSectMarkerMapPoint(cell)) : null;
  return point && { cell: cell!, mapPoint: { x: point.x, y: point.y } };
}

/** Reads the headquarters from the save. Returns null until `establishSeat` has founded the sect. */
export function readSeat(cells: WorldMapCellData): PlayerSeat | null {
  const world = getCurrentSave()?.world;
  const cellId = getPlayerHeadquartersCellId(world);
  const startPoint = cellId === world?.playerStartCellId ? world?.playerStartMapPoint : null;
  return placeSeat(cells.getCellById(cellId), world?.playerHeadquartersMapPoint ?? startPoint);
}

/** Reads the cell in which the sect was founded, or chooses one for a new sect. */
function resolveStart(cells: WorldMapCellData, save: GameSave | null): PlayerSeat | null {
  const { playerStartCellId, playerStartMapPoint } = save?.world ?? {};
  const stored = placeSeat(cells.getCellById(playerStartCellId), playerStartMapPoint);
  if (stored) return stored;
  return placeSeat(new StartCellChooser(cells).choose(StartSetupData.result ?? save?.setup ?? null));
}

/** Stores where the seat is, gives a new sect its land, and counts what the sect's land brings in. */
function storeSeat(cells: WorldMapCellData, save: GameSave, start: PlayerSeat, seat: PlayerSeat): void {
  const { world, setup } = save;
  world.playerStartCellId = start.cell.id;
  world.playerStartMapPoint = { ...start.mapPoint };
  world.playerHeadquartersCellId = seat.cell.id;
  world.playerHeadquartersMapPoint = { ...seat.mapPoint };
  world.sectAura = cells.getResourcePreview(seat.cell).aura;
  if (!world.playerTerritoryCellIds.includes(seat.cell.id)) transferCells([seat.cell], PLAYER_OWNER);
  // The land was loaded before a new sect had its start cell, so it still lacks what the sect's pursuit needs.
  cells.applyPlayerStartResourceGuarantee(start.cell.id, setup.pursuit);
  TaskRefreshService.notifyKnownSourcesChanged();
  recountTerritory(cells, save);
}

/**
 * Founds a new sect on the map: gives it a start cell, its first land, its aura and its first income. Whoever opens the
 * land of a game calls this first; everything else only reads what it has stored. A sect that has its seat keeps it.
 */
export function establishSeat(cells: WorldMapCellData): PlayerSeat | null {
  const save = getCurrentSave();
  const start = resolveStart(cells, save);
  const storedSeat = readSeat(cells);
  const seat = start && (storedSeat ?? start);
  const center = seat && cells.getCellCenter(seat.cell);
  StartSetupData.playerStartCenter = center && { x: center[0], y: center[1] };
  if (!seat) return null;

  CultivationService.setEnvironmentAura(cells.getResourcePreview(seat.cell).aura);
  // The map can also be looked at without a save, when loading it has failed.
  if (save) storeSeat(cells, save, start, seat);
  const place = [seat.mapPoint.x, seat.mapPoint.y].map(value => value.toFixed(1)).join(',');
  console.info(`[WorldMapTilePreview] 玩家宗门总驻地: ${seat.cell.id}, map=${place}`);
  if (save && !storedSeat) sectFounded.notify(cells);
  return seat;
}
