import { groupBy } from '../core/groupBy';
import type { WorldCell } from './WorldCell';

const nets = new WeakMap<readonly WorldCell[], CellNet>();

/** The cells of a world and the ways between them. */
export class CellNet {
  private readonly cellsByIndex = new Map<number, WorldCell>();
  private readonly neighbors = new Map<WorldCell, readonly WorldCell[]>();

  private constructor(readonly cells: readonly WorldCell[]) {
    for (const cell of cells) this.cellsByIndex.set(cell.index, cell);
    for (const cell of cells) {
      this.neighbors.set(
        cell,
        cell.neighbors.flatMap(index => this.cellsByIndex.get(index) ?? []),
      );
    }
  }

  /** The same list of cells always has the same net. */
  static of(cells: readonly WorldCell[]): CellNet {
    const known = nets.get(cells);
    if (known) return known;
    const net = new CellNet(cells);
    nets.set(cells, net);
    return net;
  }

  get(index: number): WorldCell | undefined {
    return this.cellsByIndex.get(index);
  }

  /** Adjacent cells in the order of the cell's own list. */
  neighborsOf(cell: WorldCell): readonly WorldCell[] {
    return this.neighbors.get(cell) ?? [];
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
    for (const [cell, distance] of steps) {
      if (distance >= maximumSteps) continue;
      for (const neighbor of this.neighborsOf(cell)) {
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
        for (const neighbor of this.neighborsOf(cell)) if (left.delete(neighbor)) group.push(neighbor);
      }
      groups.push(group);
    }
    return groups;
  }
}

/** Cells of land by the continent or island they belong to, in the order of their first cells. */
export function groupLandByFeature(cells: readonly WorldCell[]): Map<number, WorldCell[]> {
  return groupBy(
    cells.filter(({ isWater }) => !isWater),
    ({ feature }) => feature ?? -1,
  );
}
