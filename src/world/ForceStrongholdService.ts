import { groupBy } from '../core/groupBy';
import { CellNet } from './CellNet';
import { getCellCenter, getSquaredDistance } from './cellGeometry';
import { type ForceDefinition, type ForceType, listForces } from './ForceCatalog';
import { ForceTerritoryService } from './ForceTerritoryService';
import type { WorldCell } from './WorldCell';

export type ForceStrongholdKind = 'sect_branch' | 'dynasty_city' | 'family_branch';

/** A branch, city or side line of a force. The list is made anew whenever the cells load. */
export interface ForceSecondaryStronghold {
  readonly id: string;
  readonly forceId: string;
  readonly cellId: string;
  readonly kind: ForceStrongholdKind;
  /** 1, 2, ... within the force. */
  readonly order: number;
  /** Steps through the force's own land, or the distance as the crow flies when land of others lies between. */
  readonly distanceFromHeadquarters: number;
}

export interface StrongholdOptions {
  /** How much a force likes a place; decides between places that cover its land equally well. */
  readonly suitabilityScore?: (cell: WorldCell, force: ForceDefinition) => number;
  /** All of the catalog when left out. */
  readonly forces?: readonly ForceDefinition[];
}

const KINDS: Readonly<Partial<Record<ForceType, ForceStrongholdKind>>> = {
  sect: 'sect_branch',
  dynasty: 'dynasty_city',
  family: 'family_branch',
};

const KIND_NAMES: Readonly<Record<ForceStrongholdKind, string>> = {
  sect_branch: '分舵',
  dynasty_city: '城池',
  family_branch: '支脉',
};

/** A cell is looked after when a stronghold is this near. */
const COVERED_REACH = 2;
/** So many typical steps as the crow flies count as `COVERED_REACH` steps on foot. */
const COVERED_DISTANCE = 2.5;

const HEADQUARTERS_SPACING = { steps: 5, distance: 4.5 };
const STRONGHOLD_SPACING = { steps: 4, distance: 3.75 };

function getMedian(values: readonly number[]): number | null {
  if (values.length === 0) return null;
  const sorted = [...values].sort((a, b) => a - b);
  const middle = sorted.length / 2;
  return (sorted[Math.ceil(middle) - 1]! + sorted[Math.floor(middle)]!) / 2;
}

/** The usual distance between neighbouring cells of a force. */
function measureTypicalStep(net: CellNet, territory: ReadonlySet<WorldCell>): number {
  const distances: number[] = [];
  for (const cell of territory) {
    for (const neighbor of net.neighborsOf(cell)) {
      if (neighbor.index <= cell.index || !territory.has(neighbor)) continue;
      const distance = Math.sqrt(getSquaredDistance(getCellCenter(cell), getCellCenter(neighbor)));
      if (distance > 0 && distance < Number.POSITIVE_INFINITY) distances.push(distance);
    }
  }
  return getMedian(distances) ?? 1;
}

/** How many steps each place lies from the start; all can be reached. */
function countSteps(ways: readonly (readonly number[])[], start: number): Uint16Array {
  const steps = new Uint16Array(ways.length);
  const queue = [start];
  for (const position of queue) {
    for (const next of ways[position]!) {
      if (next === start || steps[next] !== 0) continue;
      steps[next] = steps[position]! + 1;
      queue.push(next);
    }
  }
  return steps;
}

/** What a place would do for the land around it. The first difference decides; a lower value is better. */
type Merits = readonly number[];

function isBetter(merits: Merits, than: Merits): boolean {
  for (let i = 0; i < merits.length; i++) {
    if (merits[i] !== than[i]) return merits[i]! < than[i]!;
  }
  return false;
}

/** One connected piece of a force's land and the strongholds in it; cells are known by their position here. */
class TerritoryPiece {
  /** Steps from cell to cell through the piece, and distances in typical steps: one row for each cell. */
  private readonly steps: Uint16Array[];
  private readonly distances: Float64Array[];
  /** How far the nearest stronghold is. */
  private readonly coverage: Float64Array;
  private readonly anchors: { readonly position: number; readonly isHeadquarters: boolean }[] = [];

  constructor(
    private readonly cells: readonly WorldCell[],
    net: CellNet,
    typicalStep: number,
    private readonly getTaste: (cell: WorldCell) => number,
    private readonly countOwnNeighbors: (cell: WorldCell) => number,
  ) {
    const positions = new Map(cells.map((cell, position) => [cell, position]));
    const ways = cells.map(cell => net.neighborsOf(cell).flatMap(next => positions.get(next) ?? []));
    const centers = cells.map(getCellCenter);
    this.steps = cells.map((_, position) => countSteps(ways, position));
    this.distances = centers.map(from => {
      const row = new Float64Array(centers.length);
      for (let i = 0; i < row.length; i++) {
        row[i] = Math.sqrt(getSquaredDistance(from, centers[i]!)) / typicalStep;
      }
      return row;
    });
    this.coverage = new Float64Array(cells.length).fill(Number.POSITIVE_INFINITY);
  }

  /** The cells of all strongholds that the piece needs, besides a headquarters that stands in it. */
  placeStrongholds(headquarters: WorldCell): WorldCell[] {
    const seat = this.cells.indexOf(headquarters);
    if (seat >= 0) this.build(seat, true);
    const built: WorldCell[] = [];
    for (;;) {
      const best = this.findBestPlace();
      if (best === null) return built;
      this.build(best, false);
      built.push(this.cells[best]!);
    }
  }

  private build(position: number, isHeadquarters: boolean): void {
    this.anchors.push({ position, isHeadquarters });
    for (let i = 0; i < this.cells.length; i++) {
      this.coverage[i] = Math.min(this.coverage[i]!, this.getReach(position, i));
    }
  }

  private getReach(from: number, to: number): number {
    const flown = (this.distances[from]![to]! / COVERED_DISTANCE) * COVERED_REACH;
    return Math.max(this.steps[from]![to]!, flown);
  }

  private isAllowed(position: number): boolean {
    if (this.anchors.length === 0) return true;
    if (this.coverage[position]! <= COVERED_REACH) return false;
    return this.anchors.every(anchor => {
      const spacing = anchor.isHeadquarters ? HEADQUARTERS_SPACING : STRONGHOLD_SPACING;
      return (
        this.steps[anchor.position]![position]! >= spacing.steps &&
        this.distances[anchor.position]![position]! >= spacing.distance
      );
    });
  }

  private findBestPlace(): number | null {
    let best: number | null = null;
    let bestMerits: Merits = [];
    for (let position = 0; position < this.cells.length; position++) {
      if (!this.isAllowed(position)) continue;
      const merits = this.weigh(position);
      // What the land gains is mostly decided before taste is asked, which is dear.
      if (best !== null && isBetter(bestMerits, merits)) continue;
      if (best !== null && !isBetter(merits, bestMerits) && !this.isPreferred(position, best)) continue;
      best = position;
      bestMerits = merits;
    }
    const gained = -(bestMerits[2] ?? 0);
    return gained > 0 ? best : null;
  }

  private weigh(position: number): Merits {
    let worst = 0;
    let uncovered = 0;
    let gained = 0;
    let total = 0;
    for (let i = 0; i < this.cells.length; i++) {
      const before = this.coverage[i]!;
      const after = Math.min(before, this.getReach(position, i));
      worst = Math.max(worst, after);
      total += after;
      if (after > COVERED_REACH) uncovered++;
      else if (before > COVERED_REACH) gained++;
    }
    return [worst, uncovered, -gained, total, -this.countOwnNeighbors(this.cells[position]!)];
  }

  private isPreferred(position: number, than: number): boolean {
    const cell = this.cells[position]!;
    const other = this.cells[than]!;
    const difference = this.getTaste(cell) - this.getTaste(other);
    return difference === 0 ? cell.index < other.index : difference > 0;
  }
}

export class ForceStrongholdService {
  private static strongholds: readonly ForceSecondaryStronghold[] = Object.freeze([]);

  /** Places the strongholds of the forces over the land they own now. */
  static rebuildForceSecondaryStrongholds(
    cells: readonly WorldCell[],
    options: StrongholdOptions = {},
  ): readonly ForceSecondaryStronghold[] {
    const net = CellNet.of(cells);
    const territories = groupBy(
      cells.filter(({ isWater }) => !isWater),
      ({ owner }) => owner,
    );
    const cellsById = new Map(cells.map(cell => [cell.id, cell]));
    ForceStrongholdService.strongholds = Object.freeze(
      (options.forces ?? listForces()).flatMap(force => {
        const kind = KINDS[force.type];
        const location = ForceTerritoryService.getForceHeadquartersLocation(force.id);
        const headquarters = location && cellsById.get(location.cellId);
        const territory = territories.get(force.id);
        if (!kind || !headquarters || !territory) return [];
        return ForceStrongholdService.placeStrongholds(net, force, kind, headquarters, territory, options);
      }),
    );
    return ForceStrongholdService.strongholds;
  }

  static listForceSecondaryStrongholds(): readonly ForceSecondaryStronghold[] {
    return ForceStrongholdService.strongholds;
  }

  static getForceSecondaryStrongholds(forceId: string): ForceSecondaryStronghold[] {
    return ForceStrongholdService.strongholds.filter(stronghold => stronghold.forceId === forceId);
  }

  static getForceSecondaryStrongholdById(id: string): ForceSecondaryStronghold | null {
    return ForceStrongholdService.strongholds.find(stronghold => stronghold.id === id) ?? null;
  }

  static removeForceSecondaryStrongholds(forceId: string): void {
    const { strongholds } = ForceStrongholdService;
    const left = strongholds.filter(stronghold => stronghold.forceId !== forceId);
    if (left.length < strongholds.length) ForceStrongholdService.strongholds = Object.freeze(left);
  }

  static getForceSecondaryStrongholdKindName(kind: string): string {
    return KIND_NAMES[kind as ForceStrongholdKind] ?? '据点';
  }

  private static placeStrongholds(
    net: CellNet,
    force: ForceDefinition,
    kind: ForceStrongholdKind,
    headquarters: WorldCell,
    land: readonly WorldCell[],
    { suitabilityScore = () => 0 }: StrongholdOptions,
  ): ForceSecondaryStronghold[] {
    const territory = new Set([...land].sort((a, b) => a.index - b.index));
    const typicalStep = measureTypicalStep(net, territory);
    const stepsFromSeat = net.walkFrom([headquarters], cell => territory.has(cell));
    const countOwnNeighbors = (cell: WorldCell) =>
      net.neighborsOf(cell).filter(neighbor => territory.has(neighbor)).length;
    const getTaste = (cell: WorldCell) => suitabilityScore(cell, force);

    const holdsSeat = (piece: readonly WorldCell[]) => (piece.includes(headquarters) ? 0 : 1);
    return net
      .splitIntoGroups(territory)
      .sort((a, b) => holdsSeat(a) - holdsSeat(b))
      .flatMap(cells =>
        new TerritoryPiece(cells, net, typicalStep, getTaste, countOwnNeighbors).placeStrongholds(
          headquarters,
        ),
      )
      .map((cell, position) => {
        const distance = getSquaredDistance(getCellCenter(cell), getCellCenter(headquarters));
        return Object.freeze({
          id: `${force.id}:${kind}:${position + 1}`,
          forceId: force.id,
          cellId: cell.id,
          kind,
          order: position + 1,
          distanceFromHeadquarters: stepsFromSeat.get(cell) ?? Math.round(Math.sqrt(distance) / typicalStep),
        });
      });
  }
}
