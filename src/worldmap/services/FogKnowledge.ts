import { getCurrentSave } from '../../core/save/currentSave';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { CellNet } from '../../world/cells/CellNet';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listForces } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import type { WorldState } from '../../world/WorldState';
import type { MapSettings } from './MapSettings';
import { readSeat } from './PlayerSeat';

/** Explored, seen from an explored cell, right outside of what is known, and everything else. */
export type FogState = 'revealed' | 'scouted' | 'edge' | 'hidden';

type SeenCells = Pick<WorldState, 'revealedCellIds' | 'scoutedCellIds'>;

/**
 * The fog state that the fog, filters, markers and names all query. The lists in the save are the source of truth:
 * exploration writes to them, and this class reads them again.
 */
export class FogKnowledge {
  private readonly net: CellNet;
  private states: ReadonlyMap<WorldCell, FogState> = new Map();
  private forceIds: ReadonlySet<string> = new Set();

  constructor(
    private readonly cells: WorldMapCellData,
    private readonly settings: Pick<
      MapSettings,
      'enableFogOfWar' | 'fogEdgeRadius' | 'initialRevealRadius' | 'scoutedRadiusBonus'
    >,
  ) {
    this.net = CellNet.of(cells.getCells());
  }

  /** Reveals the land around a new sect's start cell. The headquarters itself is always revealed. */
  initialize(): void {
    const seat = readSeat(this.cells)?.cell;
    const seen = this.seen;
    if (seat && seen) {
      WorldExplorationCenter.resolvePendingScoutFrontiers();
      WorldExplorationCenter.repairRevealedCellFrontiers();
      if (seen.revealedCellIds.length + seen.scoutedCellIds.length === 0) this.lookAround(seat, seen);
      const revealed = new Set(seen.revealedCellIds).add(seat.id);
      seen.revealedCellIds = [...revealed];
      seen.scoutedCellIds = seen.scoutedCellIds.filter(id => !revealed.has(id));
    }
    this.readAgain();
    TaskRefreshService.notifyKnownSourcesChanged();
  }

  private get seen(): SeenCells | null {
    const world = getCurrentSave()?.world;
    if (!world) return null;
    world.revealedCellIds ??= [];
    world.scoutedCellIds ??= [];
    return world;
  }

  private lookAround(seat: WorldCell, seen: SeenCells): void {
    const revealed = Math.max(0, this.settings.initialRevealRadius);
    const scouted = revealed + Math.max(0, this.settings.scoutedRadiusBonus);
    for (const [{ id }, steps] of this.net.walkFrom([seat], () => true, scouted)) {
      (steps <= revealed ? seen.revealedCellIds : seen.scoutedCellIds).push(id);
    }
  }

  /** Reloads from the save. Returns the cells whose fog state has changed. */
  readAgain(): string[] {
    const before = this.states;
    this.states = this.readStates();
    this.syncKnownForces();
    const cells = new Set([...before.keys(), ...this.states.keys()]);
    return [...cells].filter(cell => before.get(cell) !== this.states.get(cell)).map(({ id }) => id);
  }

  private readStates(): Map<WorldCell, FogState> {
    const states = new Map<WorldCell, FogState>();
    const seen = this.seen;
    const note = (ids: readonly string[], state: FogState) => {
      for (const id of ids) {
        const cell = this.cells.getCellById(id);
        if (cell && !states.has(cell)) states.set(cell, state);
      }
    };
    note(seen?.revealedCellIds ?? [], 'revealed');
    note(seen?.scoutedCellIds ?? [], 'scouted');
    const known = [...states.keys()];
    const edge = this.net.walkFrom(known, () => true, Math.max(0, this.settings.fogEdgeRadius));
    for (const cell of edge.keys()) if (!states.has(cell)) states.set(cell, 'edge');
    return states;
  }

  /** Marks forces as known if they own visible land or have lost their headquarters to the sect. */
  syncKnownForces(): void {
    const owners = new Set(this.settings.enableFogOfWar ? [] : listForces().map(({ id }) => id));
    for (const [{ owner }, state] of this.states) {
      if (state !== 'edge' && ForceKnowledgeService.isRegisteredForceOwner(owner)) owners.add(owner);
    }
    const world = getCurrentSave()?.world;
    for (const forceId of Object.keys(world?.forceRuntimeById ?? {})) owners.add(forceId);
    for (const forceId of owners) ForceKnowledgeService.markForceKnown(forceId);
    this.forceIds = owners;
  }

  getFogState(cell: WorldCell): FogState {
    return this.settings.enableFogOfWar ? (this.states.get(cell) ?? 'hidden') : 'revealed';
  }

  isCellRevealed(cell: WorldCell): boolean {
    return this.getFogState(cell) === 'revealed';
  }

  isCellScouted(cell: WorldCell): boolean {
    return this.states.get(cell) === 'scouted';
  }

  isForceKnown(forceId: string): boolean {
    return this.forceIds.has(forceId);
  }
}
