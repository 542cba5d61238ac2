/*
 * Builds the final mesh in two stages. A dense, jittered grid is meshed first so that land can
 * grow on cells of similar size; then most sites far from land are dropped, the remaining ones
 * there are evened out, and the mesh is built again. Features are carried from the first mesh to
 * the second by position in the list of kept sites, so that order must not change between the
 * steps.
 */
import { mulberry32 } from '../../src/base/random';
import type { MapPosition } from '../../src/world/cells/WorldCell';
import { LandGrower, OCEAN_FEATURE } from './growLand';
import { buildCleanMesh, buildMesh, getCentroid, type MeshCell } from './Mesh';
import type { LandMesh } from './relief';

/** The distance between neighbouring land sites: about a month's travel for a beginner. */
const SPACING = 158;
const ROW_HEIGHT = SPACING * 0.93;
/**
 * The full range of the shift: a site moves at most half of it, about 49, along each axis.
 */
const JITTER = SPACING * 0.62;
/** How many rings of small cells follow the coast; the open sea has larger ones. */
const COASTAL_RINGS = 2;
const DEEP_SEA_STRIDE = 3;
const SEA_ROUNDS = 6;

const toTenth = (value: number) => Math.round(value * 10) / 10;

/**
 * The grid position is kept with the site because the thinning selects by row and column.
 */
interface Place {
  readonly site: MapPosition;
  readonly row: number;
  readonly column: number;
}

function scatterPlaces(width: number, height: number, random: () => number): Place[] {
  const places: Place[] = [];
  // Keeps sites at least 20 inside the border despite the jitter.
  const within = (value: number, size: number) => toTenth(Math.min(size - 20, Math.max(20, value)));
  for (let row = 0; (row + 0.5) * ROW_HEIGHT < height; row++) {
    for (let column = 0; (column + 0.25) * SPACING < width; column++) {
      // Odd rows are shifted by half a spacing, like bricks.
      const x = (column + (row % 2 ? 0.25 : 0.75)) * SPACING + (random() - 0.5) * JITTER;
      const y = (row + 0.5) * ROW_HEIGHT + (random() - 0.5) * JITTER;
      places.push({ site: [within(x, width), within(y, height)], row, column });
    }
  }
  return places;
}

/**
 * Breadth-first search from all start cells at once. The queue grows while it is being read, and
 * cells that no start can reach stay at infinity.
 */
function measureSteps(cells: readonly MeshCell[], isStart: (index: number) => boolean): number[] {
  const steps = cells.map((_, index) => (isStart(index) ? 0 : Number.POSITIVE_INFINITY));
  const queue = cells.flatMap((_, index) => (isStart(index) ? [index] : []));
  for (const index of queue) {
    for (const next of cells[index]!.neighbors) {
      if (steps[next]! <= steps[index]! + 1) continue;
      steps[next] = steps[index]! + 1;
      queue.push(next);
    }
  }
  return steps;
}

/** Lloyd relaxation of the open sea's sites, which evens out their cells. */
function relaxDeepSea(sites: MapPosition[], isDeep: readonly boolean[], width: number, height: number): void {
  for (let round = 0; round < SEA_ROUNDS; round++) {
    // The mesh of a round is complete before its sites are overwritten, so every centroid comes
    // from the same state.
    buildMesh(sites, width, height).forEach(({ polygon }, index) => {
      // Sites near the coast stay put, which preserves the shapes that the land has grown.
      if (!isDeep[index]) return;
      const [x, y] = getCentroid(polygon);
      sites[index] = [toTenth(x), toTenth(y)];
    });
  }
}

/** Lays the coasts over a uniform mesh, then thins the mesh in the open sea. */
export function layMesh(width: number, height: number, seed: number): LandMesh {
  const random = mulberry32(seed);
  const places = scatterPlaces(width, height, random);
  const net = buildMesh(
    places.map(({ site }) => site),
    width,
    height,
  );
  const grower = new LandGrower(net, width, height);
  grower.growAll(seed);
  const fromLand = measureSteps(net, index => grower.isLand(index));
  const kept = places.flatMap(({ row, column }, index) => {
    // Of the open sea's grid, one site in nine survives: every third column of every third row.
    const isNode = row % DEEP_SEA_STRIDE === 1 && column % DEEP_SEA_STRIDE === 1;
    return fromLand[index]! <= COASTAL_RINGS || isNode ? [index] : [];
  });
  const features = kept.map(index => grower.features[index]!);
  const sites = kept.map(index => places[index]!.site);
  relaxDeepSea(
    sites,
    kept.map(index => fromLand[index]! > COASTAL_RINGS),
    width,
    height,
  );
  const cells = buildCleanMesh(sites, width, height, random);
  const isWater = (index: number) => features[index] === OCEAN_FEATURE;
  // Steps are measured again because thinning has changed who neighbours whom. A land cell at the
  // water has distance 1.
  const fromWater = measureSteps(cells, isWater);
  const fromShore = measureSteps(cells, index => !isWater(index));
  return {
    cells,
    features,
    coastDistances: cells.map((_, index) => (isWater(index) ? fromShore[index]! : fromWater[index]!)),
  };
}
