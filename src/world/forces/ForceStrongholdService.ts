import { groupBy } from '../../base/groupBy';
import { CellNet } from '../cells/CellNet';
import { getCellCenter, getSquaredDistance } from '../cells/cellGeometry';
import type { MapPosition, WorldCell } from '../cells/WorldCell';
import { type ForceDefinition, type ForceType, listForces } from './ForceCatalog';
import { ForceTerritoryService } from './ForceTerritoryService';

export type ForceStrongholdKind = 'sect_branch' | 'dynasty_city' | 'family_branch';

/** A branch, city or cadet family of a force. The list is rebuilt whenever the cells load. */
export interface ForceSecondaryStronghold {
  readonly id: string;
  readonly forceId: string;
  readonly cellId: string;
  readonly kind: ForceStrongholdKind;
  /** 1, 2, ... within the force. */
  readonly order: number;
  /** Steps through the force's own land, or the straight-line distance if foreign land lies between. */
  readonly distanceFromHeadquarters: number;
}

export interface StrongholdOptions {
  /** How well a cell suits a force. Breaks ties between cells with equal coverage. */
  readonly suitabilityScore?: (cell: WorldCell, force: ForceDefinition) => number;
  /** Defaults to all forces in the catalog. */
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

/** A cell is covered when a stronghold is within this many steps. */
const COVERED_REACH = 2;
/** The straight-line distance, in typical steps, that counts as `COVERED_REACH` steps on foot. */
const COVERED_DISTANCE = 2.5;

const HEADQUARTERS_SPACING = { steps: 5, distance: 4.5 };
const STRONGHOLD_SPACING = { steps: 4, distance: 3.75 };

function getMedian(values: readonly number[]): number | null {
  if (values.length === 0) return null;
  const sorted = Float64Array.from(values).sort();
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

/** Returns the entries with the lowest value. A single entry is returned without being measured. */
function keepLeast<Entry>(entries: readonly Entry[], measure: (entry: Entry) => number): readonly Entry[] {
  if (entries.length < 2) return entries;
  const values = entries.map(measure);
  const least = Math.min(...values);
  return entries.filter((_, i) => values[i] === least);
}

interface Anchor {
  readonly position: number;
  /** The walking distance to each cell of the piece. */
  readonly steps: Uint16Array;
  readonly isHeadquarters: boolean;
}

/** One connected piece of a force's land and its strongholds. Cells are identified by their index in the piece. */
class TerritoryPiece {
  private readonly centers: readonly (MapPosition | null)[];
  private readonly ways: readonly (readonly number[])[];
  /** A cache with one row for each candidate cell evaluated so far. */
  private readonly reaches: Float64Array[] = [];
  /** The distance from each cell to its nearest stronghold. */
  private readonly coverage: Float64Array;
  private readonly anchors: Anchor[] = [];

  constructor(
    private readonly cells: readonly WorldCell[],
    net: CellNet,
    private readonly typicalStep: number,
    private readonly getTaste: (cell: WorldCell) => number,
  ) {
    const positions = new Map(cells.map((cell, position) => [cell, position]));
    this.ways = cells.map(cell => net.neighborsOf(cell).flatMap(next => positions.get(next) ?? []));
    this.centers = cells.map(getCellCenter);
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
    this.anchors.push({ position, steps: this.countSteps(position), isHeadquarters });
    const reaches = this.getReaches(position);
    for (let i = 0; i < this.cells.length; i++) {
      this.coverage[i] = Math.min(this.coverage[i]!, reaches[i]!);
    }
  }

  /** The number of steps from the given cell to every cell of the piece, all of which are reachable. */
  private countSteps(from: number): Uint16Array {
    const steps = new Uint16Array(this.ways.length);
    const queue = [from];
    for (const position of queue) {
      const ways = this.ways[position]!;
      for (let i = 0; i < ways.length; i++) {
        const next = ways[i]!;
        if (next === from || steps[next] !== 0) continue;
        steps[next] = steps[position]! + 1;
        queue.push(next);
      }
    }
    return steps;
  }

  /** The straight-line distance, in typical steps. */
  private getDistance(from: number, to: number): number {
    return Math.sqrt(getSquaredDistance(this.centers[from]!, this.centers[to]!)) / this.typicalStep;
  }

  /** A stronghold covers the cells whose reach is at most `COVERED_REACH`. */
  private getReaches(from: number): Float64Array {
    return (this.reaches[from] ??= this.measureReaches(from));
  }

  private measureReaches(from: number): Float64Array {
    const steps = this.countSteps(from);
    const reaches = new Float64Array(steps.length);
    for (let to = 0; to < reaches.length; to++) {
      const flown = (this.getDistance(from, to) / COVERED_DISTANCE) * COVERED_REACH;
      reaches[to] = Math.max(steps[to]!, flown);
    }
    return reaches;
  }

  private isAllowed(position: number): boolean {
    if (this.anchors.length === 0) return true;
    if (this.coverage[position]! <= COVERED_REACH) return false;
    return this.anchors.every(anchor => {
      const spacing = anchor.isHeadquarters ? HEADQUARTERS_SPACING : STRONGHOLD_SPACING;
      return (
        anchor.steps[position]! >= spacing.steps &&
        this.getDistance(anchor.position, position) >= spacing.distance
      );
    });
  }

  /** Compares coverage first. It usually decides, which avoids the expensive suitability score. */
  private findBestPlace(): number | null {
    const allowed = [...this.cells.keys()].filter(position => this.isAllowed(position));
    let places = keepLeast(allowed, place => this.getWorstCoverage(place));
    places = keepLeast(places, place => -this.countGained(place));
    places = keepLeast(places, place => this.getTotalCoverage(place));
    places = keepLeast(places, place => -this.ways[place]!.length);
    places = keepLeast(places, place => -this.getTaste(this.cells[place]!));
    const [best] = keepLeast(places, place => this.cells[place]!.index);
    return best !== undefined && this.countGained(best) > 0 ? best : null;
  }

  private getWorstCoverage(place: number): number {
    const reaches = this.getReaches(place);
    let worst = 0;
    for (let i = 0; i < reaches.length; i++) {
      worst = Math.max(worst, Math.min(this.coverage[i]!, reaches[i]!));
    }
    return worst;
  }

  private getTotalCoverage(place: number): number {
    const reaches = this.getReaches(place);
    let total = 0;
    for (let i = 0; i < reaches.length; i++) total += Math.min(this.coverage[i]!, reaches[i]!);
    return total;
  }

  private countGained(place: number): number {
    const reaches = this.getReaches(place);
    let gained = 0;
    for (let i = 0; i < reaches.length; i++) {
      if (this.coverage[i]! > COVERED_REACH && reaches[i]! <= COVERED_REACH) gained++;
    }
    return gained;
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
    const territories = groupBy(net.land, ({ owner }) => owner);
    ForceStrongholdService.strongholds = Object.freeze(
      (options.forces ?? listForces()).flatMap(force => {
        const kind = KINDS[force.type];
        const location = ForceTerritoryService.getForceHeadquartersLocation(force.id);
        const headquarters = location && net.getById(location.cellId);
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
    const getTaste = (cell: WorldCell) => suitabilityScore(cell, force);

    const holdsSeat = (piece: readonly WorldCell[]) => (piece.includes(headquarters) ? 0 : 1);
    const places = net
      .splitIntoGroups(territory)
      .sort((a, b) => holdsSeat(a) - holdsSeat(b))
      .flatMap(cells => new TerritoryPiece(cells, net, typicalStep, getTaste).placeStrongholds(headquarters));
    if (places.length === 0) return [];
    const stepsFromSeat = net.walkFrom([headquarters], cell => territory.has(cell));
    return places.map((cell, position) => {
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
