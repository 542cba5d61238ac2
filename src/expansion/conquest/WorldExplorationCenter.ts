import { ListenerSet } from '../../base/ListenerSet';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { WorldState } from '../../world/WorldState';

export interface ExplorationResult {
  readonly cellId: string;
  readonly cellName: string;
  readonly newlyRevealedCellIds: readonly string[];
  readonly newlyScoutedCellIds: readonly string[];
}

/** What the exploration of a sect's headquarters uncovers. */
export interface SectHeadquartersExplorationScope {
  readonly forceId: string;
  readonly forceName: string;
  readonly territoryCellIds: readonly string[];
  readonly unrevealedTerritoryCellIds: readonly string[];
}

const explored = new ListenerSet<ExplorationResult>('WorldExplorationCenter');

const without = (ids: readonly string[], removed: readonly string[]) =>
  ids.filter(id => !removed.includes(id));

/** Creates the controllers of revealed cells and scouts around them. Returns the newly scouted cells. */
function survey(world: WorldState, cells: WorldMapCellData, cellIds: readonly string[]): string[] {
  for (const cell of cellIds.map(id => cells.getCellById(id))) {
    if (cell) WorldNpcGenerator.getOrCreateLocalController(cells, cell);
  }
  world.pendingExplorationScoutOriginIds = without(world.pendingExplorationScoutOriginIds, cellIds);
  return WorldExplorationCenter.scoutRevealedCellFrontiers(cells, cellIds);
}

/** Turns finished explorations into knowledge: a cell is first scouted from a neighbour, then revealed. */
export class WorldExplorationCenter {
  static onCellExplored(listener: (result: ExplorationResult) => void): () => void {
    return explored.add(listener);
  }

  /** Null unless the cell is the headquarters of another sect. */
  static getSectHeadquartersExplorationScope(cellId: string): SectHeadquartersExplorationScope | null {
    const world = getCurrentSave()?.world;
    const cells = WorldMapCellData.shared;
    const force = getForceDefinition(cells?.getCellById(cellId)?.owner);
    if (!world || !cells || force?.type !== 'sect') return null;
    if (ForceTerritoryService.getForceHeadquartersLocation(force.id)?.cellId !== cellId) return null;
    const territoryCellIds = cells
      .getCells()
      .filter(({ isWater, owner }) => !isWater && owner === force.id)
      .map(({ id }) => id);
    const unrevealedTerritoryCellIds = without(territoryCellIds, world.revealedCellIds);
    return { forceId: force.id, forceName: force.name, territoryCellIds, unrevealedTerritoryCellIds };
  }

  /**
   * Reveals an explored cell, and the whole territory of a sect whose headquarters it is. False without a game.
   * `isUnattended` is for an explorer whom the player hasn't sent.
   */
  static complete(cellId: string, knownName = cellId, isUnattended = false): boolean {
    const world = getCurrentSave()?.world;
    if (!world) return false;
    const cells = WorldMapCellData.shared;
    const cell = cells?.getCellById(cellId);
    const scope = WorldExplorationCenter.getSectHeadquartersExplorationScope(cellId);
    const targets = scope?.territoryCellIds ?? [cellId];
    const newlyRevealedCellIds = without(targets, world.revealedCellIds);
    world.revealedCellIds.push(...newlyRevealedCellIds);
    world.scoutedCellIds = without(world.scoutedCellIds, targets);
    if (scope) ForceKnowledgeService.markForceKnown(scope.forceId);

    const pending = world.pendingExplorationScoutOriginIds;
    if (!cell && !pending.includes(cellId)) pending.push(cellId);
    const newlyScoutedCellIds = cells && cell ? survey(world, cells, targets) : [];
    const cellName = cells && cell ? cells.getDisplayName(cell) : knownName;
    if (newlyRevealedCellIds.length + newlyScoutedCellIds.length > 0) {
      explored.notify({ cellId, cellName, newlyRevealedCellIds, newlyScoutedCellIds });
    }
    if (newlyRevealedCellIds.length === 0) return true;
    ToastCenter.show(
      scope
        ? `探索完成：已查明${scope.forceName}总驻地及其${targets.length}格疆域`
        : `探索完成：${cellName}的资源与当地势力情报已记录`,
      false,
      { routine: isUnattended ? 'exploration' : 'ownExploration' },
    );
    return true;
  }

  /** Scouts the unknown neighbours of those origins that are revealed, and returns them. */
  static scoutRevealedCellFrontiers(cells: WorldMapCellData, originIds: readonly string[]): string[] {
    const world = getCurrentSave()?.world;
    if (!world) return [];
    const revealed = new Set(world.revealedCellIds);
    const scouted = new Set(world.scoutedCellIds);
    const neighborIds = originIds
      .flatMap(id => (revealed.has(id) && cells.getCellById(id)?.neighbors) || [])
      .flatMap(index => cells.getCellByIndex(index)?.id ?? []);
    const found = [...new Set(neighborIds)].filter(id => !revealed.has(id) && !scouted.has(id));
    world.scoutedCellIds.push(...found);
    return found;
  }

  /** Catches up on the cells that were explored while no land was loaded. Returns the newly scouted cells. */
  static resolvePendingScoutFrontiers(): string[] {
    const world = getCurrentSave()?.world;
    const cells = WorldMapCellData.shared;
    return world && cells ? survey(world, cells, world.pendingExplorationScoutOriginIds) : [];
  }

  /** Makes sure that every neighbour of a revealed cell is known. Returns the newly scouted cells. */
  static repairRevealedCellFrontiers(): string[] {
    const revealedCellIds = getCurrentSave()?.world.revealedCellIds ?? [];
    const cells = WorldMapCellData.shared;
    return cells ? WorldExplorationCenter.scoutRevealedCellFrontiers(cells, revealedCellIds) : [];
  }
}
