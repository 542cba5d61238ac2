/*
 * Derives a terrain category for every cell of a map. deriveTerrain first gathers in a Land what
 * the rules share: the net of neighbours, the steps to the shore and the averaged heights. From
 * these it picks the desert, classifies each land cell by the first rule that fits, overwrites
 * some island cells with volcanoes, and finally smooths out isolated cells in several passes.
 * Volcanoes and smoothing must come last, since they change the terrain map that classification
 * fills. guessTerrain stands apart and uses nothing but a single cell.
 */
import { findLargestGroup, groupBy } from '../../base/groupBy';
import { CellNet } from '../cells/CellNet';
import { getCellCenter } from '../cells/cellGeometry';
import type { WorldCell } from '../cells/WorldCell';
import type { TerrainCategory } from './TerrainCategory';

/** Used for cells without a height. */
export const DEFAULT_HEIGHT = 20;

const FOREST_BIOMES = new Set([7, 8, 9]);
const SHORE_FOREST_BIOMES = new Set([5, 6]);
const GLACIER_BIOME = 11;
const WETLAND_BIOME = 12;

const MOUNTAIN_HEIGHT = 51;
const GLACIER_HEIGHT = 54;
const SNOW_LINE = 0.255;

/** The only area of the main continent where desert may occur, in fractions of the map's size. */
const DESERT_BOX = { west: 0.22, east: 0.5, north: 0.34, south: 0.68, maximumHeight: 49 };

const VOLCANO_ISLAND = { minimumCells: 30, maximumCells: 150, west: 0.72 };
const VOLCANO_PEAK_HEIGHT = 44;
const VOLCANO_SLOPE_HEIGHT = 41;

const SMOOTHING_PASSES = 3;
const ORDINARY_CATEGORIES = new Set<TerrainCategory>(['plain', 'forest', 'wetland', 'hill', 'coast']);

interface Land {
  readonly net: CellNet;
  readonly mapWidth: number;
  readonly mapHeight: number;
  /** The steps to the nearest shore cell, for all land connected to one. */
  readonly stepsInland: ReadonlyMap<WorldCell, number>;
  /** By cell index, for land only. Averaged with the neighbours, so that a single peak makes no mountain range. */
  readonly heights: readonly number[];
}

function smoothHeights(net: CellNet): number[] {
  let heights: number[] = [];
  for (const { index, height = DEFAULT_HEIGHT } of net.land) heights[index] = height;
  for (let pass = 0; pass < 2; pass++) {
    const smoothed: number[] = [];
    for (const cell of net.land) {
      // The cell itself counts twice. A lone 60 among four cells of 20 drops to (2 * 60 + 4 * 20)
      // / 6 = 33.3 in the first pass. Water has no entry in the heights, so adding it would turn
      // the sum into NaN.
      let sum = 2 * heights[cell.index]!;
      let count = 2;
      const neighbors = net.neighborsOf(cell);
      for (let i = 0; i < neighbors.length; i++) {
        const { index, isWater } = neighbors[i]!;
        if (isWater) continue;
        sum += heights[index]!;
        count++;
      }
      smoothed[cell.index] = sum / count;
    }
    // The heights are replaced only after the whole pass, so the order of the cells doesn't affect
    // the result.
    heights = smoothed;
  }
  return heights;
}

/** A cell's position in fractions of the map's size, or the centre if it is unknown. */
function getMapShare({ mapWidth, mapHeight }: Land, cell: WorldCell): { x: number; y: number } {
  const center = getCellCenter(cell);
  return {
    x: center && mapWidth > 0 ? center[0] / mapWidth : 0.5,
    y: center && mapHeight > 0 ? center[1] / mapHeight : 0.5,
  };
}

function findDesert(land: Land): Set<WorldCell> {
  const mainland = findLargestGroup(land.net.landByFeature.values());
  const candidates = mainland.filter(cell => {
    const { x, y } = getMapShare(land, cell);
    return (
      x >= DESERT_BOX.west &&
      x <= DESERT_BOX.east &&
      y >= DESERT_BOX.north &&
      y <= DESERT_BOX.south &&
      (land.stepsInland.get(cell) ?? 0) > 0 &&
      land.heights[cell.index]! < DESERT_BOX.maximumHeight &&
      cell.biome !== WETLAND_BIOME
    );
  });
  // Wetland, high ground or the coast may split the candidates, and only the largest connected
  // piece becomes desert.
  return new Set(findLargestGroup(land.net.splitIntoGroups(candidates)));
}

function getSnowLine(biome: number | undefined, height: number): number {
  // Biome 9 at height 42 has snow down to 0.255 + 0.065 + 0.02 = 0.34 of the map's height.
  return SNOW_LINE + (biome === 9 ? 0.065 : 0) + (biome === 8 ? 0.025 : 0) + (height >= 42 ? 0.02 : 0);
}

function isCanyon({ net, heights }: Land, cell: WorldCell): boolean {
  const height = heights[cell.index]!;
  if (height < 35 || height >= MOUNTAIN_HEIGHT) return false;
  // Water has no height and drops out. If nothing is left, the highest is -Infinity and the cell
  // is no canyon.
  const neighborHeights = net.neighborsOf(cell).flatMap(({ index }) => heights[index] ?? []);
  const highest = Math.max(...neighborHeights);
  // Neighbours of 55 and 50 make a canyon, but 55 and 52 differ by less than 4.
  return highest >= MOUNTAIN_HEIGHT && highest - Math.min(...neighborHeights) >= 4;
}

function classifyLand(land: Land, desert: ReadonlySet<WorldCell>, cell: WorldCell): TerrainCategory {
  const { y } = getMapShare(land, cell);
  const { biome } = cell;
  const height = land.heights[cell.index]!;
  const stepsInland = land.stepsInland.get(cell) ?? 0;

  // Glacier must be tested before mountain: its limit of 54 is above the mountain limit of 51, so
  // a high northern cell would otherwise end up as a mountain.
  if (biome === GLACIER_BIOME || (y <= SNOW_LINE && height >= GLACIER_HEIGHT)) return 'glacier';
  if (height >= MOUNTAIN_HEIGHT) return 'mountain';
  if (y <= getSnowLine(biome, height)) return 'snowfield';
  if (desert.has(cell)) return 'desert';
  if (stepsInland > 0 && isCanyon(land, cell)) return 'canyon';
  if (biome === WETLAND_BIOME && height < 36) return 'wetland';
  const waterNeighbors = land.net.neighborsOf(cell).filter(({ isWater }) => isWater).length;
  if (waterNeighbors >= 3 && height < 34) return 'coast';
  // Hill comes before forest, so a wooded cell at 37 or more is a hill.
  if (height >= 37) return 'hill';
  if (FOREST_BIOMES.has(biome!)) return 'forest';
  if (SHORE_FOREST_BIOMES.has(biome!) && stepsInland <= 1 && waterNeighbors < 2) return 'forest';
  return 'plain';
}

/** Each island of the far east that rises high enough has one volcano: its peak and the slopes around it. */
function raiseVolcanoes(land: Land, terrain: Map<number, TerrainCategory>): void {
  const { minimumCells, maximumCells, west } = VOLCANO_ISLAND;
  for (const island of land.net.landByFeature.values()) {
    if (land.mapWidth <= 0 || island.length < minimumCells || island.length > maximumCells) continue;
    const meanX = island.reduce((sum, cell) => sum + (getCellCenter(cell)?.[0] ?? 0), 0) / island.length;
    if (meanX < west * land.mapWidth) continue;
    let peak: WorldCell | null = null;
    for (const cell of island) {
      const height = land.heights[cell.index]!;
      // The strict comparison keeps the first of equally high cells as the peak.
      if (height >= VOLCANO_PEAK_HEIGHT && (!peak || height > land.heights[peak.index]!)) peak = cell;
    }
    if (!peak) continue;
    terrain.set(peak.index, 'volcano');
    for (const slope of land.net.neighborsOf(peak)) {
      // A water neighbour has no height here, counts as 0 and stays water.
      if (slope.feature === peak.feature && (land.heights[slope.index] ?? 0) >= VOLCANO_SLOPE_HEIGHT) {
        terrain.set(slope.index, 'volcano');
      }
    }
  }
}

/**
 * Gives isolated cells the surrounding terrain, so that forests and plains aren't speckled. Returns the changed cells.
 */
function smoothTerrain(
  net: CellNet,
  terrain: Map<number, TerrainCategory>,
  cells: Iterable<WorldCell>,
): WorldCell[] {
  // Changes are collected first and applied after the loop, so all cells of a pass are judged by
  // the same terrain.
  const changes = new Map<WorldCell, TerrainCategory>();
  for (const cell of cells) {
    const own = terrain.get(cell.index)!;
    if (!ORDINARY_CATEGORIES.has(own)) continue;
    const around = net.neighborsOf(cell).map(({ index }) => terrain.get(index)!);
    const ownCount = around.filter(category => category === own).length;
    // Another category must hold at least 3 neighbours, and 2 more than the cell's own. With 2 of
    // 6 neighbours like itself, a cell changes only if the other 4 all agree.
    const needed = Math.max(3, ownCount + 2);
    if (around.length - ownCount < needed) continue;
    // Only ordinary categories can spread, so mountains around a cell never turn it into one.
    const others = around.filter(category => category !== own && ORDINARY_CATEGORIES.has(category));
    const majority = findLargestGroup(groupBy(others, category => category).values());
    if (majority.length >= needed) changes.set(cell, majority[0]!);
  }
  for (const [{ index }, category] of changes) terrain.set(index, category);
  return [...changes.keys()];
}

/** Derives every cell's terrain category from heights, biomes and coasts. */
export function deriveTerrain(
  cells: readonly WorldCell[],
  mapWidth: number,
  mapHeight: number,
): Map<number, TerrainCategory> {
  const net = CellNet.of(cells);
  const shores = net.land.filter(cell => net.neighborsOf(cell).some(({ isWater }) => isWater));
  const land: Land = {
    net,
    mapWidth,
    mapHeight,
    stepsInland: net.walkFrom(shores, ({ isWater }) => !isWater),
    heights: smoothHeights(net),
  };
  const desert = findDesert(land);
  const terrain = new Map<number, TerrainCategory>();
  for (const cell of cells)
    terrain.set(cell.index, cell.isWater ? 'water' : classifyLand(land, desert, cell));
  // Volcanoes overwrite the classified terrain and then survive the smoothing, because they aren't
  // an ordinary category.
  raiseVolcanoes(land, terrain);
  let changed = smoothTerrain(net, terrain, net.land);
  for (let pass = 1; pass < SMOOTHING_PASSES; pass++) {
    // Only cells next to a change can change in the next pass.
    changed = smoothTerrain(net, terrain, net.walkFrom(changed, () => true, 1).keys());
  }
  return terrain;
}

/** Estimates the terrain from the cell alone, for cells outside a loaded world. */
export function guessTerrain(cell: Pick<WorldCell, 'isWater' | 'height' | 'biome'>): TerrainCategory {
  // A missing height counts as 0 here, not as DEFAULT_HEIGHT; both lie below the hill limit of 35.
  const { isWater, height = 0, biome } = cell;
  if (isWater) return 'water';
  if (biome === GLACIER_BIOME) return 'glacier';
  if (height >= 70) return 'mountain';
  if (height >= 35) return 'hill';
  if (biome === WETLAND_BIOME) return 'wetland';
  return FOREST_BIOMES.has(biome!) ? 'forest' : 'plain';
}
