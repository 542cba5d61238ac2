/*
 * Decides which mesh cells are land by giving each one a feature number. Every landmass first gets
 * a score for all cells, made from its plan and seeded noise, and then spreads from its best cell
 * until it has exactly the requested number of cells. Finished land is recorded in the shared
 * features array, which the next landmass reads to keep its distance. The planned landmasses
 * therefore claim their room before the islets do.
 */
import { createNoise, fbm } from '../../art/ink/noise';
import { LANDMASS_FEATURES } from '../../src/world/cells/LandmassRules';
import type { MapPosition } from '../../src/world/cells/WorldCell';
import { LANDMASS_CELL_COUNTS } from '../../src/world/forces/ForceCatalog';
import { ISLETS, LAND_PLANS, type LandPlan } from './landPlans';
import type { MeshCell } from './Mesh';
import { getDepth } from './strokes';

export const OCEAN_FEATURE = 1;
/** Islet ids start above those of the named landmasses. */
const FIRST_ISLET_FEATURE = 31;
/** Landmasses are two water cells apart; one is enough around an islet. */
const LANDMASS_GAP = 2;
const ISLET_GAP = 1;
/**
 * Land stays this far from the border, so the outermost cells remain sea. The search for lakes
 * relies on this.
 */
const MAP_MARGIN = 330;
/** The bonus for each neighbouring land cell, which keeps the coast from fraying. */
const COHESION = 35;

/**
 * Scores a map position; higher values join the land earlier.
 */
type FieldAt = (place: MapPosition) => number;

/** A plan's shape, with two octaves of noise added for headlands and coves. */
function createShape(plan: LandPlan, seed: number): FieldAt {
  // The two warp fields shift the position before the plan is measured, which bends the outline.
  // Names and seed are part of the noise keys, so each plan gets its own coast.
  const warpX = createNoise(`warp-x ${plan.name} ${seed}`);
  const warpY = createNoise(`warp-y ${plan.name} ${seed}`);
  const coast = createNoise(`coast ${plan.name} ${seed}`);
  // Small islands get finer noise.
  const scale = LANDMASS_CELL_COUNTS[plan.name] > 100 ? 1 : 0.45;
  return ([x, y]) => {
    const size = 1300 * scale;
    const place: MapPosition = [
      x + 470.4 * scale * fbm(warpX, x / size, y / size, 3),
      y + 470.4 * scale * fbm(warpY, x / size, y / size, 3),
    ];
    const inland = getDepth(plan.land, place);
    // Without bays this is minus infinity, which turns into plus infinity below and leaves the
    // minimum to the inland depth.
    const bay = plan.bays.length > 0 ? getDepth(plan.bays, place) : Number.NEGATIVE_INFINITY;
    const waves = 694.4 * scale * fbm(coast, x / (760 * scale), y / (760 * scale), 4);
    // A place 300 deep in the land but 100 deep in a bay scores min(300, -120) = -120 before the
    // waves are added.
    return Math.min(inland, -1.2 * bay) + waves;
  };
}

export class LandGrower {
  readonly features: number[];

  constructor(
    private readonly mesh: readonly MeshCell[],
    private readonly width: number,
    private readonly height: number,
  ) {
    this.features = mesh.map(() => OCEAN_FEATURE);
  }

  isLand(index: number): boolean {
    return this.features[index] !== OCEAN_FEATURE;
  }

  growAll(seed: number): void {
    for (const plan of LAND_PLANS) {
      const shape = createShape(plan, seed);
      const values = this.mesh.map(({ site }) => shape(site));
      this.grow(LANDMASS_FEATURES[plan.name], LANDMASS_CELL_COUNTS[plan.name], values, LANDMASS_GAP);
    }
    // An islet's score drops by one for each map unit from its centre, and the grain roughens the
    // otherwise round outline.
    ISLETS.forEach(([x, y, count], i) => {
      const grain = createNoise(`islet ${i} ${seed}`);
      const values = this.mesh.map(
        ({ site: [sx, sy] }) => 120 * grain(sx / 160, sy / 160) - Math.hypot(sx - x, sy - y),
      );
      this.grow(FIRST_ISLET_FEATURE + i, count, values, ISLET_GAP);
    });
  }

  /** Grows a connected landmass without lakes from the highest-scoring cells. */
  private grow(feature: number, count: number, values: readonly number[], gap: number): void {
    const allowed = this.findRoom(gap);
    const start = this.findBest(values, index => allowed[index]!);
    // The land under construction lives in this set and reaches features only at the end, so
    // findRoom and isLand see finished landmasses only.
    const land = new Set([start]);
    const shore = new Set(this.mesh[start]!.neighbors);
    const add = (index: number) => {
      land.add(index);
      shore.delete(index);
      for (const next of this.mesh[index]!.neighbors) if (!land.has(next)) shore.add(next);
    };
    // A cell worth -100 with three land neighbours reaches 5 and beats one worth -40 with a single
    // neighbour, which reaches -5.
    const getWorth = (index: number) =>
      values[index]! + COHESION * this.mesh[index]!.neighbors.filter(next => land.has(next)).length;
    // Filling lakes can push the land past its count, and trimming may change the shore again, so
    // the loop repeats until the count is exact and no lake is left.
    for (;;) {
      while (land.size < count) {
        let best = -1;
        let bestWorth = Number.NEGATIVE_INFINITY;
        for (const index of shore) {
          // The shore may hold cells that are too close to other land or the border. Minus
          // infinity never beats the initial best, so they are not picked.
          const worth = allowed[index] ? getWorth(index) : Number.NEGATIVE_INFINITY;
          if (worth > bestWorth) [best, bestWorth] = [index, worth];
        }
        if (best < 0) throw new Error(`No room for landmass ${feature}`);
        add(best);
      }
      const lakes = this.findLakes(land);
      for (const index of lakes) add(index);
      if (land.size === count && lakes.length === 0) break;
      this.trim(land, count, values);
      // The trimming edits the land without updating the shore, which is therefore rebuilt.
      shore.clear();
      for (const index of land) {
        for (const next of this.mesh[index]!.neighbors) if (!land.has(next)) shore.add(next);
      }
    }
    for (const index of land) this.features[index] = feature;
  }

  /**
   * Returns -1 if no cell passes the test; ties go to the lowest index.
   */
  private findBest(values: readonly number[], test: (index: number) => boolean): number {
    let best = -1;
    values.forEach((value, index) => {
      if (test(index) && (best < 0 || value > values[best]!)) best = index;
    });
    return best;
  }

  /** For each cell, whether it is far enough from other land and from the map's border. */
  private findRoom(gap: number): boolean[] {
    let taken = new Set(this.mesh.flatMap((_, index) => (this.isLand(index) ? [index] : [])));
    // Each step adds one ring of neighbours. With a gap of 2, cells one or two steps from land are
    // taken, which leaves two water cells between coasts.
    for (let step = 0; step < gap; step++) {
      taken = new Set([...taken].flatMap(index => [index, ...this.mesh[index]!.neighbors]));
    }
    const isInside = ([x, y]: MapPosition) =>
      x > MAP_MARGIN && y > MAP_MARGIN && x < this.width - MAP_MARGIN && y < this.height - MAP_MARGIN;
    return this.mesh.map(({ site }, index) => isInside(site) && !taken.has(index));
  }

  /** Water cells that the land has cut off from the sea. */
  private findLakes(land: ReadonlySet<number>): number[] {
    const isWet = (index: number) => !land.has(index) && !this.isLand(index);
    // The flood starts at the first water cell. In the row order of layMesh that is a corner cell,
    // which the map margin keeps in the open sea.
    const sea = new Set([this.mesh.findIndex((_, index) => isWet(index))]);
    // A set's iterator also visits members added during the loop, so this spreads until the whole
    // sea is found.
    for (const index of sea) {
      for (const next of this.mesh[index]!.neighbors) if (isWet(next)) sea.add(next);
    }
    return this.mesh.flatMap((_, index) => (isWet(index) && !sea.has(index) ? [index] : []));
  }

  /** Removes the lowest-scoring coastal cells, but none that would split the landmass. */
  private trim(land: Set<number>, count: number, values: readonly number[]): void {
    while (land.size > count) {
      // The coast is listed anew for each removal, since taking a cell away exposes others and can
      // turn a neighbour into a bridge.
      const coast = [...land]
        .filter(index => this.mesh[index]!.neighbors.some(next => !land.has(next)))
        .sort((a, b) => values[a]! - values[b]!);
      const loose = coast.find(index => !this.isBridge(index, land));
      if (loose === undefined) throw new Error('Nothing can be trimmed');
      land.delete(loose);
    }
  }

  /**
   * Counts the switches between land and water around the cell, which requires its neighbours to
   * be listed in ring order. Land, land, water, land, water, water has four switches, hence two
   * separate runs of land that this cell joins. The test is local: it also spares a cell whose two
   * sides meet elsewhere.
   */
  private isBridge(index: number, land: ReadonlySet<number>): boolean {
    const ring = this.mesh[index]!.neighbors;
    const changes = ring.filter((next, i) => land.has(next) !== land.has(ring.at(i - 1)!)).length;
    return changes > 2;
  }
}
