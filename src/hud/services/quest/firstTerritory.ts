// The chapter in which the sect takes its first cell beyond the gate.

import { toWholeNumber } from '../../../base/rounding';
import { findCombatDoubt } from '../../../combat/findCombatDoubt';
import { ForceDiplomacyService } from '../../../diplomacy/ForceDiplomacyService';
import {
  CONQUEST_REFUSALS,
  type ConquestTexts,
  checkConquest,
} from '../../../expansion/conquest/checkConquest';
import { ForceStrongholdDefenseService } from '../../../expansion/conquest/ForceStrongholdDefenseService';
import { TerritoryTributeService } from '../../../expansion/conquest/TerritoryTributeService';
import { getWorldLocalControllerCombatPower } from '../../../expansion/conquest/WorldLocalNegotiationRules';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getHighestTier, MAJOR_REALM_NAMES } from '../../../members/DiscipleTypes';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { WorldNpcGroupMember } from '../../../world/groups/WorldNpcGroup';
import { worldSection } from '../../../world/WorldSection';
import { getPlayerHeadquartersCellId } from '../../../world/WorldState';
import { openingMainQuestSection } from '../OpeningMainQuestSection';

/** A cell next to the sect's land, and who holds it. */
export interface Neighbour {
  readonly cell: WorldCell;
  readonly holderName: string;
  readonly defenders: readonly DiscipleRecord[];
  readonly power: number;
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

const listFighters = (roster: readonly Pick<WorldNpcGroupMember, 'disciple'>[]) =>
  roster.filter(WorldNpcGenerator.isLocalControllerMemberCombatReady).map(({ disciple }) => disciple);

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
            defenders: listFighters(controller.members),
          }
        : [];
    })
    .sort((a, b) => a.power - b.power);
}

function describeForceLand(cell: WorldCell, force: ForceDefinition): Neighbour {
  const team = TaskDispatchService.listAvailableMembers();
  const months = TaskDispatchService.estimateRoundTripMonths(cell.id, team)?.outboundMonths ?? 1;
  const defenders = ForceStrongholdDefenseService.listPossibleDefenders(cell.id, months);
  const fighters = listFighters(ForceKnowledgeService.getForceMembers(force.id));
  return {
    cell,
    holderName: force.name,
    defenders,
    power: Math.round(sumPower(defenders)),
    rival: { force, power: Math.round(sumPower(fighters)) },
  };
}

/** The sect can still declare war. */
const TEXTS_IN_WAR: ConquestTexts = { ...CONQUEST_REFUSALS, notAtWar: null };

/** Without the land of vassals. The weakest force comes first, and one with which the sect has a truce last. */
function listForceNeighbours(cells: WorldMapCellData): Neighbour[] {
  return listExploredBorder(cells)
    .flatMap(cell => {
      const force = getForceDefinition(cell.owner);
      const refusal = checkConquest({ cells, cell, isRevealed: true }, TEXTS_IN_WAR);
      return force && !refusal ? describeForceLand(cell, force) : [];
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

/** Why an attack with everybody available can't be recommended, or null if it can. */
export function findDoubt({ defenders }: Neighbour): string | null {
  const team = TaskDispatchService.listAvailableMembers();
  if (team.length === 0) return '眼下没有能出征的门人';
  const doubt = findCombatDoubt(team, defenders);
  if (doubt === 'realm') {
    const realm = MAJOR_REALM_NAMES[getHighestTier(defenders) - 1];
    return `对方最强者已入${realm}，能出征的门人都未到此境界`;
  }
  if (doubt === 'single') return '门人虽多，单人战力却不及对方';
  return doubt && '战力要到对方的一倍半才稳妥';
}

export const canOverpower = (neighbour: Neighbour): boolean => findDoubt(neighbour) === null;

export function mustDeclareWar({ rival }: Neighbour): boolean {
  return rival !== undefined && !ForceDiplomacyService.isAtWar(rival.force.id);
}

/** How long a truce still forbids the sect to declare war on the cell's owner. */
export function getTruceMonths({ rival }: Neighbour): number {
  if (!rival || ForceDiplomacyService.isPlayerOverlord(rival.force.id)) return 0;
  return ForceDiplomacyService.getPlayerTruceRemainingMonths(rival.force.id);
}

export function canNegotiate({ cell }: Neighbour): boolean {
  return (
    TaskDispatchService.getWorldLocalNegotiationUnavailableReason(cell.id) === null &&
    TaskDispatchService.listAvailableMembers().length > 0
  );
}
