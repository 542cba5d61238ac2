/*
 * Shares out the free land of each landmass among the forces and remembers where each force has
 * its headquarters and the middle of its land. Forces claim one after another, and ownership is
 * written straight into the cells, so a claim is at once closed to those that follow. Small
 * leftovers are absorbed once all have settled, and the centers are measured last so that they
 * include that land. The lookups answer from the latest assignment and don't follow later changes
 * of owner.
 */
import type { MapPoint } from '../../base/MapPoint';
import { CellNet } from '../cells/CellNet';
import { getCellCenter, getMeanPosition, getSquaredDistance } from '../cells/cellGeometry';
import { LANDMASS_FEATURES } from '../cells/LandmassRules';
import { type MapPosition, NO_OWNER, PLAYER_OWNER, type WorldCell } from '../cells/WorldCell';
import { type ForceDefinition, isRoadside, listForces } from './ForceCatalog';

export interface ForceHeadquartersLocation {
  readonly cellId: string;
  readonly x: number;
  readonly y: number;
}

/**
 * An upper limit; absorbing stops earlier, after the first pass that changes nothing.
 */
const POCKET_PASSES = 12;
const MAXIMUM_POCKET_CELLS = 7;
/** Smaller landmasses keep their free land, however little it is. */
const POCKET_LANDMASS_CELLS = 100;

const isFreeLand = (cell: WorldCell) => !cell.isWater && cell.owner === NO_OWNER;

/**
 * Cells without a center count as lying at the origin, so distances can still be computed for
 * them.
 */
const getPosition = (cell: WorldCell): MapPosition => getCellCenter(cell) ?? [0, 0];

/** Returns the cell with the lowest value, the first on a tie. */
function findLeast(cells: Iterable<WorldCell>, measure: (cell: WorldCell) => number): WorldCell | null {
  let least: WorldCell | null = null;
  let leastValue = Number.POSITIVE_INFINITY;
  for (const cell of cells) {
    const value = measure(cell);
    // The strict comparison keeps the first cell on a tie. It also means that a cell measured as
    // infinite or NaN is never chosen.
    if (value < leastValue) [least, leastValue] = [cell, value];
  }
  return least;
}

/** Forces with a fixed anchor cell come first, then the stronger before the weaker. */
function orderForces(forces: readonly ForceDefinition[]): ForceDefinition[] {
  // The first group is picked by type, not by whether `anchorCellId` is set, and keeps its given
  // order. `filter` makes new arrays, so sorting leaves the caller's list untouched. Among equal
  // levels, the force that wants more cells goes first.
  return [
    ...forces.filter(({ type }) => isRoadside(type)),
    ...forces
      .filter(({ type }) => !isRoadside(type))
      .sort((a, b) => b.level - a.level || b.cellCount - a.cellCount),
  ];
}

/** Claims land for one force, outward from its anchor. */
class Settlement {
  /**
   * In order of claiming. Cells are only appended, which `measuredCells` relies on.
   */
  readonly cells: WorldCell[] = [];
  /** The distance from each free cell to the force's nearest cell, over the first `measuredCells` claimed cells. */
  private readonly distances = new Map<WorldCell, number>();
  private measuredCells = 0;

  constructor(
    private readonly net: CellNet,
    private readonly force: ForceDefinition,
    private readonly free: readonly WorldCell[],
  ) {}

  private get isComplete(): boolean {
    return this.cells.length >= this.force.cellCount;
  }

  settle(anchor: WorldCell): void {
    // Each round fills the connected land around one start. If that runs out before the force has
    // its cells, the next round starts at the nearest free cell, which may lie across water or
    // foreign land. It ends when the count is reached or no free cell is left.
    for (let next: WorldCell | null = anchor; next; next = this.isComplete ? null : this.findNearestFree()) {
      this.spreadFrom(next);
    }
  }

  private claim(cell: WorldCell): void {
    cell.owner = this.force.id;
    this.cells.push(cell);
  }

  private spreadFrom(start: WorldCell): void {
    // Claimed before any check of the count, so a force that settles gets at least its anchor.
    this.claim(start);
    const examined = new Set([start]);
    const queue = [...this.net.neighborsOf(start)];
    // Breadth-first, so the land grows evenly around the start. The count is checked before each
    // cell, which stops the claim exactly at `cellCount`.
    for (let i = 0; i < queue.length && !this.isComplete; i++) {
      const cell = queue[i]!;
      if (examined.has(cell)) continue;
      examined.add(cell);
      // Cells that aren't claimed don't pass on their neighbours, so water, owned land and other
      // landmasses act as walls.
      if (!isFreeLand(cell) || cell.feature !== start.feature) continue;
      this.claim(cell);
      queue.push(...this.net.neighborsOf(cell));
    }
  }

  private findNearestFree(): WorldCell | null {
    // Only cells claimed since the last call need measuring, as older ones are already in the
    // cached minimum. With 3 cells measured and 1 claimed since, each free cell is compared with
    // that one alone.
    const added = this.cells.slice(this.measuredCells).map(getPosition);
    this.measuredCells = this.cells.length;
    return findLeast(this.free.filter(isFreeLand), cell => {
      const position = getPosition(cell);
      let distance = this.distances.get(cell) ?? Number.POSITIVE_INFINITY;
      // Squared distances suffice, since only their order matters.
      for (const own of added) distance = Math.min(distance, getSquaredDistance(position, own));
      this.distances.set(cell, distance);
      return distance;
    });
  }
}

/** Assigns territories from the catalog whenever the cells load. Headquarters keep the position assigned then. */
export class ForceTerritoryService {
  private static headquarters: ReadonlyMap<string, ForceHeadquartersLocation> = new Map();
  private static centers: ReadonlyMap<string, MapPoint> = new Map();

  /** Assigns owners to unowned cells only. */
  static assignForceTerritories(
    cells: readonly WorldCell[],
    forces: readonly ForceDefinition[] = listForces(),
  ): void {
    const headquarters = new Map<string, ForceHeadquartersLocation>();
    const net = CellNet.of(cells);
    // A copy, because the lists are narrowed below while `absorbPockets` still needs the full size
    // of each landmass from the net.
    const freeLand = new Map(net.landByFeature);
    for (const force of orderForces(forces)) {
      const feature = LANDMASS_FEATURES[force.landmass];
      const free = (freeLand.get(feature) ?? []).filter(isFreeLand);
      freeLand.set(feature, free);
      // A force that finds no free land gets neither cells nor a headquarters.
      if (free.length === 0) continue;
      const anchor = ForceTerritoryService.chooseAnchor(force, free);
      const center = getCellCenter(anchor);
      if (center) headquarters.set(force.id, { cellId: anchor.id, x: center[0], y: center[1] });
      new Settlement(net, force, free).settle(anchor);
    }
    // With no forces the call only clears the stored results and leaves the owners alone.
    if (forces.length > 0) ForceTerritoryService.absorbPockets(net);
    ForceTerritoryService.headquarters = headquarters;
    ForceTerritoryService.centers = ForceTerritoryService.measureCenters(cells, forces);
  }

  static getForceHeadquartersLocation(forceId: string): ForceHeadquartersLocation | null {
    return ForceTerritoryService.headquarters.get(forceId) ?? null;
  }

  static getForceTerritoryCenter(forceId: string): MapPoint | null {
    return ForceTerritoryService.centers.get(forceId) ?? null;
  }

  private static chooseAnchor({ anchorCellId }: ForceDefinition, free: readonly WorldCell[]): WorldCell {
    // An anchor that is already taken isn't among the free cells, so the force falls back to the
    // cell nearest the middle of the free land.
    const wanted = anchorCellId && free.find(({ id }) => id === anchorCellId);
    if (wanted) return wanted;
    const middle = getMeanPosition(free.map(getPosition));
    return findLeast(free, cell => getSquaredDistance(getPosition(cell), middle))!;
  }

  /** Gives small pockets of free land to the force that borders them most. */
  private static absorbPockets(net: CellNet): void {
    // Counts all land of the landmass, owned or not, so the answer doesn't change as forces claim
    // cells.
    const canLoseLand = ({ feature = -1 }: WorldCell) =>
      net.landByFeature.get(feature)!.length >= POCKET_LANDMASS_CELLS;
    for (let pass = 0; pass < POCKET_PASSES; pass++) {
      let hasChanged = false;
      for (const pocket of net.splitIntoGroups(net.cells.filter(isFreeLand))) {
        if (pocket.length > MAXIMUM_POCKET_CELLS || !pocket.every(canLoseLand)) continue;
        const owner = ForceTerritoryService.findMainNeighbor(net, pocket);
        // A pocket bordered only by water or the player's land stays free.
        if (!owner) continue;
        for (const cell of pocket) cell.owner = owner;
        hasChanged = true;
      }
      if (!hasChanged) return;
    }
  }

  private static findMainNeighbor(net: CellNet, pocket: readonly WorldCell[]): string | null {
    const borders = new Map<string, number>();
    for (const cell of pocket) {
      for (const { isWater, owner } of net.neighborsOf(cell)) {
        if (isWater || owner === NO_OWNER || owner === PLAYER_OWNER) continue;
        // Counts contacts, not cells: a foreign cell that touches two pocket cells adds 2.
        borders.set(owner, (borders.get(owner) ?? 0) + 1);
      }
    }
    let main: string | null = null;
    // On a tie, the force met first keeps the pocket.
    for (const [owner, length] of borders) if (!main || length > borders.get(main)!) main = owner;
    return main;
  }

  private static measureCenters(
    cells: readonly WorldCell[],
    forces: readonly ForceDefinition[],
  ): Map<string, MapPoint> {
    const positions = new Map<string, MapPosition[]>(forces.map(({ id }) => [id, []]));
    for (const cell of cells) {
      const center = getCellCenter(cell);
      // Owners that aren't in `forces` have no list here and are passed over.
      if (center) positions.get(cell.owner)?.push(center);
    }
    const centers = new Map<string, MapPoint>();
    for (const [forceId, own] of positions) {
      if (own.length === 0) continue;
      const [x, y] = getMeanPosition(own);
      centers.set(forceId, { x, y });
    }
    return centers;
  }
}
