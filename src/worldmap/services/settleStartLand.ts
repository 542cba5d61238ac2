import { GameSaveService } from '../../core/save/GameSaveService';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

/** Makes the land around a new sect's seat livable and counts the people of its territory. */
export function settleStartLand(cells: WorldMapCellData): void {
  const save = GameSaveService.getCachedCurrentSave();
  const setup = save?.setup;
  const start = cells.getCellById(save?.world?.playerStartCellId);
  if (!save || !setup || !start) return;
  // The seat of a brand-new game was chosen after the land had been published without any gifts.
  cells.applyPlayerStartResourceGuarantee(start.id, setup.pursuit);
  TaskRefreshService.notifyKnownSourcesChanged();
  const countPeople = (total: number, cell: typeof start) =>
    total + cells.getResourcePreview(cell).population;
  const territory = save.world.playerTerritoryCellIds?.length
    ? cells.getCells().filter(({ owner }) => owner === PLAYER_OWNER)
    : [start];
  save.world.territoryPopulation = territory.reduce(countPeople, 0);
  ResourceProductionService.syncTerritoryMonthlyResourceIncome(cells, save);
}
