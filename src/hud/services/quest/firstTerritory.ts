// The chapter in which the sect takes its first cell beyond the gate.

import { toWholeNumber } from '../../../base/rounding';
import type { CombatOutlook } from '../../../combat/estimateCombatChance';
import { perSave } from '../../../core/save/currentSave';
import { ForceDiplomacyService } from '../../../diplomacy/ForceDiplomacyService';
import { checkConquest, TEXTS_IN_WAR } from '../../../expansion/conquest/checkConquest';
import { forecastFullAttack, listDefenders } from '../../../expansion/conquest/forecastConquest';
import { TerritoryTributeService } from '../../../expansion/conquest/TerritoryTributeService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { worldSection } from '../../../world/WorldSection';
import { getPlayerHeadquartersCellId } from '../../../world/WorldState';
import { openingMainQuestSection } from '../OpeningMainQuestSection';

/** A cell next to the sect's land, and who holds it. */
export interface Neighbour {
  readonly cell: WorldCell;
  readonly holderName: string;
  /** Of those who would meet an attack by everybody available. */
  readonly power: number;
  /** How that attack would go. Null while nobody is available. */
  readonly outlook: CombatOutlook | null;
  /** Set if a force owns the cell, so that only a war can win it. Its power is that of all its fighters. */
  readonly rival?: { readonly force: ForceDefinition; readonly power: number };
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

function listExploredBorder(cells: WorldMapCellData): WorldCell[] {
  const indices = new Set(listCellIds().flatMap(id => cells.getCellById(id)?.neighbors ?? []));
  return [...indices]
    .flatMap(index => cells.getCellByIndex(index) ?? [])
    .filter(cell => worldSection.state.revealedCellIds.includes(cell.id));
}

type Team = readonly DiscipleRecord[];

function describeNeighbour(
  cell: WorldCell,
  { name: holderName }: { readonly name: string },
  team: Team,
): Neighbour {
  const forecast = forecastFullAttack(cell, team);
  const power = Math.round(sumPower(forecast?.defenders ?? listDefenders(cell)));
  return { cell, holderName, power, outlook: forecast?.outlook ?? null };
}

/** Like a look at a cell on the map, this creates the controllers that don't exist yet. */
function listFreeNeighbours(cells: WorldMapCellData, team: Team): Neighbour[] {
  return listExploredBorder(cells)
    .flatMap(cell => {
      const controller = WorldNpcGenerator.getOrCreateLocalController(cells, cell);
      return controller ? describeNeighbour(cell, controller, team) : [];
    })
    .sort((a, b) => a.power - b.power);
}

function describeRival(force: ForceDefinition): Neighbour['rival'] {
  const fighters = ForceKnowledgeService.getForceMembers(force.id)
    .filter(WorldNpcGenerator.isLocalControllerMemberCombatReady)
    .map(({ disciple }) => disciple);
  return { force, power: Math.round(sumPower(fighters)) };
}

/** Without the land of vassals. The weakest force comes first, and one with which the sect has a truce last. */
function listForceNeighbours(cells: WorldMapCellData, team: Team): Neighbour[] {
  return listExploredBorder(cells)
    .flatMap(cell => {
      const force = getForceDefinition(cell.owner);
      const refusal = checkConquest({ cells, cell, isRevealed: true }, TEXTS_IN_WAR);
      return force && !refusal
        ? { ...describeNeighbour(cell, force, team), rival: describeRival(force) }
        : [];
    })
    .sort(
      (a, b) => getTruceMonths(a) - getTruceMonths(b) || a.rival!.power - b.rival!.power || a.power - b.power,
    );
}

/** What the map's markers cover, so that no tap reaches it. Only the open map can tell, but the gate must know it too. */
const getCoverage = perSave(() => ({ cellIds: [] as readonly string[] }));

/**
 * Weakest first, without those covered on the map. The cells of forces count only when no other land is left, since they
 * cost a war.
 */
export function listNeighbours(
  isCovered = ({ id }: WorldCell) => getCoverage().cellIds.includes(id),
): Neighbour[] {
  const cells = WorldMapCellData.shared;
  if (!cells) return [];
  const team = TaskDispatchService.listAvailableMembers();
  const free = listFreeNeighbours(cells, team);
  const neighbours = free.length > 0 ? free : listForceNeighbours(cells, team);
  const covered = neighbours.filter(({ cell }) => isCovered(cell));
  getCoverage().cellIds = covered.map(({ cell }) => cell.id);
  return neighbours.filter(each => !covered.includes(each));
}

/** Of all members who could march now. */
export function getAvailablePower(): number {
  return Math.round(
    TaskDispatchService.getTeamCombatPower(TaskDispatchService.listAvailableMembers().map(({ id }) => id)),
  );
}

export function mustDeclareWar({ rival }: Neighbour): boolean {
  return rival !== undefined && !ForceDiplomacyService.isAtWar(rival.force.id);
}

/** How long a truce still forbids the sect to declare war on the cell's owner. */
export function getTruceMonths({ rival }: Neighbour): number {
  return rival ? ForceDiplomacyService.getMonthsUntilWar(rival.force.id) : 0;
}
