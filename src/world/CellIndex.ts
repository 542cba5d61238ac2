import { groupBy } from '../core/groupBy';
import type { WorldCell } from './WorldCell';

/** The cells of the world by their index. */
export type CellIndex = ReadonlyMap<number, WorldCell>;

/** Adjacent cells in the order of the cell's own list. */
export function listNeighbors(cells: CellIndex, cell: WorldCell): WorldCell[] {
  const found: WorldCell[] = [];
  for (const index of cell.neighbors) {
    const neighbor = cells.get(index);
    if (neighbor) found.push(neighbor);
  }
  return found;
}

/**
 * The cells that can be reached from the first ones, nearest first, with their number of steps. `canEnter` is asked
 * before a cell is entered; the first ones are taken as they are.
 */
export function walkFrom(
  cells: CellIndex,
  starts: Iterable<WorldCell>,
  canEnter: (cell: WorldCell) => boolean = () => true,
  maximumSteps = Number.POSITIVE_INFINITY,
): Map<WorldCell, number> {
  const steps = new Map<WorldCell, number>();
  for (const start of starts) steps.set(start, 0);
  // A map hands out entries that are added while it is walked, which makes it the queue as well.
  for (const [cell, distance] of steps) {
    if (distance >= maximumSteps) continue;
    for (const neighbor of listNeighbors(cells, cell)) {
      if (!steps.has(neighbor) && canEnter(neighbor)) steps.set(neighbor, distance + 1);
    }
  }
  return steps;
}

/** Splits cells into the groups that hang together, in the order in which the first cell of each comes. */
export function splitIntoConnectedGroups(cells: CellIndex, members: Iterable<WorldCell>): WorldCell[][] {
  const left = new Set(members);
  const groups: WorldCell[][] = [];
  for (const first of left) {
    const group = [...walkFrom(cells, [first], cell => left.has(cell)).keys()];
    for (const cell of group) left.delete(cell);
    groups.push(group);
  }
  return groups;
}

/** Cells of land by the continent or island they belong to, in the order of their first cells. */
export function groupLandByFeature(cells: Iterable<WorldCell>): Map<number, WorldCell[]> {
  return groupBy(
    [...cells].filter(({ isWater }) => !isWater),
    ({ feature }) => feature ?? -1,
  );
}
