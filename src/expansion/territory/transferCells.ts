import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { isOwnCell } from '../../world/cells/cellLookup';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listTerritoryCellIds } from '../../world/WorldState';

/** The sect has gained or lost land. Everything that follows from its land is up to date by then. */
export const territoryChanged = new ListenerSet('transferCells');

/** Counts the people and the monthly yield of the sect's land. */
export function recountTerritory(land: WorldMapCellData, save: GameSave): void {
  // The detailed previews are cached, and the yield needs them too.
  save.world.territoryPopulation = land
    .getCells()
    .filter(isOwnCell)
    .reduce((sum, cell) => sum + land.getDetailedResourcePreview(cell).population, 0);
  ResourceProductionService.syncTerritoryMonthlyResourceIncome(land, save);
}

/**
 * Gives cells of the running game's land to the sect (`PLAYER_OWNER`), to a force, or back to nobody (`NO_OWNER`). Every
 * change of hands goes through here, so that the land, the save and what the sect's land brings in always agree.
 */
export function transferCells(cells: readonly WorldCell[], newOwner: string): void {
  const save = getCurrentSave();
  const land = WorldMapCellData.shared;
  if (!save || !land || cells.length === 0) return;
  const { world } = save;
  const isGain = newOwner === PLAYER_OWNER;
  const concernsSect = isGain || cells.some(isOwnCell);
  if (concernsSect) {
    const territory = new Set(listTerritoryCellIds(world));
    for (const { id } of cells) {
      if (isGain) territory.add(id);
      else territory.delete(id);
    }
    world.playerTerritoryCellIds = [...territory];
  }
  for (const cell of cells) {
    if (isGain) delete world.npcTerritoryOwnerByCellId[cell.id];
    else world.npcTerritoryOwnerByCellId[cell.id] = newOwner;
    land.setCellOwner(cell, newOwner);
  }
  if (!concernsSect) return;
  recountTerritory(land, save);
  territoryChanged.notify();
}
