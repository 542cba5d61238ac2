import { getCurrentSave } from '../../core/save/currentSave';
import { CellNet } from '../../world/cells/CellNet';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId, type WorldState } from '../../world/WorldState';

/** The world that commissions are drawn from. */
export interface BoardLand {
  readonly world: WorldState;
  readonly cells: WorldMapCellData;
  readonly net: CellNet;
  readonly headquarters: WorldCell;
}

/** Null until the cells have loaded and the sect has its seat. */
export function getBoardLand(): BoardLand | null {
  const world = getCurrentSave()?.world;
  const cells = WorldMapCellData.shared;
  const headquarters = cells?.getCellById(getPlayerHeadquartersCellId(world));
  return world && cells && headquarters
    ? { world, cells, net: CellNet.of(cells.getCells()), headquarters }
    : null;
}
