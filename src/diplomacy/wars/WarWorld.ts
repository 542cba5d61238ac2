import { isNumber } from '../../base/fields';
import { groupBy } from '../../base/groupBy';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId, type WorldState } from '../../world/WorldState';

const instances = new WeakMap<WorldMapCellData, WarWorld>();

/** The running game and its land, as the wars see them. There is one for each model of the land. */
export class WarWorld {
  /** Null when a cell has changed hands since the index was built. */
  private cellsByOwner: ReadonlyMap<string, readonly WorldCell[]> | null = null;
  /** The first `count` ids of `list`. */
  private explored: { list: readonly string[]; count: number; ids: Set<string> } | null = null;

  private constructor(
    readonly save: GameSave,
    readonly cells: WorldMapCellData,
  ) {
    cells.onCellOwnerChanged(() => {
      this.cellsByOwner = null;
    });
  }

  /** Null until the running game's land has loaded. */
  static find(): WarWorld | null {
    const save = getCurrentSave();
    const cells = WorldMapCellData.shared;
    if (!save || !cells) return null;
    if (!instances.has(cells)) instances.set(cells, new WarWorld(save, cells));
    return instances.get(cells)!;
  }

  get world(): WorldState {
    return this.save.world;
  }

  get isChallenge(): boolean {
    return this.save.setup?.mode === 'challenge';
  }

  get sectLevel(): number {
    return normalizeSectLevel(this.save.sect.level);
  }

  get playerHeadquartersCellId(): string | null {
    return getPlayerHeadquartersCellId(this.world);
  }

  /** In the order of the map, which is the same after a reload. Later captures leave the returned list as it is. */
  listOwnedCells(ownerId: string): readonly WorldCell[] {
    this.cellsByOwner ??= groupBy(
      this.cells.getCells().filter(({ isWater }) => !isWater),
      ({ owner }) => owner,
    );
    return this.cellsByOwner.get(ownerId) ?? [];
  }

  /** The adjacent land that has another owner. */
  listForeignNeighbors(cell: WorldCell): WorldCell[] {
    return cell.neighbors
      .flatMap(index => this.cells.getCellByIndex(index) ?? [])
      .filter(({ isWater, owner }) => !isWater && owner !== cell.owner);
  }

  /** The sect's own land and its seats count as revealed. */
  isRevealed(cellId: string): boolean {
    const { playerTerritoryCellIds, playerStartCellId } = this.world;
    return (
      this.getExploredCellIds().has(cellId) ||
      playerTerritoryCellIds.includes(cellId) ||
      cellId === playerStartCellId ||
      cellId === this.playerHeadquartersCellId
    );
  }

  hasRevealedTerritory(forceId: string): boolean {
    return this.listOwnedCells(forceId).some(({ id }) => this.isRevealed(id));
  }

  /** Whether one of the sect's members has met the force on a journey. */
  hasTrainingContact(forceId: string): boolean {
    return isNumber(this.save.training?.relationCooldowns?.[forceId]);
  }

  /** Indexing thousands of ids takes milliseconds. The stored list only grows or is replaced, so its tail is enough. */
  private getExploredCellIds(): ReadonlySet<string> {
    const list = this.world.revealedCellIds;
    if (this.explored?.list !== list) this.explored = { list, count: 0, ids: new Set() };
    const { explored } = this;
    while (explored.count < list.length) explored.ids.add(list[explored.count++]);
    return explored.ids;
  }
}
