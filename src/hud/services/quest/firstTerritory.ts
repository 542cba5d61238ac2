// The chapter in which the sect takes its first cell beyond the gate.

import { toWholeNumber } from '../../../base/rounding';
import { listDefenders } from '../../../expansion/conquest/listDefenders';
import { TerritoryTributeService } from '../../../expansion/conquest/TerritoryTributeService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { calculateDiscipleCombatPower, sumPower } from '../../../members/stats/CombatPowerService';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { worldSection } from '../../../world/WorldSection';
import { getPlayerHeadquartersCellId } from '../../../world/WorldState';
import { openingMainQuestSection } from '../OpeningMainQuestSection';

export interface TerritoryIncomeContext {
  /** Null when the new cell is unknown; the figures are then those of the whole territory. */
  readonly cellName: string | null;
  readonly population: number;
  readonly monthlyLingShi: number;
}

/** In the order in which they were gained. */
function listCellIds(): string[] {
  const world = worldSection.state;
  const ids = [...new Set(world.playerTerritoryCellIds)];
  const seat = getPlayerHeadquartersCellId(world);
  return seat && !ids.includes(seat) ? [seat, ...ids] : ids;
}

export function recordTerritoryAtChapterStart(): void {
  openingMainQuestSection.state.territoryCellCountAtChapterStart = listCellIds().length;
}

export function hasTerritoryGrown(): boolean {
  const before = openingMainQuestSection.state.territoryCellCountAtChapterStart;
  return before !== null && listCellIds().length > before;
}

export function getNewTerritoryIncomeContext(): TerritoryIncomeContext {
  const ids = listCellIds();
  const position =
    openingMainQuestSection.state.territoryCellCountAtChapterStart ?? Math.max(1, ids.length - 1);
  const cells = WorldMapCellData.shared;
  const cell = cells?.getCellById(ids[position]);
  const [cellName, people] =
    cells && cell
      ? [cells.getDisplayName(cell), cells.getResourcePreview(cell).population]
      : [null, worldSection.state.territoryPopulation ?? 0];
  const population = toWholeNumber(people);
  return {
    cellName,
    population,
    monthlyLingShi: TerritoryTributeService.getMonthlyTributeForPopulation(population),
  };
}

const getHighestPower = (team: readonly DiscipleRecord[]) =>
  Math.max(0, ...team.map(member => calculateDiscipleCombatPower(member)));

/** Whether those who could march now have more power than a cell's defenders, both together and in their strongest. */
export function isStrongerThanDefenders(cell: WorldCell): boolean {
  const [team, defenders] = [TaskDispatchService.listAvailableMembers(), listDefenders(cell)];
  return sumPower(team) > sumPower(defenders) && getHighestPower(team) > getHighestPower(defenders);
}
