// The chapter in which the sect takes its first cell beyond the gate.

import { toWholeNumber } from '../../../base/rounding';
import { ForceDiplomacyService } from '../../../diplomacy/ForceDiplomacyService';
import { checkConquest } from '../../../expansion/conquest/checkConquest';
import { ForceStrongholdDefenseService } from '../../../expansion/conquest/ForceStrongholdDefenseService';
import { TerritoryTributeService } from '../../../expansion/conquest/TerritoryTributeService';
import { getWorldLocalControllerCombatPower } from '../../../expansion/conquest/WorldLocalNegotiationRules';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getMajorRealmTier } from '../../../members/DiscipleTypes';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { ShanmenRepository } from '../../../sect/gate/ShanmenRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { worldSection } from '../../../world/WorldSection';
import { getPlayerHeadquartersCellId } from '../../../world/WorldState';
import { openingMainQuestSection } from '../OpeningMainQuestSection';

/** The lead in combat power from which an attack is recommended. */
const SAFE_LEAD = 1.5;

/** A cell next to the sect's land, and who holds it. */
export interface Neighbour {
  readonly cell: WorldCell;
  readonly holderName: string;
  /** Of those who can defend the cell. */
  readonly power: number;
  /** The major realm of the strongest of them. */
  readonly tier: number;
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

function getHighestTier(members: readonly DiscipleRecord[]): number {
  return getMajorRealmTier(Math.max(0, ...members.map(({ realm }) => realm)));
}

function listExploredBorder(cells: WorldMapCellData): WorldCell[] {
  const indices = new Set(listCellIds().flatMap(id => cells.getCellById(id)?.neighbors ?? []));
  return [...indices]
    .flatMap(index => cells.getCellByIndex(index) ?? [])
    .filter(cell => worldSection.state.revealedCellIds.includes(cell.id));
}

/** Like a look at a cell on the map, this creates the controllers that don't exist yet. */
function listFreeNeighbours(cells: WorldMapCellData): Neighbour[] {
  return listExploredBorder(cells)
    .flatMap(cell => {
      const controller = WorldNpcGenerator.getOrCreateLocalController(cells, cell);
      return controller
        ? {
            cell,
            holderName: controller.name,
            power: getWorldLocalControllerCombatPower(controller),
            tier: getHighestTier(controller.members.map(({ disciple }) => disciple)),
          }
        : [];
    })
    .sort((a, b) => a.power - b.power);
}

function describeForceLand(cell: WorldCell, force: ForceDefinition): Neighbour {
  const team = TaskDispatchService.listAvailableMembers();
  const months = TaskDispatchService.estimateRoundTripMonths(cell.id, team)?.outboundMonths ?? 1;
  const inTime = new Set(
    ForceStrongholdDefenseService.listPossibleDefenders(cell.id, months).map(({ id }) => id),
  );
  const fighters = ForceKnowledgeService.getForceMembers(force.id)
    .filter(WorldNpcGenerator.isLocalControllerMemberCombatReady)
    .map(({ disciple }) => disciple);
  const defenders = fighters.filter(({ id }) => inTime.has(id));
  return {
    cell,
    holderName: force.name,
    power: Math.round(sumPower(defenders)),
    tier: getHighestTier(defenders),
    rival: { force, power: Math.round(sumPower(fighters)) },
  };
}

/** Without the land of vassals. The weakest force comes first, and one with which the sect has a truce last. */
function listForceNeighbours(cells: WorldMapCellData): Neighbour[] {
  return listExploredBorder(cells)
    .flatMap(cell => {
      const force = getForceDefinition(cell.owner);
      const obstacle = checkConquest({ cells, cell, isRevealed: true })?.code ?? 'notAtWar';
      return force && obstacle === 'notAtWar' ? describeForceLand(cell, force) : [];
    })
    .sort(
      (a, b) => getTruceMonths(a) - getTruceMonths(b) || a.rival!.power - b.rival!.power || a.power - b.power,
    );
}

/** Weakest first. The cells of forces count only when no other land is left, since they cost a war. */
export function listNeighbours(): Neighbour[] {
  const cells = WorldMapCellData.shared;
  if (!cells) return [];
  const free = listFreeNeighbours(cells);
  return free.length > 0 ? free : listForceNeighbours(cells);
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

export function mustDeclareWar({ rival }: Neighbour): boolean {
  return rival !== undefined && !ForceDiplomacyService.isAtWar(rival.force.id);
}

/** How long a truce still forbids the sect to declare war on the cell's owner. */
export function getTruceMonths({ rival }: Neighbour): number {
  if (!rival || ForceDiplomacyService.isPlayerOverlord(rival.force.id)) return 0;
  return ForceDiplomacyService.getPlayerTruceRemainingMonths(rival.force.id);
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
