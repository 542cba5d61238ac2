/*
 * Derives a terrain category for each cell from its height, biome, distance to water and place on
 * the map. Heights are smoothed and coast distances measured first, since both the desert search
 * and the classification read them. Each land cell then gets a category by itself, volcanoes
 * overwrite some of these, and a few smoothing passes let ordinary cells follow their neighbours.
 * A separate, rougher guess works from a single cell without any map.
 */
import { CellNet, groupLandByFeature } from './CellNet';
import { getCellCenter } from './cellGeometry';
import type { TerrainCategory } from './TerrainCategory';
import type { WorldCell } from './WorldCell';

/** Where a cell says nothing about its height. */
export const DEFAULT_HEIGHT = 20;

const FOREST_BIOMES = new Set([7, 8, 9]);
const SHORE_FOREST_BIOMES = new Set([5, 6]);
const GLACIER_BIOME = 11;
const WETLAND_BIOME = 12;

/**
 * These limits apply to the smoothed heights, not to the raw height of a cell.
 */
const MOUNTAIN_HEIGHT = 51;
const GLACIER_HEIGHT = 54;
const SNOW_LINE = 0.255;

/** The one box of the main continent, in shares of the map, where sand may lie. */
const DESERT_BOX = { west: 0.22, east: 0.5, north: 0.34, south: 0.68, maximumHeight: 49 };

/**
 * Both cell counts are inclusive. `west` is a share of the map's width that the island's mean x
 * must reach: 720 on a map 1000 wide.
 */
const VOLCANO_ISLAND = { minimumCells: 30, maximumCells: 150, west: 0.72 };
const VOLCANO_PEAK_HEIGHT = 44;
const VOLCANO_SLOPE_HEIGHT = 41;

const SMOOTHING_PASSES = 3;
/**
 * Only these categories are changed or counted by the smoothing, so mountains, deserts, volcanoes
 * and the like keep their outlines.
 */
const ORDINARY_CATEGORIES = new Set<TerrainCategory>(['plain', 'forest', 'wetland', 'hill', 'coast']);

interface Land {
  readonly net: CellNet;
  readonly mapWidth: number;
  readonly mapHeight: number;
  /** Steps to the nearest water. */
  readonly coastDistances: ReadonlyMap<WorldCell, number>;
  /** Of land only, averaged with the neighbours, so that a single peak makes no mountain range. */
  readonly heights: ReadonlyMap<WorldCell, number>;
}

function smoothHeights(net: CellNet): Map<WorldCell, number> {
  let heights = new Map<WorldCell, number>();
  for (const cell of net.cells) if (!cell.isWater) heights.set(cell, cell.height ?? DEFAULT_HEIGHT);
  for (let pass = 0; pass < 2; pass++) {
    const smoothed = new Map<WorldCell, number>();
    for (const [cell, height] of heights) {
      // The cell counts twice and each land neighbour once; water has no entry and is skipped. A
      // peak of 60 among four neighbours of 30 drops to (120 + 120) / 6 = 40 in the first pass.
      let sum = 2 * height;
      let count = 2;
      for (const neighbor of net.neighborsOf(cell)) {
        const value = heights.get(neighbor);
        if (value === undefined) continue;
        sum += value;
        count++;
      }
      smoothed.set(cell, sum / count);
    }
    // Replaced only after the whole pass, so that each average uses heights from the same stage,
    // whatever the order of the cells.
    heights = smoothed;
  }
  return heights;
}

/** The place of a cell in shares of the map; the middle when it isn't known. */
function getMapShare({ mapWidth, mapHeight }: Land, cell: WorldCell): { x: number; y: number } {
  const center = getCellCenter(cell);
  return {
    x: center && mapWidth > 0 ? center[0] / mapWidth : 0.5,
    y: center && mapHeight > 0 ? center[1] / mapHeight : 0.5,
  };
}

function findDesert(land: Land, features: ReadonlyMap<number, WorldCell[]>): Set<WorldCell> {
  let mainland: WorldCell[] = [];
  for (const group of features.values()) if (group.length > mainland.length) mainland = group;
  const candidates = mainland.filter(cell => {
    const { x, y } = getMapShare(land, cell);
    return (
      x >= DESERT_BOX.west &&
      x <= DESERT_BOX.east &&
      y >= DESERT_BOX.north &&
      y <= DESERT_BOX.south &&
      (land.coastDistances.get(cell) ?? 0) >= 2 &&
      land.heights.get(cell)! < DESERT_BOX.maximumHeight &&
      cell.biome !== WETLAND_BIOME
    );
  });
  // Only the largest connected patch becomes desert, so stray cells that meet the conditions stay
  // out. With no candidates the set is empty.
  let desert: WorldCell[] = [];
  for (const group of land.net.splitIntoGroups(candidates)) {
    if (group.length > desert.length) desert = group;
  }
  return new Set(desert);
}

/**
 * Shares of y grow southward, so a higher result brings snow further south. Biome 9 at height 42
 * gives 0.255 + 0.065 + 0.02 = 0.34.
 */
function getSnowLine(biome: number | undefined, height: number): number {
  return SNOW_LINE + (biome === 9 ? 0.065 : 0) + (biome === 8 ? 0.025 : 0) + (height >= 42 ? 0.02 : 0);
}

function isCanyon(neighborHeights: readonly number[], height: number): boolean {
  if (height < 35 || height >= MOUNTAIN_HEIGHT || neighborHeights.length === 0) return false;
  const highest = Math.max(...neighborHeights);
  // The cell itself lies below mountain height but needs a mountain beside it and uneven
  // surroundings: at height 45, neighbours of 52 and 47 differ by 5 and make a canyon.
  return highest >= MOUNTAIN_HEIGHT && highest - Math.min(...neighborHeights) >= 4;
}

function classifyLand(land: Land, desert: ReadonlySet<WorldCell>, cell: WorldCell): TerrainCategory {
  const { y } = getMapShare(land, cell);
  const { biome } = cell;
  const height = land.heights.get(cell)!;
  const coastDistance = land.coastDistances.get(cell) ?? 0;
  const neighbors = land.net.neighborsOf(cell);
  const waterNeighbors = neighbors.filter(({ isWater }) => isWater).length;

  // The first match wins, so the order of these tests is part of the rules. Glacier must come
  // before mountain, because its height of 54 also passes the mountain test: such a cell is a
  // glacier at y 0.2 but a mountain at y 0.5.
  if (biome === GLACIER_BIOME || (y <= SNOW_LINE && height >= GLACIER_HEIGHT)) return 'glacier';
  if (height >= MOUNTAIN_HEIGHT) return 'mountain';
  if (y <= getSnowLine(biome, height)) return 'snowfield';
  if (desert.has(cell)) return 'desert';
  // Water neighbours have no height and drop out here, so the canyon test compares land only.
  const neighborHeights = neighbors.flatMap(neighbor => land.heights.get(neighbor) ?? []);
  if (coastDistance > 1 && isCanyon(neighborHeights, height)) return 'canyon';
  if (biome === WETLAND_BIOME && height < 36) return 'wetland';
  if (waterNeighbors >= 3 && height < 34) return 'coast';
  // Comes before the forest tests, so a forest biome at height 40 is still a hill.
  if (height >= 37) return 'hill';
  if (FOREST_BIOMES.has(biome!)) return 'forest';
  if (SHORE_FOREST_BIOMES.has(biome!) && coastDistance <= 2 && waterNeighbors < 2) return 'forest';
  return 'plain';
}

/** Each island of the far east that rises high enough has one volcano: its peak and the slopes around it. */
function raiseVolcanoes(
  land: Land,
  features: ReadonlyMap<number, WorldCell[]>,
  terrain: Map<number, TerrainCategory>,
): void {
  const { minimumCells, maximumCells, west } = VOLCANO_ISLAND;
  for (const island of features.values()) {
    if (land.mapWidth <= 0 || island.length < minimumCells || island.length > maximumCells) continue;
    const meanX = island.reduce((sum, cell) => sum + (getCellCenter(cell)?.[0] ?? 0), 0) / island.length;
    if (meanX < west * land.mapWidth) continue;
    let peak: WorldCell | null = null;
    for (const cell of island) {
      const height = land.heights.get(cell)!;
      // Strictly higher, so of several equal peaks the first in the group is kept.
      if (height >= VOLCANO_PEAK_HEIGHT && (!peak || height > land.heights.get(peak)!)) peak = cell;
    }
    if (!peak) continue;
    terrain.set(peak.index, 'volcano');
    for (const slope of land.net.neighborsOf(peak)) {
      // Water has no height and counts as 0 here, which keeps the slopes on land.
      if (slope.feature === peak.feature && (land.heights.get(slope) ?? 0) >= VOLCANO_SLOPE_HEIGHT) {
        terrain.set(slope.index, 'volcano');
      }
    }
  }
}

/** Lets single cells follow the country around them, so that woods and plains have edges instead of speckles. */
function smoothTerrain(net: CellNet, terrain: Map<number, TerrainCategory>): void {
  // Counts come from this snapshot while changes go to `terrain`, so the result of a pass doesn't
  // depend on the order of the cells.
  const before = new Map(terrain);
  for (const cell of net.cells) {
    const own = before.get(cell.index)!;
    if (!ORDINARY_CATEGORIES.has(own)) continue;
    const counts = new Map<TerrainCategory, number>();
    for (const neighbor of net.neighborsOf(cell)) {
      const category = before.get(neighbor.index)!;
      if (ORDINARY_CATEGORIES.has(category)) counts.set(category, (counts.get(category) ?? 0) + 1);
    }
    let winner = own;
    let winnerCount = 0;
    for (const [category, count] of counts) {
      if (count > winnerCount) [winner, winnerCount] = [category, count];
    }
    // The winner needs three neighbours and a lead of two over the cell's own category. A plain
    // with four forest and two plain neighbours turns to forest; with three and two it stays.
    if (winnerCount >= 3 && winnerCount >= (counts.get(own) ?? 0) + 2) terrain.set(cell.index, winner);
  }
}

/** Turns heights, biomes and coasts into the terrain that the whole game goes by, for every cell. */
export function deriveTerrain(
  cells: readonly WorldCell[],
  mapWidth: number,
  mapHeight: number,
): Map<number, TerrainCategory> {
  const net = CellNet.of(cells);
  const features = groupLandByFeature(cells);
  const land: Land = {
    net,
    mapWidth,
    mapHeight,
    coastDistances: net.walkFrom(cells.filter(({ isWater }) => isWater)),
    heights: smoothHeights(net),
  };
  const desert = findDesert(land, features);
  const terrain = new Map<number, TerrainCategory>();
  for (const cell of cells)
    terrain.set(cell.index, cell.isWater ? 'water' : classifyLand(land, desert, cell));
  raiseVolcanoes(land, features, terrain);
  // Runs after the volcanoes are set. Each pass starts from the result of the one before, so a
  // change can spread a little further.
  for (let pass = 0; pass < SMOOTHING_PASSES; pass++) smoothTerrain(net, terrain);
  return terrain;
}

/** What a cell alone tells about its terrain, for cells outside a loaded world. */
export function guessTerrain(cell: Pick<WorldCell, 'isWater' | 'height' | 'biome'>): TerrainCategory {
  // Works on the raw height with limits of its own, so it can differ from the derived terrain. A
  // missing height counts as 0 and leaves the choice to the biome.
  const { isWater, height = 0, biome } = cell;
  if (isWater) return 'water';
  if (biome === GLACIER_BIOME) return 'glacier';
  if (height >= 70) return 'mountain';
  if (height >= 35) return 'hill';
  if (biome === WETLAND_BIOME) return 'wetland';
  return FOREST_BIOMES.has(biome!) ? 'forest' : 'plain';
}
