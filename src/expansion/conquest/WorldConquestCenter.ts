import { ListenerSet } from '../../base/ListenerSet';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import type { MonthlyResource } from '../../sect/economy/TerritoryIncome';
import { isKind } from '../../tasks/kinds/isKind';
import type { ActiveTaskEntry, LocalNegotiationApproach } from '../../tasks/TaskEntry';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { CellNet } from '../../world/cells/CellNet';
import { isOwnCell } from '../../world/cells/cellLookup';
import { isUnincorporatedLandOwner, PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldLocalController } from '../../world/controllers/WorldLocalController';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { listTerritoryCellIds } from '../../world/WorldState';
import { findSite, type Site } from '../territory/sites';
import { transferCells } from '../territory/transferCells';
import { ForceSettlementService } from './ForceSettlementService';
import { logLandGain } from './logLandGain';
import { isLocalControllerIndependent } from './WorldLocalNegotiationRules';

export interface ConquestResult {
  readonly cellId: string;
  readonly cellName: string;
  readonly controllerName: string;
  readonly expelledSurvivorCount: number;
  readonly sourceForceId: string | null;
  readonly capturedHeadquarters: boolean;
  /** Set when a force has lost its headquarters and its fate must be decided first. */
  readonly requiresForceSettlement: boolean;
  readonly acquisitionMode: 'conquest' | 'negotiation';
  readonly taskId: string;
  readonly negotiationApproach?: LocalNegotiationApproach;
  /** What the cell brings in every month; empty when the sect had it already. */
  readonly monthlyResources: readonly MonthlyResource[];
}

const conquered = new ListenerSet<ConquestResult>('WorldConquestCenter');

function listNeighbors(cells: WorldMapCellData, cell: WorldCell): readonly WorldCell[] {
  return CellNet.of(cells.getCells()).neighborsOf(cell);
}

/** Makes the cell the sect's and returns what it adds to the monthly income. */
function annex({ cells, cell, isOwn }: Site): MonthlyResource[] {
  transferCells([cell], PLAYER_OWNER);
  return isOwn ? [] : ResourceProductionService.getCellMonthlyResourceIncome(cells, cell.id);
}

/** Captured headquarters and negotiated gains have their own notices. */
function showGain({
  cellName,
  acquisitionMode,
  requiresForceSettlement,
  monthlyResources,
  taskId,
}: ConquestResult): void {
  if (requiresForceSettlement || acquisitionMode !== 'conquest') return;
  const income = ResourceProductionService.formatMonthlyResourceIncome(monthlyResources);
  const gain = monthlyResources.length > 0 ? `每月获得：${income}` : '此地无草药或矿石月产';
  // Takes the place of the message about the battle, which says less.
  ToastCenter.show(`已占领${cellName}，${gain}`, true, { topic: taskId });
}

/** A cell that a beast tide has emptied can still be taken. */
function canBeConquered(controller: WorldLocalController): boolean {
  const wasOverrun = controller.defeatedBy === 'beast_tide' && controller.members.length === 0;
  return controller.defeatedAtMonth === undefined || wasOverrun;
}

/** Those whom an army was sent against: the force that its enemies belong to, or else the local controller. */
function findOpponent({ world, cell }: Site, { targetId }: ActiveTaskEntry) {
  const group = world.wildNpcGroups?.[targetId];
  const force = getForceDefinition(group?.sourceForceId);
  const controller = group?.sourceForceId ? undefined : world.localControllers[cell.id];
  return {
    group,
    force,
    controller,
    enemy: force ?? (controller && canBeConquered(controller) ? controller : null),
    holdsCell: force ? cell.owner === force.id : isUnincorporatedLandOwner(cell.owner),
  };
}

/** Decides which cells the sect may try to take, and makes a cell the sect's after a victory or a negotiation. */
export class WorldConquestCenter {
  static onCellConquered(listener: (result: ConquestResult) => void): () => void {
    return conquered.add(listener);
  }

  static getPlayerTerritoryIds(): Set<string> {
    const world = getCurrentSave()?.world;
    return new Set(world && listTerritoryCellIds(world));
  }

  static isPlayerTerritoryCell(cell: WorldCell): boolean {
    return isOwnCell(cell);
  }

  static isAdjacentToPlayerTerritory(cells: WorldMapCellData, cell: WorldCell): boolean {
    return !cell.isWater && listNeighbors(cells, cell).some(isOwnCell);
  }

  /** Whether the cell borders the sect's land, directly or across one body of water. */
  static isReachableForPlayerConquest(cells: WorldMapCellData, cell: WorldCell): boolean {
    return WorldConquestCenter.createReachabilityQuery(cells)(cell);
  }

  /** For many cells at once: the sect's shores are looked for only one time. Don't keep it while the territory changes. */
  static createReachabilityQuery(cells: WorldMapCellData): (cell: WorldCell) => boolean {
    // The cells of one body of water share a `feature`, so the sea itself needs no search.
    let ourWaters: Set<WorldCell['feature']> | undefined;
    const leadsToUs = (water: WorldCell): boolean => {
      ourWaters ??= new Set(
        CellNet.of(cells.getCells())
          .land.filter(isOwnCell)
          .flatMap(cell => listNeighbors(cells, cell).filter(({ isWater }) => isWater))
          .map(({ feature }) => feature),
      );
      return ourWaters.has(water.feature);
    };
    return cell => {
      const neighbors = cell.isWater ? [] : listNeighbors(cells, cell);
      return neighbors.some(isOwnCell) || neighbors.some(neighbor => neighbor.isWater && leadsToUs(neighbor));
    };
  }

  /** Whether those whom an army was sent against still hold their cell. */
  static isHeldByOpponent(site: Site, task: ActiveTaskEntry): boolean {
    const { enemy, holdsCell } = findOpponent(site, task);
    return enemy !== null && holdsCell;
  }

  /** Null when the cell no longer belongs to the beaten enemy. Announce the result with `publishCommittedConquest`. */
  static completeVictory(task: ActiveTaskEntry, { outcome }: TaskCombatResult): ConquestResult | null {
    const site = findSite(task.locationId);
    if (!site || !isKind(task, 'conquest') || outcome !== 'victory') return null;
    const { cell } = site;
    const { group, force, controller, enemy, holdsCell } = findOpponent(site, task);
    // Those who have submitted to the sect meanwhile stay on their land.
    const isOwnSubject = isOwnCell(cell) && controller?.submittedAtMonth !== undefined;
    if (!enemy || isOwnSubject || !(holdsCell || isOwnCell(cell))) return null;

    WorldNpcGenerator.syncConquestGroupToLocalController(task.targetId);
    const defeatedAtMonth = GameTimeService.totalMonths;
    const expelledSurvivorCount = (controller ?? group)?.members.length ?? 0;
    if (controller) WorldNpcGenerator.expelLocalController(controller, PLAYER_OWNER, expelledSurvivorCount);
    if (group) Object.assign(group, { defeatedAtMonth, members: [] });
    const monthlyResources = annex(site);
    const capturedHeadquarters =
      force !== null && ForceTerritoryService.getForceHeadquartersLocation(force.id)?.cellId === cell.id;
    // Begins with a record of its own.
    const requiresForceSettlement =
      capturedHeadquarters && ForceSettlementService.beginSettlement(enemy.id, cell.id, task.id);
    if (!requiresForceSettlement && !site.isOwn) logLandGain(site.name, enemy.name, 'conquest');
    return {
      cellId: cell.id,
      cellName: site.name,
      controllerName: enemy.name,
      expelledSurvivorCount,
      sourceForceId: force?.id ?? null,
      capturedHeadquarters,
      requiresForceSettlement,
      acquisitionMode: 'conquest',
      taskId: task.id,
      monthlyResources,
    };
  }

  /** Null when the cell no longer belongs to the controller who agreed. The result announces itself. */
  static completeNegotiation(
    task: ActiveTaskEntry,
    approach: LocalNegotiationApproach,
  ): ConquestResult | null {
    const site = findSite(task.locationId);
    const controller = WorldConquestCenter.findNegotiationPartner(task);
    if (!site || !controller) return null;
    controller.submittedAtMonth = GameTimeService.totalMonths;
    controller.submittedBy = PLAYER_OWNER;
    controller.submittedApproach = approach;
    delete controller.negotiationCooldownUntilMonth;
    const result: ConquestResult = {
      cellId: site.cell.id,
      cellName: site.name,
      controllerName: controller.name,
      expelledSurvivorCount: 0,
      sourceForceId: null,
      capturedHeadquarters: false,
      requiresForceSettlement: false,
      acquisitionMode: 'negotiation',
      taskId: task.id,
      negotiationApproach: approach,
      monthlyResources: annex(site),
    };
    if (!site.isOwn) logLandGain(site.name, controller.name, 'negotiation');
    WorldConquestCenter.publishCommittedConquest(result);
    return result;
  }

  /** The controller whom an envoy was sent to, as long as it still holds its cell on its own. */
  static findNegotiationPartner(task: ActiveTaskEntry): WorldLocalController | null {
    const site = findSite(task.locationId);
    const controller = site?.world.localControllers[task.locationId];
    if (!site || controller?.id !== (task.localNegotiationControllerId ?? task.targetId)) return null;
    return isUnincorporatedLandOwner(site.cell.owner) && isLocalControllerIndependent(controller)
      ? controller
      : null;
  }

  static publishCommittedConquest(result: ConquestResult): void {
    TaskRefreshService.notifyKnownSourcesChanged();
    conquered.notify(result);
    showGain(result);
  }
}
