import { getCurrentSave } from '../../core/save/currentSave';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

/** Applies the start guarantee around a new sect's headquarters and counts the population of its territory. */
export function settleStartLand(cells: WorldMapCellData): void {
  const save = getCurrentSave();
  const setup = save?.setup;
  const start = cells.getCellById(save?.world?.playerStartCellId);
  if (!save || !setup || !start) return;
  // In a new game the start cell is chosen after the model was published, so the guarantee is still missing.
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
