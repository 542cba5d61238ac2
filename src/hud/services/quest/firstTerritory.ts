// The chapter in which the sect takes its first cell beyond the gate.

import { toWholeNumber } from '../../../base/rounding';
import { TerritoryTributeService } from '../../../expansion/conquest/TerritoryTributeService';
import { getWorldLocalControllerCombatPower } from '../../../expansion/conquest/WorldLocalNegotiationRules';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getMajorRealmTier } from '../../../members/DiscipleTypes';
import { ShanmenRepository } from '../../../sect/gate/ShanmenRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { worldSection } from '../../../world/WorldSection';
import { getPlayerHeadquartersCellId } from '../../../world/WorldState';
import { openingMainQuestSection } from '../OpeningMainQuestSection';

/** The lead in combat power from which an attack is recommended. */
const SAFE_LEAD = 1.5;

/** A cell next to the sect's land that no force owns. */
export interface Neighbour {
  readonly cell: WorldCell;
  readonly controllerName: string;
  readonly power: number;
  /** The major realm of its strongest member. */
  readonly tier: number;
}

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

function getHighestTier(members: readonly DiscipleRecord[]): number {
  return getMajorRealmTier(Math.max(0, ...members.map(({ realm }) => realm)));
}

/** Weakest first. Like a look at a cell on the map, this creates the controllers that don't exist yet. */
export function listNeighbours(): Neighbour[] {
  const cells = WorldMapCellData.shared;
  if (!cells) return [];
  const indices = new Set(listCellIds().flatMap(id => cells.getCellById(id)?.neighbors ?? []));
  return [...indices]
    .flatMap(index => cells.getCellByIndex(index) ?? [])
    .filter(cell => worldSection.state.revealedCellIds.includes(cell.id))
    .flatMap(cell => {
      const controller = WorldNpcGenerator.getOrCreateLocalController(cells, cell);
      return controller
        ? {
            cell,
            controllerName: controller.name,
            power: getWorldLocalControllerCombatPower(controller),
            tier: getHighestTier(controller.members.map(({ disciple }) => disciple)),
          }
        : [];
    })
    .sort((a, b) => a.power - b.power);
}

/** Of all members who could march now. */
export function getAvailablePower(): number {
  return Math.round(
    TaskDispatchService.getTeamCombatPower(TaskDispatchService.listAvailableMembers().map(({ id }) => id)),
  );
}

/** Numbers alone don't do: one enemy of a higher major realm can beat a whole team. */
export function canOverpower({ power, tier }: Neighbour): boolean {
  return (
    getAvailablePower() >= power * SAFE_LEAD &&
    getHighestTier(TaskDispatchService.listAvailableMembers()) >= tier
  );
}

export function canRecruit(): boolean {
  return ShanmenRepository.getCapacityBlockReason() === null;
}

export function canNegotiate({ cell }: Neighbour): boolean {
  return (
    TaskDispatchService.getWorldLocalNegotiationUnavailableReason(cell.id) === null &&
    TaskDispatchService.listAvailableMembers().length > 0
  );
}
