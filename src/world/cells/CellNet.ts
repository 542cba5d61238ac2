import { groupBy } from '../../base/groupBy';
import type { WorldCell } from './WorldCell';

const nets = new WeakMap<readonly WorldCell[], CellNet>();

/**
 * The cells of a world and the ways between them. Whoever looks at all neighbours of all cells does so by index: that
 * happens while the world loads and the code is cold, when iterators are slow.
 */
export class CellNet {
  readonly land: readonly WorldCell[];
  /** Cells of land by the continent or island they belong to, in the order of their first cells. */
  readonly landByFeature: ReadonlyMap<number, readonly WorldCell[]>;

  private readonly cellsById = new Map<string, WorldCell>();
  private readonly cellsByIndex: WorldCell[] = [];
  /** By index, of the cells whose neighbours somebody has asked for: on the high seas nobody does while the world loads. */
  private readonly neighbors: WorldCell[][] = [];

  private constructor(readonly cells: readonly WorldCell[]) {
    for (const cell of cells) {
      this.cellsById.set(cell.id, cell);
      this.cellsByIndex[cell.index] = cell;
    }
    this.land = cells.filter(({ isWater }) => !isWater);
    this.landByFeature = groupBy(this.land, ({ feature }) => feature ?? -1);
  }

  /** The same list of cells always has the same net. */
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
   * The cells that can be reached from the first ones, nearest first, with their number of steps. `canEnter` is asked
   * before a cell is entered; the first ones are taken as they are.
   */
  walkFrom(
    starts: Iterable<WorldCell>,
    canEnter: (cell: WorldCell) => boolean = () => true,
    maximumSteps = Number.POSITIVE_INFINITY,
  ): Map<WorldCell, number> {
    const steps = new Map<WorldCell, number>();
    for (const start of starts) steps.set(start, 0);
    // A map hands out entries that are added while it is walked, which makes it the queue as well.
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

  /** Splits cells into the groups that hang together, in the order in which the first cell of each comes. */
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
