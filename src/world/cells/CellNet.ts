import { groupBy } from '../../base/groupBy';
import type { WorldCell } from './WorldCell';

const nets = new WeakMap<readonly WorldCell[], CellNet>();

/**
 * The adjacency graph of a world's cells. Passes over all neighbours use indexed loops, because they run during
 * loading, before the JIT has made iterators fast.
 */
export class CellNet {
  readonly land: readonly WorldCell[];
  /** Land cells grouped by continent or island, in order of first appearance. */
  readonly landByFeature: ReadonlyMap<number, readonly WorldCell[]>;

  private readonly cellsById = new Map<string, WorldCell>();
  private readonly cellsByIndex: WorldCell[] = [];
  /** A lazy cache by cell index. The neighbours of open-sea cells are never needed during loading. */
  private readonly neighbors: WorldCell[][] = [];

  private constructor(readonly cells: readonly WorldCell[]) {
    for (const cell of cells) {
      this.cellsById.set(cell.id, cell);
      this.cellsByIndex[cell.index] = cell;
    }
    this.land = cells.filter(({ isWater }) => !isWater);
    this.landByFeature = groupBy(this.land, ({ feature }) => feature ?? -1);
  }

  /** Cached per list of cells. */
  static of(cells: readonly WorldCell[]): CellNet {
    const known = nets.get(cells);
    if (known) return known;
    const net = new CellNet(cells);
    nets.set(cells, net);
    return net;
  }

  getById(id: string): WorldCell | undefined {
    return this.cellsById.get(id);
  }

  get(index: number): WorldCell | undefined {
    return this.cellsByIndex[index];
  }

  /** Adjacent cells in the order of the cell's own list. */
  neighborsOf(cell: WorldCell): readonly WorldCell[] {
    return (this.neighbors[cell.index] ??= this.findNeighbors(cell));
  }

  private findNeighbors(cell: WorldCell): WorldCell[] {
    return cell.neighbors.filter(index => this.cellsByIndex[index]).map(index => this.cellsByIndex[index]!);
  }

  /**
   * Breadth-first search: returns the reachable cells, nearest first, with their step counts. `canEnter` is checked for
   * every cell except the starting ones.
   */
  walkFrom(
    starts: Iterable<WorldCell>,
    canEnter: (cell: WorldCell) => boolean = () => true,
    maximumSteps = Number.POSITIVE_INFINITY,
  ): Map<WorldCell, number> {
    const steps = new Map<WorldCell, number>();
    for (const start of starts) steps.set(start, 0);
    // Iterating a Map also visits entries added meanwhile, so it doubles as the queue.
    for (const cell of steps.keys()) {
      const distance = steps.get(cell)!;
      if (distance >= maximumSteps) break;
      const neighbors = this.neighborsOf(cell);
      for (let i = 0; i < neighbors.length; i++) {
        const neighbor = neighbors[i]!;
        if (!steps.has(neighbor) && canEnter(neighbor)) steps.set(neighbor, distance + 1);
      }
    }
    return steps;
  }

  /** Splits cells into connected components, in order of first appearance. */
  splitIntoGroups(members: Iterable<WorldCell>): WorldCell[][] {
    const left = new Set(members);
    const groups: WorldCell[][] = [];
    for (const first of left) {
      const group = [first];
      left.delete(first);
      for (const cell of group) {
        const neighbors = this.neighborsOf(cell);
        for (let i = 0; i < neighbors.length; i++) if (left.delete(neighbors[i]!)) group.push(neighbors[i]!);
      }
      groups.push(group);
    }
    return groups;
  }
}
