/*
 * Plans the cell routes by which a tide enters the player's territory. A breadth-first search
 * collects ways in from unowned land, then planRoutes draws starting ways at random and extends
 * each inside the territory. Cells are compared by object identity, so the net and the territory
 * must hold the same cell objects.
 */
import { pickOne, rollBetween } from '../../base/random';
import type { CellNet } from '../../world/cells/CellNet';
import { isUnincorporatedLandOwner, type WorldCell } from '../../world/cells/WorldCell';

const MAX_APPROACH_CELLS = 3;

export function isUnowned({ isWater, owner }: WorldCell): boolean {
  return !isWater && isUnincorporatedLandOwner(owner);
}

/** The ways into the territory from two or three cells outside it, each ending on one of the targets. */
function listApproaches(net: CellNet, targets: readonly WorldCell[]): WorldCell[][] {
  const ways = new Map(targets.map(cell => [cell, [cell]]));
  // A Map's loop also visits entries added while it runs, so cells are reached in breadth-first
  // order and each keeps a shortest way. A way of 3 cells may still grow to 4, which is three
  // cells outside and the target.
  for (const [cell, way] of ways) {
    if (way.length > MAX_APPROACH_CELLS) continue;
    for (const neighbor of net.neighborsOf(cell)) {
      if (!ways.has(neighbor) && isUnowned(neighbor)) ways.set(neighbor, [neighbor, ...way]);
    }
  }
  return [...ways.values()].filter(way => way.length > 2);
}

/** Draws up to `count` routes that enter the territory and run two to four cells deep, avoiding the headquarters. */
export function planRoutes(
  net: CellNet,
  territory: readonly WorldCell[],
  headquartersId: string | null,
  count: number,
  random: () => number,
): WorldCell[][] {
  const targets = territory.filter(({ id }) => id !== headquartersId);
  const isTarget = new Set(targets);
  const approaches = listApproaches(net, targets.length > 0 ? targets : territory);
  const isOnBorder = (cell: WorldCell) => net.neighborsOf(cell).some(isUnowned);
  const inside = [...targets.filter(isOnBorder), ...targets.filter(cell => !isOnBorder(cell))].map(cell => [
    cell,
  ]);
  const routes: WorldCell[][] = [];
  const listUnused = (ways: WorldCell[][]) =>
    ways.filter(([first]) => !routes.some(route => route[0] === first));
  while (routes.length < count) {
    // Unused approaches come first, then unused inner cells, and after that inner cells may
    // repeat. Fewer than `count` routes therefore come back only when the territory has no cell
    // besides the headquarters and the approaches run out.
    const ways = [listUnused(approaches), listUnused(inside), inside].find(list => list.length > 0);
    if (!ways) break;
    // Copied because the loop below pushes onto it, while the drawn array stays in its list for
    // later draws.
    const route = [...pickOne(random, ways)!];
    // The last cell of the drawn way already lies inside and counts as one, so a roll of 3 adds 2
    // cells.
    for (let cellsToAdd = rollBetween(random, 2, 4) - 1; cellsToAdd > 0; cellsToAdd--) {
      const onward = net
        .neighborsOf(route.at(-1)!)
        .filter(cell => isTarget.has(cell) && !route.includes(cell));
      if (onward.length === 0) break;
      route.push(pickOne(random, onward)!);
    }
    routes.push(route);
  }
  return routes;
}
